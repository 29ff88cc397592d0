/*
 * Recodes a number into signed digits with a sliding window of w bits, and compiles the number
 * theory classes for their sizes. The recoding eats a copy of the number from the low end, one
 * digit and one bit a round, until it is 0.
 */
#include "exported/number_theory.h"

#include <algorithm>

std::size_t velkor::recode(std::size_t w, const Limb* k, std::size_t n, unsigned char* digits) {
    Limb x[n];
    std::copy_n(k, n, x);
    std::size_t count = 0;
    for (; !isZero(x, n); ++count) {
        const Limb low = x[0] & ((1ul << w) - 1), half = 1ul << (w - 1);
        digits[count] = low % 2 == 0 ? 0 : static_cast<unsigned char>(low);
        if (low % 2 == 1 && low < half)
            x[0] -= low;
        else if (low % 2 == 1) {
            // A window of half or more becomes a negative digit, stored as a two's complement
            // byte, and the number is rounded up to make good for it. For w = 3 and k = 7 the
            // digit is 7 - 8 = -1 and x becomes 8, then 4, 2, 1: the digits are -1, 0, 0, 1, one
            // more than k has bits.
            digits[count] = static_cast<unsigned char>(low - 2 * half);
            // The sum can pass the top value limb, which is why callers give n with the carry limb
            // included.
            addWord(x, x, 2 * half - low, n);
        }
        shiftRight(x, x, 1, n);
    }
    wipe(x, sizeof x);
    return count;
}

#define VELKOR_NUMBER_THEORY(N) template class TNumberTheory<N, TBigNum<N>>;
// VELKOR_RECODINGS comes from the header, which leaves it defined, and expands through the
// VELKOR_RECODING given anew below.
VELKOR_PRIME_FIELD_SIZES(VELKOR_NUMBER_THEORY)

#define VELKOR_RECODING(N, kind)                                                                             \
    template void TNumberTheory<N, TLargeNum##kind<N>>::bin2wNAF(unsigned long, const TBigReg<N>&,           \
                                                                 unsigned char*, unsigned long&);
VELKOR_RSA_SIZES(VELKOR_RECODINGS)
