#pragma once

#include <memory>

#include <velkor/algorithm.h>
#include <velkor/params.h>

#include "ecc/order.h"

class IECSystemParams;

namespace velkor {

/// What distinguishes the families of curves.
struct CurveFamily {
    unsigned standard; ///< its number in velkor::curves
    unsigned custom;   ///< the other one, for parameters of the caller's choice
    enum Kind { Prime, Binary, DSTU4145 } kind;
    enum A { Integer, Number, Zero } a; ///< how a is given; without it b is an integer
};

constexpr CurveFamily dstu4145Curves = {curves::DSTU4145, curves::DSTU4145_CUSTOM, CurveFamily::DSTU4145,
                                        CurveFamily::Integer};
constexpr CurveFamily fips186F2mCurves = {curves::FIPS186_F2M, curves::FIPS186_F2M_CUSTOM,
                                          CurveFamily::Binary, CurveFamily::Integer};
constexpr CurveFamily fips186FpCurves = {curves::FIPS186_FP, curves::FIPS186_FP_CUSTOM, CurveFamily::Prime,
                                         CurveFamily::Integer};
constexpr CurveFamily rfc5639RCurves = {curves::RFC5639_R1, curves::RFC5639_R1_CUSTOM, CurveFamily::Prime,
                                        CurveFamily::Number};
constexpr CurveFamily rfc5639TCurves = {curves::RFC5639_T1, curves::RFC5639_T1_CUSTOM, CurveFamily::Prime,
                                        CurveFamily::Integer};
constexpr CurveFamily sec2Curves = {curves::SEC2_KOBLITZ, curves::SEC2_KOBLITZ_CUSTOM, CurveFamily::Prime,
                                    CurveFamily::Zero};

/// A curve y^2 = x^3 + ax + b or y^2 + xy = x^3 + ax^2 + b with a base point, as a caller gives it.
struct CurveValues {
    std::size_t bits;
    CurveNumber p; ///< or the field polynomial
    CurveNumber a, b, n;
    unsigned cofactor;
    bool precompute;
    unsigned char basePoint[1024];
    std::size_t basePointLen;
    bool basePointPrefixed;

    /// Reads them and refuses what no curve of so many bits can have: -10 for a value that was never set, -8
    /// for one that is zero, even or too long.
    int read(const ICommonSystemParams& from, const CurveFamily& family, std::size_t size);
    /// The table of multiples of G = (x, y) that the library holds, if this is a curve of its own. G is on
    /// the curve.
    const unsigned char* storedTable(const CurveNumber& x, const CurveNumber& y) const;
};

/// Builds the curve that a caller describes, with its numbers kept in so many bits. -9 for a size that is not
/// offered, -10 for a value that was never set, -8 for values that make no curve, -23 for a base point that
/// is not on it.
int makeParams(const CurveFamily& family, const ICommonSystemParams& from, std::size_t bits,
               std::shared_ptr<IECSystemParams>& out);

} // namespace velkor
