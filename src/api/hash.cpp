/*
 * Creates hash objects by looking up the algorithm number in compile-time lists and wrapping the
 * matching core in THash. createHashCtx serves all four lists and insists on the hash class, while
 * parseHashShaModes serves only the SHA list and ignores the class.
 */
#include <velkor/hash.h>

#include "common/check.h"
#include "common/identifier.h"
#include "hash/digest.h"
#include "hash/list.h"

using namespace velkor;

namespace {

template <class Core>
class THash final : public TMsgDigest<Core, IHash> {
public:
    explicit THash(unsigned algId) : TMsgDigest<Core, IHash>(algId) {}

    int Clone(IHash** ppHash) const override {
        check(ppHash != nullptr, "ppHash != nullptr");
        IHash* copy = nullptr;
        // parseHashShaModes also makes objects under identifiers that createHashCtx refuses; those have no
        // clones.
        const int code =
            classOf(this->GetAlgId()) == Class::Hash ? create<THash>(&copy, *this) : ErrNotOffered;
        // The old object goes only now, since it may be the very one being cloned. So *ppHash must
        // be null or a live object on entry, and after a refusal it is null.
        if (*ppHash)
            (*ppHash)->Destroy();
        *ppHash = copy;
        return code;
    }
};

template <class List>
int createFrom(unsigned algId, IHash** ppHash) {
    return List::choose(algorithmOf(algId), [&]<class Core>() { return create<THash<Core>>(ppHash, algId); });
}

} // namespace

int createHashCtx(unsigned algId, IHash** ppHash) {
    check(ppHash != nullptr, "ppHash != nullptr");
    if (classOf(algId) != Class::Hash)
        return ErrNotOffered;
    *ppHash = nullptr;
    return createFrom<Joined<ShaHashes, Sha3Hashes, ShakeHashes, NationalHashes>>(algId, ppHash);
}

int parseHashShaModes(unsigned algId, IHash** ppHash) {
    if (!ppHash)
        return ErrNullPointer;
    *ppHash = nullptr;
    return createFrom<ShaHashes>(algId, ppHash);
}
