/*
 * Instantiates the ring templates for the sizes and the pairings of number type and reducer that
 * the header's lists name, with their code compiled here once.
 */
#include "exported/ring.h"

// The header used this name for extern declarations and then undefined it; here it stands for
// definitions, so one list drives both.
#define VELKOR_RING(N, number, reducer)                                                                      \
    template class TIntRing<N, TBigReg<N>, TLargeNum##number<N>,                                             \
                            TBarrettReducer##reducer<N, TLargeNum##number<N>>>;                              \
    template class TIntMontRing<N, TBigReg<N>, TLargeNum##number<N>,                                         \
                                TBarrettReducer##reducer<N, TLargeNum##number<N>>>;
#define VELKOR_KEY_RING(N, kind)                                                                             \
    template class TIntMontRingPre<N, TBigReg<N>, TLargeNum##kind<N>,                                        \
                                   TBarrettReducer##kind<N, TLargeNum##kind<N>>>;
VELKOR_RSA_SIZES(VELKOR_RINGS)
VELKOR_RSA_PRIME_SIZES(VELKOR_PRIME_RINGS)
