#include "curve/prime_curve.h"
#include "ecc/curve_params.h"
#include "field/prime_field.h"

namespace velkor {

int buildPrimeCurve(const CurveValues& values, SharedCurve& out) {
    return forSize<160, 192, 224, 225, 256, 320, 384, 512, 521>(values.bits, [&]<std::size_t N>() {
        using Params = TECSystemParams<N, TBigNum<N>>;
        std::shared_ptr<IField<N>> baseField = makePrimeField<N>(Params::reg(values.p));
        std::shared_ptr<IField<N>> orderField = makePrimeField<N>(Params::reg(values.n));
        if (!baseField || !orderField)
            return ErrBadParamValue;
        auto curve = makePrimeCurve<N>(Params::reg(values.a), Params::reg(values.b), baseField.get(),
                                       orderField.get());
        return Params::make(values, std::move(baseField), std::move(orderField), std::move(curve), out);
    });
}

} // namespace velkor
