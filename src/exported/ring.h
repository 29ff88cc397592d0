#pragma once

#include <algorithm>

#include "bignum/modular.h"
#include "exported/field.h"
#include "exported/modular.h"
#include "exported/reducer.h"

/// The integers modulo n. An inverse that does not exist leaves its result alone. Rings of all number types
/// look the same.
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
class TIntRing : public IRing<N, Num>, public Reducer {
public:
    using Reg = Register;
    using Word = unsigned long;

    explicit TIntRing(const Reg& n) : Reducer(n) {}
    TIntRing(const Reg& n, const Reg& e) : TIntRing(n) {
        std::copy_n(e.limb, Reg::width, m_exp.limb);
        m_bExp = true;
    }
    /// Not inlined: else each class has several copies of it.
    [[gnu::noinline]] ~TIntRing() override { velkor::wipe(m_exp); }

#include "exported/modular_members.inc"
    void modInverse(const Reg& a, Reg& r) override {
        velkor::inverseMod(r.limb, a.limb, this->m_module.limb, Reg::width);
    }
    void rand(IRNG* rng, Reg& r) override {
        velkor::drawMod(rng, N / 8, r.limb, this->m_module.limb, Reg::width);
    }
    void rand(Reg& r) override { velkor::publicMod(r.limb, this->m_module.limb, Reg::width); }
    void modNeg(Reg& r) override { modNeg(r, r); }
    void modNeg(const Reg& a, Reg& r) override { modSub(this->m_module, a, r); }
    void modPow(const Reg& a, const Reg& e, Reg& r) override {
        velkor::powerMod(r.limb, a.limb, e.limb, Reg::width, this->m_module.limb, Reg::width);
    }
    void modPow(const Reg& a, Reg& r) override { modPow(a, m_exp, r); }
    void modPow(const Reg& a, Word e, Reg& r) override {
        velkor::powerMod(r.limb, a.limb, &e, 1, this->m_module.limb, Reg::width);
    }

private:
    enum : std::size_t { threads = Num::threads };

    alignas(16) Reg m_exp = {}; ///< where programs copy it from
    bool m_bExp = false;        ///< which they copy, too: whether the ring was made with an exponent
};

/// Powers modulo an odd n take Montgomery's way in every ring, so these have nothing to add but their names.
template <std::size_t N, class Register, class Num, class Reducer>
class TIntMontRing : public TIntRing<N, Register, Num, Reducer> {
    using Ring = TIntRing<N, Register, Num, Reducer>;

public:
    using typename Ring::Reg;
    using typename Ring::Word;

    explicit TIntMontRing(const Reg& n) : Ring(n) {}
    TIntMontRing(const Reg& n, const Reg& e) : Ring(n, e) {}
    ~TIntMontRing() override {}
    void modPow(const Reg& a, const Reg& e, Reg& r) override { Ring::modPow(a, e, r); }
    void modPow(const Reg& a, Reg& r) override { Ring::modPow(a, r); }
    void modPow(const Reg& a, Word e, Reg& r) override { Ring::modPow(a, e, r); }
};
template <std::size_t N, class Register, class Num, class Reducer>
class TIntMontRingPre : public TIntMontRing<N, Register, Num, Reducer> {
    using Ring = TIntMontRing<N, Register, Num, Reducer>;

public:
    using typename Ring::Reg;
    using typename Ring::Word;

    explicit TIntMontRingPre(const Reg& n, const Reg& e = {}) : Ring(n, e) {}
    ~TIntMontRingPre() override {}
    using Ring::modPow;
    void modPow(const Reg& a, const Reg& e, Reg& r) override { Ring::modPow(a, e, r); }
    void modPow(const Reg& a, Reg& r) override { Ring::modPow(a, r); }
};

#define VELKOR_RING(N, number, reducer)                                                                      \
    extern template class VELKOR_API                                                                         \
        TIntRing<N, TBigReg<N>, TLargeNum##number<N>, TBarrettReducer##reducer<N, TLargeNum##number<N>>>;    \
    extern template class VELKOR_API TIntMontRing<N, TBigReg<N>, TLargeNum##number<N>,                       \
                                                  TBarrettReducer##reducer<N, TLargeNum##number<N>>>;
#define VELKOR_KEY_RING(N, kind)                                                                             \
    extern template class VELKOR_API                                                                         \
        TIntMontRingPre<N, TBigReg<N>, TLargeNum##kind<N>, TBarrettReducer##kind<N, TLargeNum##kind<N>>>;
// clang-format off
/// Only modulo primes does every reducer go with every number type.
#define VELKOR_RINGS(N) \
    VELKOR_RING(N, , ) VELKOR_RING(N, 2x, ) VELKOR_RING(N, 2x, 2x) VELKOR_RING(N, Mx, ) VELKOR_RING(N, Mx, Mx) \
    VELKOR_KEY_RING(N, ) VELKOR_KEY_RING(N, 2x) VELKOR_KEY_RING(N, Mx)
#define VELKOR_PRIME_RINGS(N) \
    VELKOR_RING(N, , 2x) VELKOR_RING(N, , Mx) VELKOR_RING(N, 2x, Mx) VELKOR_RING(N, Mx, 2x)
// clang-format on
VELKOR_RSA_SIZES(VELKOR_RINGS)
VELKOR_RSA_PRIME_SIZES(VELKOR_PRIME_RINGS)
#undef VELKOR_RING
#undef VELKOR_KEY_RING
