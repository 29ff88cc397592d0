#pragma once

#include "bignum/fixed.h"
#include "common/memory.h"
#include "common/stack.h"

namespace velkor {

/// r = the u-coordinate of kP on v^2 = u^3 + A u^2 + u, given that of P, a number k of the given length and
/// a24 = (A - 2) / 4 (RFC 7748, section 5). The point at infinity has u = 0. The schedule does not depend on
/// k.
template <class Field>
[[gnu::flatten]] void ladder(const Field& field, const typename Field::Element& u, const Limb* k,
                             std::size_t bits, Limb a24, typename Field::Element& r) {
    using Element = typename Field::Element;
    constexpr std::size_t n = sizeof(Element) / sizeof(Limb);
    // Of jP and (j + 1)P, where j are the bits of k read so far, X : Z is the one that the last step doubled:
    // the first after a 0, the second after a 1. U : W is the other one.
    struct {
        Element X, Z, U, W, A, B, C, D;
    } s = {field.one(), {}, u, field.one(), {}, {}, {}, {}};
    WipeAtExit guard(s);
    markStack();
    auto& [X, Z, U, W, A, B, C, D] = s;
    Limb last = 0;
    while (bits-- > 0) {
        field.add(A, X, Z);
        field.sub(B, X, Z);
        field.add(C, U, W);
        field.sub(D, U, W);
        field.mul(U, D, A);
        field.mul(W, C, B);
        const Limb bit = k[bits / limbBits] >> bits % limbBits & 1, other = maskOf(bit ^ last);
        last = bit;
        select<n>(A.data(), C.data(), A.data(), other);
        select<n>(B.data(), D.data(), B.data(), other);

        field.add(C, U, W);
        field.sub(D, U, W);
        field.sqr(U, C);
        field.sqr(D, D);
        field.mul(W, D, u);

        field.sqr(A, A);
        field.sqr(B, B);
        field.mul(X, A, B);
        field.sub(B, A, B);
        field.mulWord(C, B, a24);
        field.add(C, C, A);
        field.mul(Z, B, C);
    }
    select<n>(X.data(), U.data(), X.data(), maskOf(last));
    select<n>(Z.data(), W.data(), Z.data(), maskOf(last));
    field.invert(Z, Z);
    field.mul(r, X, Z);
}

} // namespace velkor
