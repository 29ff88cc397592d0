#include <velkor/algorithm.h>
#include <velkor/mac.h>

#include "cipher/des.h"
#include "cipher/poly1305.h"
#include "cipher/rc2.h"
#include "cipher/rc5.h"
#include "hash/dstu7564.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "hash/sha3.h"
#include "mac/cbc_mac.h"
#include "mac/dstu7624_mac.h"
#include "mac/gmac.h"
#include "mac/hmac.h"
#include "mac/keyed_digest.h"
#include "mac/kmac.h"

using namespace velkor;

namespace {

/// What serves one mode with one algorithm.
struct Kind {
    unsigned mode, algorithm;
    int (*make)(unsigned algId, IKeyedDigest** out);
};

template <class Core>
int make(unsigned algId, IKeyedDigest** out) {
    return create<TKeyedDigest<Core>>(out, algId);
}

constexpr unsigned modeOf(unsigned algId) {
    // The mode of DSTU 7624:2014 that has a number of its own is the same MAC.
    const unsigned m = algId >> 16 & 0xff;
    return m == 12 ? mode::CBC_MAC : m;
}

template <std::size_t n>
int makeFrom(const Kind (&kinds)[n], unsigned algId, IKeyedDigest** out) {
    for (const Kind& kind : kinds)
        if (kind.mode == modeOf(algId) && kind.algorithm == (algId & 0xff))
            return kind.make(algId, out);
    return ErrUnknownAlgorithm;
}

constexpr Kind shaKinds[] = {
    {mode::HMAC, alg::SHA1, make<THMAC<CSHA160>>},
    {mode::HMAC, alg::SHA224, make<THMAC<CSHA224>>},
    {mode::HMAC, alg::SHA256, make<THMAC<CSHA256>>},
    {mode::HMAC, alg::SHA384, make<THMAC<CSHA384>>},
    {mode::HMAC, alg::SHA512, make<THMAC<CSHA512>>},
    {mode::HMAC, alg::SHA512_224, make<THMAC<CSHA512_224>>},
    {mode::HMAC, alg::SHA512_256, make<THMAC<CSHA512_256>>},
};

constexpr Kind aesKinds[] = {
    {mode::CBC_MAC, alg::AES_128, make<TMAC_CBC<CAes128>>},
    {mode::CBC_MAC, alg::AES_192, make<TMAC_CBC<CAes192>>},
    {mode::CBC_MAC, alg::AES_256, make<TMAC_CBC<CAes256>>},
    {mode::GMAC, alg::AES_128, make<T_GMAC<CAes128>>},
    {mode::GMAC, alg::AES_192, make<T_GMAC<CAes192>>},
    {mode::GMAC, alg::AES_256, make<T_GMAC<CAes256>>},
    {mode::CCM, alg::AES_128, make<T_CCM<CAes128>>},
    {mode::CCM, alg::AES_192, make<T_CCM<CAes192>>},
    {mode::CCM, alg::AES_256, make<T_CCM<CAes256>>},
};

constexpr Kind otherKinds[] = {
    {mode::HMAC, alg::GOST34311, make<THMAC<CGOST3431195>>},
    {mode::HMAC, alg::DSTU7564_256, make<THMAC<CDSTU7564_256>>},
    {mode::HMAC, alg::DSTU7564_384, make<THMAC<CDSTU7564_384>>},
    {mode::HMAC, alg::DSTU7564_512, make<THMAC<CDSTU7564_512>>},
    {mode::KMAC, alg::DSTU7564_256, make<T_DSTU7564_KMAC<CDSTU7564_256>>},
    {mode::KMAC, alg::DSTU7564_384, make<T_DSTU7564_KMAC<CDSTU7564_384>>},
    {mode::KMAC, alg::DSTU7564_512, make<T_DSTU7564_KMAC<CDSTU7564_512>>},
    {mode::HMAC, alg::SHA3_224, make<THMAC<CSHA3_224>>},
    {mode::HMAC, alg::SHA3_256, make<THMAC<CSHA3_256>>},
    {mode::HMAC, alg::SHA3_384, make<THMAC<CSHA3_384>>},
    {mode::HMAC, alg::SHA3_512, make<THMAC<CSHA3_512>>},
    {mode::HMAC, alg::SHAKE128, make<THMAC<CSHAKE_128>>},
    {mode::HMAC, alg::SHAKE256, make<THMAC<CSHAKE_256>>},
    {mode::HMAC, alg::POLY1305, make<CPoly1305>},
    {mode::CBC_MAC, alg::DES, make<TMAC_CBC<CDes>>},
    {mode::CBC_MAC, alg::TRIPLE_DES, make<TMAC_CBC<CTripleDes>>},
    {mode::CBC_MAC, alg::GOST28147, make<TMAC_CBC<CGOST2814789>>},
    {mode::CBC_MAC, alg::DSTU7624_128_128, make<T_DSTU7624_MAC_CBC<TDSTU76242014<128, 128, 10>>>},
    {mode::CBC_MAC, alg::DSTU7624_128_256, make<T_DSTU7624_MAC_CBC<TDSTU76242014<128, 256, 14>>>},
    {mode::CBC_MAC, alg::DSTU7624_256_256, make<T_DSTU7624_MAC_CBC<TDSTU76242014<256, 256, 14>>>},
    {mode::CBC_MAC, alg::DSTU7624_256_512, make<T_DSTU7624_MAC_CBC<TDSTU76242014<256, 512, 18>>>},
    {mode::CBC_MAC, alg::DSTU7624_512_512, make<T_DSTU7624_MAC_CBC<TDSTU76242014<512, 512, 18>>>},
    {mode::GMAC, alg::DSTU7624_128_128, make<T_DSTU7624_GMAC<TDSTU76242014<128, 128, 10>>>},
    {mode::GMAC, alg::DSTU7624_128_256, make<T_DSTU7624_GMAC<TDSTU76242014<128, 256, 14>>>},
    {mode::GMAC, alg::DSTU7624_256_256, make<T_DSTU7624_GMAC<TDSTU76242014<256, 256, 14>>>},
    {mode::GMAC, alg::DSTU7624_256_512, make<T_DSTU7624_GMAC<TDSTU76242014<256, 512, 18>>>},
    {mode::GMAC, alg::DSTU7624_512_512, make<T_DSTU7624_GMAC<TDSTU76242014<512, 512, 18>>>},
    {mode::CBC_MAC, alg::RC2, make<TMAC_CBC<CRC2>>},
    {mode::CBC_MAC, alg::RC5_32, make<TMAC_CBC<CRC532>>},
    {mode::CBC_MAC, alg::RC5_64, make<TMAC_CBC<CRC564>>},
};

} // namespace

