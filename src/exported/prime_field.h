/*
 * Joins a reducer, which owns the modulus, to the field interface. The constructor hands p to the
 * reducer, and from then on the methods pass m_module and the limbs of their arguments to shared
 * routines that know nothing of the class. Lengths are given as Reg::width, so the carry limb
 * takes part and must be 0 in reduced values.
 */
#pragma once

#include "bignum/modular.h"
#include "exported/field.h"
#include "exported/modular.h"
#include "exported/reducer.h"
#include "field/number_theory.h"

/// GF(p) with p and the reduction from Reducer. Time depends on the values only where IField says so, and on
/// the exponent of a power.
template <std::size_t N, class Reducer>
class TFpField : public Reducer, public virtual IField<N> {
public:
    using Reg = TBigReg<N>;
    using Word = unsigned long;

    /// p is an odd prime, and the one that Reducer is made for if that is special.
    explicit TFpField(const Reg& p) : Reducer(p) {}
    ~TFpField() override {}

#include "exported/modular_members.inc"
    // inverseMod leaves r alone when there is no inverse, as for a = 0. Writing 0 then gives
    // callers a result to test for, since 0 is never an inverse.
    void modInverse(const Reg& a, Reg& r) override {
        if (!velkor::inverseMod(r.limb, a.limb, this->m_module.limb, Reg::width))
            velkor::setWord(r.limb, 0, Reg::width);
    }
    // Also false for an a that is not below p, as rootMod does not reduce it.
    bool modSqrt(const Reg& a, Reg& r) override {
        return velkor::rootMod(r.limb, a.limb, this->m_module.limb, Reg::width);
    }
    // Draws whole bytes: for N = 521 that is 66 bytes or 528 bits, of which drawMod cuts off the 7
    // in excess. The code of the generator is passed on, and r is cut below p whatever it says.
    int rand(IRNG* rng, Reg& r) override {
        return velkor::drawMod(rng, (N + 7) / 8, r.limb, this->m_module.limb, Reg::width);
    }
    // Takes its limbs from the C library's rand(), so it must not be used for keys or nonces.
    // There is no generator to fail, hence the constant result.
    int rand(Reg& r) override {
        velkor::publicMod(r.limb, this->m_module.limb, Reg::width);
        return velkor::Ok;
    }
    void modNeg(Reg& r) override { modNeg(r, r); }
    void modNeg(const Reg& a, Reg& r) override {
        velkor::negMod(r.limb, a.limb, this->m_module.limb, Reg::width);
    }
    void modPow(const Reg& a, const Reg& e, Reg& r) override {
        velkor::powerMod(r.limb, a.limb, e.limb, Reg::width, this->m_module.limb, Reg::width);
    }
    // The word is passed as an exponent of a single limb, by the address of the parameter.
    void modPow(const Reg& a, Word e, Reg& r) override {
        velkor::powerMod(r.limb, a.limb, &e, 1, this->m_module.limb, Reg::width);
    }
    // Traces matter in binary fields only. Here the trace is 0 and halfTrace leaves its output
    // untouched.
    int trace(const Reg&) override { return 0; }
    void halfTrace(const Reg&, Reg&) override {}
    // Gives 1 for a nonzero square, -1 for a non-square and 0 for a multiple of p, so compare the
    // result with 1 and do not use it as a truth value.
    int isQuadraticResidue(const Reg& a) override {
        return velkor::jacobiSymbol(a.limb, this->m_module.limb, Reg::width);
    }

private:
    enum : std::size_t { threads = 1 };
};

// The names are undefined again at the end, because the source file defines them anew without
// extern.
#define VELKOR_CURVE_FIELD(N) extern template class VELKOR_API TFpField<N, TBarrettReducer<N, TBigNum<N>>>;
#define VELKOR_SHARING_FIELD(N)                                                                              \
    extern template class VELKOR_API TFpField<N, TBarrettReducer<N, TLargeNum<N>>>;
#define VELKOR_SPECIAL_FIELD(kind, N, ...)                                                                   \
    extern template class VELKOR_API TFpField<N, T##kind##MersenneReducer<N, __VA_ARGS__>>;
VELKOR_CURVE_SIZES(VELKOR_CURVE_FIELD)
VELKOR_SHARING_SIZES(VELKOR_SHARING_FIELD)
VELKOR_MERSENNE_REDUCERS(VELKOR_SPECIAL_FIELD)
#undef VELKOR_CURVE_FIELD
#undef VELKOR_SHARING_FIELD
#undef VELKOR_SPECIAL_FIELD
