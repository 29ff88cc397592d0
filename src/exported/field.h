#pragma once

#include <velkor/random.h>

#include "bignum/register.h"

/// What the interfaces of fields and rings begin with. Elements are held in registers of N bits; a result may
/// be any operand. Objects are read-only after construction and may serve several threads at once.
template <std::size_t N>
class IResidues {
public:
    using Reg = TBigReg<N>;
    using Word = unsigned long;

    virtual ~IResidues() {}
    /// The modulus: a number, or the polynomial of a binary field.
    virtual const Reg& getModule() = 0;
    virtual Word getModuleBitSize() = 0;
    /// r = x mod the modulus for every x of 2N bits.
    virtual void modReduce(const Reg& x, Reg& r) = 0;
    virtual void modMul(const Reg& a, const Reg& b, Reg& r) = 0;
    virtual void modMul(const Reg& a, Word w, Reg& r) = 0;
    virtual void modSqr(const Reg& a, Reg& r) = 0;
    /// Shl multiplies by 2^n (x^n) in the field; Shr is a plain shift of the register.
    virtual void modShl(const Reg& a, Word n, Reg& r) = 0;
    virtual void modShr(const Reg& a, Word n, Reg& r) = 0;
    virtual void modShl(const Reg& a, Reg& r) = 0;
    virtual void modShr(const Reg& a, Reg& r) = 0;
    virtual void modAdd(const Reg& a, const Reg& b, Reg& r) = 0;
    virtual void modSelfAdd(const Reg& a, Reg& r) = 0;
    virtual void modAdd(const Reg& a, Word w, Reg& r) = 0;
    virtual void modSelfAdd(Word w, Reg& r) = 0;
    virtual void modSub(const Reg& a, const Reg& b, Reg& r) = 0;
    virtual void modSelfSub(const Reg& a, Reg& r) = 0;
    virtual void modSub(const Reg& a, Word w, Reg& r) = 0;
    virtual void modSelfSub(Word w, Reg& r) = 0;
    /// For an element without inverse see the interfaces.
    virtual void modInverse(const Reg& a, Reg& r) = 0;
};

/// A finite field: a prime field, or GF(2^m) in polynomial basis. Operands are reduced, results are. The
/// inverse of 0 is 0 in prime fields and 1 in binary ones.
///
/// Programs make fields from declarations of their own: they look for this interface after the members that
/// they know of a reducer, and may bring the virtual table of the field, too. So those members keep their
/// sizes, and the operations of each class their order.
template <std::size_t N>
class IField : public IResidues<N> {
public:
    using typename IResidues<N>::Reg;
    using typename IResidues<N>::Word;

    /// False when a has no root. Variable time.
    virtual bool modSqrt(const Reg& a, Reg& r) = 0;
    /// Random element from the caller's generator: one draw of N/8 bytes (rounded up), cut to the length of
    /// the modulus, which is subtracted once if needed. On failure r is zero and the generator's code comes
    /// back.
    virtual int rand(IRNG* rng, Reg& r) = 0;
    /// Element from the C library's rand(): for public choices alone.
    virtual int rand(Reg& r) = 0;
    virtual void modNeg(Reg& r) = 0;
    virtual void modNeg(const Reg& a, Reg& r) = 0;
    virtual void modPow(const Reg& a, const Reg& e, Reg& r) = 0;
    virtual void modPow(const Reg& a, Word e, Reg& r) = 0;
    /// Of binary fields; 0 and nothing in prime fields.
    virtual int trace(const Reg& a) = 0;
    virtual void halfTrace(const Reg& a, Reg& r) = 0;
    /// Jacobi symbol: 1, 0 or -1; 2 where it is not defined. Variable time.
    virtual int isQuadraticResidue(const Reg& a) = 0;
};
