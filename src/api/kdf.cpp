#include <velkor/algorithm.h>
#include <velkor/kdf.h>

#include "common/check.h"
#include "hash/dstu7564.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "hash/sha3.h"
#include "kdf/counter.h"
#include "kdf/pbkdf1.h"
#include "kdf/pbkdf2.h"
#include "kdf/pfx.h"

using namespace velkor;

namespace {

/// The objects report a mode byte of their own: 43 for the two derivations of PFX containers, else 0.
template <class Kdf>
int make(unsigned kind, unsigned algId, IKDF** out) {
    const unsigned mode = kind == alg::PBKDF_UA_PFX || kind == alg::PBKDF_PFX ? 43 : 0;
    return create<Kdf>(out, algorithmId(8, mode, algId >> 8 & 0xff, kind));
}

template <template <class> class Kdf>
int makeOverSha(unsigned kind, unsigned algId, IKDF** out) {
    if (!out)
        return ErrNullPointer;
    *out = nullptr;
    switch (algId >> 8 & 0xff) {
    case alg::SHA1:
        return make<Kdf<CSHA160>>(kind, algId, out);
    case alg::SHA224:
        return make<Kdf<CSHA224>>(kind, algId, out);
    case alg::SHA256:
        return make<Kdf<CSHA256>>(kind, algId, out);
    case alg::SHA384:
        return make<Kdf<CSHA384>>(kind, algId, out);
    case alg::SHA512:
        return make<Kdf<CSHA512>>(kind, algId, out);
    case alg::SHA512_224:
        return make<Kdf<CSHA512_224>>(kind, algId, out);
    case alg::SHA512_256:
        return make<Kdf<CSHA512_256>>(kind, algId, out);
    default:
        return ErrUnknownAlgorithm;
    }
}

template <template <class> class Kdf>
int makeOverSha123(unsigned kind, unsigned algId, IKDF** out) {
    const int code = makeOverSha<Kdf>(kind, algId, out);
    if (code != ErrUnknownAlgorithm)
        return code;
    switch (algId >> 8 & 0xff) {
    case alg::SHA3_224:
        return make<Kdf<CSHA3_224>>(kind, algId, out);
    case alg::SHA3_256:
        return make<Kdf<CSHA3_256>>(kind, algId, out);
    case alg::SHA3_384:
        return make<Kdf<CSHA3_384>>(kind, algId, out);
    case alg::SHA3_512:
        return make<Kdf<CSHA3_512>>(kind, algId, out);
    default:
        return ErrUnknownAlgorithm;
    }
}

template <template <class> class Kdf>
int makeOverAny(unsigned kind, unsigned algId, IKDF** out) {
    switch (algId >> 8 & 0xff) {
    case alg::GOST34311:
        return make<Kdf<CGOST3431195>>(kind, algId, out);
    case alg::DSTU7564_256:
        return make<Kdf<CDSTU7564_256>>(kind, algId, out);
    case alg::DSTU7564_384:
        return make<Kdf<CDSTU7564_384>>(kind, algId, out);
    case alg::DSTU7564_512:
        return make<Kdf<CDSTU7564_512>>(kind, algId, out);
    default:
        return makeOverSha123<Kdf>(kind, algId, out);
    }
}

} // namespace

int createKDFCtx(unsigned algId, IKDF** ppKDF) {
    check(ppKDF != nullptr, "ppKDF != nullptr");
    if (algId >> 24 != 8)
        return ErrNotOffered;
    *ppKDF = nullptr;
    const unsigned hash = algId >> 8 & 0xff;
    int code;
    switch (algId & 0xff) {
    case alg::KDF1:
    case alg::MGF1: // the same derivation, which reports itself as KDF1
        code = makeOverAny<TKDF1>(alg::KDF1, algId, ppKDF);
        break;
    case alg::KDF2:
        code = makeOverAny<TKDF2>(alg::KDF2, algId, ppKDF);
        break;
    case alg::KDF3:
        code = makeOverAny<TKDF3>(alg::KDF3, algId, ppKDF);
        break;
    case alg::PBKDF1:
        code = makeOverAny<TPBKDF1>(alg::PBKDF1, algId, ppKDF);
        break;
    case alg::PBKDF2:
        code = makeOverAny<TPBKDF2>(alg::PBKDF2, algId, ppKDF);
        break;
    case alg::PBKDF_UA_PFX:
        return hash == alg::GOST34311 ? make<TPBKDFUAPfx<CGOST3431195>>(alg::PBKDF_UA_PFX, algId, ppKDF)
                                      : ErrUnsupportedMode;
    case alg::PBKDF_PFX:
        // The hashes of SHA-3 are known here, but not served.
        code = parsePBKDF2PfxShaModes(algId, ppKDF);
        return code == ErrUnknownAlgorithm && !(hash >= alg::SHA3_224 && hash <= alg::SHA3_512)
                   ? ErrUnsupportedMode
                   : code;
    default:
        return ErrUnknownAlgorithm;
    }
    return code == ErrUnknownAlgorithm ? ErrUnsupportedMode : code;
}

int parseKDF1ShaModes(unsigned algId, IKDF** ppKDF) { return makeOverSha123<TKDF1>(alg::KDF1, algId, ppKDF); }
int parseKDF2ShaModes(unsigned algId, IKDF** ppKDF) { return makeOverSha123<TKDF2>(alg::KDF2, algId, ppKDF); }
int parseKDF3ShaModes(unsigned algId, IKDF** ppKDF) { return makeOverSha123<TKDF3>(alg::KDF3, algId, ppKDF); }
int parsePBKDF1ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOverSha123<TPBKDF1>(alg::PBKDF1, algId, ppKDF);
}
int parsePBKDF2ShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOverSha123<TPBKDF2>(alg::PBKDF2, algId, ppKDF);
}
int parsePBKDF2PfxShaModes(unsigned algId, IKDF** ppKDF) {
    return makeOverSha<TPBKDF2Pfx>(alg::PBKDF_PFX, algId, ppKDF);
}
