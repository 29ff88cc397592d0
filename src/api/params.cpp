#include <velkor/algorithm.h>

#include "common/identifier.h"
#include "curve/caller_params.h"

using namespace velkor;

int createCommonSystemParams(unsigned algId, std::size_t bits, ICommonSystemParams** ppParams) {
    if (!ppParams)
        return ErrNullPointer;
    *ppParams = nullptr;
    const unsigned scheme = algorithmOf(algId);
    const bool agreement = scheme >= 64 && scheme <= 72;
    if (scheme == alg::DSTU4145)
        return create<CECCommonSystemParams>(ppParams, bits, curves::DSTU4145);
    if (scheme != alg::ECDSA && scheme != alg::ECGDSA && !agreement)
        return ErrUnknownAlgorithm;
    const unsigned curveFamily = modeOf(algId);
    if (CECCommonSystemParams::serves(curveFamily))
        return create<CECCommonSystemParams>(ppParams, bits, curveFamily);
    if (curveFamily == curves::SEC2_KOBLITZ || curveFamily == curves::SEC2_KOBLITZ_CUSTOM)
        return create<CKCCommonSystemParams>(ppParams, bits);
    return ErrNotCreated;
}
