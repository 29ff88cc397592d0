#pragma once

#include "bignum/limbs.h"

/// Products of long numbers by four limbs at a time, on which all long arithmetic rests. Time does not depend
/// on the values.
namespace velkor {

/// The sum of a column of products, in three limbs.
struct Column {
    Limb low = 0, middle = 0, high = 0;

    [[gnu::always_inline]] void add(Limb a) {
        asm("addq %[a], %[low]; adcq $0, %[middle]; adcq $0, %[high]"
            : [low] "+&r"(low), [middle] "+&r"(middle), [high] "+&r"(high)
            : [a] "rm"(a)
            : "cc");
    }
    [[gnu::always_inline]] void addProduct(Limb a, const Limb& b) {
        Limb top;
        asm("mulq %[b]; addq %%rax, %[low]; adcq %%rdx, %[middle]; adcq $0, %[high]"
            : [low] "+&r"(low), [middle] "+&r"(middle), [high] "+&r"(high), "+&a"(a), "=&d"(top)
            : [b] "rm"(b)
            : "cc");
    }
    /// Takes the lowest limb off.
    [[gnu::always_inline]] Limb next() {
        const Limb limb = low;
        low = middle;
        middle = high;
        high = 0;
        return limb;
    }
};

/// The four limbs of a sum above those that are complete. They stay in registers and move up the sum, each
/// limb of which is loaded and stored once for four products.
struct Window {
    Limb w0 = 0, w1 = 0, w2 = 0, w3 = 0;

    /// Adds x b[0..4) and r; the lowest limb of the sum goes to r.
    [[gnu::always_inline]] void addRow(Limb& r, const Limb& x, const Limb* b) {
        Limb h0, h1, h2, top;
        // h2 first holds the low half of the second product.
        asm("movq (%[b]), %%rax; mulq %[x]; addq %%rax, %[w0]; movq %%rdx, %[h0]; adcq $0, %[h0];"
            "movq 8(%[b]), %%rax; mulq %[x]; movq %%rax, %[h2]; movq %%rdx, %[h1];"
            "movq 16(%[b]), %%rax; mulq %[x];"
            "addq %[h2], %[w1]; adcq %%rax, %[w2]; movq %%rdx, %[h2]; adcq $0, %[h2];"
            "movq 24(%[b]), %%rax; mulq %[x]; addq %%rax, %[w3]; adcq $0, %%rdx;"
            "addq %[w0], %[r]; adcq %[h0], %[w1]; adcq %[h1], %[w2]; adcq %[h2], %[w3]; adcq $0, %%rdx"
            : [w0] "+&r"(w0), [w1] "+&r"(w1), [w2] "+&r"(w2), [w3] "+&r"(w3), [h0] "=&r"(h0), [h1] "=&r"(h1),
              [h2] "=&r"(h2), "=&d"(top), [r] "+m"(r)
            : [x] "m"(x), [b] "r"(b), "m"(*reinterpret_cast<const Limb(*)[4]>(b))
            : "rax", "cc");
        w0 = w1;
        w1 = w2;
        w2 = w3;
        w3 = top;
    }
    /// The same for every limb of a, and as many of r.
    [[gnu::always_inline]] void addRows(Limb* r, const Limb* a, std::size_t n, const Limb* b) {
#pragma GCC unroll 4
        for (std::size_t i = 0; i < n; ++i)
            addRow(r[i], a[i], b);
    }
    /// Adds b[0..4) & mask and the carry, and leaves the new one.
    [[gnu::always_inline]] void add(const Limb* b, Limb mask, Limb& carry) {
        w0 = addCarry(w0, b[0] & mask, carry);
        w1 = addCarry(w1, b[1] & mask, carry);
        w2 = addCarry(w2, b[2] & mask, carry);
        w3 = addCarry(w3, b[3] & mask, carry);
    }
    void store(Limb* r) const { r[0] = w0, r[1] = w1, r[2] = w2, r[3] = w3; }
};

/// Adds to t, of n + 4 limbs, the multiple of m that makes the lowest four zero, which are not written. top
/// carries from one call to the next.
[[gnu::always_inline]] inline void clearFour(Limb* t, const Limb* m, Limb k, Limb& top, std::size_t n) {
    Limb q[4];
    Column sum;
    const auto clear = [&](std::size_t i) {
        q[i] = sum.low * k;
        sum.addProduct(q[i], m[0]);
        sum.next();
    };
    sum.add(t[0]);
    clear(0);
    sum.add(t[1]);
    sum.addProduct(q[0], m[1]);
    clear(1);
    sum.add(t[2]);
    sum.addProduct(q[0], m[2]);
    sum.addProduct(q[1], m[1]);
    clear(2);
    sum.add(t[3]);
    sum.addProduct(q[0], m[3]);
    sum.addProduct(q[1], m[2]);
    sum.addProduct(q[2], m[1]);
    clear(3);
    Window window;
    sum.addProduct(q[1], m[3]);
    sum.addProduct(q[2], m[2]);
    sum.addProduct(q[3], m[1]);
    window.w0 = sum.next();
    sum.addProduct(q[2], m[3]);
    sum.addProduct(q[3], m[2]);
    window.w1 = sum.next();
    sum.addProduct(q[3], m[3]);
    window.w2 = sum.next();
    window.w3 = sum.low;
    window.addRows(t + 4, m + 4, n - 4, q);
    window.add(t + n, ~Limb(0), top);
    window.store(t + n);
}

} // namespace velkor
