#pragma once

#include <memory>
#include <optional>

#include <velkor/random.h>

#include "curve/point.h"

/// Large tables hold 512 multiples and are for base points, which serve many keys; small ones hold 32 and pay
/// off from the first product on.
enum class TableSize { Small, Large };

/// Multiples of one point G, sped up by a table. Read-only, for several threads at once.
template <std::size_t N, class Point>
class IPointTable {
public:
    virtual ~IPointTable() {}
    /// R = kG for every k. The schedule does not depend on k.
    virtual void mul(const TBigReg<N>& k, Point& R) const = 0;
    /// R = uG + vQ for verification. Variable time: public values only.
    virtual void mulAddPublic(const TBigReg<N>& u, const Point& Q, const TBigReg<N>& v, Point& R) const = 0;
    /// The same for the Q of another table of this curve.
    virtual void mulAddPublic(const TBigReg<N>& u, const IPointTable& Q, const TBigReg<N>& v,
                              Point& R) const = 0;
};

/// Arithmetic on the affine points of a curve. Operands have reduced coordinates; results may be operands. A
/// curve is read-only and may serve several threads at once.
template <std::size_t N, class Point>
class ICurveEquation {
public:
    static constexpr std::size_t bits = N;
    using Reg = TBigReg<N>;
    using Affine = Point;
    using Table = IPointTable<N, Point>;

    virtual ~ICurveEquation() {}
    virtual void add(const Affine& P, const Affine& Q, Affine& R) const = 0;
    virtual void neg(Affine& P) const = 0;
    /// prefixed: out = x, returns 2 or 3. Else out = x packed with the compression bit, returns 0. A point
    /// without a compression bit (x = 0 on Weierstrass curves) gives 0 twice.
    virtual unsigned char compress(const Affine& P, Reg& out, bool prefixed) const = 0;
    /// Rebuilds a point; kind is its form byte: 2 or 3 (in = x) or 0 (in = packed x). 0, or -23 if there is
    /// none; R is then as it was. in may be R.x.
    virtual int restore(const Reg& in, Affine& R, unsigned kind) const = 0;
    /// Random point of the curve. On failure R is neutral and the generator's code comes back.
    virtual int randPoint(IRNG* rng, Affine& R) const = 0;
    /// 0 if the coordinates are reduced and satisfy the equation, else -23.
    virtual int check(const Affine& P) const = 0;
    /// R = kP for every k and every point of the curve. The schedule does not depend on k.
    virtual void mul(const Affine& P, const Reg& k, Affine& R) const = 0;
    /// R = uP + vQ for verification. Variable time: public values only.
    virtual void mulAddPublic(const Affine& P, const Reg& u, const Affine& Q, const Reg& v,
                              Affine& R) const = 0;
    /// Table of multiples of P, read from stored (see Comb) or computed where that is null. The curve has to
    /// outlive it. Null for a point of small order.
    virtual std::unique_ptr<Table> makeTable(const Affine& P, TableSize size,
                                             const unsigned char* stored = nullptr) const = 0;
};

namespace velkor {

/// A Weierstrass curve. The neutral element is x = y = 0 and does not pass check.
template <std::size_t N>
class WeierstrassCurve : public ICurveEquation<N, WeierstrassPoint<N>> {
public:
    using typename ICurveEquation<N, WeierstrassPoint<N>>::Reg;

    /// Whether x is an element of the field of the coordinates.
    virtual bool isCoordinate(const Reg& x) const = 0;
    /// r = xy in that field.
    virtual void mulCoordinates(const Reg& x, const Reg& y, Reg& r) const = 0;
    /// Whether a point of the curve is in the subgroup of odd order n, where the curve has hn points; nothing
    /// if only nP tells. Variable time: public values only.
    virtual std::optional<bool> isInSubgroup(const WeierstrassPoint<N>& /*P*/, unsigned h) const {
        return h == 1 ? std::optional(true) : std::nullopt;
    }
};

} // namespace velkor
