/*
 * Fits a MAC core behind the IKeyedDigest interface: the key lengths come from the core's
 * constants, and SetKey hands the key to the core and notes in m_bKeyed that one was accepted.
 */
#pragma once

#include <velkor/mac.h>

#include "hash/digest.h"

/// The object behind IKeyedDigest. Beside what every hash core offers, a MAC core has SetKey and keyBits.
template <class Core>
class TKeyedDigest : public TMsgDigest<Core, IKeyedDigest> {
public:
    explicit TKeyedDigest(unsigned algId) : TMsgDigest<Core, IKeyedDigest>(algId) {}

    void GetKeyBitLens(std::size_t* min, std::size_t* max, std::size_t* step) const override {
        if (min)
            *min = Core::keyBits.min;
        if (max)
            *max = Core::keyBits.max;
        if (step)
            *step = Core::keyBits.step;
    }

    int SetKey(const void* key, std::size_t bits) override {
        if (!key)
            return velkor::ErrNullPointer;
        const int code = this->m_core.SetKey(key, bits);
        // A refused key does not take back the flag that an earlier accepted one has set.
        this->m_bKeyed |= code == velkor::Ok;
        return code;
    }

    int Clone(IKeyedDigest** ppOut) const override {
        if (!ppOut)
            return velkor::ErrNullPointer;
        IKeyedDigest* copy = nullptr;
        const int code = velkor::create<TKeyedDigest>(&copy, *this);
        // The copy is made first, so *ppOut may even hold this object. It must be null or a live
        // object, since it is destroyed here.
        if (*ppOut)
            (*ppOut)->Destroy();
        *ppOut = copy;
        return code;
    }
};
