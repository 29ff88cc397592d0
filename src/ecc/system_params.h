#pragma once

#include <memory>

#include <velkor/random.h>

#include "curve/point.h"
#include "ecc/order.h"

/// A Weierstrass curve with a base point G of order n, as the schemes see it: one interface for every size
/// and both kinds of coordinates. Read-only; keys share it, also between threads.
class IECSystemParams {
public:
    using Number = velkor::CurveNumber;
    struct Point {
        Number x, y; ///< both 0 for the neutral element
    };
    struct PublicPoint : Point {
        std::shared_ptr<void> multiples; ///< null, or from prepareMultiples
    };

    virtual ~IECSystemParams() {}

    const std::size_t bits; ///< of the coordinates
    const velkor::OrderField order;
    const unsigned cofactor;

    virtual Point getBasePoint() const = 0;
    /// R = kG. Time does not depend on k.
    virtual void mul(const Number& k, Point& R) const = 0;
    /// R = kQ for any point Q of the curve, and R = P + Q. Time does not depend on k; R may be an operand.
    virtual void mul(const Number& k, const Point& Q, Point& R) const = 0;
    virtual void add(const Point& P, const Point& Q, Point& R) const = 0;
    /// R = uG + vQ. Variable time: public values only.
    virtual void mulAddPublic(const Number& u, const PublicPoint& Q, const Number& v, Point& R) const = 0;
    /// What speeds up mulAddPublic for a point from its second use on.
    virtual std::shared_ptr<void> prepareMultiples() const = 0;
    /// Whether Q satisfies the equation, which the neutral element does not.
    virtual bool contains(const Point& Q) const = 0;
    /// Whether Q = -Q: the neutral element and points of order two.
    virtual bool isOwnNegative(const Point& Q) const = 0;
    /// R = a random point other than the neutral one in the group of G. On failure R is as it was.
    virtual int randomPoint(IRNG* rng, Point& R) const = 0;
    /// r = ab in the field of the coordinates.
    virtual void mulCoordinates(Number& r, const Number& a, const Number& b) const = 0;

    /// The byte forms of points, as IDSPublicKey describes them. On failure Q is as it was.
    virtual int loadPoint(PublicPoint& Q, const void* data, std::size_t len, velkor::PointCheck check,
                          bool prefixed) const = 0;
    virtual int savePoint(const Point& Q, void* out, std::size_t& len, unsigned format) const = 0;

protected:
    IECSystemParams(std::size_t nb, const Number& n, unsigned h) : bits(nb), order(n), cofactor(h) {}
};
