#pragma once

#include <memory>

#include "bignum/limbs.h"
#include "bignum/montgomery.h"
#include "bignum/pair.h"
#include "common/memory.h"

namespace velkor {

/// The integers modulo an odd number n of a length that is known at run time: the arithmetic of RSA. Elements
/// are plain numbers below n of as many limbs; a result may be any operand. One object serves many threads
/// at once. Time depends on lengths alone, unless a name says otherwise.
class Ring {
public:
    /// n is odd and above 1; its top limbs may be zero.
    Ring(const Limb* n, std::size_t limbs);

    std::size_t limbs() const { return modulus_.size(); }
    const Limb* modulus() const { return modulus_.data(); }

    /// r = a mod n for any a of any length.
    void reduce(Limb* r, const Limb* a, std::size_t aLimbs) const;

    /// r = a b mod n.
    void mul(Limb* r, const Limb* a, const Limb* b) const;

    /// r = a^e mod n for a secret e; a^0 = 1.
    void power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs) const;

    /// The same by two threads, for an n whose top bit is set, of 16 limbs or more, which 4 divides.
    std::unique_ptr<PairPower> pairPower(const Limb* a) const {
        return std::make_unique<PairPower>(a, modulus(), square_.data(), limbs());
    }

    /// The same in a time that depends on e.
    void powerPublic(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs) const;

private:
    template <class Power>
    void convert(Limb* r, const Limb* a, Power power) const;

    /// -1/n mod 2^64. Not kept: it tells the lowest limb of a secret n.
    Limb factor() const { return montgomeryFactor(modulus()[0]); }

    SecureArray<Limb> modulus_, one_, square_; ///< n, R and R^2 mod n with R = 2^(64 limbs)
};

} // namespace velkor
