#pragma once

#include <cstddef>
#include <cstdint>

#include "cipher/block_cipher.h"
#include "common/block_buffer.h"

/// Poly1305 (RFC 8439, 2.5): a polynomial over the blocks of the message at the point r, modulo 2^130 - 5,
/// plus s. Reset leaves the key in place, but a key serves one message only.
class CPoly1305 : public THashingCache<CPoly1305, 16> {
public:
    static constexpr std::size_t digestSize = 16;
    static constexpr std::size_t maxIVSize = 0;
    static constexpr std::size_t specParamCount = 0;
    static constexpr velkor::KeyBits keyBits{256, 256, 0};

    CPoly1305() = default;
    CPoly1305(const CPoly1305&) = default;
    CPoly1305& operator=(const CPoly1305&) = default;
    ~CPoly1305();

    /// -25 unless bits is 256.
    int SetKey(const void* key, std::size_t bits);
    void Reset();
    void ProcessBlocks(const unsigned char* blocks, std::size_t count) { absorb(blocks, count, 1); }
    /// The message ends with the nBits top bits of lastByte as one more byte, or without it for 0 bits.
    int FinishBits(unsigned char lastByte, std::size_t nBits);
    void digest(void* out, std::size_t len) const;

private:
    /// top: the bit above each block, which a completed last block lacks.
    void absorb(const unsigned char* blocks, std::size_t count, std::uint64_t top);
    void multiply(const unsigned char* blocks, std::size_t count, std::uint64_t top);

    // Numbers in limbs of 44, 44 and 42 bits, so that products can be summed up before carries.
    std::uint64_t m_r[3]{};
    std::uint64_t m_h[3]{};
    std::uint64_t m_s[2]{};
    std::uint64_t m_tag[2]{};
};
