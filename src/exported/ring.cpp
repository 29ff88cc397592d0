#include "exported/ring.h"

#define VELKOR_RING(N, kind)                                                                                 \
    template class TIntRing<N, TBigReg<N>, TLargeNum##kind<N>,                                               \
                            TBarrettReducer##kind<N, TLargeNum##kind<N>>>;                                   \
    template class TIntMontRing<N, TBigReg<N>, TLargeNum##kind<N>,                                           \
                                TBarrettReducer##kind<N, TLargeNum##kind<N>>>;                               \
    template class TIntMontRingPre<N, TBigReg<N>, TLargeNum##kind<N>,                                        \
                                   TBarrettReducer##kind<N, TLargeNum##kind<N>>>;
VELKOR_RSA_SIZES(VELKOR_RINGS)
