#pragma once

#include <array>
#include <cstdint>

#include "common/block_buffer.h"
#include "common/bytes.h"

namespace velkor {

/// The state of Keccak-f[1600]: lane x + 5y.
using KeccakState = std::array<std::uint64_t, 25>;

/// XORs each block of rate bytes into the state and permutes it (FIPS 202).
void keccakAbsorb(KeccakState& state, const unsigned char* blocks, std::size_t count, std::size_t rate);

} // namespace velkor

/// SHA-3 and SHAKE (FIPS 202) with a capacity of 2 * Nb bits and an output of Nb bits. The message is
/// followed by the cbitsF low bits of bF, which tell the functions apart.
template <std::size_t Nb, unsigned char bF, std::size_t cbitsF>
class TSha3 : public THashingCache<TSha3<Nb, bF, cbitsF>, 200 - Nb / 4> {
public:
    using State = velkor::KeccakState;
    static constexpr std::size_t digestSize = Nb / 8;
    static constexpr std::size_t maxIVSize = digestSize;
    static constexpr std::size_t specParamCount = 0;

    void Reset() {
        m_state = {};
        this->m_nFill = 0;
    }

    void ProcessBlocks(const unsigned char* blocks, std::size_t count) {
        velkor::keccakAbsorb(m_state, blocks, count, rate);
    }

    /// The message ends in the low nBits bits of lastByte, bit 0 first.
    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return velkor::ErrBadLength;
        // The message bits, the suffix and the first bit of the padding 10*1: at most 12 bits.
        const unsigned tail = (lastByte & ((1u << nBits) - 1)) | (bF | 1u << cbitsF) << nBits;
        auto& block = this->m_block;
        block[this->m_nFill++] = static_cast<unsigned char>(tail);
        memset(block + this->m_nFill, 0, rate - this->m_nFill);
        if (this->m_nFill < rate) {
            block[this->m_nFill] = static_cast<unsigned char>(tail >> 8);
        } else if (nBits + cbitsF + 1 >= 8) { // the last bit of the padding needs one more block
            ProcessBlocks(block, 1);
            memset(block, 0, rate);
            block[0] = static_cast<unsigned char>(tail >> 8);
        }
        block[rate - 1] |= 0x80;
        ProcessBlocks(block, 1);
        this->m_nFill = 0;
        return velkor::Ok;
    }

    /// The first len bytes of the output: at most digestSize for SHA-3, at most blockSize for SHAKE.
    void digest(void* out, std::size_t len) const { memcpy(out, m_state.data(), len); }

    TSha3() = default;
    TSha3(const TSha3&) = default;
    TSha3& operator=(const TSha3&) = default;
    ~TSha3() { velkor::wipe(m_state); }

private:
    static constexpr std::size_t rate = 200 - Nb / 4;

    State m_state = {};
};

using CSHA3_224 = TSha3<224, 2, 2>;
using CSHA3_256 = TSha3<256, 2, 2>;
using CSHA3_384 = TSha3<384, 2, 2>;
using CSHA3_512 = TSha3<512, 2, 2>;
using CSHAKE_128 = TSha3<128, 15, 4>; ///< always 16 bytes behind IHash; digest gives up to 168
using CSHAKE_256 = TSha3<256, 15, 4>; ///< always 32 bytes behind IHash; digest gives up to 136
