#include <velkor/algorithm.h>
#include <velkor/random.h>

#include "cipher/aes.h"
#include "cipher/des.h"
#include "cipher/dstu7624.h"
#include "common/check.h"
#include "hash/dstu7564.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "hash/sha3.h"
#include "rng/dstu4145_drbg.h"
#include "rng/fixed_data.h"
#include "rng/generator.h"
#include "rng/hash_chain.h"
#include "rng/hash_drbg.h"
#include "rng/hmac_drbg.h"
#include "rng/simple.h"

using namespace velkor;

namespace {

/// What serves one mechanism with one hash or cipher.
struct Kind {
    unsigned algorithm;
    int (*make)(unsigned algId, IRNG** out);
};

template <class Drbg>
int make(unsigned algId, IRNG** out) {
    return create<TRNG<Drbg>>(out, algId);
}

template <template <class> class Drbg>
constexpr Kind overHashes[] = {
    {alg::GOST34311, make<Drbg<CGOST3431195>>},
    {alg::SHA1, make<Drbg<CSHA160>>},
    {alg::SHA224, make<Drbg<CSHA224>>},
    {alg::SHA256, make<Drbg<CSHA256>>},
    {alg::SHA384, make<Drbg<CSHA384>>},
    {alg::SHA512, make<Drbg<CSHA512>>},
    {alg::DSTU7564_256, make<Drbg<CDSTU7564_256>>},
    {alg::DSTU7564_384, make<Drbg<CDSTU7564_384>>},
    {alg::DSTU7564_512, make<Drbg<CDSTU7564_512>>},
};

template <template <class> class Drbg>
constexpr Kind overKeccak[] = {
    {alg::SHA3_224, make<Drbg<CSHA3_224>>},  {alg::SHA3_256, make<Drbg<CSHA3_256>>},
    {alg::SHA3_384, make<Drbg<CSHA3_384>>},  {alg::SHA3_512, make<Drbg<CSHA3_512>>},
    {alg::SHAKE128, make<Drbg<CSHAKE_128>>}, {alg::SHAKE256, make<Drbg<CSHAKE_256>>},
};

constexpr Kind overCiphers[] = {
    {alg::DES, make<TDSTU41452002_DRBG<CDes, 64>>},
    {alg::TRIPLE_DES, make<TDSTU41452002_DRBG<CTripleDes, 192>>},
    {alg::GOST28147, make<TDSTU41452002_DRBG<CGOST2814789, 256>>},
    {alg::AES_128, make<TDSTU41452002_DRBG<CAes128, 128>>},
    {alg::AES_192, make<TDSTU41452002_DRBG<CAes192, 192>>},
    {alg::AES_256, make<TDSTU41452002_DRBG<CAes256, 256>>},
    {alg::DSTU7624_128_128, make<TDSTU41452002_DRBG<TDSTU76242014<128, 128, 10>, 128>>},
    {alg::DSTU7624_128_256, make<TDSTU41452002_DRBG<TDSTU76242014<128, 256, 14>, 256>>},
    {alg::DSTU7624_256_256, make<TDSTU41452002_DRBG<TDSTU76242014<256, 256, 14>, 256>>},
    {alg::DSTU7624_256_512, make<TDSTU41452002_DRBG<TDSTU76242014<256, 512, 18>, 512>>},
    {alg::DSTU7624_512_512, make<TDSTU41452002_DRBG<TDSTU76242014<512, 512, 18>, 512>>},
    {alg::DSTU8845_256, make<TDSTU41452002_DRBG<CDSTU8845_256, 256>>},
    {alg::DSTU8845_512, make<TDSTU41452002_DRBG<CDSTU8845_512, 512>>},
};

template <std::size_t n>
int makeFrom(const Kind (&kinds)[n], unsigned algId, IRNG** out) {
    for (const Kind& kind : kinds)
        if (kind.algorithm == (algId >> 8 & 0xff))
            return kind.make(algId, out);
    return ErrUnsupportedMode;
}

template <template <class> class Drbg>
int makeOverHash(unsigned algId, IRNG** out) {
    const int code = makeFrom(overHashes<Drbg>, algId, out);
    return code == ErrUnsupportedMode ? makeFrom(overKeccak<Drbg>, algId, out) : code;
}

template <template <class> class Drbg>
int makeOverSha(unsigned kind, unsigned algId, IRNG** out) {
    if (!out)
        return ErrNullPointer;
    *out = nullptr;
    if ((algId & 0xff) != kind)
        return ErrUnknownAlgorithm;
    const unsigned hash = algId >> 8 & 0xff;
    return hash >= alg::SHA1 && hash <= alg::SHA256 ? makeFrom(overHashes<Drbg>, algId, out)
                                                    : ErrUnsupportedMode;
}

} // namespace

int createPRNGCtx(unsigned algId, IRNG** ppRNG) {
    check(ppRNG != nullptr, "ppRNG != nullptr");
    if (algId >> 24 != 7)
        return ErrNotOffered;
    *ppRNG = nullptr;
    switch (algId & 0xff) {
    case alg::HASH_CHAIN_RNG:
        return makeFrom(overHashes<TGOST3431095DRBG>, algId, ppRNG);
    case alg::DSTU4145_RNG:
        return makeFrom(overCiphers, algId, ppRNG);
    case alg::FIXED_DATA_RNG:
        return create<CTestRand>(ppRNG, algId);
    case alg::SIMPLE_RNG:
        return create<CSimpleRand>(ppRNG, algId);
    case alg::HASH_DRBG:
        return makeOverHash<THashDRBG>(algId, ppRNG);
    case alg::HMAC_DRBG:
        return makeOverHash<THMACDRBG>(algId, ppRNG);
    case 102: // reserved
        return ErrNotSupported;
    default:
        return ErrUnknownAlgorithm;
    }
}

template <class Seeder>
int parseRngHashDrbgSha(unsigned algId, IRNG** ppRNG) {
    return makeOverSha<THashDRBG>(alg::HASH_DRBG, algId, ppRNG);
}
template <class Seeder>
int parseRngHmacDrbgSha(unsigned algId, IRNG** ppRNG) {
    return makeOverSha<THMACDRBG>(alg::HMAC_DRBG, algId, ppRNG);
}

template VELKOR_API int parseRngHashDrbgSha<COSRandomize>(unsigned, IRNG**);
template VELKOR_API int parseRngHashDrbgSha<CRdSeedRandomize>(unsigned, IRNG**);
template VELKOR_API int parseRngHmacDrbgSha<COSRandomize>(unsigned, IRNG**);
template VELKOR_API int parseRngHmacDrbgSha<CRdSeedRandomize>(unsigned, IRNG**);
