#include "bignum/barrett.h"

#include <algorithm>

#include "bignum/division.h"
#include "common/memory.h"

namespace velkor {
namespace {

/// r = t mod m for t of 2k limbs: Handbook of Applied Cryptography, algorithm 14.42. r may overlap t.
void reduceDouble(Limb* r, const Limb* t, const Limb* m, const Limb* mu, std::size_t k, std::size_t threads) {
    // Long products take no longer when they are made whole, and threads can share them.
    const bool whole = k >= teamProduct;
    // floor(t / m) is about q1 mu / 2^(64(k+1)) with q1 = floor(t / 2^(64(k-1))). Leaving out the columns of
    // q1 mu below k - 1 takes at most one more off a quotient that is at most two too small.
    const Limb* const q1 = t + k - 1;
    Limb product[2 * k + 4];
    if (whole) {
        Limb padded[k + 2];
        std::copy_n(q1, k + 1, padded);
        padded[k + 1] = 0;
        mul(product, padded, mu, k + 2, threads);
        wipe(padded, sizeof padded);
    } else {
        std::fill_n(product, 2 * k + 3, 0);
        for (std::size_t i = 0; i <= k; ++i) {
            const std::size_t from = k - 1 > i ? k - 1 - i : 0;
            product[i + k + 2] = addMul(product + i + from, mu + from, q1[i], k + 2 - from);
        }
    }
    const Limb* const q = product + k + 1;

    // Only k + 1 limbs of q m matter, as the rest is below 4m.
    Limb multiple[2 * k + 1], rest[k + 1], less[k + 1];
    if (whole) {
        mul(multiple, m, q, k, threads);
        multiple[k] += m[0] * q[k];
    } else {
        std::fill_n(multiple, k, 0);
        multiple[k] = addMul(multiple, m, q[0], k);
        for (std::size_t i = 1; i <= k; ++i)
            addMul(multiple + i, m, q[i], k + 1 - i);
    }
    sub(rest, t, multiple, k + 1);
    for (int i = 0; i < 3; ++i) {
        const Limb borrow = sub(less, rest, m, k);
        less[k] = rest[k] - borrow;
        select(rest, rest, less, maskOf(rest[k] < borrow), k + 1);
    }
    std::copy_n(rest, k, r);
    wipe(product, sizeof product);
    wipe(multiple, sizeof multiple);
    wipe(rest, sizeof rest);
    wipe(less, sizeof less);
}

} // namespace

void barrettConstant(Limb* mu, const Limb* m, std::size_t k) {
    Limb power[2 * k + 1], quotient[2 * k + 1];
    std::fill_n(power, 2 * k, 0);
    power[2 * k] = 1;
    divide(quotient, nullptr, power, 2 * k + 1, m, k);
    std::copy_n(quotient, k + 2, mu);
}

void barrettReduce(Limb* r, const Limb* x, std::size_t n, const Limb* m, const Limb* mu, std::size_t k,
                   std::size_t threads) {
    // Long numbers go in k limbs at a time, from the top.
    Limb t[2 * k];
    std::size_t left = n > 2 * k ? (n - 1) / k * k - k : 0;
    std::copy(x + left, x + n, t);
    std::fill(t + (n - left), t + 2 * k, 0);
    reduceDouble(t + k, t, m, mu, k, threads);
    while (left > 0) {
        left -= k;
        std::copy_n(x + left, k, t);
        reduceDouble(t + k, t, m, mu, k, threads);
    }
    std::copy_n(t + k, k, r);
    wipe(t, sizeof t);
}

void barrettPower(Limb* r, const Limb* a, const Limb* e, std::size_t eBits, const Limb* m, std::size_t k) {
    Limb mu[k + 2], x[k], product[2 * k];
    barrettConstant(mu, m, k);
    std::copy_n(a, k, x);
    for (std::size_t i = eBits - 1; i-- > 0;) {
        sqr(product, x, k);
        barrettReduce(x, product, 2 * k, m, mu, k);
        if (e[i / limbBits] >> i % limbBits & 1) {
            mul(product, x, a, k);
            barrettReduce(x, product, 2 * k, m, mu, k);
        }
    }
    std::copy_n(x, k, r);
}

} // namespace velkor
