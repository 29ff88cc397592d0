#pragma once

#include "ecc/curve_values.h"

namespace velkor {

/// The family that an identifier names by this number; null if there is none. custom: the numbers for a
/// caller's own parameters count, too.
const CurveFamily* findFamily(unsigned number, bool custom = false);

/// The curve for a new key of any scheme: one of the library's own, with numbers kept in so many bits. In
/// this order -9 for a size that the family does not have, -4 for a parallel type that nobody offers, and -13
/// unless the scheme is offered.
int findCurve(const CurveFamily& family, bool schemeOffered, std::size_t bits, bool precompute,
              unsigned parallelType, SharedCurve& out);

/// The same for a curve that the caller describes, and then the codes of makeCurve. standard: the family's
/// number in the identifier. Sets the caller's precomputation flag for sizes that the library holds a table
/// for.
int findCurve(const CurveFamily& family, bool schemeOffered, unsigned standard, ICommonSystemParams& from,
              SharedCurve& out);

} // namespace velkor
