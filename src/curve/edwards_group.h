#pragma once

#include <velkor/params.h>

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

    /// Reads a public key in any of its byte forms. The check refuses the neutral point, too.
    int loadPoint(Point& Q, const void* data, std::size_t len, PointCheck check, bool prefixed) const {
        int code = Q.Load(static_cast<const unsigned char*>(data), len, prefixed);
        const bool checked = check == PointCheck::On;
        if (code == Ok && Q.form != 4)
            code = curve->restore(Q.x, Q, Q.form);
        else if (code == Ok && (!Q.IsReduced(module) || (checked && curve->check(Q) != Ok)))
            code = ErrNoSuchPoint;
        if (code == Ok && checked && (Q.IsInfinity() || !group.isGroupElement(Q)))
            code = ErrNotInGroup;
        return code;
    }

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
const EdwardsGroup<Rfc8032Point<N>>& rfc8032Group();

/// x^2 + 2 y^2 = 1 + d x^2 y^2 modulo p, a curve of DSTU 9041 with N = 256, 384, 512 or 768 bits.
template <std::size_t N>
std::shared_ptr<const ICurveEquation<N, Dstu9041Point<N>>> makeDstu9041Curve(const TBigReg<N>& p, Limb d);

/// The same with the group of its base point. precompute: with a table of multiples.
template <std::size_t N>
std::shared_ptr<const EdwardsGroup<Dstu9041Point<N>>>
makeDstu9041Group(const SEdCDSTU9041CommonSystemParams& row, bool precompute);

} // namespace velkor
