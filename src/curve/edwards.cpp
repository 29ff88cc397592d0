#include "curve/dstu9041_curve.h"
#include "curve/rfc8032_curve.h"

template <std::size_t N>
std::shared_ptr<const velkor::EdwardsGroup<TFpRFC8032EdwardsCurveEquation<N>>> velkor::rfc8032Group() {
    static const auto group = std::make_shared<const EdwardsGroup<TFpRFC8032EdwardsCurveEquation<N>>>(
        g_aRFC8032EdCSystemParams[N == 448], true);
    return group;
}

template class TFpRFC8032EdwardsCurveEquation<255>;
template class TFpRFC8032EdwardsCurveEquation<448>;
template std::shared_ptr<const velkor::EdwardsGroup<TFpRFC8032EdwardsCurveEquation<255>>>
velkor::rfc8032Group<255>();
template std::shared_ptr<const velkor::EdwardsGroup<TFpRFC8032EdwardsCurveEquation<448>>>
velkor::rfc8032Group<448>();

template class TFpDSTU9041EllipticCurveEquationE<256>;
template class TFpDSTU9041EllipticCurveEquationE<384>;
template class TFpDSTU9041EllipticCurveEquationE<512>;
template class TFpDSTU9041EllipticCurveEquationE<768>;
