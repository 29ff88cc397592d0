#include "field/number_theory.h"

#include <algorithm>
#include <utility>

namespace velkor {

int jacobiSymbol(Limb* a, Limb* n, std::size_t limbs) {
    if (n[0] % 2 == 0 || compare(a, n, limbs) > 0)
        return 2;
    int symbol = 1;
    for (;;) {
        while (limbs > 1 && (a[limbs - 1] | n[limbs - 1]) == 0)
            --limbs;
        if (isZero(a, limbs))
            break;
        while (a[0] == 0) { // an even number of factors 2
            std::copy(a + 1, a + limbs, a);
            a[limbs - 1] = 0;
        }
        // (2/n) = -1 for n = 3, 5 (mod 8)
        if (const int twos = __builtin_ctzl(a[0])) {
            for (std::size_t i = 0; i + 1 < limbs; ++i)
                a[i] = a[i] >> twos | a[i + 1] << (limbBits - std::size_t(twos));
            a[limbs - 1] >>= twos;
            if (twos % 2 && (n[0] % 8 == 3 || n[0] % 8 == 5))
                symbol = -symbol;
        }
        // (a/n) = (n/a), with the other sign when both are 3 (mod 4)
        if (compare(a, n, limbs) < 0) {
            std::swap(a, n);
            if (a[0] % 4 == 3 && n[0] % 4 == 3)
                symbol = -symbol;
        }
        sub(a, a, n, limbs);
    }
    return n[0] == 1 && isZero(n + 1, limbs - 1) ? symbol : 0;
}

} // namespace velkor
