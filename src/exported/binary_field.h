/*
 * Puts arithmetic in GF(2^d) behind the exported field interface. A call on TF2mField builds a
 * RegisterField from the stored polynomial, which copies the operands into elements, computes, and
 * stores the result back into a register; sums, shifts and negation work on the registers
 * directly. TPolynomialReducer holds the polynomial and its length, and TF2mField inherits both
 * from it. Nothing but the polynomial is kept between calls, and it does not change after
 * construction.
 */
#pragma once

#include <velkor/export.h>

#include "common/draw.h"
#include "common/memory.h"
#include "exported/field.h"
#include "exported/reducer.h"
#include "field/binary_field.h"

/// Number type of the binary fields and curves: polynomials over GF(2) in registers of m bits.
template <std::size_t m>
class TBigPoly;

namespace velkor {

/// GF(2^d) by any polynomial of n limbs, for elements in registers. It is made for each operation, as
/// programs give their objects room for the polynomial alone.
template <std::size_t n>
class RegisterField {
    using Field = BinaryField<AnyPolynomial<n>>;
    using Element = typename Field::Element;

public:
    explicit RegisterField(const Limb* f) : field_(AnyPolynomial<n>(f)) {}

    /// r = x for any x of 2n limbs.
    void reduce(Limb* r, const Limb* x) const {
        // The modulus reduces in place, so x is copied first; this keeps x unchanged and lets r be
        // the same register.
        Limb t[2 * n];
        std::copy_n(x, 2 * n, t);
        field_.modulus().reduce(t);
        store(r, load(t));
    }
    void mul(Limb* r, const Limb* a, const Limb* b) const {
        // The product is built in a local element and stored last, so r may be a or b.
        Element e;
        field_.mul(e, load(a), load(b));
        store(r, e);
    }
    void sqr(Limb* r, const Limb* a) const {
        Element e;
        field_.sqr(e, load(a));
        store(r, e);
    }
    /// 1 for a = 0.
    void invert(Limb* r, const Limb* a) const {
        Element e;
        field_.invert(e, load(a));
        // The field's inverse of 0 is 0, and then this bit makes it 1. The inverse of any other
        // element is not zero, so the bit is 0 and changes nothing; no branch depends on a.
        e.limb[0] |= Limb(Field::isZero(e));
        store(r, e);
    }
    void sqrt(Limb* r, const Limb* a) const {
        Element e;
        field_.sqrt(e, load(a));
        store(r, e);
    }
    Limb trace(const Limb* a) const { return field_.trace(load(a)); }
    void halfTrace(Limb* r, const Limb* a) const {
        Element e;
        field_.halfTrace(e, load(a));
        store(r, e);
    }
    /// Time depends on the exponent.
    void power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs) const {
        const Element base = load(a);
        Element power = Field::one();
        // Square and multiply from the highest set bit down. For the exponent 5, binary 101, power
        // goes 1, a, a^2, a^4 and a^5. An exponent of 0 skips the loop and gives 1, also for a =
        // 0.
        for (std::size_t i = bitLength(e, eLimbs); i-- > 0;) {
            field_.sqr(power, power);
            if (e[i / limbBits] >> i % limbBits & 1)
                field_.mul(power, power, base);
        }
        store(r, power);
    }

private:
    static Element load(const Limb* a) {
        Element e;
        Field::load(e, a);
        return e;
    }
    // r needs room for n + 1 limbs: the one above the element is cleared, and those further up
    // keep what they held.
    static void store(Limb* r, const Element& e) {
        Field::store(r, e);
        r[n] = 0;
    }

    Field field_;
};

} // namespace velkor

/// Reduction by the polynomial of a binary field. k, a velkor::PolynomialSource, tells whose it is. The
/// degree is m, but for the fields of DSTU 7624 (m - 1).
template <std::size_t m, unsigned k>
class TPolynomialReducer : public IReducer<m, TBigPoly<m>>, public TMemAligner<16> {
protected:
    using Field = velkor::RegisterField<TBigReg<m>::value>;

public:
    /// f has a constant term and a degree above 1.
    explicit TPolynomialReducer(const TBigReg<m>& f) : m_module(f), m_length(f.limb, f.value) {
        // Runs the construction that each later operation repeats, so a polynomial that it refuses
        // is met here and not in the first operation.
        Field{f.limb};
    }
    ~TPolynomialReducer() override {}
    void Reduce(const TBigReg<m>& x, TBigReg<m>& r) const override {
        Field(m_module.limb).reduce(r.limb, x.limb);
    }
    // Calls on an object that is not const choose this overload, as modReduce does; the result is
    // that of the const one.
    void Reduce(const TBigReg<m>& x, TBigReg<m>& r) { Field(m_module.limb).reduce(r.limb, x.limb); }

protected:
    /// Not used, but programs count on this room.
    alignas(16) TBigReg<m> m_aShiftedModule[k == velkor::fromCaller ? 64 : 0];
    // Its offset depends on k: 64 registers stand before it for fromCaller, none otherwise.
    TBigReg<m> m_module;
    velkor::ModulusLength m_length;
};

