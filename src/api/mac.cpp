/*
 * Creates keyed digests: the mode in the identifier picks the MAC construction and the algorithm
 * number picks the hash or cipher below it. createKeyedDigestCtx passes SHA and AES on to the two
 * parse functions, which can also be called directly, and serves the other algorithms itself.
 */
#include <velkor/mac.h>

#include "cipher/list.h"
#include "cipher/poly1305.h"
#include "common/identifier.h"
#include "hash/list.h"
#include "mac/cbc_mac.h"
#include "mac/dstu7624_mac.h"
#include "mac/gmac.h"
#include "mac/hmac.h"
#include "mac/keyed_digest.h"
#include "mac/kmac.h"

using namespace velkor;

namespace {

/// Makes the object over the MAC that a template and an algorithm of the list give.
template <template <class> class Mac, class List>
int makeOver(unsigned algId, IKeyedDigest** out) {
    // The list turns the number into a type, Mac wraps that type, and TKeyedDigest gives the
    // result its interface.
    return List::choose(algorithmOf(algId),
                        [&]<class Core> { return create<TKeyedDigest<Mac<Core>>>(out, algId); });
}

// Only the choice uses the mapped mode. The objects are created with the original algId, which
// still holds 12.
unsigned macModeOf(unsigned algId) {
    // 12 is the MAC of DSTU 7624:2014, which is CBC-MAC, too.
    return modeOf(algId) == 12 ? mode::CBC_MAC : modeOf(algId);
}

} // namespace

int createKeyedDigestCtx(unsigned algId, IKeyedDigest** ppOut) {
    if (!ppOut)
        return ErrNullPointer;
    // Identifiers of the AEAD class are accepted as well.
    if (classOf(algId) != Class::Mac && classOf(algId) != Class::Aead)
        return ErrNotOffered;
    *ppOut = nullptr;
    const unsigned algorithm = algorithmOf(algId), m = macModeOf(algId);
    switch (m) {
    case mode::HMAC:
        if (ShaHashes::contains(algorithm))
            return parseKeyedDigestShaModes(algId, ppOut);
        // Poly1305 is not built on a hash, so it is picked out before the search through the hash
        // lists.
        if (algorithm == alg::POLY1305)
            return create<TKeyedDigest<CPoly1305>>(ppOut, algId);
        return makeOver<THMAC, Joined<Sha3Hashes, ShakeHashes, NationalHashes>>(algId, ppOut);
    case mode::KMAC:
        return makeOver<T_DSTU7564_KMAC, Dstu7564Hashes>(algId, ppOut);
    // This mode names the MAC completely, so the algorithm number is not looked at.
    case mode::CHACHA20_POLY1305:
        return create<TKeyedDigest<CPoly1305>>(ppOut, algId);
    case mode::CBC_MAC:
    case mode::GMAC:
    case mode::GCM:
    case mode::CCM:
        // This has to come before the tests below, which would refuse CCM for AES, too. GCM with
        // AES ends there in ErrUnsupportedMode, while with other ciphers it gives
        // ErrUnknownAlgorithm here.
        if (AesCiphers::contains(algorithm))
            return parseKeyedDigestAesModes(algId, ppOut);
        if (m == mode::GMAC)
            return makeOver<T_DSTU7624_GMAC, Dstu7624Ciphers>(algId, ppOut);
        if (m != mode::CBC_MAC)
            return ErrUnknownAlgorithm;
        // The ciphers of DSTU 7624 have a CBC-MAC template of their own, so they are split off
        // from the older ciphers.
        if (Dstu7624Ciphers::contains(algorithm))
            return makeOver<T_DSTU7624_MAC_CBC, Dstu7624Ciphers>(algId, ppOut);
        return makeOver<TMAC_CBC, Joined<DesCiphers, Gost28147Cipher, RivestCiphers>>(algId, ppOut);
    default:
        return ErrUnsupportedMode;
    }
}

int parseKeyedDigestShaModes(unsigned algId, IKeyedDigest** ppOut) {
    if (!ppOut)
        return ErrNullPointer;
    *ppOut = nullptr;
    return modeOf(algId) == mode::HMAC ? makeOver<THMAC, ShaHashes>(algId, ppOut) : ErrUnknownAlgorithm;
}

int parseKeyedDigestAesModes(unsigned algId, IKeyedDigest** ppOut) {
    if (!ppOut)
        return ErrNullPointer;
    *ppOut = nullptr;
    switch (macModeOf(algId)) {
    case mode::CBC_MAC:
        return makeOver<TMAC_CBC, AesCiphers>(algId, ppOut);
    case mode::GMAC:
        return makeOver<T_GMAC, AesCiphers>(algId, ppOut);
    case mode::CCM:
        return makeOver<T_CCM, AesCiphers>(algId, ppOut);
    default:
        // Tells the two errors apart: a known AES cipher in a wrong mode, or a cipher that is not
        // AES at all.
        return AesCiphers::contains(algorithmOf(algId)) ? ErrUnsupportedMode : ErrUnknownAlgorithm;
    }
}
