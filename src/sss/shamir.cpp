#include "sss/shamir.h"

#include <algorithm>

#include "bignum/division.h"
#include "bignum/inverse.h"
#include "bignum/modular.h"
#include "common/memory.h"

namespace velkor {
namespace {

/// r = r w + a mod p.
void mulAddWord(Limb* r, Limb w, const Limb* a, const Limb* p, std::size_t n) {
    Limb t[maxLimbs + 1];
    std::copy_n(a, n, t);
    t[n] = addMul(t, r, w, n);
    divide(nullptr, r, t, n + 1, p, n);
    wipe(t, (n + 1) * sizeof(Limb));
}

/// r = a b mod p.
void mulMod(Limb* r, const Limb* a, const Limb* b, const Limb* p, std::size_t n) {
    Limb t[2 * maxLimbs];
    mul(t, a, b, n);
    divide(nullptr, r, t, 2 * n, p, n);
    wipe(t, 2 * n * sizeof(Limb));
}

} // namespace

void makeShare(Limb* y, Limb x, const Limb* s, const Limb* a, std::size_t k, const Limb* p, std::size_t n) {
    std::fill_n(y, n, 0);
    while (k-- > 1)
        mulAddWord(y, x, a + (k - 1) * n, p, n);
    mulAddWord(y, x, s, p, n);
}

// Lagrange's sum at zero, of y[i] / (x[i] * product of x[j] - x[i] over all j but i), times all x. The sum is
// kept as one fraction: there is a single inversion at the end.
bool joinShares(Limb* s, const Limb* x, const Limb* y, std::size_t k, const Limb* p, std::size_t n) {
    static constexpr Limb zero[maxLimbs] = {};
    SecureArray<Limb> work(4 * n);
    Limb *const top = work.data(), *const bottom = top + n, *const term = top + 2 * n,
                *const divisor = top + 3 * n;
    bottom[0] = 1;
    for (std::size_t i = 0; i < k; ++i) {
        std::copy_n(y + i * n, n, term);
        std::fill_n(divisor, n, 0);
        divisor[0] = x[i];
        bool negative = false;
        for (std::size_t j = 0; j < k; ++j) {
            if (j == i)
                continue;
            mulAddWord(divisor, x[j] < x[i] ? x[i] - x[j] : x[j] - x[i], zero, p, n);
            negative ^= x[j] < x[i];
        }
        if (negative)
            subMod(term, zero, term, p, n);
        mulMod(term, term, bottom, p, n);
        mulMod(top, top, divisor, p, n);
        addMod(top, top, term, p, n);
        mulMod(bottom, bottom, divisor, p, n);
    }
    for (std::size_t i = 0; i < k; ++i)
        mulAddWord(top, x[i], zero, p, n);
    const bool distinct = inverse(bottom, bottom, p, n);
    mulMod(s, top, bottom, p, n);
    return distinct;
}

} // namespace velkor
