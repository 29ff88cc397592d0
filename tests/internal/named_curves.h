/*
 * Turns rows of the library's parameter tables into curve objects with base point and order, so
 * that tests and benchmarks can build groups from them. One function each serves prime, binary and
 * Edwards curves; the first two meet in weierstrassCurve, which loads the base point.
 * NamedCurve::group then makes the group, with or without precomputation.
 */
#pragma once

#include <velkor/params.h>

#include "bignum/polynomial_reducer.h"
#include "curve/binary_curve.h"
#include "curve/edwards_group.h"
#include "curve/group.h"
#include "curve/prime_curve.h"

/// A curve of the library's tables with its base point, for tests and benchmarks.
template <std::size_t N, class Point>
struct NamedCurve {
    using Group = TAdditiveGroup<N, Point>;

    std::shared_ptr<const ICurveEquation<N, Point>> curve;
    Point G;
    TBigReg<N> n;
    // Points into the table row and is not owned, so the row must outlive this object.
    const unsigned char* stored;

    // The stored table is handed on only if fromStored is set; otherwise the group gets a null
    // pointer.
    Group group(bool precompute = false, bool fromStored = false, unsigned cofactor = 1) const {
        return Group(G, n, curve, cofactor, precompute, fromStored ? stored : nullptr);
    }
};

template <std::size_t N>
NamedCurve<N, velkor::WeierstrassPoint<N>>
weierstrassCurve(std::shared_ptr<const velkor::WeierstrassCurve<N>> curve, const SECCommonSystemParams& row) {
    velkor::WeierstrassPoint<N> G;
    G.Load(row.pBasePointX, row.nBasePointXLen, row.pBasePointY, row.nBasePointYLen);
    return {curve, G, velkor::tableNumber<N>(row.pBasePointOrder, row.nBasePointOrderLen), row.pPrecomp};
}

template <std::size_t N>
auto primeCurve(const SECCommonSystemParams& row) {
    const auto p = velkor::tableNumber<N>(row.pBaseModule, row.nBaseModuleLen);
    auto a = p;
    // A negative nA wraps round as unsigned, so -3 turns p into p - 3. Only the lowest limb
    // changes: a carry or borrow would be lost.
    a[0] += static_cast<unsigned long>(row.nA);
    return weierstrassCurve(velkor::makePrimeCurve<N>(p, a, velkor::tableNumber<N>(row.pB, row.nBLen)), row);
}

template <std::size_t N>
auto binaryCurve(const SECCommonSystemParams& row) {
    // Settled at compile time by the size alone: if FIPS 186 has a polynomial of degree N the
    // curve takes the IEEE 1363 form, otherwise that of DSTU 4145.
    constexpr auto form = velkor::standardPolynomial(velkor::fromFIPS186, N).degree == N
                              ? velkor::BinaryCurveForm::IEEE1363
                              : velkor::BinaryCurveForm::DSTU4145;
    return weierstrassCurve(
        velkor::makeBinaryCurve<N>(form, velkor::tableNumber<N>(row.pBaseModule, row.nBaseModuleLen),
                                   row.nA != 0, velkor::tableNumber<N>(row.pB, row.nBLen)),
        row);
}

template <std::size_t N>
NamedCurve<N, velkor::Rfc8032Point<N>> edwardsCurve(const SEdCRFC8032CommonSystemParams& row) {
    velkor::Rfc8032Point<N> G;
    G.Load(row.pBasePointX, row.nBasePointXSize, row.pBasePointY, row.nBasePointYSize);
    return {velkor::rfc8032Group<N>().curve, G, velkor::tableNumber<N>(row.pNumModule, row.nNumModuleSize),
            row.pPrecomp};
}
