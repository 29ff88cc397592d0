#pragma once

#include "bignum/inverse.h"
#include "exported/field.h"
#include "exported/modular.h"
#include "exported/reducer.h"

namespace velkor {

/// The integers modulo n. An inverse that does not exist leaves its result alone.
template <std::size_t N>
class RingInterface : public IResidues<N> {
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

/// What the rings of all number types have in common: all but the reduction.
template <std::size_t N>
class RingArithmetic : public ModularArithmetic<N, RingInterface<N>> {
    using Arithmetic = ModularArithmetic<N, RingInterface<N>>;

public:
    using Arithmetic::modPow;
    using typename Arithmetic::Reg;

    ~RingArithmetic() override { wipe(m_exp); }

    void modInverse(const Reg& a, Reg& r) override {
        Reg x{};
        WipeAtExit wipeX(x);
        std::copy_n(a.limb, Reg::width, x.limb);
        this->modReduce(x, x);
        if (inverseAny(x.limb, x.limb, this->modulus(), Reg::value))
            std::copy_n(x.limb, Reg::width, r.limb);
    }
    void rand(IRNG* rng, Reg& r) override { this->random(rng, r); }
    void rand(Reg& r) override { this->randomPublic(r); }
    void modNeg(Reg& r) override { modNeg(r, r); }
    void modNeg(const Reg& a, Reg& r) override { this->modSub(this->getModule(), a, r); }
    void modPow(const Reg& a, Reg& r) override { modPow(a, m_exp, r); }

protected:
    explicit RingArithmetic(std::size_t threads) : Arithmetic(threads) {}

    Reg m_exp = {};
};

} // namespace velkor

/// Rings of all number types look the same.
template <std::size_t N, class Num>
using IRing = velkor::RingInterface<N>;

/// The ring for any n > 0 without a carry limb. It may serve several threads at once.
template <std::size_t N, class Register, class Num, class Reducer>
class TIntRing : public velkor::RingArithmetic<N>, public Reducer {
    using Arithmetic = velkor::RingArithmetic<N>;

public:
    using Reg = Register;
    using Arithmetic::modPow;

    explicit TIntRing(const Reg& n) : Arithmetic(Num::threads), Reducer(n) {}
    TIntRing(const Reg& n, const Reg& e) : TIntRing(n) { std::copy_n(e.limb, Reg::width, this->m_exp.limb); }

    const Reg& getModule() override { return this->m_module; }
    unsigned long getModuleBitSize() override { return this->m_nModuleBitSize; }
    void modReduce(const Reg& x, Reg& r) override { Reducer::Reduce(x, r); }

    // Programs link to these by the name of this class.
    ~TIntRing() override {}
    void modInverse(const Reg& a, Reg& r) override { Arithmetic::modInverse(a, r); }
    void rand(IRNG* rng, Reg& r) override { Arithmetic::rand(rng, r); }
    void rand(Reg& r) override { Arithmetic::rand(r); }
    void modNeg(Reg& r) override { Arithmetic::modNeg(r); }
    void modNeg(const Reg& a, Reg& r) override { Arithmetic::modNeg(a, r); }
    void modPow(const Reg& a, Reg& r) override { Arithmetic::modPow(a, r); }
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

#define VELKOR_RING(N, kind)                                                                                 \
    extern template class VELKOR_API                                                                         \
        TIntRing<N, TBigReg<N>, TLargeNum##kind<N>, TBarrettReducer##kind<N, TLargeNum##kind<N>>>;           \
    extern template class VELKOR_API                                                                         \
        TIntMontRing<N, TBigReg<N>, TLargeNum##kind<N>, TBarrettReducer##kind<N, TLargeNum##kind<N>>>;       \
    extern template class VELKOR_API                                                                         \
        TIntMontRingPre<N, TBigReg<N>, TLargeNum##kind<N>, TBarrettReducer##kind<N, TLargeNum##kind<N>>>;
#define VELKOR_RINGS(N) VELKOR_RING(N, ) VELKOR_RING(N, 2x) VELKOR_RING(N, Mx)
VELKOR_RSA_SIZES(VELKOR_RINGS)
#undef VELKOR_RING
