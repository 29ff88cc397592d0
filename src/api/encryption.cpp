/*
 * Creates private keys for encryption, with RSA passed on to its own factory and DSTU 9041 handled
 * here. The entry points with a fixed set and the general one meet in createForSet, which checks
 * the request, picks the row of curve parameters and turns the size into a template argument for
 * createDecryptor.
 */
#include <velkor/encryption.h>

#include <velkor/algorithm.h>

#include "common/check.h"
#include "common/identifier.h"
#include "ecc/dstu9041.h"

using namespace velkor;

namespace {

template <std::size_t N>
int createDecryptor(const SEdCDSTU9041CommonSystemParams& row, unsigned algId, IRNG* rng, bool precompute,
                    unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    // Shorter multiples take no longer than it takes to start a thread and to wait for it.
    const bool threads = parallelType != 0 && N >= 512;
    // Types 1 and 4 give the same object, as only the difference from 0 counts: type 4 with 384
    // bits runs without threads, with 512 bits it uses them.
    return create<TDSTU9041Decryptor<N>>(ppPrivateKey, algId, rng, makeDstu9041Group<N>(row, precompute),
                                         threads);
}

// The default for caller is evaluated at the call, so a failed check names the factory that was
// called and not this helper.
int createForSet(unsigned scheme, unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                 unsigned parallelType, IEPrivateKey** ppPrivateKey, Location caller = Location::current()) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr", caller);
    check(pRNG != nullptr, "pRNG != nullptr", caller);
    // The class is checked before the result is cleared: an identifier of a foreign class leaves
    // the caller's pointer as it was, while the refusals further down leave it null.
    if (classOf(algId) != Class::Encryption)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    // An entry point for one set refuses the identifiers of the other sets, too.
    if (algorithmOf(algId) != scheme)
        return ErrUnknownAlgorithm;
    if (bits != 256 && bits != 384 && bits != 512 && bits != 768)
        return ErrBadKeySize;
    // The size dictates the cipher in the identifier: 256 and 384 bits go with DSTU7624_256_256,
    // 512 and 768 with DSTU7624_512_512.
    if (secondOf(algId) != (bits < 512 ? alg::DSTU7624_256_256 : alg::DSTU7624_512_512))
        return ErrUnknownAlgorithm;
    if (parallelType != 0 && parallelType != 1 && parallelType != 4)
        return ErrUnsupportedMode;
    // The offset counts on consecutive numbers for the sets and on five rows for each size. For
    // DSTU9041_SET3 it is 2, and with 512 bits row[10] is then entry 12 of the table.
    const auto* row =
        g_aDSTU9041EdCSystemParams + (scheme - alg::DSTU9041_SET1); // sets 1 to 5 of each size in turn
    switch (bits) {
    case 256:
        return createDecryptor<256>(row[0], algId, pRNG, precompute, parallelType, ppPrivateKey);
    case 384:
        return createDecryptor<384>(row[5], algId, pRNG, precompute, parallelType, ppPrivateKey);
    case 512:
        return createDecryptor<512>(row[10], algId, pRNG, precompute, parallelType, ppPrivateKey);
    // Only 768 is left, because the check of the size has refused the rest. A new size needs a
    // case here and its rows in the table.
    default:
        return createDecryptor<768>(row[15], algId, pRNG, precompute, parallelType, ppPrivateKey);
    }
}

} // namespace

int createAimedEncryptionCtxDSTU9041(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                     unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    return createForSet(alg::DSTU9041_SET1, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createAimedEncryptionCtxDSTU9041_1(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                       unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    return createForSet(alg::DSTU9041_SET2, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createAimedEncryptionCtxDSTU9041_2(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                       unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    return createForSet(alg::DSTU9041_SET3, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createAimedEncryptionCtxDSTU9041_3(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                       unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    return createForSet(alg::DSTU9041_SET4, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createAimedEncryptionCtxDSTU9041_4(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                       unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    return createForSet(alg::DSTU9041_SET5, algId, rng, bits, precompute, parallelType, ppPrivateKey);
}

int createAimedEncryptionCtx(unsigned algId, IRNG* pRNG, std::size_t bits, bool precompute,
                             unsigned parallelType, IEPrivateKey** ppPrivateKey) {
    check(ppPrivateKey != nullptr, "ppPrivateKey != nullptr");
    check(pRNG != nullptr, "pRNG != nullptr");
    // Class and result are dealt with here as well, since the refusal of an unknown scheme below
    // returns without reaching createForSet.
    if (classOf(algId) != Class::Encryption)
        return ErrNotOffered;
    *ppPrivateKey = nullptr;
    const unsigned scheme = algorithmOf(algId);
    if (scheme == alg::RSAE)
        return createAimedEncryptionCtxRSA(algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
    // createForSet compares the identifier with the scheme it is given, and here both are the same
    // number. So this range check alone keeps the row offset within 0 to 4.
    if (scheme < alg::DSTU9041_SET1 || scheme > alg::DSTU9041_SET5)
        return ErrUnknownAlgorithm;
    return createForSet(scheme, algId, pRNG, bits, precompute, parallelType, ppPrivateKey);
}
