#include "bignum/limbs.h"

#include <algorithm>

#include "bignum/panel.h"
#include "common/memory.h"
#include "common/stack.h"
#include "common/threads.h"

namespace velkor {
namespace {

/// Even lengths from these on are halved: three products of half the length cost less than four.
constexpr std::size_t karatsubaMul = 48, karatsubaSqr = 64;

/// r = |a - b|; returns a mask of ones where a < b.
Limb difference(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    const Limb negative = maskOf(sub(r, a, b, n));
    Limb carry = negative & 1;
    for (std::size_t i = 0; i < n; ++i)
        r[i] = addCarry(r[i] ^ negative, 0, carry);
    return negative;
}

/// Adds to r[0..2n), which holds the products L and H of the halves, the middle one: L + H - D where D, the
/// product of the halves' differences, stands in scratch[0..n) and has the sign of negative.
void addMiddle(Limb* r, Limb* scratch, Limb negative, std::size_t n) {
    Limb* sum = scratch + n;
    Limb top = add(sum, r, r + n, n);
    // Adding ~D and 1 subtracts D; its sign extension takes one off the top.
    Limb carry = ~negative & 1;
    for (std::size_t i = 0; i < n; ++i)
        sum[i] = addCarry(sum[i], scratch[i] ^ ~negative, carry);
    top += carry + ~negative;
    carry = 0;
    for (std::size_t i = 0; i < n; ++i)
        r[n / 2 + i] = addCarry(r[n / 2 + i], sum[i], carry);
    r[n / 2 + n] = addCarry(r[n / 2 + n], top, carry);
    for (std::size_t i = n / 2 + n + 1; i < 2 * n; ++i)
        r[i] = addCarry(r[i], 0, carry);
}

void mulShort(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    markStack();
    std::fill_n(r, n, 0);
    std::size_t i = 0;
    for (; i + 4 <= n; i += 4) {
        Window window;
        window.addRows(r + i, a, n, b + i);
        window.store(r + i + n);
    }
    for (; i < n; ++i)
        r[i + n] = addMul(r + i, a, b[i], n);
}

/// scratch has room for 2n limbs.
void mul(Limb* r, const Limb* a, const Limb* b, std::size_t n, Limb* scratch) {
    if (n < karatsubaMul) {
        mulShort(r, a, b, n);
    } else if (n % 2 == 1) {
        // The even part, then the row and column of the top limbs.
        mul(r, a, b, n - 1, scratch);
        r[2 * n - 2] = addMul(r + n - 1, a, b[n - 1], n - 1);
        r[2 * n - 1] = addMul(r + n - 1, b, a[n - 1], n);
    } else {
        const std::size_t half = n / 2;
        const Limb sign = difference(r, a, a + half, half) ^ difference(r + half, b, b + half, half);
        mul(scratch, r, r + half, half, scratch + n);
        mul(r, a, b, half, scratch + n);
        mul(r + n, a + half, b + half, half, scratch + n);
        addMiddle(r, scratch, sign, n);
    }
}

/// For n < karatsubaSqr. A product a_i a_j with i < j counts twice, so the limbs after each four come from
/// 2a.
void sqrShort(Limb* r, const Limb* a, std::size_t n) {
    markStack();
    Limb* const twice = r + n;             // results come here once it has been read
    for (std::size_t i = n; i > 2; i -= 2) // all but twice[0] and perhaps [1], which are not used
        storeTwo(twice + i - 2, loadTwo(a + i - 2) << 1 | loadTwo(a + i - 3) >> 63);
    std::fill_n(r, n, 0);
    Limb carry = 0; // into r[i + n]
    std::size_t i = 0;
    for (; i + 4 <= n; i += 4) {
        const Limb* const four = a + i;
        Limb top = 0;
        Window window;
        window.addRows(r + 2 * i, four, 4, four);
        if (i + 4 < n) {
            twice[i + 4] = a[i + 4] << 1; // without the bit from below, which is in four
            window.addRows(r + 2 * i + 4, twice + i + 4, n - i - 4, four);
            top = a[n - 1] >> 63;
        }
        window.add(four, maskOf(top), carry);
        window.store(r + i + n);
    }
    for (std::size_t j = i; j < n; ++j)
        r[j + n] = addCarry(addMul(r + i + j, a + i, a[j], n - i), 0, carry);
}

void sqr(Limb* r, const Limb* a, std::size_t n, Limb* scratch) {
    if (n < karatsubaSqr) {
        sqrShort(r, a, n);
    } else if (n % 2 == 1) {
        sqr(r, a, n - 1, scratch);
        r[2 * n - 2] = addMul(r + n - 1, a, a[n - 1], n - 1);
        r[2 * n - 1] = addMul(r + n - 1, a, a[n - 1], n);
    } else {
        const std::size_t half = n / 2;
        difference(r, a, a + half, half);
        sqr(scratch, r, half, scratch + n);
        sqr(r, a, half, scratch + n);
        sqr(r + n, a + half, half, scratch + n);
        addMiddle(r, scratch, 0, n);
    }
}

} // namespace

// Four limbs at a time with the carry in its flag, which the compiler saves and restores at every limb. op is
// adcq or sbbq.
#define VELKOR_CHAIN(op)                                                                                     \
    Limb carry = 0;                                                                                          \
    std::size_t i = 0;                                                                                       \
    for (; i + 4 <= n; i += 4) {                                                                             \
        Limb limb;                                                                                           \
        asm volatile("negq %[carry];"                                                                        \
                     "movq (%[a]), %[limb]; " op " (%[b]), %[limb]; movq %[limb], (%[r]);"                   \
                     "movq 8(%[a]), %[limb]; " op " 8(%[b]), %[limb]; movq %[limb], 8(%[r]);"                \
                     "movq 16(%[a]), %[limb]; " op " 16(%[b]), %[limb]; movq %[limb], 16(%[r]);"             \
                     "movq 24(%[a]), %[limb]; " op " 24(%[b]), %[limb]; movq %[limb], 24(%[r]);"             \
                     "sbbq %[carry], %[carry]; negq %[carry]"                                                \
                     : [carry] "+&r"(carry), [limb] "=&r"(limb)                                              \
                     : [a] "r"(a + i), [b] "r"(b + i), [r] "r"(r + i)                                        \
                     : "cc", "memory");                                                                      \
    }

Limb add(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    VELKOR_CHAIN("adcq")
    for (; i < n; ++i)
        r[i] = addCarry(a[i], b[i], carry);
    return carry;
}

Limb sub(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    VELKOR_CHAIN("sbbq")
    for (; i < n; ++i)
        r[i] = subBorrow(a[i], b[i], carry);
    return carry;
}

#undef VELKOR_CHAIN

void shiftLeft(Limb* r, const Limb* a, std::size_t count, std::size_t n) {
    const std::size_t limbs = std::min(count / limbBits, n), bits = count % limbBits;
    for (std::size_t i = n; i-- > limbs;) {
        const Limb below = i > limbs ? a[i - limbs - 1] : 0;
        r[i] = a[i - limbs] << bits | below >> 1 >> (limbBits - 1 - bits);
    }
    std::fill_n(r, limbs, 0);
}

void shiftRight(Limb* r, const Limb* a, std::size_t count, std::size_t n) {
    const std::size_t limbs = std::min(count / limbBits, n), bits = count % limbBits;
    for (std::size_t i = limbs; i < n; ++i) {
        const Limb above = i + 1 < n ? a[i + 1] : 0;
        r[i - limbs] = a[i] >> bits | above << 1 << (limbBits - 1 - bits);
    }
    std::fill_n(r + (n - limbs), limbs, 0);
}

Limb addMul(Limb* r, const Limb* a, Limb w, std::size_t n) {
    Limb carry = 0;
    std::size_t i = 0;
    // Four products first and then two runs of adc: a quarter faster than what the compiler makes of the
    // plain loop.
    for (; i + 4 <= n; i += 4) {
        Limb s0, s1, s2, s3, l1, l2, top;
        asm volatile(
            "movq %[w], %%rax; mulq (%[a]); movq %%rax, %[s0]; movq %%rdx, %[s1];"
            "movq %[w], %%rax; mulq 8(%[a]); movq %%rax, %[l1]; movq %%rdx, %[s2];"
            "movq %[w], %%rax; mulq 16(%[a]); movq %%rax, %[l2]; movq %%rdx, %[s3];"
            "movq %[w], %%rax; mulq 24(%[a]);"
            "addq %[carry], %[s0]; adcq %[l1], %[s1]; adcq %[l2], %[s2]; adcq %%rax, %[s3]; adcq $0, %%rdx;"
            "addq (%[r]), %[s0]; adcq 8(%[r]), %[s1]; adcq 16(%[r]), %[s2]; adcq 24(%[r]), %[s3]; adcq $0, "
            "%%rdx;"
            "movq %[s0], (%[r]); movq %[s1], 8(%[r]); movq %[s2], 16(%[r]); movq %[s3], 24(%[r])"
            : "=&d"(top), [s0] "=&r"(s0), [s1] "=&r"(s1), [s2] "=&r"(s2), [s3] "=&r"(s3), [l1] "=&r"(l1),
              [l2] "=&r"(l2)
            : [r] "r"(r + i), [a] "r"(a + i), [w] "r"(w), [carry] "r"(carry)
            : "rax", "cc", "memory");
        carry = top;
    }
    for (; i < n; ++i)
        r[i] = mulAdd(a[i], w, r[i], carry);
    return carry;
}

void mul(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    if (n < karatsubaMul)
        return mulShort(r, a, b, n);
    Limb scratch[2 * n];
    mul(r, a, b, n, scratch);
    wipe(scratch, sizeof scratch);
}

void sqr(Limb* r, const Limb* a, std::size_t n) {
    if (n < karatsubaSqr)
        return sqrShort(r, a, n);
    Limb scratch[2 * n];
    sqr(r, a, n, scratch);
    wipe(scratch, sizeof scratch);
}

void mul(Limb* r, const Limb* a, const Limb* b, std::size_t n, std::size_t threads) {
    // Karatsuba's three products at the same time. Two threads that square save less than their call costs.
    const std::size_t least = a == b ? 3 : 2;
    if (threads < least || n < teamProduct || n % 2 == 1)
        return a == b ? sqr(r, a, n) : mul(r, a, b, n);
    const std::size_t half = n / 2;
    Limb scratch[2 * n];
    Limb *const first = scratch + n, *const second = first + half;
    const Limb sign = difference(first, a, a + half, half) ^ difference(second, b, b + half, half);
    const auto product = [&](Limb* to, const Limb* x, const Limb* y) {
        a == b ? sqr(to, x, half) : mul(to, x, y, half);
    };
    runTeam(std::min<std::size_t>(threads, 3), [&](std::size_t thread, std::size_t size) {
        if (thread == 0)
            product(scratch, first, second);
        if (thread == 1 % size)
            product(r, a, b);
        if (thread == 2 % size)
            product(r + n, a + half, b + half);
    });
    addMiddle(r, scratch, sign, n);
    wipe(scratch, sizeof scratch);
}

} // namespace velkor
