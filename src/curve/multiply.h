#pragma once

#include <algorithm>
#include <iterator>

#include "bignum/masked_read.h"
#include "common/memory.h"
#include "common/stack.h"
#include "common/unroll.h"
#include "curve/core.h"

/// Scalar multiplication, written once for all curves. Scalars are limbs with a zero limb to spare on top.
namespace velkor {

/// r = table[index], see readMasked.
template <class T>
void pick(T& r, const T* table, std::size_t count, std::size_t index) {
    // In runs that leave registers for the mask.
    constexpr std::size_t limbs = sizeof(T) / sizeof(Limb), runs = (limbs + 23) / 24, run = limbs / runs;
    auto to = reinterpret_cast<Limb*>(&r);
    auto from = reinterpret_cast<const Limb*>(table);
    unroll<runs>([&](auto i) {
        constexpr std::size_t first = i * run, width = i + 1 < runs ? run : limbs - first;
        readMasked<width>(to + first, from + first, count, index,
                          std::integral_constant<std::size_t, limbs>());
    });
}

/// r = mask ? a : r for a mask of all ones or zero.
template <class T>
void choose(T& r, const T& a, Limb mask) {
    auto to = reinterpret_cast<Limb*>(&r);
    select(to, reinterpret_cast<const Limb*>(&a), to, mask, sizeof r / sizeof(Limb));
}

/// The count bits of k from position at on.
inline Limb bitsAt(const Limb* k, std::size_t at, std::size_t count) {
    const std::size_t shift = at % limbBits;
    k += at / limbBits;
    Limb bits = k[0] >> shift;
    if (shift + count > limbBits)
        bits |= k[1] << (limbBits - shift);
    return bits & ((Limb(1) << count) - 1);
}

/// Fills a table with P, 3P, 5P, ..., in the form that core adds fastest.
template <CurveCore Core, std::size_t count>
void oddMultiples(const Core& core, const typename Core::Point& P, typename Core::Point (&odd)[count]) {
    typename Core::Point twice;
    core.dbl(twice, P);
    odd[0] = P;
    for (std::size_t i = 1; i < count; ++i)
        core.add(odd[i], odd[i - 1], twice);
    if constexpr (requires { core.simplify(odd); })
        core.simplify(odd);
}

/// One term kP of a sum that is computed in variable time, with k in non-adjacent form: digits are zero or
/// odd and at most 15, and four zeros follow each odd one.
template <CurveCore Core>
class PublicTerm {
public:
    using Point = typename Core::Point;

    /// k has n limbs.
    PublicTerm(const Core& core, const Point& P, const Limb* k, std::size_t n) {
        const std::size_t bits = bitLength(k, n);
        auto bit = [&](std::size_t i) { return i < bits ? k[i / limbBits] >> i % limbBits & 1 : 0; };
        Limb carry = 0;
        for (std::size_t i = 0, next = 0; i <= bits; ++i) {
            digit_[i] = 0;
            if (i < next || bit(i) == carry)
                continue;
            Limb window = carry;
            for (std::size_t j = 0; j < width; ++j)
                window += bit(i + j) << j;
            carry = window >> (width - 1);
            digit_[i] = static_cast<signed char>(long(window) - long(carry << width));
            next = i + width;
            length_ = i + 1;
        }
        if (length_ != 0)
            oddMultiples(core, P, odd_);
    }

    std::size_t length() const { return length_; }

    /// sum += digit i times P.
    void add(const Core& core, Point& sum, std::size_t i) const {
        if (i >= length_ || digit_[i] == 0)
            return;
        Point term = odd_[(digit_[i] < 0 ? -digit_[i] : digit_[i]) / 2];
        core.negate(term, maskOf(digit_[i] < 0));
        core.add(sum, sum, term);
    }

private:
    static constexpr std::size_t width = 5, longest = 14 * limbBits;

    Point odd_[1 << (width - 2)];
    signed char digit_[longest + 1];
    std::size_t length_ = 0;
};

/// R = the sum of such terms.
template <CurveCore Core, class... Terms>
void addTerms(const Core& core, typename Core::Point& R, const Terms&... terms) {
    core.neutral(R);
    for (std::size_t i = std::max({terms.length()...}); i-- > 0;) {
        core.dbl(R, R);
        (terms.add(core, R, i), ...);
    }
}

/// R = kP for a scalar of n limbs. Variable time: public values only.
template <CurveCore Core>
void mulPublic(const Core& core, const typename Core::Point& P, const Limb* k, std::size_t n,
               typename Core::Point& R) {
    const auto& quick = forPublicValues(core);
    addTerms(quick, R, PublicTerm(quick, P, k, n));
}

/// R = uP + vQ for scalars of n limbs. Variable time: public values only.
template <CurveCore Core>
void mulAddPublic(const Core& core, const typename Core::Point& P, const Limb* u,
                  const typename Core::Point& Q, const Limb* v, std::size_t n, typename Core::Point& R) {
    const auto& quick = forPublicValues(core);
    addTerms(quick, R, PublicTerm(quick, P, u, n), PublicTerm(quick, Q, v, n));
}

/// R = kP for every P and every k of n limbs. For all k < 2^bits the schedule is the same; longer than any
/// order of the curve, a scalar is no secret.
///
/// An odd k is a sum of +-2^i over all i < L, where the sign at i is bit i + 1 of k, and plus at the top.
/// Five such signs make a digit that is odd, so every window adds one of 16 odd multiples of P or its
/// negative. The signs do not depend on bit 0: for an even k they spell k + 1, and P is taken off at the end.
template <CurveCore Core>
void mulSecret(const Core& core, const typename Core::Point& P, const Limb* k, std::size_t n,
               std::size_t bits, typename Core::Point& R) {
    if (exceeds(k, n, bits))
        return mulPublic(core, P, k, n, R);
    constexpr std::size_t width = 5, half = std::size_t(1) << (width - 1);
    using Point = typename Core::Point;
    Point odd[half], sum, term;
    WipeAtExit wipeSum(sum), wipeTerm(term);
    markStack();
    oddMultiples(core, P, odd);

    std::size_t window = (bits + width - 1) / width - 1;
    pick(sum, odd, half, bitsAt(k, window * width + 1, width - 1));
    while (window-- > 0) {
        const Limb signs = bitsAt(k, window * width + 1, width);
        const Limb minus = maskOf(1 ^ signs >> (width - 1));
        pick(term, odd, half, (signs ^ minus) & (half - 1));
        core.negate(term, minus);
        for (std::size_t i = 0; i < width; ++i)
            core.dbl(sum, sum);
        core.add(sum, sum, term);
    }
    term = P;
    core.negate(term, ~Limb(0));
    core.add(term, sum, term);
    choose(sum, term, maskOf(1 ^ (k[0] & 1)));
    R = sum;
}

} // namespace velkor
