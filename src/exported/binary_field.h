#pragma once

#include <velkor/export.h>

#include "common/memory.h"
#include "exported/field.h"
#include "exported/reducer.h"
#include "field/binary_field.h"

/// Number type of the binary fields and curves: polynomials over GF(2) in registers of m bits.
template <std::size_t m>
class TBigPoly;

/// Reduction by the polynomial of a binary field. k, a velkor::PolynomialSource, tells whose it is. The
/// degree is m, but for the fields of DSTU 7624 (m - 1).
template <std::size_t m, unsigned k>
class TPolynomialReducer : public IReducer<m, TBigPoly<m>>, public TMemAligner<16> {
protected:
    using Polynomial = velkor::AnyPolynomial<TBigReg<m>::value>;
    using Field = velkor::BinaryField<Polynomial>;

public:
    /// f has a constant term and a degree above 1.
    explicit TPolynomialReducer(const TBigReg<m>& f) : m_module(f), m_length(f.limb, f.value) {
        polynomial();
    }
    ~TPolynomialReducer() override {}

    void Reduce(const TBigReg<m>& x, TBigReg<m>& r) const override {
        velkor::Limb t[2 * TBigReg<m>::value];
        std::copy_n(x.limb, std::size(t), t);
        polynomial().reduce(t);
        std::copy_n(t, x.value, r.limb);
        r[x.value] = 0;
    }
    void Reduce(const TBigReg<m>& x, TBigReg<m>& r) { std::as_const(*this).TPolynomialReducer::Reduce(x, r); }

protected:
    /// Made for each operation, as programs give the object room for f alone.
    Polynomial polynomial() const { return Polynomial(m_module.limb); }

    /// Not used, but programs count on this room.
    alignas(16) TBigReg<m> m_aShiftedModule[k == velkor::fromCaller ? 64 : 0];
    TBigReg<m> m_module;
    velkor::ModulusLength m_length;
};

/// GF(2^d) in polynomial basis. The time of a power depends on the exponent.
template <std::size_t m, class Reducer, class Number>
class TF2mField : public Reducer, public virtual IField<m> {
    using typename Reducer::Field;
    using Element = typename Field::Element;

public:
    using Reg = TBigReg<m>;
    using Word = unsigned long;

    explicit TF2mField(const Reg& f) : Reducer(f) {}
    ~TF2mField() override {}

    const Reg& getModule() override { return this->m_module; }
    Word getModuleBitSize() override { return this->m_length.bits; }
    void modReduce(const Reg& x, Reg& r) override { Reducer::Reduce(x, r); }
    void modMul(const Reg& a, const Reg& b, Reg& r) override {
        Element e;
        field().mul(e, load(a), load(b));
        store(r, e);
    }
    void modMul(const Reg& a, Word w, Reg& r) override { modMul(a, Reg{{w}}, r); }
    void modSqr(const Reg& a, Reg& r) override {
        Element e;
        field().sqr(e, load(a));
        store(r, e);
    }
    void modShl(const Reg& a, Word n, Reg& r) override {
        Reg factor;
        modPow(Reg{{2}}, n, factor);
        modMul(a, factor, r);
    }
    void modShr(const Reg& a, Word n, Reg& r) override { velkor::shiftRight(r.limb, a.limb, n, Reg::width); }
    void modShl(const Reg& a, Reg& r) override { modMul(a, 2, r); }
    void modShr(const Reg& a, Reg& r) override { modShr(a, 1, r); }
    void modAdd(const Reg& a, const Reg& b, Reg& r) override {
        for (std::size_t i = 0; i < Reg::width; ++i)
            r[i] = a[i] ^ b[i];
    }
    void modSelfAdd(const Reg& a, Reg& r) override { modAdd(a, r, r); }
    void modAdd(const Reg& a, Word w, Reg& r) override { modAdd(a, Reg{{w}}, r); }
    void modSelfAdd(Word w, Reg& r) override { r[0] ^= w; }
    // In characteristic 2 every element is its own negative.
    void modSub(const Reg& a, const Reg& b, Reg& r) override { modAdd(a, b, r); }
    void modSelfSub(const Reg& a, Reg& r) override { modAdd(a, r, r); }
    void modSub(const Reg& a, Word w, Reg& r) override { modAdd(a, w, r); }
    void modSelfSub(Word w, Reg& r) override { r[0] ^= w; }
    void modInverse(const Reg& a, Reg& r) override {
        Element e;
        field().invert(e, load(a));
        e.limb[0] |= velkor::Limb(Field::isZero(e));
        store(r, e);
    }
    bool modSqrt(const Reg& a, Reg& r) override {
        Element e;
        field().sqrt(e, load(a));
        store(r, e);
        return true;
    }
    void modPow(const Reg& a, const Reg& e, Reg& r) override;
    void modPow(const Reg& a, Word e, Reg& r) override { modPow(a, Reg{{e}}, r); }
    int trace(const Reg& a) override { return int(field().trace(load(a))); }
    void halfTrace(const Reg& a, Reg& r) override {
        Element e;
        field().halfTrace(e, load(a));
        store(r, e);
    }
    int rand(IRNG* rng, Reg& r) override;
    int rand(Reg& r) override;
    void modNeg(Reg&) override {}
    void modNeg(const Reg& a, Reg& r) override { std::copy_n(a.limb, Reg::width, r.limb); }
    int isQuadraticResidue(const Reg&) override { return 2; }

private:
    Field field() const { return Field(this->polynomial()); }
    static Element load(const Reg& a) {
        Element e;
        Field::load(e, a.limb);
        return e;
    }
    static void store(Reg& r, const Element& e) {
        Field::store(r.limb, e);
        r[Reg::value] = 0;
    }
    /// Leaves the coefficients below the degree of f.
    void cut(Reg& r) const { velkor::truncate(r.limb, Reg::width, field().degree()); }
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
    extern template class VELKOR_API TPolynomialReducer<m, velkor::from##source>;                            \
    extern template class VELKOR_API TF2mField<m, TPolynomialReducer<m, velkor::from##source>, TBigPoly<m>>;
VELKOR_BINARY_FIELDS(VELKOR_BINARY_FIELD)
#undef VELKOR_BINARY_FIELD
