/*
 * Creates random number generators. The algorithm number picks the construction, the second number
 * its hash or cipher, and the Seeder type the source of the seed. createPRNGCtx uses COSRandomize
 * for those built on a list, while the parse functions let the caller name the seeder but serve
 * fewer hashes.
 */
#include <velkor/info.h>
#include <velkor/random.h>

#include "cipher/list.h"
#include "common/check.h"
#include "common/identifier.h"
#include "hash/list.h"
#include "rng/device.h"
#include "rng/dstu4145_drbg.h"
#include "rng/fixed_data.h"
#include "rng/generator.h"
#include "rng/hash_chain.h"
#include "rng/hash_drbg.h"
#include "rng/hmac_drbg.h"
#include "rng/simple.h"

using namespace velkor;

namespace {

using ChainHashes = Joined<Fips1802Hashes, NationalHashes>;
using DrbgHashes = Joined<ChainHashes, Sha3Hashes, ShakeHashes>;
using Ciphers = Joined<DesCiphers, Gost28147Cipher, AesCiphers, Dstu7624Ciphers, Dstu8845Ciphers>;

/// The generator over the hash or cipher that the identifier names.
template <template <class> class Drbg, class List, class Seeder = COSRandomize>
int makeOver(unsigned algId, IRNG** out) {
    // The construction is already settled here, so a number missing from the list counts as an
    // unsupported mode and not as an unknown algorithm.
    return List::choose(
        secondOf(algId), [&]<class Core> { return create<TRNG<Drbg<Core>, Seeder>>(out, algId); },
        ErrUnsupportedMode);
}

template <template <class> class Drbg, class Seeder>
int makeOverSha(unsigned generator, unsigned algId, IRNG** out) {
    if (!out)
        return ErrNullPointer;
    *out = nullptr;
    if (algorithmOf(algId) != generator)
        return ErrUnknownAlgorithm;
    // The comparison narrows the list: a hash numbered above SHA256 is refused even if
    // Fips1802Hashes holds it. A smaller number that the list lacks gets the same code from
    // makeOver.
    return secondOf(algId) <= alg::SHA256 ? makeOver<Drbg, Fips1802Hashes, Seeder>(algId, out)
                                          : ErrUnsupportedMode;
}

} // namespace

int createPRNGCtx(unsigned algId, IRNG** ppRNG) {
    check(ppRNG != nullptr, "ppRNG != nullptr");
    if (classOf(algId) != Class::Rng)
        return ErrNotOffered;
    *ppRNG = nullptr;
    switch (algorithmOf(algId)) {
    case alg::HASH_CHAIN_RNG:
        // The hash chain takes fewer hashes than the two DRBGs below: those of SHA-3 and SHAKE are
        // not in its list.
        return makeOver<TGOST3431095DRBG, ChainHashes>(algId, ppRNG);
    case alg::DSTU4145_RNG:
        return makeOver<TDSTU41452002_DRBG, Ciphers>(algId, ppRNG);
    case alg::FIXED_DATA_RNG:
        // This generator and the next use no hash or cipher, so the second number is not checked.
        return create<CTestRand>(ppRNG, algId);
    case alg::SIMPLE_RNG:
        return create<CSimpleRand>(ppRNG, algId);
    case alg::HASH_DRBG:
        return makeOver<THashDRBG, DrbgHashes>(algId, ppRNG);
    case alg::HMAC_DRBG:
        return makeOver<THMACDRBG, DrbgHashes>(algId, ppRNG);
    case 102: // reserved
        return ErrNotSupported;
    case 103: // the processor's own numbers
        // While isRdRndNI returns 0, this number gets the same answer as an unknown one.
        return isRdRndNI() ? create<CDeviceRand>(ppRNG, algId) : ErrUnknownAlgorithm;
    default:
        return ErrUnknownAlgorithm;
    }
}

// Seeder does not appear among the parameters, so a caller has to name it explicitly.
template <class Seeder>
int parseRngHashDrbgSha(unsigned algId, IRNG** ppRNG) {
    return makeOverSha<THashDRBG, Seeder>(alg::HASH_DRBG, algId, ppRNG);
}
template <class Seeder>
int parseRngHmacDrbgSha(unsigned algId, IRNG** ppRNG) {
    return makeOverSha<THMACDRBG, Seeder>(alg::HMAC_DRBG, algId, ppRNG);
}

// The templates are defined only in this source file, so callers elsewhere depend on these
// instantiations at link time. A further seeder needs its own line for each of the two functions.
template VELKOR_API int parseRngHashDrbgSha<COSRandomize>(unsigned, IRNG**);
template VELKOR_API int parseRngHashDrbgSha<CRdSeedRandomize>(unsigned, IRNG**);
template VELKOR_API int parseRngHmacDrbgSha<COSRandomize>(unsigned, IRNG**);
template VELKOR_API int parseRngHmacDrbgSha<CRdSeedRandomize>(unsigned, IRNG**);
