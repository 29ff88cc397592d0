#pragma once

#include "exported/field.h"
#include "exported/modular.h"
#include "exported/reducer.h"

namespace velkor {

/// GF(p) behind the common interface, less the modulus and its reduction. Time depends on the values only
/// where IField says so, and on the exponent of a power.
template <std::size_t N>
class VELKOR_API PrimeField : public ModularArithmetic<N, IField<N>> {
public:
    using typename IField<N>::Reg;
    using typename IField<N>::Word;

    void modNeg(Reg& r) override { this->modSub(this->word(0), r, r); }
    void modNeg(const Reg& a, Reg& r) override { this->modSub(this->word(0), a, r); }
    void modInverse(const Reg& a, Reg& r) override;
    bool modSqrt(const Reg& a, Reg& r) override;
    int isQuadraticResidue(const Reg& a) override;

    int rand(IRNG* rng, Reg& r) override { return this->random(rng, r); }
    int rand(Reg& r) override {
        this->randomPublic(r);
        return Ok;
    }

    int trace(const Reg&) override { return 0; }
    void halfTrace(const Reg&, Reg&) override {}
};

} // namespace velkor

/// GF(p) with p and the reduction from Reducer.
template <std::size_t N, class Reducer>
class TFpField final : public velkor::PrimeField<N>, public Reducer {
public:
    using Reg = TBigReg<N>;

    /// p is an odd prime, and the one that Reducer is made for if that is special.
    explicit TFpField(const Reg& p) : Reducer(p) {}

    const Reg& getModule() override { return this->m_module; }
    unsigned long getModuleBitSize() override { return this->m_nModuleBitSize; }
    void modReduce(const Reg& x, Reg& r) override { Reducer::Reduce(x, r); }
};

#define VELKOR_CURVE_FIELD(N) extern template class VELKOR_API TFpField<N, TBarrettReducer<N, TBigNum<N>>>;
#define VELKOR_SHARING_FIELD(N)                                                                              \
    extern template class VELKOR_API TFpField<N, TBarrettReducer<N, TLargeNum<N>>>;
#define VELKOR_SPECIAL_FIELD(kind, N, ...)                                                                   \
    extern template class VELKOR_API TFpField<N, T##kind##MersenneReducer<N, __VA_ARGS__>>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_FIELD)
VELKOR_SHARING_SIZES(VELKOR_SHARING_FIELD)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_FIELD)
#undef VELKOR_CURVE_FIELD
#undef VELKOR_SHARING_FIELD
#undef VELKOR_SPECIAL_FIELD
