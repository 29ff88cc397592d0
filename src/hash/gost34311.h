#pragma once

#include "cipher/gost28147.h"
#include "common/block_buffer.h"

/// GOST 34.311-95. Every 256-bit number is little-endian.
class VELKOR_API CGOST3431195 : public velkor::ExportedCache<CGOST3431195, 32> {
public:
    static constexpr std::size_t digestSize = 32;
    static constexpr std::size_t maxIVSize = 32;
    static constexpr std::size_t specParamCount = 5;

    CGOST3431195();
    CGOST3431195(const CGOST3431195&) = default;
    CGOST3431195& operator=(const CGOST3431195&) = default;

    /// A start vector of 32 bytes or none.
    int Init(const void* iv, std::size_t len);
    void Reset() { Init(nullptr, 0); }
    void ProcessBlocks(const unsigned char* blocks, std::size_t count) final;
    ~CGOST3431195() override;
    /// The message ends in the low nBits bits of lastByte.
    int FinishBits(unsigned char lastByte, std::size_t nBits);
    void digest(void* out, std::size_t len) const { memcpy(out, m_running.hash, len); }

    /// 0: the S-box, in a format of CGOST2814789. 1 to 4: the running computation, to be saved and resumed:
    /// pending bytes, length, control sum, hash value.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags);
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) const;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags);

    static const unsigned long s_C3[4]; ///< the constant C3

private:
    /// The step hash := f(hash, block).
    void Transform(const unsigned char* block);

    struct alignas(16) {
        unsigned long sum[4]; ///< of all blocks
        unsigned long hash[4];
        unsigned long length[4]; ///< whole blocks so far, in the end bits
    } m_running = {};
    CGOST2814789 m_cipher;
};
