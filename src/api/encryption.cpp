#include <velkor/algorithm.h>
#include <velkor/encryption.h>
#include <velkor/status.h>

#include "api/routes.h"
#include "common/check.h"
#include "common/identifier.h"

using namespace velkor;

int createAimedEncryptionCtx(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                             unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    static constexpr Route<decltype(createAimedEncryptionCtxDSTU9041)> byScheme[] = {
        {alg::RSAE, createAimedEncryptionCtxRSA},
        {alg::DSTU9041_SET1, createAimedEncryptionCtxDSTU9041},
        {alg::DSTU9041_SET2, createAimedEncryptionCtxDSTU9041_1},
        {alg::DSTU9041_SET3, createAimedEncryptionCtxDSTU9041_2},
        {alg::DSTU9041_SET4, createAimedEncryptionCtxDSTU9041_3},
        {alg::DSTU9041_SET5, createAimedEncryptionCtxDSTU9041_4},
    };
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    if (classOf(algId) != Class::Encryption)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    const auto factory = findRoute(byScheme, algorithmOf(algId));
    return factory ? factory(algId, pRNG, bits, precompute, parallelType, ppPrivateKey) : ErrUnknownAlgorithm;
}
