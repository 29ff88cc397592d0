#pragma once

#include <array>
#include <cstdint>

#include <velkor/export.h>

#include "common/block_buffer.h"
#include "common/bytes.h"

namespace velkor {

/// Take a run of blocks into the chaining state of SHA-1, of SHA-224 and SHA-256, and of the SHA-512 family.
void compress(std::array<std::uint32_t, 5>& state, const unsigned char* blocks, std::size_t count);
void compress(std::array<std::uint32_t, 8>& state, const unsigned char* blocks, std::size_t count);
void compress(std::array<std::uint64_t, 8>& state, const unsigned char* blocks, std::size_t count);

} // namespace velkor

/// SHA-1 and SHA-2 (FIPS 180-4): S chaining words of type W, D digest bytes. Core adds the initial hash
/// value, `start`.
///
/// Every hash core has this shape: Reset, Update, FinishBits, digest. Copying a core copies the running
/// computation.
template <class Core, class W, std::size_t S, std::size_t D,
          class Cache = THashingCache<Core, 16 * sizeof(W)>>
class TSHA : public Cache {
public:
    using State = std::array<W, S>;
    static constexpr std::size_t digestSize = D;
    static constexpr std::size_t maxIVSize = sizeof(State);
    static constexpr std::size_t specParamCount = 0;

    void Reset() {
        m_state = Core::start;
        m_nBlocks = 0;
        this->m_nFill = 0;
    }

    void ProcessBlocks(const unsigned char* blocks, std::size_t count) {
        m_nBlocks += count;
        velkor::compress(m_state, blocks, count);
    }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return velkor::ErrBadLength;
        constexpr std::size_t size = TSHA::blockSize;
        const std::uint64_t bits = 8 * (m_nBlocks * size + this->m_nFill) + nBits;
        this->pad(this->endMarker(lastByte, nBits), 2 * sizeof(W));
        velkor::storeBig(this->m_block + size - 8, bits);
        velkor::compress(m_state, this->m_block, 1);
        return velkor::Ok;
    }

    /// The first len bytes of the digest, at most digestSize.
    void digest(void* out, std::size_t len) const {
        auto to = static_cast<unsigned char*>(out);
        auto word = m_state.begin();
        for (; len >= sizeof(W); len -= sizeof(W), to += sizeof(W))
            velkor::storeBig(to, *word++);
        if (len > 0) {
            const W last = velkor::swapBytes(*word);
            memcpy(to, &last, len);
        }
    }

protected:
    TSHA() = default;
    TSHA(const TSHA&) = default;
    TSHA& operator=(const TSHA&) = default;
    ~TSHA() { velkor::wipe(m_state); }

    alignas(16) State m_state = {};
    [[gnu::packed]] std::uint64_t m_nBlocks = 0; ///< without a gap, as programs declare it for CSHA160
};

class VELKOR_API CSHA160 : public TSHA<CSHA160, std::uint32_t, 5, 20, velkor::ExportedCache<CSHA160, 64>> {
public:
    static constexpr State start = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};

    // For programs that link to the class by name. They declare the virtual functions in this order.
    CSHA160();
    void ProcessBlocks(const unsigned char* blocks, std::size_t count) final {
        TSHA::ProcessBlocks(blocks, count);
    }
    ~CSHA160() override;
    virtual const std::uint32_t* IV() const;
    /// Takes in a block that does not count as part of the message.
    virtual void Transform(const unsigned char* block);
    static const std::uint32_t arIV[5]; ///< the same as start
};

class CSHA512 : public TSHA<CSHA512, std::uint64_t, 8, 64> {
public:
    static constexpr State start = {0x6a09e667f3bcc908, 0xbb67ae8584caa73b, 0x3c6ef372fe94f82b,
                                    0xa54ff53a5f1d36f1, 0x510e527fade682d1, 0x9b05688c2b3e6c1f,
                                    0x1f83d9abfb41bd6b, 0x5be0cd19137e2179};
};

class CSHA384 : public TSHA<CSHA384, std::uint64_t, 8, 48> {
public:
    static constexpr State start = {0xcbbb9d5dc1059ed8, 0x629a292a367cd507, 0x9159015a3070dd17,
                                    0x152fecd8f70e5939, 0x67332667ffc00b31, 0x8eb44a8768581511,
                                    0xdb0c2e0d64f98fa7, 0x47b5481dbefa4fa4};
};

class CSHA512_224 : public TSHA<CSHA512_224, std::uint64_t, 8, 28> {
public:
    static constexpr State start = {0x8c3d37c819544da2, 0x73e1996689dcd4d6, 0x1dfab7ae32ff9c82,
                                    0x679dd514582f9fcf, 0x0f6d2b697bd44da8, 0x77e36f7304c48942,
                                    0x3f9d85a86a1d36c8, 0x1112e6ad91d692a1};
};

class CSHA512_256 : public TSHA<CSHA512_256, std::uint64_t, 8, 32> {
public:
    static constexpr State start = {0x22312194fc2bf72c, 0x9f555fa3c84c64c2, 0x2393b86b6f53b151,
                                    0x963877195940eabd, 0x96283ee2a88effe3, 0xbe5e1e2553863992,
                                    0x2b0199fc2c85b8aa, 0x0eb72ddc81c52ca2};
};

class CSHA256 : public TSHA<CSHA256, std::uint32_t, 8, 32> {
public:
    static constexpr State start = {0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a,
                                    0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};
};

class CSHA224 : public TSHA<CSHA224, std::uint32_t, 8, 28> {
public:
    static constexpr State start = {0xc1059ed8, 0x367cd507, 0x3070dd17, 0xf70e5939,
                                    0xffc00b31, 0x68581511, 0x64f98fa7, 0xbefa4fa4};
};
