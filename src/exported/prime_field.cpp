#include "exported/prime_field.h"

#include <algorithm>

#include "bignum/inverse.h"
#include "field/number_theory.h"

using namespace velkor;

template <std::size_t N, class Reducer>
void TFpField<N, Reducer>::modInverse(const Reg& a, Reg& r) {
    Reg x{};
    WipeAtExit wipeX(x);
    std::copy_n(a.limb, Reg::width, x.limb);
    Reducer::Reduce(x, x);
    inverse(r.limb, x.limb, this->m_module.limb, Reg::value);
    r[Reg::value] = 0;
}

template <std::size_t N, class Reducer>
bool TFpField<N, Reducer>::modSqrt(const Reg& a, Reg& r) {
    const bool one = a[0] == 1 && isZero(a.limb + 1, Reg::value); // the formulas may give -1
    if (!isLess(a.limb, this->m_module.limb, Reg::width) ||
        !squareRoot(r.limb, a.limb, this->m_module.limb, Reg::value))
        return false;
    if (one)
        r = wordRegister<N>(1);
    r[Reg::value] = 0;
    return true;
}

template <std::size_t N, class Reducer>
int TFpField<N, Reducer>::isQuadraticResidue(const Reg& a) {
    return jacobiSymbol(a.limb, this->m_module.limb, Reg::width);
}

#define VELKOR_CURVE_FIELD(N) template class TFpField<N, TBarrettReducer<N, TBigNum<N>>>;
#define VELKOR_SHARING_FIELD(N) template class TFpField<N, TBarrettReducer<N, TLargeNum<N>>>;
#define VELKOR_SPECIAL_FIELD(kind, N, ...)                                                                   \
    template class TFpField<N, T##kind##MersenneReducer<N, __VA_ARGS__>>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_FIELD)
VELKOR_SHARING_SIZES(VELKOR_SHARING_FIELD)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_FIELD)
