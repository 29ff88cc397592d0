#include <velkor/algorithm.h>
#include <velkor/password.h>

#include "cipher/aes.h"
#include "hash/dstu7564.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "kdf/pbes2.h"
#include "kdf/pbmac1.h"
#include "kdf/pfx.h"
#include "mac/cbc_mac.h"
#include "mac/dstu7624_mac.h"

using namespace velkor;

namespace {

template <class Aes>
int makeAesPbes(unsigned algId, IPBES** out) {
    switch (algId >> 8 & 0xff) {
    case alg::SHA1:
        return create<TPBES2<CSHA160, Aes>>(out, algId);
    case alg::SHA224:
        return create<TPBES2<CSHA224, Aes>>(out, algId);
    case alg::SHA256:
        return create<TPBES2<CSHA256, Aes>>(out, algId);
    case alg::SHA384:
        return create<TPBES2<CSHA384, Aes>>(out, algId);
    case alg::SHA512:
        return create<TPBES2<CSHA512, Aes>>(out, algId);
    default:
        return ErrUnknownAlgorithm;
    }
}

template <class Mac, class H = CGOST3431195>
int makePbmac(unsigned algId, IPBKeyedDigest** out) {
    return create<TPBMAC1<TPBKDF2<H>, Mac>>(out, algId);
}

} // namespace

int createPBESCtx(unsigned algId, IPBES** ppPBES) {
    if (!ppPBES)
        return ErrNullPointer;
    if (algId >> 24 != 9)
        return ErrNotOffered;
    *ppPBES = nullptr;
    if ((algId & 0xff) != alg::PBES2)
        return ErrUnsupportedMode;
    switch (algId >> 16 & 0xff) {
    case alg::GOST28147:
        return create<TPBES2<CGOST3431195, CGOST2814789>>(ppPBES, algId);
    case alg::AES_128:
        return makeAesPbes<CAes128>(algId, ppPBES);
    case alg::AES_192:
        return makeAesPbes<CAes192>(algId, ppPBES);
    case alg::AES_256:
        return makeAesPbes<CAes256>(algId, ppPBES);
    default:
        return ErrUnknownAlgorithm;
    }
}

int createPBKeyedDigestCtx(unsigned algId, IPBKeyedDigest** ppPBKeyedDigest) {
    if (!ppPBKeyedDigest)
        return ErrNullPointer;
    if (algId >> 24 != 10)
        return ErrNotOffered;
    *ppPBKeyedDigest = nullptr;
    if ((algId & 0xff) != alg::PBMAC1)
        return ErrUnsupportedMode;
    const unsigned derivation = algId >> 16 & 0xff;
    if (derivation == alg::PBKDF_UA_PFX)
        return create<TPBMAC1<TPBKDFUAPfx<CGOST3431195>, THMAC<CGOST3431195>>>(ppPBKeyedDigest, algId);
    if (derivation != alg::PBKDF2)
        return ErrUnknownAlgorithm;
    switch (algId >> 8 & 0xff) {
    case alg::GOST28147:
        return makePbmac<TMAC_CBC<CGOST2814789>>(algId, ppPBKeyedDigest);
    case alg::DSTU7624_128_128:
        return makePbmac<T_DSTU7624_MAC_CBC<TDSTU76242014<128, 128, 10>>>(algId, ppPBKeyedDigest);
    case alg::DSTU7624_128_256:
        return makePbmac<T_DSTU7624_MAC_CBC<TDSTU76242014<128, 256, 14>>>(algId, ppPBKeyedDigest);
    case alg::DSTU7624_256_256:
        return makePbmac<T_DSTU7624_MAC_CBC<TDSTU76242014<256, 256, 14>>>(algId, ppPBKeyedDigest);
    case alg::DSTU7624_256_512:
        return makePbmac<T_DSTU7624_MAC_CBC<TDSTU76242014<256, 512, 18>>>(algId, ppPBKeyedDigest);
    case alg::DSTU7624_512_512:
        return makePbmac<T_DSTU7624_MAC_CBC<TDSTU76242014<512, 512, 18>>>(algId, ppPBKeyedDigest);
    case alg::GOST34311:
        return makePbmac<THMAC<CGOST3431195>>(algId, ppPBKeyedDigest);
    case alg::DSTU7564_256:
        return makePbmac<THMAC<CDSTU7564_256>, CDSTU7564_256>(algId, ppPBKeyedDigest);
    case alg::DSTU7564_384:
        return makePbmac<THMAC<CDSTU7564_384>, CDSTU7564_384>(algId, ppPBKeyedDigest);
    case alg::DSTU7564_512:
        return makePbmac<THMAC<CDSTU7564_512>, CDSTU7564_512>(algId, ppPBKeyedDigest);
    default:
        return ErrUnknownAlgorithm;
    }
}
