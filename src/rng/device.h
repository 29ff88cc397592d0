#pragma once

#include <atomic>

#include <velkor/random.h>

#include "common/check.h"
#include "common/object.h"
#include "rng/entropy.h"

/// Every byte comes straight from the random device: no mechanism, no state, nothing to lock.
class CDeviceRand final : public velkor::IdentifiedObject<IRNG> {
public:
    using IdentifiedObject::IdentifiedObject;

    int Init(const void*, std::size_t) override {
        unsigned char probe[8];
        const int code = CRdSeedRandomize().Randomize(probe, sizeof probe);
        m_bInitialised = m_bInitialised || code == velkor::Ok;
        return code;
    }
    int IsInit() override { return m_bInitialised ? velkor::Ok : velkor::ErrNotInitialised; }
    bool GetBit() override { return GetByte() & 1; }
    unsigned char GetByte() override {
        unsigned char byte = 0;
        return GetBuf(&byte, 1) == velkor::Ok ? byte : 0;
    }
    int GetBuf(void* pBuffer, std::size_t len) override {
        velkor::check(pBuffer != nullptr, "pBuffer != nullptr");
        if (!m_bInitialised)
            return velkor::ErrNotInitialised;
        return len > 0 ? CRdSeedRandomize().Randomize(pBuffer, len) : velkor::ErrNullPointer;
    }
    std::size_t GetBlockSize() const override { return 16; }
    std::size_t GetKeySize() const override { return 128; }
    std::size_t GetSpecParamCount() const override { return 0; }
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override {
        velkor::check(false, "nParam < drbg_t::SPEC_PARAMS_COUNT");
        return velkor::ErrUnknownParam;
    }

private:
    std::atomic<bool> m_bInitialised = false;
};
