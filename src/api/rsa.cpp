/*
 * Creates RSA keys for two signature schemes and for encryption. The entry points check their
 * pointers and pass on to createKey, which rounds the size up, checks the parallel type and
 * creates the object. For signatures the scheme number is a template argument, and the size comes
 * either directly or from a parameter object.
 */
#include <velkor/params.h>

#include "common/identifier.h"
#include "rsa/encryption.h"
#include "rsa/signature.h"

using namespace velkor;

namespace {

template <class Key, class Interface>
int createKey(unsigned algId, IRNG* rng, std::size_t bits, unsigned parallelType, Interface** ppPrivateKey) {
    // The key gets the rounded size and not the requested one: 2000 bits give a key of 2048.
    const std::size_t size = selectRSABitLength(bits);
    if (size == 0)
        return ErrBadKeySize;
    // RSA takes each type from 0 to 4, so 2 and 3 pass here although the elliptic curve factories
    // refuse them.
    if (parallelType > 4)
        return ErrUnsupportedMode;
    return create<Key>(ppPrivateKey, algId, rng, parallelType, RsaPrivateKey(size));
}

template <int scheme>
int createSigner(unsigned algId, IRNG* rng, std::size_t bits, unsigned parallelType,
                 IDSPrivateKey** ppPrivateKey, Location where = Location::current()) {
    // where is the place of the outermost call that left it to its default, here the public
    // function.
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    *ppPrivateKey = nullptr;
    return createKey<TRSASigner<scheme>>(algId, rng, bits, parallelType, ppPrivateKey);
}

template <int scheme>
int createSigner(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams, IDSPrivateKey** ppPrivateKey,
                 Location where = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", where);
    check(pCSysParams != nullptr, "pCSysParams != nullptr", where);
    // Size and parallel type are all that is read from the parameters, and the object is not kept.
    const std::size_t bits = pCSysParams->GetKeyBitSize();
    // Passing where along matters: without it, a failed check in the other overload would name
    // this line.
    return createSigner<scheme>(algId, rng, bits, pCSysParams->GetParallelType(), ppPrivateKey, where);
}

} // namespace

// Rounds up to the first size that fits, so the list must stay in ascending order. 0 and 1 give
// 512, 2049 gives 3072, and 16385 gives 0, which createKey takes as a refusal.
std::size_t selectRSABitLength(std::size_t bits) {
    for (const std::size_t size : {512, 1024, 1536, 2048, 3072, 4096, 7168, 7680, 8192, 15360, 16384})
        if (bits <= size)
            return size;
    return 0;
}

// The unnamed flag has no effect. Class and algorithm of algId are not examined on this path, nor
// in the three functions below.
int createDigitalSignatureCtxRSA1S(unsigned algId, IRNG* rng, std::size_t bits, bool, unsigned parallelType,
                                   IDSPrivateKey** ppPrivateKey) {
    return createSigner<1>(algId, rng, bits, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxRSA2S(unsigned algId, IRNG* rng, std::size_t bits, bool, unsigned parallelType,
                                   IDSPrivateKey** ppPrivateKey) {
    return createSigner<2>(algId, rng, bits, parallelType, ppPrivateKey);
}

int createDigitalSignatureCtxExRSA1S(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                     IDSPrivateKey** ppPrivateKey) {
    return createSigner<1>(algId, rng, pCSysParams, ppPrivateKey);
}

int createDigitalSignatureCtxExRSA2S(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                     IDSPrivateKey** ppPrivateKey) {
    return createSigner<2>(algId, rng, pCSysParams, ppPrivateKey);
}

int createAimedEncryptionCtxRSA(unsigned algId, IRNG* pRNG, std::size_t bits, bool, unsigned parallelType,
                                IEPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    // A foreign class leaves the caller's pointer as it was; the later refusals leave it null.
    if (classOf(algId) != Class::Encryption)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    // createAimedEncryptionCtx has tested this already, but the function can also be called
    // directly.
    if (algorithmOf(algId) != alg::RSAE)
        return ErrUnknownAlgorithm;
    return createKey<CRSADecryptor>(algId, pRNG, bits, parallelType, ppPrivateKey);
}
