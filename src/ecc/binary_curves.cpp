#include "curve/binary_curve.h"
#include "ecc/curve_params.h"
#include "field/f2m_field.h"
#include "field/prime_field.h"

namespace velkor {

int buildBinaryCurve(const CurveValues& values, const CurveFamily& family, SharedCurve& out) {
    const auto form =
        family.kind == CurveFamily::DSTU4145 ? BinaryCurveForm::DSTU4145 : BinaryCurveForm::IEEE1363;
    return forSize<163, 167, 173, 179, 191, 233, 257, 283, 307, 367, 409, 431, 571>(
        values.bits, [&]<std::size_t m>() {
            using Params = TECSystemParams<m, TBigPoly<m>>;
            std::shared_ptr<IField<m>> baseField = makeBinaryField<m>(Params::reg(values.p));
            std::shared_ptr<IField<m>> orderField = makePrimeField<m>(Params::reg(values.n));
            if (!baseField || !orderField)
                return ErrBadParamValue;
            auto curve = makeBinaryCurve<m>(form, !values.a.isZero(), Params::reg(values.b), baseField.get(),
                                            orderField.get());
            if (!curve)
                return ErrBadParamValue;
            return Params::make(values, std::move(baseField), std::move(orderField), std::move(curve), out);
        });
}

} // namespace velkor
