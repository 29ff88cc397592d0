#pragma once

#include <velkor/export.h>

#include "bignum/reducer.h"
#include "bignum/sizes.h"
#include "common/check.h"

namespace velkor {

/// mu[0..k+2) = floor(2^(128k) / m) for an m of exactly k limbs.
void barrettConstant(Limb* mu, const Limb* m, std::size_t k);

/// r[0..k) = x mod m for any x of n limbs, with the constant of m. Time depends on the lengths alone.
void barrettReduce(Limb* r, const Limb* x, std::size_t n, const Limb* m, const Limb* mu, std::size_t k);

/// r = a^e mod m for a < m and an exponent of eBits > 0 bits, the top one set. Time depends on the exponent.
void barrettPower(Limb* r, const Limb* a, const Limb* e, std::size_t eBits, const Limb* m, std::size_t k);

} // namespace velkor

/// Reduction by any modulus.
template <std::size_t N, class T>
class TBarrettReducer : public TModulus<N, T> {
public:
    /// Whether m can be a modulus: not zero and without a carry limb. Whoever takes a modulus from a caller
    /// asks first.
    static bool acceptable(const TBigReg<N>& m) {
        return m[m.value] == 0 && !velkor::isZero(m.limb, m.value);
    }

    explicit TBarrettReducer(const TBigReg<N>& m)
        : TModulus<N, T>(m), m_nK(velkor::limbsFor(this->m_nModuleBitSize)) {
        velkor::check(acceptable(m), "acceptable(m)");
        velkor::barrettConstant(m_mu.limb, m.limb, m_nK);
    }
    ~TBarrettReducer() override {
        velkor::wipe(m_mu);
        velkor::wipe(this->m_module);
    }

    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override {
        velkor::barrettReduce(r.limb, x.limb, 2 * x.value, this->m_module.limb, m_mu.limb, m_nK);
        for (std::size_t i = m_nK; i < r.width; ++i)
            r[i] = 0;
    }

protected:
    TBigReg<N> m_mu;    ///< floor(2^(128k) / m)
    unsigned long m_nK; ///< k, the number of limbs of the modulus
};

template <std::size_t N>
class TBigNum;
template <std::size_t N>
class TLargeNum;

#define VELKOR_CURVE_REDUCER(N) extern template class VELKOR_API TBarrettReducer<N, TBigNum<N>>;
#define VELKOR_LARGE_REDUCER(N) extern template class VELKOR_API TBarrettReducer<N, TLargeNum<N>>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_REDUCER)
VELKOR_RSA_SIZES(VELKOR_LARGE_REDUCER)
VELKOR_SHARING_SIZES(VELKOR_LARGE_REDUCER)
#undef VELKOR_CURVE_REDUCER
#undef VELKOR_LARGE_REDUCER
