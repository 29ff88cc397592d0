#pragma once

#include <array>
#include <cstdint>

#include "cipher/dstu7624_tables.h"
#include "common/block_buffer.h"
#include "common/bytes.h"

namespace velkor {

/// The compression function h := P(h ^ m) ^ Q(m) ^ h over a run of blocks, and the final transformation
/// h := P(h) ^ h, for states of 8 and 16 columns.
template <std::size_t columns>
struct Kupyna {
    using State = std::array<std::uint64_t, columns>;
    static void compress(State& h, const unsigned char* blocks, std::size_t count,
                         const Dstu7624Layers::FoldedRow* table);
    static void transform(State& h, const Dstu7624Layers::FoldedRow* table);
};

} // namespace velkor

/// DSTU 7564:2014. The digest is the end of the state, and a shortened digest the end of the digest.
template <std::size_t digestBits, std::size_t stateBits, std::size_t columns, std::size_t rounds>
class TDSTU75642014
    : public THashingCache<TDSTU75642014<digestBits, stateBits, columns, rounds>, stateBits / 8> {
    static_assert(columns == stateBits / 64 && rounds == (columns == 8 ? 10 : 14));

public:
    static constexpr std::size_t digestSize = digestBits / 8;
    static constexpr std::size_t maxIVSize = stateBits / 8;
    static constexpr std::size_t specParamCount = 2;

    /// In force from the next Reset.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned) {
        return m_nextLayers.set(nParam, pParam, len);
    }
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrNotSupported; }

    void Reset() {
        m_layers = m_nextLayers;
        m_state = {stateBits / 8};
        m_nBlocks = 0;
        this->m_nFill = 0;
    }

    void ProcessBlocks(const unsigned char* blocks, std::size_t count) {
        m_nBlocks += count;
        Kupyna::compress(m_state, blocks, count, m_layers.folded());
    }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return velkor::ErrBadLength;
        close(lastByte, nBits, bitsAbsorbed() + nBits);
        Kupyna::transform(m_state, m_layers.folded());
        return velkor::Ok;
    }

    /// The last len bytes of the digest, at most digestSize.
    void digest(void* out, std::size_t len) const {
        memcpy(out, reinterpret_cast<const unsigned char*>(&m_state) + sizeof m_state - len, len);
    }

    TDSTU75642014() = default;
    TDSTU75642014(const TDSTU75642014&) = default;
    TDSTU75642014& operator=(const TDSTU75642014&) = default;
    ~TDSTU75642014() { velkor::wipe(m_state); }

protected:
    std::uint64_t bitsAbsorbed() const { return 8 * (m_nBlocks * this->blockSize + this->m_nFill); }

    /// Pads what is pending, with a length of 96 bits after it.
    void close(unsigned char lastByte, std::size_t nBits, std::uint64_t length) {
        this->pad(this->endMarker(lastByte, nBits), 12);
        velkor::store(this->m_block + this->blockSize - 12, length);
        ProcessBlocks(this->m_block, 1);
    }

    std::uint64_t m_nBlocks = 0;

private:
    using Kupyna = velkor::Kupyna<columns>;

    typename Kupyna::State m_state = {};
    velkor::Dstu7624Layers m_layers, m_nextLayers;
};

using CDSTU7564_256 = TDSTU75642014<256, 512, 8, 10>;
using CDSTU7564_384 = TDSTU75642014<384, 1024, 16, 14>;
using CDSTU7564_512 = TDSTU75642014<512, 1024, 16, 14>;
