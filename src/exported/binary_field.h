#pragma once

#include <velkor/export.h>

#include "common/memory.h"
#include "exported/field.h"
#include "field/binary_field.h"

namespace velkor {

/// GF(2^d) in polynomial basis behind the common interface, with registers of m bits.
template <std::size_t m>
class VELKOR_API PolynomialField : public IField<m>, public TMemAligner<16> {
    using Field = BinaryField<AnyPolynomial<TBigReg<m>::value>>;
    using Element = typename Field::Element;

public:
    using typename IField<m>::Reg;
    using typename IField<m>::Word;

    /// f is the field polynomial. It has a constant term.
    explicit PolynomialField(const Reg& f) : module_(f), field_(AnyPolynomial<Reg::value>(f.limb)) {}

    const Reg& getModule() override { return module_; }
    Word getModuleBitSize() override { return field_.degree() + 1; }

    void modReduce(const Reg& x, Reg& r) override {
        Limb t[2 * Reg::value];
        std::copy_n(x.limb, std::size(t), t);
        Element e;
        field_.modulus().template reduce<2 * Reg::value * limbBits>(t);
        std::copy_n(t, Field::limbs, e.limb);
        store(r, e);
    }
    void modMul(const Reg& a, const Reg& b, Reg& r) override {
        Element e;
        field_.mul(e, load(a), load(b));
        store(r, e);
    }
    void modMul(const Reg& a, Word w, Reg& r) override {
        Element e;
        field_.mul(e, load(a), {{w}});
        store(r, e);
    }
    void modSqr(const Reg& a, Reg& r) override {
        Element e;
        field_.sqr(e, load(a));
        store(r, e);
    }
    void modShl(const Reg& a, Word n, Reg& r) override {
        Element e;
        pow(e, {{2}}, &n, 1);
        field_.mul(e, e, load(a));
        store(r, e);
    }
    void modShl(const Reg& a, Reg& r) override { modMul(a, 2, r); }
    void modShr(const Reg& a, Word n, Reg& r) override { shiftRight(r.limb, a.limb, n, Reg::width); }
    void modShr(const Reg& a, Reg& r) override { modShr(a, 1, r); }
    void modAdd(const Reg& a, const Reg& b, Reg& r) override {
        for (std::size_t i = 0; i < Reg::width; ++i)
            r[i] = a[i] ^ b[i];
    }
    void modAdd(const Reg& a, Word w, Reg& r) override {
        modNeg(a, r);
        r[0] ^= w;
    }
    void modSelfAdd(const Reg& a, Reg& r) override { modAdd(a, r, r); }
    void modSelfAdd(Word w, Reg& r) override { r[0] ^= w; }
    // In characteristic 2 every element is its own negative.
    void modSub(const Reg& a, const Reg& b, Reg& r) override { modAdd(a, b, r); }
    void modSub(const Reg& a, Word w, Reg& r) override { modAdd(a, w, r); }
    void modSelfSub(const Reg& a, Reg& r) override { modAdd(a, r, r); }
    void modSelfSub(Word w, Reg& r) override { r[0] ^= w; }
    void modNeg(Reg&) override {}
    void modNeg(const Reg& a, Reg& r) override { std::copy(a.limb, a.limb + Reg::width, r.limb); }

    void modInverse(const Reg& a, Reg& r) override {
        Element e;
        field_.invert(e, load(a));
        e.limb[0] |= Limb(Field::isZero(e));
        store(r, e);
    }
    bool modSqrt(const Reg& a, Reg& r) override {
        Element e;
        field_.sqrt(e, load(a));
        store(r, e);
        return true;
    }
    void modPow(const Reg& a, const Reg& e, Reg& r) override {
        Element power;
        pow(power, load(a), e.limb, Reg::width);
        store(r, power);
    }
    void modPow(const Reg& a, Word e, Reg& r) override {
        Element power;
        pow(power, load(a), &e, 1);
        store(r, power);
    }
    int rand(IRNG* rng, Reg& r) override;
    int rand(Reg& r) override;
    int trace(const Reg& a) override { return int(field_.trace(load(a))); }
    void halfTrace(const Reg& a, Reg& r) override {
        Element e;
        field_.halfTrace(e, load(a));
        store(r, e);
    }
    int isQuadraticResidue(const Reg&) override { return 2; }

private:
    static Element load(const Reg& a) {
        Element e;
        std::copy(a.limb, a.limb + Field::limbs, e.limb);
        return e;
    }
    static void store(Reg& r, const Element& e) {
        std::copy(e.limb, e.limb + Field::limbs, r.limb);
        std::fill(r.limb + Field::limbs, r.limb + Reg::width, 0);
    }
    /// r = a^e. Time depends on e.
    void pow(Element& r, const Element& a, const Limb* e, std::size_t n) const {
        Element power = Field::one();
        for (std::size_t i = bitLength(e, n); i-- > 0;) {
            field_.sqr(power, power);
            if (e[i / limbBits] >> i % limbBits & 1)
                field_.mul(power, power, a);
        }
        r = power;
    }
    /// Leaves the coefficients below the degree of f.
    void cut(Reg& r) const;

    Reg module_;
    Field field_;
};

} // namespace velkor

/// Number type of the binary fields and curves: polynomials over GF(2) in registers of m bits.
template <std::size_t m>
struct TBigPoly;

/// Names the binary fields with registers of m bits by the source of their polynomial.
template <std::size_t m, velkor::PolynomialSource source>
struct TPolynomialReducer;

/// The degree is m, but for the fields of DSTU 7624 (m - 1).
template <std::size_t m, class Reducer, class Number>
class TF2mField final : public velkor::PolynomialField<m> {
    using velkor::PolynomialField<m>::PolynomialField;
};

// clang-format off
#define VELKOR_BINARY_FIELDS(X) \
    X(163, DSTU4145) X(167, DSTU4145) X(173, DSTU4145) X(179, DSTU4145) X(191, DSTU4145) X(233, DSTU4145) \
    X(257, DSTU4145) X(307, DSTU4145) X(367, DSTU4145) X(431, DSTU4145) \
    X(163, FIPS186) X(233, FIPS186) X(283, FIPS186) X(409, FIPS186) X(571, FIPS186) \
    X(129, DSTU7624) X(257, DSTU7624) X(513, DSTU7624) \
    X(163, Caller) X(167, Caller) X(173, Caller) X(179, Caller) X(191, Caller) X(233, Caller) X(257, Caller) \
    X(283, Caller) X(307, Caller) X(367, Caller) X(409, Caller) X(431, Caller) X(571, Caller)
// clang-format on
#define VELKOR_BINARY_FIELD(m, source)                                                                       \
    extern template class VELKOR_API TF2mField<m, TPolynomialReducer<m, velkor::from##source>, TBigPoly<m>>;
VELKOR_BINARY_FIELDS(VELKOR_BINARY_FIELD)
#undef VELKOR_BINARY_FIELD
