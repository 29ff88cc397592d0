#include <velkor/algorithm.h>
#include <velkor/hash.h>

#include "common/check.h"
#include "hash/digest.h"
#include "hash/dstu7564.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "hash/sha3.h"

using namespace velkor;

namespace {

constexpr unsigned hashClass = 2;

template <class Core>
class THash final : public TMsgDigest<Core, IHash> {
public:
    explicit THash(unsigned algId) : TMsgDigest<Core, IHash>(algId) {}

    int Clone(IHash** ppHash) const override {
        check(ppHash != nullptr, "ppHash != nullptr");
        IHash* copy = nullptr;
        // parseHashShaModes also makes objects under identifiers that createHashCtx refuses; those have no
        // clones.
        const int code = this->GetAlgId() >> 24 == hashClass ? create<THash>(&copy, *this) : ErrNotOffered;
        if (*ppHash)
            (*ppHash)->Destroy();
        *ppHash = copy;
        return code;
    }
};

} // namespace

int createHashCtx(unsigned algId, IHash** ppHash) {
    check(ppHash != nullptr, "ppHash != nullptr");
    if (algId >> 24 != hashClass)
        return ErrNotOffered;
    *ppHash = nullptr;
    switch (algId & 0xff) {
    case alg::GOST34311:
        return create<THash<CGOST3431195>>(ppHash, algId);
    case alg::DSTU7564_256:
        return create<THash<CDSTU7564_256>>(ppHash, algId);
    case alg::DSTU7564_384:
        return create<THash<CDSTU7564_384>>(ppHash, algId);
    case alg::DSTU7564_512:
        return create<THash<CDSTU7564_512>>(ppHash, algId);
    case alg::SHA3_224:
        return create<THash<CSHA3_224>>(ppHash, algId);
    case alg::SHA3_256:
        return create<THash<CSHA3_256>>(ppHash, algId);
    case alg::SHA3_384:
        return create<THash<CSHA3_384>>(ppHash, algId);
    case alg::SHA3_512:
        return create<THash<CSHA3_512>>(ppHash, algId);
    case alg::SHAKE128:
        return create<THash<CSHAKE_128>>(ppHash, algId);
    case alg::SHAKE256:
        return create<THash<CSHAKE_256>>(ppHash, algId);
    default:
        return parseHashShaModes(algId, ppHash);
    }
}

int parseHashShaModes(unsigned algId, IHash** ppHash) {
    if (!ppHash)
        return ErrNullPointer;
    *ppHash = nullptr;
    switch (algId & 0xff) {
    case alg::SHA1:
        return create<THash<CSHA160>>(ppHash, algId);
    case alg::SHA224:
        return create<THash<CSHA224>>(ppHash, algId);
    case alg::SHA256:
        return create<THash<CSHA256>>(ppHash, algId);
    case alg::SHA384:
        return create<THash<CSHA384>>(ppHash, algId);
    case alg::SHA512:
        return create<THash<CSHA512>>(ppHash, algId);
    case alg::SHA512_224:
        return create<THash<CSHA512_224>>(ppHash, algId);
    case alg::SHA512_256:
        return create<THash<CSHA512_256>>(ppHash, algId);
    default:
        return ErrUnknownAlgorithm;
    }
}
