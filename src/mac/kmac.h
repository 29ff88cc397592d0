#pragma once

#include "cipher/block_cipher.h"
#include "hash/dstu7564.h"

/// The keyed mode of DSTU 7564:2014: the hash of pad(K) || pad(M) || ~K. H is one of its hash cores.
template <class H>
class T_DSTU7564_KMAC : public H {
public:
    static constexpr std::size_t blockSize = H::digestSize; ///< as it is reported
    static constexpr velkor::KeyBits keyBits{8 * H::digestSize, 8 * H::digestSize, 0};

    T_DSTU7564_KMAC() = default;
    T_DSTU7564_KMAC(const T_DSTU7564_KMAC&) = default;
    ~T_DSTU7564_KMAC() { velkor::wipe(m_key); }

    /// Whole bytes, at most as many as the digest has.
    int SetKey(const void* key, std::size_t bits) {
        if (bits == 0 || bits % 8 != 0 || bits / 8 > H::digestSize)
            return velkor::ErrBadLength;
        m_nKeySize = bits / 8;
        memcpy(m_key, key, m_nKeySize);
        return velkor::Ok;
    }

    int Init(const void*, std::size_t) {
        if (m_nKeySize == 0)
            return velkor::ErrNoKey;
        H::Reset();
        m_nPartStart = 0;
        H::Update(m_key, m_nKeySize);
        closePart(0, 0);
        return velkor::Ok;
    }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return velkor::ErrBadLength;
        closePart(lastByte, nBits);
        unsigned char inverted[H::digestSize];
        velkor::WipeAtExit wiped(inverted);
        for (std::size_t i = 0; i < m_nKeySize; ++i)
            inverted[i] = static_cast<unsigned char>(~m_key[i]);
        H::Update(inverted, m_nKeySize);
        return H::FinishBits(0, 0);
    }

private:
    /// Pads the key or the message by itself: its length alone counts.
    void closePart(unsigned char lastByte, std::size_t nBits) {
        this->close(lastByte, nBits, this->bitsAbsorbed() - m_nPartStart + nBits);
        m_nPartStart = this->bitsAbsorbed();
    }

    unsigned char m_key[H::digestSize] = {};
    std::size_t m_nKeySize = 0;
    std::uint64_t m_nPartStart = 0;
};
