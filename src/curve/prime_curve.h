#pragma once

#include "curve/equation.h"

namespace velkor {

/// y^2 = x^3 + a x + b over GF(p), for an odd p that reaches the top limb of N bits, and a and b below it. N
/// is the size of a curve of the library.
template <std::size_t N>
std::shared_ptr<const WeierstrassCurve<N>> makePrimeCurve(const TBigReg<N>& p, const TBigReg<N>& a,
                                                          const TBigReg<N>& b, bool team = false);

} // namespace velkor
