/*
 * Creates key derivation objects from a derivation and a hash. Each factory fixes the derivation
 * template and the list of hashes, and makeOver finds the hash and creates the object.
 * createKDFCtx reads the derivation from the identifier, whereas the parse functions already know
 * theirs and take only the hash from it.
 */
#include <velkor/kdf.h>

#include "common/check.h"
#include "common/identifier.h"
#include "hash/list.h"
#include "kdf/counter.h"
#include "kdf/pbkdf1.h"
#include "kdf/pbkdf2.h"
#include "kdf/pfx.h"

using namespace velkor;

namespace {

using FipsHashes = Joined<ShaHashes, Sha3Hashes>;
using AllHashes = Joined<FipsHashes, NationalHashes>;

// makeOver shifts it left by 16 bits before it joins the identifier.
constexpr unsigned pfxMode = 43; ///< the mode byte that objects for PFX files report

/// none: the answer to a hash that is not in the list.
template <template <class> class Kdf, class Hashes>
int makeOver(unsigned derivation, unsigned algId, IKDF** out, int none = ErrUnknownAlgorithm) {
    if (!out)
        return ErrNullPointer;
    *out = nullptr;
    const bool pfx = derivation == alg::PBKDF_UA_PFX || derivation == alg::PBKDF_PFX;
    // The object reports this rebuilt identifier and not algId. Only the hash number is carried
    // over, so a mode that the caller had set is dropped.
    const unsigned id = kdfId(derivation, secondOf(algId)) | (pfx ? pfxMode << 16 : 0);
    return Hashes::choose(
        secondOf(algId), [&]<class H>() { return create<Kdf<H>>(out, id); }, none);
}

} // namespace

int createKDFCtx(unsigned algId, IKDF** ppKDF) {
    check(ppKDF != nullptr, "ppKDF != nullptr");
    // A foreign class leaves the caller's pointer untouched; after this check a refusal leaves it
    // null.
    if (classOf(algId) != Class::Kdf)
        return ErrNotOffered;
    *ppKDF = nullptr;
    switch (const unsigned derivation = algorithmOf(algId)) {
    case alg::KDF1:
    case alg::MGF1: // the same derivation, which reports itself as KDF1
        return makeOver<TKDF1, AllHashes>(alg::KDF1, algId, ppKDF, ErrUnsupportedMode);
    case alg::KDF2:
        return makeOver<TKDF2, AllHashes>(derivation, algId, ppKDF, ErrUnsupportedMode);
    case alg::KDF3:
        return makeOver<TKDF3, AllHashes>(derivation, algId, ppKDF, ErrUnsupportedMode);
    case alg::PBKDF1:
        return makeOver<TPBKDF1, AllHashes>(derivation, algId, ppKDF, ErrUnsupportedMode);
    case alg::PBKDF2:
        return makeOver<TPBKDF2, AllHashes>(derivation, algId, ppKDF, ErrUnsupportedMode);
    case alg::PBKDF_UA_PFX:
        // This derivation is served over the GOST hash alone; with another hash it gives
        // ErrUnsupportedMode.
        return makeOver<TPBKDFUAPfx, GostHash>(derivation, algId, ppKDF, ErrUnsupportedMode);
    case alg::PBKDF_PFX: // the hashes of SHA-3 are known here, but not served
        // The list leaves out two kinds of hash with different codes: a SHA-3 hash gives
        // ErrUnknownAlgorithm, a national one ErrUnsupportedMode.
        return makeOver<TPBKDF2Pfx, ShaHashes>(derivation, algId, ppKDF,
                                               Sha3Hashes::contains(secondOf(algId)) ? ErrUnknownAlgorithm
                                                                                     : ErrUnsupportedMode);
    default:
        return ErrUnknownAlgorithm;
    }
}

// Neither the class nor the derivation in algId is checked here or in the functions below. They
// also know no national hashes and answer a missing hash with ErrUnknownAlgorithm, where
// createKDFCtx mostly says ErrUnsupportedMode.
int parseKDF1ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOver<TKDF1, FipsHashes>(alg::KDF1, algId, ppKDF);
}
int parseKDF2ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOver<TKDF2, FipsHashes>(alg::KDF2, algId, ppKDF);
}
int parseKDF3ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOver<TKDF3, FipsHashes>(alg::KDF3, algId, ppKDF);
}
int parsePBKDF1ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOver<TPBKDF1, FipsHashes>(alg::PBKDF1, algId, ppKDF);
}
int parsePBKDF2ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOver<TPBKDF2, FipsHashes>(alg::PBKDF2, algId, ppKDF);
}
int parsePBKDF2PfxShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOver<TPBKDF2Pfx, ShaHashes>(alg::PBKDF_PFX, algId, ppKDF);
}
