#pragma once

#include <cstddef>
#include <cstdint>
#include <string.h>

#include "cipher/auth_params.h"
#include "cipher/block_cipher.h"
#include "cipher/dstu7624_tables.h"

/// DSTU 7624:2014 ("Kalyna"). Words and blocks are little-endian.
template <unsigned blockBits, unsigned bits, unsigned rounds>
class TDSTU76242014 : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = blockBits / 8;
    static constexpr velkor::KeyBits keyBits{bits, bits, 0};
    static constexpr unsigned specParamCount = 9, tagSizeParam = 7;

    TDSTU76242014() { m_auth.tagSize = blockSize; }
    TDSTU76242014(const TDSTU76242014&) = default;
    TDSTU76242014& operator=(const TDSTU76242014&) = default;
    ~TDSTU76242014() { wipeKeys(); }

    std::size_t keySize() const { return bits / 8; }
    int setKey(const void* key, std::size_t keyLength);
    void clear() { *this = TDSTU76242014(); }
    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;

    /// 0 to 3: S-boxes, inverse S-boxes, matrix, inverse matrix, all in force from the next setKey. 4: flag.
    /// 5: associated data. 6: message length. 7: tag length. 8: width of the CCM length field in bits.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrNotSupported; }
    const velkor::AuthParams& authParams() const { return m_auth; }

    /// The counter of CTR, GCM and CCM: the low half of the encrypted IV counts from one above it, the high
    /// half stays.
    class Counter {
    public:
        /// Without an IV the block that was encrypted last, last, takes its place.
        void start(const TDSTU76242014& core, const unsigned char* iv, unsigned char* last);
        void next(unsigned char* out) {
            memcpy(out, m_words, blockSize);
            for (std::size_t i = 0; i < blockSize / 16 && ++m_words[i] == 0; ++i)
                ;
        }

    private:
        std::uint64_t m_words[blockSize / 8];
    };

private:
    static constexpr int nb = blockBits / 64; ///< words of a block
    static constexpr int nk = bits / 64;      ///< words of the key
    using Word = unsigned long;
    using RoundKey = Word[nb];

    void wipeKeys() {
        velkor::wipe(m_keys);
        velkor::wipe(m_inverseKeys);
    }

    velkor::Dstu7624Layers m_forward, m_inverse = velkor::Dstu7624Layers::inverse();
    velkor::Dstu7624Layers m_nextForward, m_nextInverse = velkor::Dstu7624Layers::inverse();
    velkor::AuthParams m_auth;
    RoundKey m_keys[rounds + 1] = {};
    RoundKey m_inverseKeys[rounds] = {}; ///< keys 1 to rounds - 1 times the inverse matrix; 0 is unused
};

extern template class TDSTU76242014<128, 128, 10>;
extern template class TDSTU76242014<128, 256, 14>;
extern template class TDSTU76242014<256, 256, 14>;
extern template class TDSTU76242014<256, 512, 18>;
extern template class TDSTU76242014<512, 512, 18>;
