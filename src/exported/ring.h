#pragma once

#include "bignum/inverse.h"
#include "exported/field.h"
#include "exported/modular.h"
#include "exported/reducer.h"

/// The integers modulo n. An inverse that does not exist leaves its result alone. Num, the number type, only
/// tells the instances apart.
template <std::size_t N, class Num>
class IRing : public IResidues<N> {
public:
    using typename IResidues<N>::Reg;
    using typename IResidues<N>::Word;

    /// Random element from the caller's generator: one draw of N/8 bytes, cut to the length of n, which is
    /// subtracted once if needed. 0 if the generator fails.
    virtual void rand(IRNG* rng, Reg& r) = 0;
    /// Element from the C library's rand(): for public choices alone.
    virtual void rand(Reg& r) = 0;
    /// r = n - a, which is n for a = 0.
    virtual void modNeg(Reg& r) = 0;
    virtual void modNeg(const Reg& a, Reg& r) = 0;
    /// r = a^e, with the exponent that the ring was made with where none is given. a^0 = 1.
    virtual void modPow(const Reg& a, const Reg& e, Reg& r) = 0;
    virtual void modPow(const Reg& a, Reg& r) = 0;
    virtual void modPow(const Reg& a, Word e, Reg& r) = 0;
};

/// The ring for any n > 0 without a carry limb. It may serve several threads at once.
template <std::size_t N, class Register, class Num, class Reducer>
class TIntRing : public velkor::ModularArithmetic<N, IRing<N, Num>>, public Reducer {
    using Arithmetic = velkor::ModularArithmetic<N, IRing<N, Num>>;

public:
    using Reg = Register;
    using Arithmetic::modPow;

    explicit TIntRing(const Reg& n) : Reducer(n), m_exp{} {}
    TIntRing(const Reg& n, const Reg& e) : TIntRing(n) { std::copy_n(e.limb, Reg::width, m_exp.limb); }
    ~TIntRing() override { velkor::wipe(m_exp); }

    const Reg& getModule() override { return this->m_module; }
    unsigned long getModuleBitSize() override { return this->m_nModuleBitSize; }
    void modReduce(const Reg& x, Reg& r) override { Reducer::Reduce(x, r); }

    void modInverse(const Reg& a, Reg& r) override {
        Reg x{};
        velkor::WipeAtExit wipeX(x);
        std::copy_n(a.limb, Reg::width, x.limb);
        Reducer::Reduce(x, x);
        if (velkor::inverseAny(x.limb, x.limb, this->modulus(), Reg::value))
            std::copy_n(x.limb, Reg::width, r.limb);
    }
    void rand(IRNG* rng, Reg& r) override { this->random(rng, r); }
    void rand(Reg& r) override { this->randomPublic(r); }
    void modNeg(Reg& r) override { modNeg(r, r); }
    void modNeg(const Reg& a, Reg& r) override { this->modSub(this->m_module, a, r); }
    void modPow(const Reg& a, Reg& r) override { modPow(a, m_exp, r); }

private:
    Reg m_exp;
};

/// Powers modulo an odd n take Montgomery's way in every ring, so these have nothing to add.
template <std::size_t N, class Register, class Num, class Reducer>
class TIntMontRing : public TIntRing<N, Register, Num, Reducer> {
    using TIntRing<N, Register, Num, Reducer>::TIntRing;
};
template <std::size_t N, class Register, class Num, class Reducer>
class TIntMontRingPre : public TIntMontRing<N, Register, Num, Reducer> {
    using TIntMontRing<N, Register, Num, Reducer>::TIntMontRing;
};

/// The number types and reducers for two threads and for a team, which compute on one: a second thread slows
/// products down below 16384 bits, and there saves a fifth.
template <std::size_t N>
class TLargeNum2x : public TLargeNum<N> {};
template <std::size_t N>
class TLargeNumMx : public TLargeNum<N> {};
template <std::size_t N, class T>
class TBarrettReducer2x : public TBarrettReducer<N, T> {
    using TBarrettReducer<N, T>::TBarrettReducer;
};
template <std::size_t N, class T>
class TBarrettReducerMx : public TBarrettReducer<N, T> {
    using TBarrettReducer<N, T>::TBarrettReducer;
};

#define VELKOR_RING(N)                                                                                       \
    extern template class VELKOR_API                                                                         \
        TIntRing<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;                             \
    extern template class VELKOR_API                                                                         \
        TIntMontRing<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;                         \
    extern template class VELKOR_API                                                                         \
        TIntMontRingPre<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;
VELKOR_RSA_SIZES(VELKOR_RING)
#undef VELKOR_RING
