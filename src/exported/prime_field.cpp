#include "exported/prime_field.h"

#include <algorithm>
#include <cstdlib>

#include "bignum/inverse.h"
#include "bignum/modular.h"
#include "bignum/montgomery.h"
#include "bignum/random.h"
#include "field/number_theory.h"

namespace velkor {

template <std::size_t N>
void PrimeField<N>::modMul(const Reg& a, const Reg& b, Reg& r) {
    Reg product;
    WipeAtExit wipeProduct(product);
    mul(product.limb, a.limb, b.limb, Reg::value);
    this->modReduce(product, r);
}

template <std::size_t N>
void PrimeField<N>::modSqr(const Reg& a, Reg& r) {
    Reg square;
    WipeAtExit wipeSquare(square);
    sqr(square.limb, a.limb, Reg::value);
    this->modReduce(square, r);
}

template <std::size_t N>
void PrimeField<N>::modShl(const Reg& a, Word n, Reg& r) {
    Reg factor;
    modPow(word(2), n, factor);
    modMul(a, factor, r);
}

template <std::size_t N>
void PrimeField<N>::modShr(const Reg& a, Word n, Reg& r) {
    shiftRight(r.limb, a.limb, n, Reg::width);
}

template <std::size_t N>
void PrimeField<N>::modAdd(const Reg& a, const Reg& b, Reg& r) {
    addMod(r.limb, a.limb, b.limb, modulus(), Reg::width);
}

template <std::size_t N>
void PrimeField<N>::modSub(const Reg& a, const Reg& b, Reg& r) {
    subMod(r.limb, a.limb, b.limb, modulus(), Reg::width);
}

template <std::size_t N>
void PrimeField<N>::modInverse(const Reg& a, Reg& r) {
    Reg x{};
    WipeAtExit wipeX(x);
    std::copy_n(a.limb, Reg::width, x.limb);
    this->modReduce(x, x);
    inverse(r.limb, x.limb, modulus(), Reg::value);
    r[Reg::value] = 0;
}

template <std::size_t N>
bool PrimeField<N>::modSqrt(const Reg& a, Reg& r) {
    const bool one = a[0] == 1 && isZero(a.limb + 1, Reg::value); // the formulas may give -1
    if (!isLess(a.limb, modulus(), Reg::width) || !squareRoot(r.limb, a.limb, modulus(), Reg::value))
        return false;
    if (one)
        r = word(1);
    r[Reg::value] = 0;
    return true;
}

template <std::size_t N>
void PrimeField<N>::modPow(const Reg& a, const Reg& e, Reg& r) {
    const std::size_t bits = bitLength(e.limb, Reg::width);
    Reg x = bits == 0 ? word(1) : a;
    if (bits > 1) {
        std::fill(x.limb + Reg::value, std::end(x.limb), 0);
        this->modReduce(x, x);
        power(x.limb, x.limb, e.limb, limbsFor(bits), modulus(), Reg::value);
    }
    std::copy_n(x.limb, Reg::width, r.limb);
}

template <std::size_t N>
int PrimeField<N>::isQuadraticResidue(const Reg& a) {
    return jacobiSymbol(a.limb, modulus(), Reg::width);
}

template <std::size_t N>
int PrimeField<N>::rand(IRNG* rng, Reg& r) {
    Reg x{};
    WipeAtExit wipeX(x);
    const int code = draw(rng, x.limb, (N + 7) / 8);
    cutBelow(x.limb, modulus(), Reg::width);
    std::copy_n(x.limb, Reg::width, r.limb);
    return code;
}

template <std::size_t N>
int PrimeField<N>::rand(Reg& r) {
    for (std::size_t i = 0; i < Reg::value; ++i) {
        r[i] = 0;
        for (int part = 0; part < 4; ++part)
            r[i] = r[i] << 16 | Word(std::rand());
    }
    cutBelow(r.limb, modulus(), Reg::width);
    return Ok;
}

} // namespace velkor

#define VELKOR_CURVE_FIELD(N) template class TFpField<N, TBarrettReducer<N, TBigNum<N>>>;
#define VELKOR_SHARING_FIELD(N) template class TFpField<N, TBarrettReducer<N, TLargeNum<N>>>;
#define VELKOR_SPECIAL_FIELD(kind, N, ...)                                                                   \
    template class TFpField<N, T##kind##MersenneReducer<N, __VA_ARGS__>>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_FIELD)
VELKOR_SHARING_SIZES(VELKOR_SHARING_FIELD)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_FIELD)
