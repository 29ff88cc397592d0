#include "exported/number_theory.h"

#define VELKOR_NUMBER_THEORY(N) template class TNumberTheory<N, TBigNum<N>>;
VELKOR_PRIME_FIELD_SIZES(VELKOR_NUMBER_THEORY)

#define VELKOR_RECODING(N, kind)                                                                             \
    template void TNumberTheory<N, TLargeNum##kind<N>>::bin2wNAF(unsigned long, const TBigReg<N>&,           \
                                                                 unsigned char*, unsigned long&);
VELKOR_RSA_SIZES(VELKOR_RECODINGS)
