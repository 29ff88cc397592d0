#pragma once

#include <memory>
#include <utility>

#include "common/draw.h"
#include "curve/equation.h"

/// The cyclic group that a base point G of prime order generates on a curve. Read-only, for several threads
/// at once.
template <std::size_t N, class Point>
class TAdditiveGroup {
public:
    using Reg = TBigReg<N>;
    using Curve = ICurveEquation<N, Point>;
    using Table = typename Curve::Table;

    /// precompute: hold a large table of multiples of G, read from stored where that is not null.
    TAdditiveGroup(const Point& G, const Reg& order, std::shared_ptr<const Curve> curve, unsigned cofactor,
                   bool precompute, const unsigned char* stored)
        : base_(G), order_(order), curve_(std::move(curve)), cofactor_(cofactor),
          table_(precompute ? curve_->makeTable(G, TableSize::Large, stored)
                            : curve_->makeTable(G, TableSize::Small)) {}

    const Reg& getGroupOrder() const { return order_; }
    const Point& getBaseElement() const { return base_; }

    /// R = kG. The schedule does not depend on k.
    void mul(const Reg& k, Point& R) const {
        if (table_)
            table_->mul(k, R);
        else
            curve_->mul(base_, k, R);
    }
    /// R = uG + vQ for verification. Variable time: public values only.
    void mulAddPublic(const Reg& u, const Point& Q, const Reg& v, Point& R) const {
        if (table_)
            table_->mulAddPublic(u, Q, v, R);
        else
            curve_->mulAddPublic(base_, u, Q, v, R);
    }
    /// The same for a Q that has a table.
    void mulAddPublic(const Reg& u, const Table& Q, const Reg& v, Point& R) const {
        if (table_)
            table_->mulAddPublic(u, Q, v, R);
        else
            Q.mulAddPublic(v, base_, u, R);
    }
    /// For points of the curve; the neutral element belongs to the group.
    bool isGroupElement(const Point& P) const { return annihilates(order_, P); }
    /// The same for the point of a table.
    bool isGroupElement(const Table& P) const {
        Point T;
        P.mulAddPublic(order_, base_, Reg{}, T);
        return T.IsInfinity();
    }

    /// R = a random element other than the neutral one whose order divides n. On failure, as with a wrong
    /// cofactor, R is as it was.
    int generateElementLargeOrder(IRNG* rng, const Reg& n, Point& R) const {
        if (!rng)
            return velkor::ErrNotInitialised;
        // A second draw is a rarity, unless no cofactor is given.
        for (int draw = 0; draw < velkor::maxDraws; ++draw) {
            Point T;
            if (const int code = curve_->randPoint(rng, T))
                return code;
            Reg h{};
            h[0] = cofactor_ > 1 ? cofactor_ : 1;
            curve_->mul(T, h, T);
            if (T.IsInfinity())
                continue;
            if (annihilates(n, T)) {
                R = T;
                return velkor::Ok;
            }
            if (cofactor_ > 1)
                break;
        }
        return velkor::ErrBadGroupElement;
    }

private:
    bool annihilates(const Reg& n, const Point& P) const {
        Point T;
        curve_->mulAddPublic(P, n, P, Reg{}, T);
        return T.IsInfinity();
    }

    const Point base_;
    const Reg order_;
    const std::shared_ptr<const Curve> curve_;
    const unsigned cofactor_;
    std::unique_ptr<const Table> table_;
};
