#include "exported/ring.h"

#define VELKOR_RING(N)                                                                                       \
    template class TIntRing<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;                  \
    template class TIntMontRing<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;              \
    template class TIntMontRingPre<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;
VELKOR_RSA_SIZES(VELKOR_RING)