/// GF(2^d) in polynomial basis. The time of a power depends on the exponent.
template <std::size_t m, class Reducer, class Number>
class TF2mField : public Reducer, public virtual IField<m> {
    using typename Reducer::Field;

public:
    using Reg = TBigReg<m>;
    using Word = unsigned long;

    explicit TF2mField(const Reg& f) : Reducer(f) {}
    ~TF2mField() override {}

    const Reg& getModule() override { return this->m_module; }
    Word getModuleBitSize() override { return this->m_length.bits; }
    void modReduce(const Reg& x, Reg& r) override { Reducer::Reduce(x, r); }
    void modMul(const Reg& a, const Reg& b, Reg& r) override {
        Field(this->m_module.limb).mul(r.limb, a.limb, b.limb);
    }
    // The word is a polynomial too: bit i is the coefficient of x^i.
    void modMul(const Reg& a, Word w, Reg& r) override { modMul(a, Reg{{w}}, r); }
    void modSqr(const Reg& a, Reg& r) override { Field(this->m_module.limb).sqr(r.limb, a.limb); }
    // 2 is the polynomial x, so factor becomes x^n reduced, and n may exceed the degree. For n = 3
    // it is 8, that is x^3, as long as the degree is above 3.
    void modShl(const Reg& a, Word n, Reg& r) override {
        Reg factor;
        modPow(Reg{{2}}, n, factor);
        modMul(a, factor, r);
    }
    // Not a division by x in the field: the lowest n coefficients are lost. The full width is
    // shifted, so a has to be zero above the element.
    void modShr(const Reg& a, Word n, Reg& r) override { velkor::shiftRight(r.limb, a.limb, n, Reg::width); }
    void modShl(const Reg& a, Reg& r) override { modMul(a, 2, r); }
    void modShr(const Reg& a, Reg& r) override { modShr(a, 1, r); }
    // Addition is xor, which cannot raise the degree, so no reduction follows.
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
    void modInverse(const Reg& a, Reg& r) override { Field(this->m_module.limb).invert(r.limb, a.limb); }
    // Squaring is a bijection in GF(2^d): each element has exactly one root, and there is no
    // failure to report.
    bool modSqrt(const Reg& a, Reg& r) override {
        Field(this->m_module.limb).sqrt(r.limb, a.limb);
        return true;
    }
    // The exponent is read over the full width of its register, so anything left above its value
    // counts as part of it.
    void modPow(const Reg& a, const Reg& e, Reg& r) override {
        Field(this->m_module.limb).power(r.limb, a.limb, e.limb, Reg::width);
    }
    void modPow(const Reg& a, Word e, Reg& r) override {
        Field(this->m_module.limb).power(r.limb, a.limb, &e, 1);
    }
    int trace(const Reg& a) override { return int(Field(this->m_module.limb).trace(a.limb)); }
    // For an odd degree and an a of trace 0, the result z solves z^2 + z = a.
    void halfTrace(const Reg& a, Reg& r) override { Field(this->m_module.limb).halfTrace(r.limb, a.limb); }
    int rand(IRNG* rng, Reg& r) override {
        velkor::setWord(r.limb, 0, Reg::width);
        // For m = 163 this draws 21 bytes, or 168 bits, and truncate cuts off the surplus. No
        // subtraction follows, as each polynomial below the degree is an element already. The
        // generator's code comes back only after the cut, so callers must look at it before they
        // use r.
        const int code = velkor::draw(rng, r.limb, (m + 7) / 8);
        velkor::truncate(r.limb, Reg::width, std::size_t(this->m_length.top));
        return code;
    }
    int rand(Reg& r) override {
        velkor::publicLimbs(r.limb, Reg::value);
        velkor::truncate(r.limb, Reg::width, std::size_t(this->m_length.top));
        return velkor::Ok;
    }
    void modNeg(Reg&) override {}
    void modNeg(const Reg& a, Reg& r) override { std::copy_n(a.limb, Reg::width, r.limb); }
    int isQuadraticResidue(const Reg&) override { return 2; }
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
// Including files take these instances from the library instead of making their own. A new pair in
// the list reaches binary_field.cpp as well, which defines the macro again under the same name;
// hence the #undef.
VELKOR_BINARY_FIELDS(VELKOR_BINARY_FIELD)
#undef VELKOR_BINARY_FIELD
