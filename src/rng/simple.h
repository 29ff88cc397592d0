#pragma once

#include <mutex>

#include <velkor/random.h>

#include "common/memory.h"

/// The C library's srand and rand behind IRNG: predictable, for tests that repeat. Shares its sequence with
/// the whole process.
class VELKOR_API CSimpleRand final : public IRNG, public TMemAligner<16> {
public:
    explicit CSimpleRand(unsigned algId);
    ~CSimpleRand() override;

    /// Seeds with the first four bytes of data, or with the time.
    int Init(const void* data, std::size_t len) override;
    int IsInit() override;
    int Destroy() override;
    bool GetBit() override;
    unsigned char GetByte() override;
    int GetBuf(void* out, std::size_t len) override;
    unsigned GetAlgId() const override;
    std::size_t GetBlockSize() const override;
    std::size_t GetKeySize() const override;
    std::size_t GetSpecParamCount() const override;
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override;

private:
    std::mutex m_mutex; ///< programs that declare this class may hold it to draw undisturbed
    const unsigned m_uAlgId;
};
