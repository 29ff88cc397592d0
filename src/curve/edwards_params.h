#pragma once

#include "curve/edwards.h"
#include "curve/group.h"

namespace velkor {

/// An Edwards curve and the group of its base point. Read-only.
template <class Curve>
struct EdwardsGroup {
    using Point = typename Curve::Affine;

    /// row: of the tables in velkor/params.h.
    template <class Row>
    EdwardsGroup(const Row& row, bool precompute)
        : curve(std::make_shared<const Curve>(row)),
          group(basePoint(row), tableNumber<Curve::bits>(row.pNumModule, row.nNumModuleSize), curve,
                row.nCoFactor, precompute, row.pPrecomp) {}

    const std::shared_ptr<const Curve> curve;
    const TAdditiveGroup<Curve::bits, Point> group;

private:
    template <class Row>
    static Point basePoint(const Row& row) {
        Point G;
        G.Load(row.pBasePointX, row.nBasePointXSize, row.pBasePointY, row.nBasePointYSize);
        return G;
    }
};

} // namespace velkor

/// The domain parameters that keys of one origin share: a group, and its base point once more, as callers see
/// it and may replace it.
template <class Curve>
class TEdCSystemParams {
public:
    using Point = typename Curve::Affine;
    using Reg = typename Curve::Reg;
    using Group = velkor::EdwardsGroup<Curve>;

    explicit TEdCSystemParams(std::shared_ptr<const Group> group)
        : m_spGroup(std::move(group)), m_basePoint(getAdditiveGroup().getBaseElement()) {}

    const Curve& getEdwardsCurve() const { return *m_spGroup->curve; }
    const auto& getAdditiveGroup() const { return m_spGroup->group; }
    const Reg& getBasePointOrder() const { return getAdditiveGroup().getGroupOrder(); }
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
    const std::shared_ptr<const Group> m_spGroup;
    Point m_basePoint;
};
