#include "exported/number_theory.h"

#define VELKOR_NUMBER_THEORY(N) template class TNumberTheory<N, TBigNum<N>>;
VELKOR_CURVE_SIZES(VELKOR_NUMBER_THEORY)
