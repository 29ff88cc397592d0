#pragma once

#include "exported/field.h"
#include "exported/point.h"

/// The interfaces of curves. Programs have declarations of their own and call through the virtual table, so
/// each operation keeps its place.

namespace velkor {

template <std::size_t N, class AffinePoint, class ProjectivePoint>
class CurveInterfaceStart {
public:
    using Affine = AffinePoint;
    using Projective = ProjectivePoint;
    using Reg = TBigReg<N>;

    virtual ~CurveInterfaceStart() {}
    virtual IField<N>* getBaseField() const = 0;
    virtual IField<N>* getOrderField() const = 0;
    virtual void toAffine(const Projective& P, Affine& R) = 0;
    virtual void add(const Affine& P, const Affine& Q, Affine& R) = 0;
    virtual void sub(const Affine& P, const Affine& Q, Affine& R) = 0;
};

/// Edwards curves have one operation more, in this place.
template <std::size_t N, class Affine, class Projective>
class EdwardsInterfaceStart : public CurveInterfaceStart<N, Affine, Projective> {
public:
    using CurveInterfaceStart<N, Affine, Projective>::sub;
    virtual void sub(const Projective& P, const Projective& Q, Projective& R) = 0;
};

template <class Start>
class CurveInterface : public Start {
public:
    using Start::add;
    using typename Start::Affine, typename Start::Projective, typename Start::Reg;

    virtual void dbl(const Affine& P, Affine& R) = 0;
    virtual void add(const Projective& P, const Projective& Q, Projective& R) = 0;
    virtual void dbl(const Projective& P, Projective& R) = 0;
    /// Adds a Q with Z = 1, which is not read.
    virtual void addmx(const Projective& P, const Projective& Q, Projective& R) = 0;
    virtual void addmx(const Projective& P, const Affine& Q, Projective& R) = 0;
    virtual void neg(Affine& P) = 0;
    virtual void neg(Projective& P) = 0;
    virtual unsigned char compress(const Affine& P, Reg& out, bool prefixed) = 0;
    virtual int restore(const Reg& in, Affine& R, unsigned kind) = 0;
    virtual int randPoint(IRNG* rng, Affine& R) = 0;
    /// The neutral element of a Weierstrass curve passes as a projective point alone.
    virtual int check(const Projective& P) const = 0;
    virtual int check(const Affine& P) const = 0;
    virtual void phi(const Affine& P, Reg& out) = 0;
    virtual void mul(const Affine& P, const Reg& k, Affine& R) = 0;
    virtual void mul(const Affine& P, unsigned long k, Affine& R) = 0;
};

} // namespace velkor

template <std::size_t N, class F>
class IEllipticCurveEquation
    : public velkor::CurveInterface<velkor::CurveInterfaceStart<N, TAffineECPoint<N, F>, TPrjECPoint<N, F>>> {
};
template <std::size_t N, class F>
class IKoblitzCurveEquation
    : public velkor::CurveInterface<velkor::CurveInterfaceStart<N, TAffineECPoint<N, F>, TPrjECPoint<N, F>>> {
};
template <std::size_t N, class F>
class IFpDSTU9041EdwardsCurveEquation
    : public velkor::CurveInterface<
          velkor::EdwardsInterfaceStart<N, TDSTU9041AffineEdCFpPoint<N, F>, TDSTU9041PrjEdCFpPoint<N, F>>> {};
