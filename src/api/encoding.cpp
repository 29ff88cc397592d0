/*
 * Creates message encoding objects from an identifier that names an encoding and a hash. The pair
 * is first checked against isOffered, then the hash and, where needed, a mask generator are
 * created, and both are moved into the encoding object.
 */
#include <velkor/encoding.h>

#include <velkor/algorithm.h>

#include "common/identifier.h"
#include "encoding/dstu9041.h"
#include "encoding/eme1.h"
#include "encoding/emsa.h"
#include "encoding/emsr1.h"
#include "encoding/oaep.h"
#include "encoding/pss.h"
#include "hash/list.h"

using namespace velkor;

static bool isOffered(unsigned encoding, unsigned hash) {
    switch (encoding) {
    case alg::EMSA1:
    case alg::EMSA4:
    case alg::EMSR1:
    case alg::EMSR3:
    case alg::OAEP:
        return ShaHashes::contains(hash) || NationalHashes::contains(hash);
    case alg::EMSA2:
        // EMSA2 needs an entry for the hash in the name table, and EMSA3 also needs a non-empty
        // object identifier in it.
        return hashName(hash);
    case alg::EMSA3:
        return hashName(hash) && !hashName(hash)->oid.empty();
    case alg::DSTU9041_ENCODING:
        return hash == alg::DSTU7564_256 || hash == alg::DSTU7564_512;
    default:
        return false;
    }
}

int createMEMCtx(unsigned algId, IMEM** ppMEM) {
    if (!ppMEM)
        return ErrNullPointer;
    if (classOf(algId) != Class::Encoding)
        return ErrNotOffered;
    *ppMEM = nullptr;
    const unsigned encoding = algorithmOf(algId), hashNumber = secondOf(algId);
    // EME1 takes no hash, so it leaves before the hash number is looked at.
    if (encoding == alg::EME1)
        return create<CEME1>(ppMEM, algId);
    if (!isOffered(encoding, hashNumber))
        return ErrUnknownAlgorithm;
    // Modes below DSTU9041_256 wrap to huge unsigned numbers, so the one test against 3 refuses
    // both sides: one below gives 4294967295, two above gives set 2. For other encodings the value
    // is computed but not used.
    const unsigned set = modeOf(algId) - mode::DSTU9041_256;
    if (encoding == alg::DSTU9041_ENCODING && set > 3)
        return ErrUnsupportedMode;

    IHash* newHash;
    if (const int code = createHashCtx(hashId(hashNumber), &newHash))
        return code;
    // Owned from here on, because the return for a failed mask generator must not leave the hash
    // behind.
    Owned<IHash> hash(newHash);
    IKDF* newMask = nullptr;
    // These three encodings get MGF1 over the same hash; for the others the mask stays null.
    const bool masked = encoding == alg::EMSA4 || encoding == alg::EMSR3 || encoding == alg::OAEP;
    if (const int code = masked ? createKDFCtx(kdfId(alg::MGF1, hashNumber), &newMask) : Ok)
        return code;
    Owned<IKDF> mask(newMask);

    switch (encoding) {
    case alg::EMSA1:
        return create<CEMSA1>(ppMEM, algId, std::move(hash));
    case alg::EMSA2:
        // isOffered has already demanded a table entry for EMSA2 and EMSA3, so the dereference has
        // a target.
        return create<CEMSA2>(ppMEM, algId, *hashName(hashNumber), std::move(hash));
    case alg::EMSA3:
        return create<CEMSA3>(ppMEM, algId, *hashName(hashNumber), std::move(hash));
    case alg::EMSA4:
        return create<CEMSA4>(ppMEM, algId, std::move(hash), std::move(mask));
    case alg::EMSR1:
        return create<CEMSR1>(ppMEM, algId, std::move(hash));
    case alg::EMSR3:
        return create<CEMSR3>(ppMEM, algId, std::move(hash), std::move(mask));
    case alg::OAEP:
        return create<CEME2>(ppMEM, algId, std::move(hash), std::move(mask));
    // Only the DSTU 9041 encoding gets here, since isOffered refuses unknown numbers.
    default:
        return create<CEMEDSTU9041>(ppMEM, algId, set, std::move(hash));
    }
}
