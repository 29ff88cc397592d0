#pragma once

#include <velkor/params.h>

#include "common/guarded.h"
#include "curve/edwards_point.h"
#include "curve/group.h"

namespace velkor {

/// A number of the library's curve tables.
template <std::size_t N>
TBigReg<N> tableNumber(const unsigned char* bytes, std::size_t size) {
    TBigReg<N> r;
    loadParamBytes(r, bytes, size);
    return r;
}

/// An Edwards curve with the group of its base point. Read-only.
template <class Point>
struct EdwardsGroup {
    static constexpr std::size_t N = Point::format.bits;
    using Curve = ICurveEquation<N, Point>;

    /// row: of the tables in velkor/params.h.
    template <class Row>
    EdwardsGroup(const Row& row, std::shared_ptr<const Curve> equation, bool precompute)
        : curve(std::move(equation)), module(tableNumber<N>(row.pPrimeModule, row.nPrimeModuleSize)),
          group(basePoint(row), tableNumber<N>(row.pNumModule, row.nNumModuleSize), curve, row.nCoFactor,
                precompute, row.pPrecomp) {}

    const std::shared_ptr<const Curve> curve;
    const TBigReg<N> module;
    const TAdditiveGroup<N, Point> group;

private:
    template <class Row>
    static Point basePoint(const Row& row) {
        Point G;
        G.Load(row.pBasePointX, row.nBasePointXSize, row.pBasePointY, row.nBasePointYSize);
        return G;
    }
};

/// edwards25519 (N = 255) or edwards448 (N = 448) with a table of multiples of the base point, made once for
/// all users.
template <std::size_t N>
std::shared_ptr<const EdwardsGroup<Rfc8032Point<N>>> rfc8032Group();

/// A curve of DSTU 9041 with N = 256, 384, 512 or 768 bits. precompute: with a table of multiples.
template <std::size_t N>
std::shared_ptr<const EdwardsGroup<Dstu9041Point<N>>>
makeDstu9041Group(const SEdCDSTU9041CommonSystemParams& row, bool precompute);

} // namespace velkor

/// The domain parameters that keys of one origin share: a group, and its base point once more, as callers see
/// it and may replace it.
template <class P>
class TEdCSystemParams {
public:
    using Point = P;
    using Group = velkor::EdwardsGroup<Point>;
    using Reg = typename Point::Reg;

    explicit TEdCSystemParams(std::shared_ptr<const Group> group)
        : m_spGroup(std::move(group)), m_basePoint(getAdditiveGroup().getBaseElement()) {}

    const auto& getEdwardsCurve() const { return *m_spGroup->curve; }
    const auto& getAdditiveGroup() const { return m_spGroup->group; }
    const Reg& getBasePointOrder() const { return getAdditiveGroup().getGroupOrder(); }
    Point getBasePoint() const { return m_basePoint.get(); }
    int loadBasePoint(const void* data, std::size_t len, bool prefixed) {
        Point G = m_basePoint.get();
        const int code = G.Load(static_cast<const unsigned char*>(data), len, prefixed);
        if (code == velkor::Ok)
            m_basePoint.set(G);
        return code;
    }
    int generateBasePoint(IRNG* rng) {
        Point G;
        const int code = getAdditiveGroup().generateElementLargeOrder(rng, getBasePointOrder(), G);
        if (code == velkor::Ok)
            m_basePoint.set(G);
        return code;
    }

    /// Reads a public key in any of its byte forms. check: refuse what is no point of the group, or the
    /// neutral one.
    int loadPoint(Point& Q, const void* data, std::size_t len, bool prefixed, bool check) const {
        int code = Q.Load(static_cast<const unsigned char*>(data), len, prefixed);
        if (code == velkor::Ok && Q.form != 4)
            code = getEdwardsCurve().restore(Q.x, Q, Q.form);
        else if (code == velkor::Ok &&
                 (!Q.IsReduced(m_spGroup->module) || (check && getEdwardsCurve().check(Q) != 0)))
            code = velkor::ErrNoSuchPoint;
        if (code == velkor::Ok && check && (Q.IsInfinity() || !getAdditiveGroup().isGroupElement(Q)))
            code = velkor::ErrNotInGroup;
        return code;
    }

private:
    const std::shared_ptr<const Group> m_spGroup;
    velkor::Guarded<Point> m_basePoint;
};
