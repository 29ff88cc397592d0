#pragma once

#include <velkor/random.h>

#include "common/memory.h"

/// The C library's srand and rand behind IRNG: predictable, for tests that repeat. Shares its sequence with
/// the whole process.
class VELKOR_API CSimpleRand final : public IRNG, public TMemAligner<16> {
public:
    explicit CSimpleRand(unsigned algId);

    /// Seeds with the first four bytes of data, or with the time.
    int Init(const void* data, std::size_t len) override;
    int IsInit() override { return velkor::Ok; }
    int Destroy() override;
    bool GetBit() override { return GetByte() & 1; }
    unsigned char GetByte() override;
    int GetBuf(void* out, std::size_t len) override;
    unsigned GetAlgId() const override { return m_uAlgId; }
    std::size_t GetBlockSize() const override { return 0; }
    std::size_t GetKeySize() const override { return 0; }
    std::size_t GetSpecParamCount() const override { return 0; }
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override { return velkor::Ok; }

private:
    const unsigned m_uAlgId;
};
