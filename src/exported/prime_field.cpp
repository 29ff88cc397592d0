/*
 * Compiles the prime field class for each pairing of size and reducer that the header declares
 * extern.
 */
#include "exported/prime_field.h"

#define VELKOR_CURVE_FIELD(N) template class TFpField<N, TBarrettReducer<N, TBigNum<N>>>;
#define VELKOR_SHARING_FIELD(N) template class TFpField<N, TBarrettReducer<N, TLargeNum<N>>>;
// An empty kind names TMersenneReducer, and G names TGMersenneReducer.
#define VELKOR_SPECIAL_FIELD(kind, N, ...)                                                                   \
    template class TFpField<N, T##kind##MersenneReducer<N, __VA_ARGS__>>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_FIELD)
VELKOR_SHARING_SIZES(VELKOR_SHARING_FIELD)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_FIELD)
