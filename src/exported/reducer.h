#pragma once

#include <algorithm>

#include "bignum/barrett.h"
#include "common/check.h"
#include "common/memory.h"
#include "exported/modular.h"
#include "exported/number.h"

/// Reduction by a fixed modulus. Fields and rings derive from their reducer, so its modulus is theirs. T, the
/// number type that the field computes with, only tells the instances apart. Programs link to Reduce with and
/// without const.
template <std::size_t N, class T>
class IReducer {
public:
    /// r = x mod the modulus, for every x of double width. Writes the single width of r, which may be x.
    virtual void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const = 0;
    virtual ~IReducer() {}
};

namespace velkor {

/// How many bits a modulus has, and the index of the topmost.
struct ModulusLength {
    unsigned long bits;
    long top;

    ModulusLength(const Limb* m, std::size_t n) : bits(bitLength(m, n)), top(long(bits) - 1) {}
};

} // namespace velkor

/// Reduction by any modulus. What makes it is not inlined into the many rings and fields.
template <std::size_t N, class T>
class TBarrettReducer : public IReducer<N, T>, public TMemAligner<16> {
public:
    /// Whether m can be a modulus: not zero and without a carry limb. Whoever takes a modulus from a caller
    /// asks first.
    static bool acceptable(const TBigReg<N>& m) {
        return m[m.value] == 0 && !velkor::isZero(m.limb, m.value);
    }

    [[gnu::noinline]] explicit TBarrettReducer(const TBigReg<N>& m)
        : m_nK(velkor::limbsFor(velkor::bitLength(m.limb, m.width))), m_length(m.limb, m.width) {
        velkor::check(acceptable(m), "acceptable(m)");
        std::copy_n(m.limb, m.width, m_module.limb);
        velkor::barrettConstant(m_mu.limb, m.limb, m_nK);
    }
    ~TBarrettReducer() override {
        velkor::wipe(m_mu);
        velkor::wipe(m_module);
    }

    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override { reduce(x, r, 1); }
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) { reduce(x, r, 1); }

protected:
    void reduce(const TBigReg<N>& x, TBigReg<N>& r, std::size_t threads) const {
        velkor::reduceMod(r.limb, x.limb, m_module.limb, m_mu.limb, x.width, threads);
    }

    alignas(16) TBigReg<N> m_mu = {}; ///< floor(2^(128k) / m) for the k limbs of m
    TBigReg<N> m_module = {};
    unsigned long m_nK, m_nKMinus1 = m_nK - 1, m_nKPlus1 = m_nK + 1;
    velkor::ModulusLength m_length;
};

/// The same by two threads, and by all that are to be had, where that pays.
template <std::size_t N, class T>
class TBarrettReducer2x : public TBarrettReducer<N, T> {
public:
    using TBarrettReducer<N, T>::TBarrettReducer;
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override { this->reduce(x, r, 2); }
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) { this->reduce(x, r, 2); }
};
template <std::size_t N, class T>
class TBarrettReducerMx : public TBarrettReducer<N, T> {
public:
    using TBarrettReducer<N, T>::TBarrettReducer;
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override { this->reduce(x, r, ~std::size_t(0)); }
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) { this->reduce(x, r, ~std::size_t(0)); }
};

namespace velkor {

/// Reduction by one prime. Programs give these objects room for the prime, and none for Barrett's constant.
template <std::size_t N>
class PlainReducer : public IReducer<N, TBigNum<N>>, public TMemAligner<16> {
protected:
    explicit PlainReducer(const TBigReg<N>& p) : m_length(p.limb, p.width) {
        check(TBarrettReducer<N, TBigNum<N>>::acceptable(p), "acceptable(p)");
        std::copy_n(p.limb, p.width, m_module.limb);
    }
    void reduce(const TBigReg<N>& x, TBigReg<N>& r) const {
        divide(nullptr, r.limb, x.limb, 2 * x.value, m_module.limb, r.width);
    }

    alignas(16) TBigReg<N> m_module = {};
    ModulusLength m_length;
};

} // namespace velkor

/// Reduction by 2^N - c, or for N = 448 by 2^448 - 2^224 - 1. t is 1 for the fields of DSTU 9041.
template <std::size_t N, unsigned t, unsigned c>
class TGMersenneReducer : public velkor::PlainReducer<N> {
public:
    explicit TGMersenneReducer(const TBigReg<N>& p) : velkor::PlainReducer<N>(p) {}
    ~TGMersenneReducer() override {}
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override { this->reduce(x, r); }
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) { this->reduce(x, r); }

private:
    unsigned long m_c = c;
};

/// Reduction by the prime of FIPS 186 with N bits.
template <std::size_t N, unsigned>
class TMersenneReducer : public velkor::PlainReducer<N> {
public:
    explicit TMersenneReducer(const TBigReg<N>& p) : velkor::PlainReducer<N>(p) {}
    ~TMersenneReducer() override {}
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) const override { this->reduce(x, r); }
    void Reduce(const TBigReg<N>& x, TBigReg<N>& r) { this->reduce(x, r); }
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

#define VELKOR_CURVE_REDUCER(N) extern template class VELKOR_API TBarrettReducer<N, TBigNum<N>>;
#define VELKOR_LARGE_REDUCER(N) extern template class VELKOR_API TBarrettReducer<N, TLargeNum<N>>;
#define VELKOR_SHARED_REDUCERS(N)                                                                            \
    extern template class VELKOR_API TBarrettReducer<N, TLargeNum2x<N>>;                                     \
    extern template class VELKOR_API TBarrettReducer<N, TLargeNumMx<N>>;                                     \
    extern template class VELKOR_API TBarrettReducer2x<N, TLargeNum2x<N>>;                                   \
    extern template class VELKOR_API TBarrettReducerMx<N, TLargeNumMx<N>>;
#define VELKOR_PRIME_REDUCERS(N)                                                                             \
    extern template class VELKOR_API TBarrettReducer2x<N, TLargeNum<N>>;                                     \
    extern template class VELKOR_API TBarrettReducer2x<N, TLargeNumMx<N>>;                                   \
    extern template class VELKOR_API TBarrettReducerMx<N, TLargeNum<N>>;                                     \
    extern template class VELKOR_API TBarrettReducerMx<N, TLargeNum2x<N>>;
#define VELKOR_SPECIAL_REDUCER(kind, ...)                                                                    \
    extern template class VELKOR_API T##kind##MersenneReducer<__VA_ARGS__>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_REDUCER)
VELKOR_RSA_SIZES(VELKOR_LARGE_REDUCER)
VELKOR_RSA_SIZES(VELKOR_SHARED_REDUCERS)
VELKOR_RSA_PRIME_SIZES(VELKOR_PRIME_REDUCERS)
VELKOR_SHARING_SIZES(VELKOR_LARGE_REDUCER)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_REDUCER)
#undef VELKOR_CURVE_REDUCER
#undef VELKOR_LARGE_REDUCER
#undef VELKOR_SHARED_REDUCERS
#undef VELKOR_PRIME_REDUCERS
#undef VELKOR_SPECIAL_REDUCER
