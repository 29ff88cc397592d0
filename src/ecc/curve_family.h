#pragma once

#include <span>
#include <variant>

#include <velkor/algorithm.h>
#include <velkor/params.h>

namespace velkor {

/// A family of curves: its numbers in velkor::curves, the form of its parameters and the curves that the
/// library has of it.
struct CurveFamily {
    enum Kind {
        Prime, ///< y^2 = x^3 + ax + b with an integer a
        PrimeAnyA,
        Koblitz,  ///< a = 0, b an integer
        Binary,   ///< y^2 + xy = x^3 + ax^2 + b, a = 0 or 1
        DSTU4145, ///< the same, with its own form of compressed points
    };

    unsigned standard;
    unsigned custom; ///< for parameters of the caller's choice
    Kind kind;
    std::variant<std::span<const SECCommonSystemParams>, std::span<const SECBrCommonSystemParams>,
                 std::span<const SKCCommonSystemParams>>
        rows;
    bool hasOwnCodes = false;  ///< key agreement answers the same mistakes by other codes
    std::size_t longOrder = 0; ///< bits of the one order that is longer than the coordinates

    bool isPrime() const { return kind < Binary; }

    /// Either size names the curve with the long order. Keys for signatures have that of the order, keys for
    /// agreement that of the coordinates.
    std::size_t orderSize(std::size_t bits) const { return bits + 1 == longOrder ? longOrder : bits; }
    std::size_t coordinateSize(std::size_t bits) const { return bits == longOrder ? bits - 1 : bits; }
};

inline constexpr CurveFamily curveFamilies[] = {
    {curves::DSTU4145, curves::DSTU4145_CUSTOM, CurveFamily::DSTU4145, g_aDSTU4145SystemParams},
    {curves::FIPS186_F2M, curves::FIPS186_F2M_CUSTOM, CurveFamily::Binary, g_aFIPS1863F2mSystemParams},
    {curves::FIPS186_FP, curves::FIPS186_FP_CUSTOM, CurveFamily::Prime, g_aFIPS1863FpSystemParams},
    {curves::RFC5639_R1, curves::RFC5639_R1_CUSTOM, CurveFamily::PrimeAnyA, g_aRFC5639FpRSystemParams, true},
    {curves::RFC5639_T1, curves::RFC5639_T1_CUSTOM, CurveFamily::Prime, g_aRFC5639FpTSystemParams, true},
    {curves::SEC2_KOBLITZ, curves::SEC2_KOBLITZ_CUSTOM, CurveFamily::Koblitz, g_aSEC2SystemParams, true, 225},
};

/// The family that an identifier names by this number; null if there is none. custom: the numbers for a
/// caller's own parameters count, too.
constexpr const CurveFamily* findFamily(unsigned number, bool custom = false) {
    for (const CurveFamily& family : curveFamilies)
        if (number == family.standard || (custom && number == family.custom))
            return &family;
    return nullptr;
}

} // namespace velkor
