#pragma once

#include <velkor/export.h>

#include "bignum/reducer.h"

namespace velkor {

/// r[0..n) = x mod p for p = 2^bits - c with c below 2^32, n the limbs of p. x has 2n limbs, of which only
/// the lowest 2 * bits bits count.
void foldReduce(Limb* r, const Limb* x, std::size_t bits, Limb c, const Limb* p);

/// r[0..n) = x mod p for the primes of FIPS 186 with 192, 224, 256 and 384 bits and the prime of Curve448, x
/// of 2n limbs.
template <std::size_t bits>
void solinasReduce(Limb* r, const Limb* x, const Limb* p);

} // namespace velkor

template <std::size_t N>
class TBigNum;

/// Reduction by 2^N - c with a small c, or for N = 448 by 2^448 - 2^224 - 1. t is 1 for the fields of DSTU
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

// clang-format off
/// The fields of DSTU 9041, of RFC 7748 and RFC 8032, of Poly1305, and of FIPS 186.
#define VELKOR_MERSENNE_REDUCERS(X) \
    X(G, 256, 1, 435) X(G, 256, 1, 587) X(G, 256, 1, 923) X(G, 256, 1, 1299) X(G, 256, 1, 1539) \
    X(G, 384, 1, 2147) X(G, 384, 1, 3819) X(G, 384, 1, 4283) X(G, 384, 1, 7275) X(G, 384, 1, 7467) \
    X(G, 512, 1, 875) X(G, 512, 1, 1827) X(G, 512, 1, 3459) X(G, 512, 1, 4475) X(G, 512, 1, 6579) \
    X(G, 768, 1, 9659) X(G, 768, 1, 10923) X(G, 768, 1, 12963) X(G, 768, 1, 15963) X(G, 768, 1, 22467) \
    X(G, 255, 0, 19) X(G, 448, 0, 0) X(G, 130, 0, 5) \
    X(, 192, 0) X(, 224, 0) X(, 256, 0) X(, 384, 0) X(, 521, 0)
// clang-format on
#define VELKOR_REDUCER(kind, ...) extern template class VELKOR_API T##kind##MersenneReducer<__VA_ARGS__>;
VELKOR_MERSENNE_REDUCERS(VELKOR_REDUCER)
#undef VELKOR_REDUCER
