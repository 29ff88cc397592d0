#include "bignum/limbs.h"

namespace velkor {

void mul(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i)
        r[i] = 0;
    for (std::size_t i = 0; i < n; ++i) {
        Limb carry = 0;
        for (std::size_t j = 0; j < n; ++j) {
            const DoubleLimb t = DoubleLimb(a[i]) * b[j] + r[i + j] + carry;
            r[i + j] = Limb(t);
            carry = Limb(t >> limbBits);
        }
        r[i + n] = carry;
    }
}

void sqr(Limb* r, const Limb* a, std::size_t n) { mul(r, a, a, n); }

} // namespace velkor
