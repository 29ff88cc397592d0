#pragma once

#include "curve/equation.h"

namespace velkor {

enum class BinaryCurveForm {
    IEEE1363,
    DSTU4145, ///< compressed points have the trace of y/x in place of the lowest bit of x
};

/// y^2 + xy = x^3 + a x^2 + b over GF(2^m) modulo f, where a stands for 1 if it is true. Null unless f has
/// degree m and a constant term, b is an element other than 0 and m a degree of DSTU 4145 or, for the form of
/// IEEE 1363, of FIPS 186. team: two threads share long work with tables.
template <std::size_t m>
std::shared_ptr<const WeierstrassCurve<m>> makeBinaryCurve(BinaryCurveForm form, const TBigReg<m>& f, bool a,
                                                           const TBigReg<m>& b, bool team = false);

} // namespace velkor
