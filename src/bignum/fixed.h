#pragma once

#include "bignum/limbs.h"
#include "common/unroll.h"

/// Unrolled arithmetic on numbers of n limbs, n known at compile time, for the sizes of curves (3 to 12
/// limbs). Results may alias operands unless stated; time does not depend on the values.
namespace velkor {

/// Computes x here rather than inside a carry chain that uses it, which an instruction between would cut in
/// two.
[[gnu::always_inline]] inline void settle(Limb& x) { asm("" : "+r"(x)); }

/// r = a + b; returns the carry.
template <std::size_t n>
[[gnu::always_inline]] inline Limb add(Limb* r, const Limb* a, const Limb* b) {
    Limb carry = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = addCarry(a[i], b[i], carry);
    return carry;
}

/// r = a - b; returns the borrow.
template <std::size_t n>
[[gnu::always_inline]] inline Limb sub(Limb* r, const Limb* a, const Limb* b) {
    Limb borrow = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = subBorrow(a[i], b[i], borrow);
    return borrow;
}

/// r = mask ? a : b for a mask of all ones or zero.
template <std::size_t n>
[[gnu::always_inline]] inline void select(Limb* r, const Limb* a, const Limb* b, Limb mask) {
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = b[i] ^ (mask & (a[i] ^ b[i]));
}

/// r = t - p if top 2^(64n) + t >= p, else t.
template <std::size_t n>
[[gnu::always_inline]] inline void reduceOnce(Limb* r, const Limb* t, Limb top, const Limb* p) {
    Limb difference[n];
    Limb borrow = sub<n>(difference, t, p);
    subBorrow(top, 0, borrow);
    select<n>(r, t, difference, maskOf(borrow));
}

/// r[0..4) += a[0..4) w + carry, and carry becomes the limb above.
// Products of limbs two apart do not overlap, so that one chain of carries adds both. Four products take nine
// additions; a compiler, which keeps no carry over a multiplication, takes sixteen.
[[gnu::always_inline]] inline void addMulFour(Limb* r, const Limb* a, Limb w, Limb& carry) {
#ifdef __clang__ // has no registers for the steps below
    for (std::size_t i = 0; i < 4; ++i)
        r[i] = mulAdd(a[i], w, r[i], carry);
#else
    Limb low, high, top = 0;
    asm("movq %[w], %%rax; mulq %[a0]; movq %%rax, %[low]; movq %%rdx, %[high]; movq %[w], %%rax; mulq %[a2];"
        "addq %[low], %[r0]; adcq %[high], %[r1]; adcq %%rax, %[r2]; adcq %%rdx, %[r3]; adcq $0, %[top]"
        : [r0] "+&r"(r[0]), [r1] "+&r"(r[1]), [r2] "+&r"(r[2]), [r3] "+&r"(r[3]), [top] "+&r"(top),
          [low] "=&r"(low), [high] "=&r"(high)
        : [a0] "m"(a[0]), [a2] "m"(a[2]), [w] "r"(w)
        : "rax", "rdx", "cc");
    asm("movq %[w], %%rax; mulq %[a1]; movq %%rax, %[low]; movq %%rdx, %[high]; movq %[w], %%rax; mulq %[a3];"
        "addq %[carry], %[r0]; adcq %[low], %[r1]; adcq %[high], %[r2]; adcq %%rax, %[r3]; adcq %%rdx, %[top]"
        : [r0] "+&r"(r[0]), [r1] "+&r"(r[1]), [r2] "+&r"(r[2]), [r3] "+&r"(r[3]), [top] "+&r"(top),
          [low] "=&r"(low), [high] "=&r"(high)
        : [a1] "m"(a[1]), [a3] "m"(a[3]), [w] "r"(w), [carry] "r"(carry)
        : "rax", "rdx", "cc");
    carry = top;
#endif
}

/// r[0..n) += a[0..n) w; returns the limb above.
template <std::size_t n>
[[gnu::always_inline]] inline Limb addMul(Limb* r, const Limb* a, Limb w) {
    Limb carry = 0;
    std::size_t i = 0;
#pragma GCC unroll 4
    for (; i + 4 <= n; i += 4)
        addMulFour(r + i, a + i, w, carry);
#pragma GCC unroll 4
    for (; i < n; ++i)
        r[i] = mulAdd(a[i], w, r[i], carry);
    return carry;
}

/// r[0..2n) = a * b. r must not overlap the operands.
template <std::size_t n>
[[gnu::always_inline]] inline void mul(Limb* r, const Limb* a, const Limb* b) {
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = 0;
    unroll<n>([&](auto i) __attribute__((always_inline)) { r[i + n] = addMul<n>(r + i, a, b[i]); });
}

/// r[0..2n) = a * a. r must not overlap a.
template <std::size_t n>
[[gnu::always_inline]] inline void sqr(Limb* r, const Limb* a) {
    // The products a_i a_j with i < j, then twice their sum, then the squares.
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = 0;
    unroll<n>([&](auto i) __attribute__((always_inline)) {
        r[i + n] = addMul<n - 1 - i>(r + 2 * i + 1, a + i + 1, a[i]);
    });
    add<2 * n>(r, r, r);
    Limb squares[2 * n];
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i) {
        const DoubleLimb square = DoubleLimb(a[i]) * a[i];
        squares[2 * i] = Limb(square);
        squares[2 * i + 1] = Limb(square >> limbBits);
        settle(squares[2 * i]);
        settle(squares[2 * i + 1]);
    }
    add<2 * n>(r, r, squares);
}

/// r = t / 2^(64n) mod p for t < 2^(64n) p, destroying t; k = -1/p mod 2^64.
template <std::size_t n>
[[gnu::always_inline]] inline void montgomeryReduce(Limb* r, Limb* t, const Limb* p, Limb k) {
    Limb top = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i) {
        const Limb carry = addMul<n>(t + i, p, t[i] * k);
        t[i + n] = addCarry(t[i + n], carry, top);
    }
    reduceOnce<n>(r, t + n, top, p);
}

} // namespace velkor
