/*
 * Creates an EdDSA signing key for one of two sizes. The checks run in the order mode, size,
 * parallel type, scheme, and the first that fails decides the code.
 */
#include <velkor/algorithm.h>

#include "common/check.h"
#include "common/identifier.h"
#include "ecc/eddsa.h"

using namespace velkor;

int createDigitalSignatureCtxRFC8032(unsigned algId, IRNG* rng, std::size_t bits, bool, unsigned parallelType,
                                     IDSPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    *ppPrivateKey = nullptr;
    if (modeOf(algId) != curves::RFC8032)
        return ErrUnsupportedMode;
    if (bits != 255 && bits != 448)
        return ErrBadKeySize;
    if (parallelType != 0 && parallelType != 1 && parallelType != 4)
        return ErrUnsupportedMode;
    if (algorithmOf(algId) != alg::EDDSA)
        return ErrUnknownAlgorithm;
    // The size is a template argument, so each one needs its own instantiation. The parallel type
    // is validated above but not handed to the signer.
    return bits == 255 ? create<TEdDSASigner<255>>(ppPrivateKey, algId, rng)
                       : create<TEdDSASigner<448>>(ppPrivateKey, algId, rng);
}
