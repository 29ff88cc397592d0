#pragma once

#include "bignum/reducer.h"

namespace velkor {

/// r[0..n) = x mod p for p = 2^bits - c, c below 2^32, n the limbs of p and x of 2n limbs, of which the low 2
/// bits bits count.
void foldReduce(Limb* r, const Limb* x, std::size_t bits, Limb c, const Limb* p);

/// r[0..n) = x mod p for the primes of FIPS 186 with 192, 224, 256 and 384 bits and for p = 2^448 - 2^224 -
/// 1, x of 2n limbs.
template <std::size_t bits>
void solinasReduce(Limb* r, const Limb* x, const Limb* p);

} // namespace velkor

template <std::size_t N>
class TBigNum;

/// Reduction by 2^N - c with a small c, or by 2^448 - 2^224 - 1 where N = 448. t tells the fields of DSTU
/// 9041.
template <std::size_t N, unsigned t, unsigned c>
class TGMersenneReducer : public TModulus<N, TBigNum<N>> {
public:
    explicit TGMersenneReducer(const TBigReg<N>& m) : TModulus<N, TBigNum<N>>(m) {}

    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override {
        if constexpr (N == 448)
            velkor::solinasReduce<N>(r.limb, x.limb, this->m_module.limb);
        else
            velkor::foldReduce(r.limb, x.limb, N, c, this->m_module.limb);
        r[r.value] = 0;
    }
};

/// Reduction by the prime of FIPS 186 with N bits.
template <std::size_t N, unsigned>
class TMersenneReducer : public TModulus<N, TBigNum<N>> {
public:
    explicit TMersenneReducer(const TBigReg<N>& m) : TModulus<N, TBigNum<N>>(m) {}

    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override {
        if constexpr (N == 521)
            velkor::foldReduce(r.limb, x.limb, N, 1, this->m_module.limb);
        else
            velkor::solinasReduce<N>(r.limb, x.limb, this->m_module.limb);
        r[r.value] = 0;
    }
};
