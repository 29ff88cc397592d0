/*
 * Turns a run-time bit size into the matching template instance, converts p, a and b to its
 * register width and passes the finished curve to Params::make.
 */
#include "curve/prime_curve.h"
#include "ecc/curve_params.h"

namespace velkor {

int buildPrimeCurve(const CurveValues& values, SharedCurve& out) {
    return forSize<160, 192, 224, 225, 256, 320, 384, 512, 521>(values.bits, [&]<std::size_t N>() {
        using Params = TECSystemParams<N>;
        auto curve = makePrimeCurve<N>(Params::reg(values.p), Params::reg(values.a), Params::reg(values.b),
                                       values.team);
        return Params::make(values, std::move(curve), out);
    });
}

} // namespace velkor
