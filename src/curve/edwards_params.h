#pragma once

#include "curve/edwards.h"
#include "curve/group.h"

/// An Edwards curve, the group of its base point, and that point once more, as callers see it and may replace
/// it. Keys of one origin share one object; but for the replaceable point it is read-only.
template <class Curve>
class TEdCSystemParams {
public:
    using Point = typename Curve::Affine;
    using Reg = typename Curve::Reg;
    using Group = TAdditiveGroup<Curve::bits, Point>;

    /// Curve and group never change and may serve several of these objects.
    struct Fixed {
        /// row: of the tables in velkor/params.h.
        template <class Row>
        Fixed(const Row& row, bool precompute)
            : curve(std::make_shared<const Curve>(row)),
              group(basePoint(row), velkor::tableNumber<Curve::bits>(row.pNumModule, row.nNumModuleSize),
                    curve, row.nCoFactor, precompute, row.pPrecomp) {}

        const std::shared_ptr<const Curve> curve;
        const Group group;
    };

    explicit TEdCSystemParams(std::shared_ptr<const Fixed> fixed)
        : m_spFixed(std::move(fixed)), m_basePoint(m_spFixed->group.getBaseElement()) {}

    const Curve& getEdwardsCurve() const { return *m_spFixed->curve; }
    const Group& getAdditiveGroup() const { return m_spFixed->group; }
    const Reg& getBasePointOrder() const { return m_spFixed->group.getGroupOrder(); }
    Point& getBasePoint() { return m_basePoint; }
    int generateBasePoint(IRNG* rng) {
        return getAdditiveGroup().generateElementLargeOrder(rng, getBasePointOrder(), m_basePoint);
    }

    /// Reads a public key in any of its byte forms. check: refuse what is no point of the group, or the
    /// neutral one.
    int loadPoint(Point& P, const void* data, std::size_t len, bool prefixed, bool check) const {
        const Curve& curve = getEdwardsCurve();
        int code = P.Load(static_cast<const unsigned char*>(data), len, prefixed);
        if (code == velkor::Ok && P.form != 4)
            code = curve.restore(P.x, P, P.form);
        else if (code == velkor::Ok)
            code = check ? curve.check(P) : curve.isReduced(P) ? velkor::Ok : velkor::ErrNoSuchPoint;
        if (code == velkor::Ok && check && (P.IsInfinity() || !getAdditiveGroup().isGroupElement(P)))
            code = velkor::ErrNotInGroup;
        return code;
    }

private:
    template <class Row>
    static Point basePoint(const Row& row) {
        Point G;
        G.Load(row.pBasePointX, row.nBasePointXSize, row.pBasePointY, row.nBasePointYSize);
        return G;
    }

    const std::shared_ptr<const Fixed> m_spFixed;
    Point m_basePoint;
};