int createKeyedDigestCtx(unsigned algId, IKeyedDigest** ppOut) {
    if (!ppOut)
        return ErrNullPointer;
    const unsigned cls = algId >> 24;
    if (cls != 3 && cls != 12)
        return ErrNotOffered;
    *ppOut = nullptr;
    const unsigned algorithm = algId & 0xff;
    switch (modeOf(algId)) {
    case mode::CHACHA20_POLY1305:
        return make<CPoly1305>(algId, ppOut);
    case mode::CBC_MAC:
    case mode::HMAC:
    case mode::GMAC:
    case mode::GCM:
    case mode::CCM:
    case mode::KMAC:
        break;
    default:
        return ErrUnsupportedMode;
    }
    if (modeOf(algId) == mode::HMAC && algorithm >= alg::SHA1 && algorithm <= alg::SHA512_256)
        return parseKeyedDigestShaModes(algId, ppOut);
    if (modeOf(algId) != mode::HMAC && modeOf(algId) != mode::KMAC && algorithm >= alg::AES_128 &&
        algorithm <= alg::AES_256)
        return parseKeyedDigestAesModes(algId, ppOut);
    return makeFrom(otherKinds, algId, ppOut);
}

int parseKeyedDigestShaModes(unsigned algId, IKeyedDigest** ppOut) {
    if (!ppOut)
        return ErrNullPointer;
    *ppOut = nullptr;
    return makeFrom(shaKinds, algId, ppOut);
}

int parseKeyedDigestAesModes(unsigned algId, IKeyedDigest** ppOut) {
    if (!ppOut)
        return ErrNullPointer;
    *ppOut = nullptr;
    const unsigned algorithm = algId & 0xff;
    if (algorithm < alg::AES_128 || algorithm > alg::AES_256)
        return ErrUnknownAlgorithm;
    const int code = makeFrom(aesKinds, algId, ppOut);
    return code == ErrUnknownAlgorithm ? ErrUnsupportedMode : code;
}
