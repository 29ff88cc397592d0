#pragma once

#include "ecc/curve_family.h"
#include "ecc/system_params.h"

namespace velkor {

using SharedCurve = std::shared_ptr<const IECSystemParams>;

/// A curve with a base point, in numbers.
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
    /// The table of multiples that the library stores for this curve, or null. It begins with their base
    /// point.
    const unsigned char* multiples = nullptr;

    CurveValues() = default;
    /// row: a curve of the library's own. Its numbers are kept in size bits.
    template <class Row>
    CurveValues(const Row& row, std::size_t size);

    /// Reads what a caller gives. -10 for a value that was never set, -8 for one that no curve of so many
    /// bits can have: zero, even or too long.
    int read(const ICommonSystemParams& from, const CurveFamily& family, std::size_t size);
    /// h if the curve has hn points, h = 1, 2 or 4, whatever the caller says; 0 if that can't be told. n is
    /// the order of a point.
    unsigned provenCofactor() const;

private:
    int readCoefficients(const ICommonSystemParams& from, const CurveFamily& family);
    void setA(int value);
};

/// The curve of these values; -9 for a size that is not offered, -8 for other values that no curve can have,
/// -23 for a base point that is not on the curve.
int buildCurve(const CurveValues& values, const CurveFamily& family, SharedCurve& out);

/// The curve for a new key of any scheme: one of the library's own, with numbers kept in so many bits. Each
/// is built once and serves all keys from then on. In this order -9 for a size that the family does not have,
/// -4 for a parallel type that nobody offers, and -13 unless the scheme is offered.
int libraryCurve(const CurveFamily& family, bool schemeOffered, std::size_t bits, bool precompute,
                 unsigned parallelType, SharedCurve& out);

/// The same for a curve that the caller describes, and then the codes of CurveValues::read and buildCurve.
/// standard: the family's number in the identifier. Sets the caller's precomputation flag for sizes that the
/// library holds a table for.
int callersCurve(const CurveFamily& family, bool schemeOffered, unsigned standard, ICommonSystemParams& from,
                 SharedCurve& out);

} // namespace velkor
