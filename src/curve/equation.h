#pragma once

#include <velkor/random.h>

#include "field/field.h"

template <std::size_t N, class F>
class TAffineECPoint;
template <std::size_t N, class F>
class TPrjECPoint;

/// Arithmetic on the points of a Weierstrass curve; F tells the coordinate field, TBigNum<N> (prime) or TBigPoly<N>
/// (binary). The neutral element is x = y = 0, projective Z = 0. Results may be operands. A curve is read-only after
/// construction and may serve several threads at once; it does not own its fields.
template <std::size_t N, class F>
class IEllipticCurveEquation {
public:
    using Reg = TBigReg<N>;
    using Affine = TAffineECPoint<N, F>;
    using Projective = TPrjECPoint<N, F>;

    virtual ~IEllipticCurveEquation() {}
    virtual IField<N>* getBaseField() const = 0;
    virtual IField<N>* getOrderField() const = 0;
    virtual void toAffine(const Projective& P, Affine& R) = 0;
    virtual void add(const Affine& P, const Affine& Q, Affine& R) = 0;
    virtual void sub(const Affine& P, const Affine& Q, Affine& R) = 0;
    virtual void dbl(const Affine& P, Affine& R) = 0;
    virtual void add(const Projective& P, const Projective& Q, Projective& R) = 0;
    virtual void dbl(const Projective& P, Projective& R) = 0;
    /// R = P + Q for a Q with Z = 1.
    virtual void addmx(const Projective& P, const Projective& Q, Projective& R) = 0;
    virtual void addmx(const Projective& P, const Affine& Q, Projective& R) = 0;
    virtual void neg(Affine& P) = 0;
    virtual void neg(Projective& P) = 0;
    /// prefixed: out = x, returns 2 or 3. Else out = x packed with the compression bit, returns 0. 0 for x = 0.
    virtual unsigned char compress(const Affine& P, Reg& out, bool prefixed) = 0;
    /// Rebuilds y; kind is the form byte: 2 or 3 (in = x) or 0 (in = packed x). 0, or -23 if there is no such point.
    virtual int restore(const Reg& in, Affine& R, unsigned kind) = 0;
    /// Random point of the curve. On failure R is neutral and the generator's code comes back.
    virtual int randPoint(IRNG* rng, Affine& R) = 0;
    /// 0 if the coordinates are reduced and satisfy the equation (a projective neutral element does), else -23.
    virtual int check(const Projective& P) const = 0;
    virtual int check(const Affine& P) const = 0;
    /// The integer that signature schemes take from a point.
    virtual void phi(const Affine& P, Reg& out) = 0;
    /// R = kP for every k and every point of the curve. The schedule does not depend on k.
    virtual void mul(const Affine& P, const Reg& k, Affine& R) = 0;
    virtual void mul(const Affine& P, unsigned long k, Affine& R) = 0;
    /// R = uP + vQ for verification. Variable time: public values only.
    virtual void mulAddPublic(const Affine& P, const Reg& u, const Affine& Q, const Reg& v, Affine& R) = 0;
};

/// The curves with a = 0 offer the same operations.
template <std::size_t N, class F>
using IKoblitzCurveEquation = IEllipticCurveEquation<N, F>;
