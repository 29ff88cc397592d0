/*
 * Puts binary-field arithmetic behind the register interface that the rest of the program calls.
 * Products, powers, roots and inverses load the low limbs of a register into a local Element, let
 * field_ compute on it, and store the result with the limbs above cleared. Because that result is
 * local until the end, r may be the same register as an operand. Addition and subtraction skip the
 * Element and xor whole registers, which relies on the cleared upper limbs. The polynomial is set
 * in the constructor and serves all later calls.
 */
#pragma once

#include <memory>
#include <stdlib.h>

#include "common/draw.h"
#include "common/memory.h"
#include "field/binary_field.h"
#include "field/field.h"

// The general template is only declared, so arguments that match no specialization fail to compile
// when used.
template <std::size_t m, class Reducer, class Number>
class TF2mField;

/// GF(2^d) in polynomial basis behind the common interface, d = m but for the fields of DSTU 7624 (m - 1).
template <std::size_t m, velkor::PolynomialSource source>
class TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>> final : public IField<m>,
                                                                       public TMemAligner<16> {
    using Modulus = typename TPolynomialReducer<m, source>::Modulus;
    using Field = velkor::BinaryField<Modulus>;
    using Element = typename Field::Element;

public:
    using typename IField<m>::Reg;
    using typename IField<m>::Word;

    /// f is the field polynomial. It has a constant term, and is the standard's if a standard is named.
    explicit TF2mField(const Reg& f) : module_(f), field_(Modulus(f.limb)) {}

    const Reg& getModule() override { return module_; }
    // A polynomial of degree d has d + 1 coefficients: degree 163 gives 164 bits, one more than an
    // element needs.
    Word getModuleBitSize() override { return field_.degree() + 1; }

    // x is read as 2 * Reg::value limbs, so that an unreduced product fits. The reduction works in
    // place, hence the copy in t; its low Field::limbs limbs are the remainder.
    void modReduce(const Reg& x, Reg& r) override {
        velkor::Limb t[2 * Reg::value];
        std::copy_n(x.limb, std::size(t), t);
        Element e;
        field_.modulus().template reduce<2 * Reg::value * velkor::limbBits>(t);
        std::copy_n(t, Field::limbs, e.limb);
        store(r, e);
    }
    void modMul(const Reg& a, const Reg& b, Reg& r) override {
        Element e;
        field_.mul(e, load(a), load(b));
        store(r, e);
    }
    // The bits of w are coefficients, not a count: w = 3 multiplies by x + 1, which is (a shifted
    // by one) xor a, reduced.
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
    // The element 2 is the polynomial x, so this computes x^n mod f and multiplies a by it. For n
    // = 3 the factor is 8, that is x^3. An n above the degree works too, as the power is reduced.
    void modShl(const Reg& a, Word n, Reg& r) override {
        Element e;
        pow(e, {{2}}, &n, 1);
        field_.mul(e, e, load(a));
        store(r, e);
    }
    void modShl(const Reg& a, Reg& r) override { modMul(a, 2, r); }
    void modShr(const Reg& a, Word n, Reg& r) override;
    void modShr(const Reg& a, Reg& r) override { modShr(a, 1, r); }
    // Coefficients add without carries, so the degree cannot grow and reduced operands need no
    // reduction afterwards.
    void modAdd(const Reg& a, const Reg& b, Reg& r) override {
        for (std::size_t i = 0; i < Reg::width; ++i)
            r[i] = a[i] ^ b[i];
    }
    // w is xored into the lowest limb as a polynomial: 5 + 3 gives 101 xor 011 = 110, which is 6.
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
        // The inverse of a nonzero element is never 0, so the flag changes nothing there. It sets
        // the lowest bit only when the result came out as 0.
        e.limb[0] |= velkor::Limb(Field::isZero(e));
        store(r, e);
    }
    // Squaring is a one-to-one map in a field of characteristic 2, so each element has exactly one
    // root and there is no failure to report.
    bool modSqrt(const Reg& a, Reg& r) override {
        Element e;
        field_.sqrt(e, load(a));
        store(r, e);
        return true;
    }
    // The exponent is an ordinary integer taken from all limbs of e; it is not reduced by f.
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
    // For odd degree the half trace z satisfies z^2 + z = a whenever trace(a) is 0. With trace 1
    // that equation has no solution, so callers have to check the trace first.
    void halfTrace(const Reg& a, Reg& r) override {
        Element e;
        field_.halfTrace(e, load(a));
        store(r, e);
    }
    int isQuadraticResidue(const Reg&) override { return 2; }

private:
    // Limbs from Field::limbs on are ignored, so a must already be reduced.
    static Element load(const Reg& a) {
        Element e;
        std::copy(a.limb, a.limb + Field::limbs, e.limb);
        return e;
    }
    // Clearing the upper limbs matters to modAdd and modNeg, which work on the full width of a
    // register.
    static void store(Reg& r, const Element& e) {
        std::copy(e.limb, e.limb + Field::limbs, r.limb);
        std::fill(r.limb + Field::limbs, r.limb + Reg::width, 0);
    }
    /// r = a^e. Time depends on e.
    void pow(Element& r, const Element& a, const velkor::Limb* e, std::size_t n) const;
    /// Leaves the coefficients below the degree of f.
    void cut(Reg& r) const;

    // getModule returns a reference to this member, which is valid only as long as the field
    // object.
    Reg module_;
    Field field_;
};

namespace velkor {

/// GF(2^m) modulo f, with arithmetic of its own for the polynomials of the standards. Null unless f has
/// degree m and a constant term.
template <std::size_t m>
std::shared_ptr<IField<m>> makeBinaryField(const TBigReg<m>& f);

} // namespace velkor
