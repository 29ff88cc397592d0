/*
 * Creates objects for password-based encryption and password-based MACs. Both factories read three
 * numbers from the identifier (scheme, mode and second algorithm) and turn them into template
 * arguments through the lists. With some GOST choices the second algorithm does not select a type
 * but only sets flags.
 */
#include <velkor/password.h>

#include "cipher/list.h"
#include "common/identifier.h"
#include "hash/list.h"
#include "kdf/pbes2.h"
#include "kdf/pbmac1.h"
#include "kdf/pfx.h"
#include "mac/cbc_mac.h"
#include "mac/dstu7624_mac.h"

using namespace velkor;

int createPBESCtx(unsigned algId, IPBES** ppPBES) {
    if (!ppPBES)
        return ErrNullPointer;
    if (classOf(algId) != Class::Pbes)
        return ErrNotOffered;
    *ppPBES = nullptr;
    if (algorithmOf(algId) != alg::PBES2)
        return ErrUnsupportedMode;
    const unsigned cipher = modeOf(algId), hash = secondOf(algId);
    // A hash outside the national list is not refused here: the object is made all the same, with
    // false as its last argument.
    if (cipher == alg::GOST28147) // over GOST 34.311-95, whatever hash is named
        return create<TPBES2<CGOST3431195, CGOST2814789>>(ppPBES, algId, NationalHashes::contains(hash));
    // The outer choice fixes the cipher and the inner one the hash, so each AES cipher is
    // instantiated with each hash of the list.
    return AesCiphers::choose(cipher, [&]<class Aes> {
        return Fips1802Hashes::choose(hash,
                                      [&]<class H> { return create<TPBES2<H, Aes>>(ppPBES, algId, false); });
    });
}

int createPBKeyedDigestCtx(unsigned algId, IPBKeyedDigest** ppPBKeyedDigest) {
    if (!ppPBKeyedDigest)
        return ErrNullPointer;
    if (classOf(algId) != Class::PbMac)
        return ErrNotOffered;
    *ppPBKeyedDigest = nullptr;
    if (algorithmOf(algId) != alg::PBMAC1)
        return ErrUnsupportedMode;
    using Ciphers = Joined<Gost28147Cipher, Dstu7624Ciphers>;
    const unsigned mac = secondOf(algId);
    // Kdf and Mac cannot be deduced from the arguments, so the calls below spell out operator() to
    // name them.
    const auto make = [&]<class Kdf, class Mac>(bool macHasTables, bool hashHasTables) {
        return create<TPBMAC1<Kdf, Mac>>(ppPBKeyedDigest, algId, macHasTables, hashHasTables);
    };
    switch (modeOf(algId)) {
    case alg::PBKDF_UA_PFX: // with HMAC, whatever MAC is named
        // The number only sets the flags here: a national hash gives true and true, a cipher of
        // DSTU 7624 true and false, and an unlisted number false twice.
        return make.operator()<TPBKDFUAPfx<CGOST3431195>, THMAC<CGOST3431195>>(
            Joined<Ciphers, NationalHashes>::contains(mac), NationalHashes::contains(mac));
    case alg::PBKDF2:
        // The MAC number decides the hash of the derivation, too: a cipher goes with PBKDF2 over
        // CGOST3431195, a national hash with PBKDF2 and HMAC over itself.
        if (mac == alg::GOST28147)
            return make.operator()<TPBKDF2<CGOST3431195>, TMAC_CBC<CGOST2814789>>(true, true);
        if (Dstu7624Ciphers::contains(mac))
            return Dstu7624Ciphers::choose(mac, [&]<class Cipher> {
                return make.template operator()<TPBKDF2<CGOST3431195>, T_DSTU7624_MAC_CBC<Cipher>>(true,
                                                                                                   true);
            });
        return NationalHashes::choose(
            mac, [&]<class H> { return make.template operator()<TPBKDF2<H>, THMAC<H>>(true, true); });
    default:
        return ErrUnknownAlgorithm;
    }
}
