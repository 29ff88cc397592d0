/*
 * Builds a curve over a binary field, matching the bit size known at run time to a field type
 * fixed at compile time.
 */
#include "curve/binary_curve.h"
#include "ecc/curve_params.h"

namespace velkor {

int buildBinaryCurve(const CurveValues& values, const CurveFamily& family, SharedCurve& out) {
    const auto form =
        family.kind == CurveFamily::DSTU4145 ? BinaryCurveForm::DSTU4145 : BinaryCurveForm::IEEE1363;
    return forSize<163, 167, 173, 179, 191, 233, 257, 283, 307, 367, 409, 431, 571>(
        values.bits, [&]<std::size_t m>() {
            using Params = TECSystemParams<m>;
            // Only whether a is zero counts. A null curve ends in ErrBadParamValue before
            // Params::make runs.
            auto curve = makeBinaryCurve<m>(form, Params::reg(values.p), !values.a.isZero(),
                                            Params::reg(values.b), values.team);
            return curve ? Params::make(values, std::move(curve), out) : ErrBadParamValue;
        });
}

} // namespace velkor
