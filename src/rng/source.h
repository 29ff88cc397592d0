/*
 * Guards a generator with a flag: Init passes its arguments to seed and opens the object on
 * success, and GetBuf hands requests to draw only after that. GetBit and GetByte go through
 * GetBuf, so the same guard covers them. A derived class supplies just seed and draw.
 */
#pragma once

#include <atomic>

#include <velkor/random.h>

#include "common/check.h"
#include "common/object.h"

namespace velkor {

/// The object behind IRNG, around what seeds it and what draws: nothing is drawn before a first Init that
/// succeeds.
class RandomSource : public IdentifiedObject<IRNG> {
public:
    using IdentifiedObject::IdentifiedObject;

    int Init(const void* data, std::size_t len) final {
        const int code = seed(data, len);
        // The flag is never cleared, so a later Init that fails leaves the object open.
        if (code == Ok)
            m_bInitialised = true;
        return code;
    }
    int IsInit() final { return m_bInitialised ? Ok : ErrNotInitialised; }
    bool GetBit() final { return GetByte() & 1; }
    unsigned char GetByte() final {
        unsigned char byte = 0;
        // A failure also reads as 0; only GetBuf tells the two apart.
        return GetBuf(&byte, 1) == Ok ? byte : 0;
    }
    int GetBuf(void* pBuffer, std::size_t len) final {
        pBuffer = checkBuffer(pBuffer, len, "pBuffer != nullptr");
        if (!m_bInitialised)
            return ErrNotInitialised;
        // An empty request is an error here, so draw can rely on at least one byte.
        return len > 0 ? draw(static_cast<unsigned char*>(pBuffer), len) : ErrNullPointer;
    }

private:
    virtual int seed(const void* data, std::size_t len) = 0;
    virtual int draw(unsigned char* out, std::size_t len) = 0;

    std::atomic<bool> m_bInitialised = false;
};

} // namespace velkor
