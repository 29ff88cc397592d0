#pragma once

#include "bignum/register.h"
#include "common/memory.h"

/// Reduction by a fixed modulus. Fields and rings derive from their reducer, so its modulus is theirs. T, the
/// number type that the field computes with, only tells the instances apart.
template <std::size_t N, class T>
class IReducer {
public:
    /// r = x mod the modulus, for every x of double width. Writes the single width of r, which may be x.
    virtual void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const = 0;
    virtual ~IReducer() {}
};

/// What every reducer by an integer keeps.
template <std::size_t N, class T>
class TModulus : public IReducer<N, T>, public TMemAligner<16> {
protected:
    explicit TModulus(const TBigReg<N>& m)
        : m_module{}, m_nModuleBitSize(velkor::bitLength(m.limb, m.width)),
          m_nModuleMSB(long(m_nModuleBitSize) - 1) {
        for (std::size_t i = 0; i < m.width; ++i)
            m_module[i] = m[i];
    }

    TBigReg<N> m_module;
    unsigned long m_nModuleBitSize;
    long m_nModuleMSB; ///< index of the top set bit
};
