#pragma once

#include <velkor/algorithm.h>
#include <velkor/params.h>

#include "ecc/system_params.h"

namespace velkor {

using SharedCurve = std::shared_ptr<const IECSystemParams>;

/// A family of curves, and in which form its parameters come.
struct CurveFamily {
    unsigned standard; ///< its number in velkor::curves
    unsigned custom;   ///< the other one, for parameters of the caller's choice
    enum Kind {
        Prime, ///< y^2 = x^3 + ax + b with an integer a
        PrimeAnyA,
        Koblitz,  ///< a = 0, b an integer
        Binary,   ///< y^2 + xy = x^3 + ax^2 + b, a = 0 or 1
        DSTU4145, ///< the same, with its own form of compressed points
    } kind;

    bool isPrime() const { return kind < Binary; }
};

constexpr CurveFamily dstu4145Curves = {curves::DSTU4145, curves::DSTU4145_CUSTOM, CurveFamily::DSTU4145};
constexpr CurveFamily fips186F2mCurves = {curves::FIPS186_F2M, curves::FIPS186_F2M_CUSTOM,
                                          CurveFamily::Binary};
constexpr CurveFamily fips186FpCurves = {curves::FIPS186_FP, curves::FIPS186_FP_CUSTOM, CurveFamily::Prime};
constexpr CurveFamily rfc5639RCurves = {curves::RFC5639_R1, curves::RFC5639_R1_CUSTOM,
                                        CurveFamily::PrimeAnyA};
constexpr CurveFamily rfc5639TCurves = {curves::RFC5639_T1, curves::RFC5639_T1_CUSTOM, CurveFamily::Prime};
constexpr CurveFamily sec2Curves = {curves::SEC2_KOBLITZ, curves::SEC2_KOBLITZ_CUSTOM, CurveFamily::Koblitz};

/// The order of secp224k1 has 225 bits: either size names the curve, and its numbers are kept in either.
constexpr bool isSecp224k1(unsigned standard, std::size_t bits) {
    return standard == curves::SEC2_KOBLITZ && (bits == 224 || bits == 225);
}

/// A curve with a base point, as a caller gives it.
struct CurveValues {
    std::size_t bits;
    CurveNumber p; ///< or the field polynomial
    CurveNumber a, b, n;
    unsigned cofactor;
    bool precompute;
    bool team; ///< two threads share long work
    unsigned char basePoint[1024];
    std::size_t basePointLen;
    bool basePointPrefixed;

    /// -10 for a value that was never set, -8 for one that no curve of so many bits can have: zero, even or
    /// too long.
    int read(const ICommonSystemParams& from, const CurveFamily& family, std::size_t size);
    /// h if the curve has hn points, h = 1, 2 or 4, whatever the caller says; 0 if that can't be told. n is
    /// the order of a point.
    unsigned provenCofactor() const;
    /// The table of multiples of G = (x, y) that the library holds, if this is a curve of its own. G is on
    /// the curve.
    const unsigned char* storedTable(const CurveNumber& x, const CurveNumber& y) const;

private:
    int readCoefficients(const ICommonSystemParams& from, const CurveFamily& family);
};

/// Builds the curve that a caller describes, with its numbers kept in so many bits. -9 for a size that is not
/// offered, -10 and -8 as above, -23 for a base point that is not on the curve.
int makeCurve(const CurveFamily& family, const ICommonSystemParams& from, std::size_t bits, SharedCurve& out);

/// The same for a curve of the library's own. Each is built once and serves all keys from then on.
int getCurve(const CurveFamily& family, std::size_t bits, bool precompute, SharedCurve& out,
             unsigned parallelType = 0);

/// What makeCurve does once the values are read.
int buildCurve(const CurveValues& values, const CurveFamily& family, SharedCurve& out);

} // namespace velkor
