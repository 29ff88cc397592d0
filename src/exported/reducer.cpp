/*
 * Compiles the reducers for each size and number type that the header declares extern. The size
 * lists choose the instances, and each macro turns one entry into its classes.
 */
#include "exported/reducer.h"

#define VELKOR_CURVE_REDUCER(N) template class TBarrettReducer<N, TBigNum<N>>;
#define VELKOR_LARGE_REDUCER(N) template class TBarrettReducer<N, TLargeNum<N>>;
// The plain TBarrettReducer is listed beside the threaded classes because instantiating a class
// does not instantiate its base.
#define VELKOR_SHARED_REDUCERS(N)                                                                            \
    template class TBarrettReducer<N, TLargeNum2x<N>>;                                                       \
    template class TBarrettReducer<N, TLargeNumMx<N>>;                                                       \
    template class TBarrettReducer2x<N, TLargeNum2x<N>>;                                                     \
    template class TBarrettReducerMx<N, TLargeNumMx<N>>;
// These are the mixed pairs, in which the reducer and the number type stand for different thread
// counts; the matching ones are above.
#define VELKOR_PRIME_REDUCERS(N)                                                                             \
    template class TBarrettReducer2x<N, TLargeNum<N>>;                                                       \
    template class TBarrettReducer2x<N, TLargeNumMx<N>>;                                                     \
    template class TBarrettReducerMx<N, TLargeNum<N>>;                                                       \
    template class TBarrettReducerMx<N, TLargeNum2x<N>>;
// Here the size is part of the variable arguments: (G, 255, 0, 19) gives TGMersenneReducer<255, 0,
// 19>.
#define VELKOR_SPECIAL_REDUCER(kind, ...) template class T##kind##MersenneReducer<__VA_ARGS__>;
// An instance may be defined only once, so the RSA and sharing lists, which both feed
// VELKOR_LARGE_REDUCER, must have no size in common.
VELKOR_CURVE_SIZES(VELKOR_CURVE_REDUCER)
VELKOR_RSA_SIZES(VELKOR_LARGE_REDUCER)
VELKOR_RSA_SIZES(VELKOR_SHARED_REDUCERS)
VELKOR_RSA_PRIME_SIZES(VELKOR_PRIME_REDUCERS)
VELKOR_SHARING_SIZES(VELKOR_LARGE_REDUCER)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_REDUCER)
