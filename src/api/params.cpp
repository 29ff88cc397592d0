/*
 * Creates the object in which a caller describes a curve, once the scheme and the curve family are
 * known to exist.
 */
#include <velkor/algorithm.h>

#include "common/identifier.h"
#include "ecc/agreement.h"
#include "ecc/caller_params.h"

using namespace velkor;

int createCommonSystemParams(unsigned algId, std::size_t bits, ICommonSystemParams** ppParams) {
    if (!ppParams)
        return ErrNullPointer;
    *ppParams = nullptr;
    const unsigned scheme = algorithmOf(algId);
    // This scheme implies its curve family, so the mode is ignored.
    if (scheme == alg::DSTU4145)
        return create<CCommonSystemParams>(ppParams, bits, curves::DSTU4145);
    if (scheme != alg::ECDSA && scheme != alg::ECGDSA && !AgreementScheme::find(scheme))
        return ErrUnknownAlgorithm;
    // The flag true also admits the numbers for a caller's own parameters.
    return findFamily(modeOf(algId), true) ? create<CCommonSystemParams>(ppParams, bits, modeOf(algId))
                                           : ErrNotCreated;
}
