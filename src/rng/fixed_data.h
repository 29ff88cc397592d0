#pragma once

#include <velkor/random.h>

#include "common/memory.h"

/// Hands out, in order, exactly the bytes given to Init: with it a known-answer test fixes every random value
/// that a scheme draws. Not for use by two threads at once.
class VELKOR_API CTestRand final : public IRNG, public TMemAligner<16> {
public:
    explicit CTestRand(unsigned algId);
    ~CTestRand() override;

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
    unsigned m_uAlgId;
    std::size_t m_nPosition = 0;
    velkor::SecureBuffer m_data;
};
