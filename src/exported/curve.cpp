/*
 * Instantiates the curve classes for the same lists from which curve.h makes its extern
 * declarations, so both stay in step.
 */
#include "exported/curve.h"

#define VELKOR_CURVE(kind, N, number) template class T##kind##EllipticCurveEquationW<N, TBig##number<N>>;
#define VELKOR_KOBLITZ_CURVE(N) template class TFpKoblitzCurveEquation<N, TBigNum<N>>;
#define VELKOR_EDWARDS_CURVE(N) template class TFpDSTU9041EllipticCurveEquationE<N, TBigNum<N>>;
VELKOR_CURVES(VELKOR_CURVE)
VELKOR_KOBLITZ_CURVES(VELKOR_KOBLITZ_CURVE)
VELKOR_EDWARDS_POINTS(VELKOR_EDWARDS_CURVE)
