#pragma once

#include <cstddef>
#include <cstdint>

#include "cipher/block_cipher.h"
#include "cipher/counter.h"
#include "common/memory.h"

/// RC5 (RFC 2040) over words of 32 or 64 bits, with keys of 1 to 2048 bits and 0 to 255 rounds.
template <class Word>
class TRC5 : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = 2 * sizeof(Word);
    static constexpr velkor::KeyBits keyBits{32, 2048, 32};
    static constexpr unsigned specParamCount = 1;
    using Counter = velkor::BigEndianCounter<blockSize, 0>;

    ~TRC5() { velkor::wipe(m_table); }

    std::size_t keySize() const { return m_nKeySize; }
    /// -9 for a length out of range.
    int setKey(const void* key, std::size_t bits);
    void clear();
    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;

    /// 0: the number of rounds (4 bytes), in force from the next key.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) const;

private:
    static constexpr std::uint32_t defaultRounds = 12;
    static constexpr std::uint32_t maxRounds = 255;

    std::size_t m_nKeySize = 16;
    std::uint32_t m_nextRounds = defaultRounds;
    std::uint32_t m_rounds = 0; ///< of the key in m_table
    Word m_table[2 * (maxRounds + 1)]{};
};

using CRC532 = TRC5<std::uint32_t>;
using CRC564 = TRC5<std::uint64_t>;

extern template class TRC5<std::uint32_t>;
extern template class TRC5<std::uint64_t>;
