#pragma once

#include <algorithm>
#include <string.h>

#include <velkor/cipher.h>

#include "cipher/dstu7624.h"
#include "cipher/modes.h"
#include "cipher/padding.h"
#include "cipher/polynomial_hash.h"

namespace velkor {

/// CFB of DSTU 7624:2014 with a whole block fed back. The last block of a message is aligned to the end of
/// the keystream block: its padding stands in front of the data, except for the padding by bits.
template <BlockCipher Core>
class T_DSTU7624_CFB final : public T_CFB<Core> {
    using Base = T_CFB<Core>;
    using Base::size;

public:
    /// Without an IV the message goes on from the last block.
    int init(const void* iv, std::size_t len) override { return !iv && len == 0 ? Ok : Base::init(iv, len); }

    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t lastBits,
                       unsigned padType) override {
        unsigned char block[size];
        const std::size_t outLen = pad(block, size, in, len, lastBits, padType, true);
        if (outLen == 0)
            return 0;
        if (!isBitPadding(padType)) {
            std::rotate(block, block + len, block + size);
            std::swap(block[0], block[size - len - 1]); // X9.23 has its count at the outer end
        }
        this->encrypt(block, block, 1);
        memcpy(out, block + size - outLen, outLen);
        return outLen;
    }

    /// Looks at the first block of buf alone: callers pass the last block of the message. The data stay where
    /// they are.
    int removePadding(std::size_t& outLen, std::size_t& lastBits, unsigned char* buf, std::size_t len,
                      unsigned padType) const override {
        if (padType == padding::NONE || padType > lastPaddingType || isBitPadding(padType))
            return Base::removePadding(outLen, lastBits, buf, len, padType);
        outLen = 0;
        lastBits = 8;
        std::size_t count;
        switch (padType) {
        case padding::ZEROS:
        case padding::ZEROS_FORCE:
        case padding::SPACES:
        case padding::SPACES_FORCE: {
            if (len < size)
                return ErrBadPadding;
            const bool zeros = padType == padding::ZEROS || padType == padding::ZEROS_FORCE;
            const unsigned char filler = zeros ? 0 : buf[0];
            count = 0;
            while (count < size && buf[count] == filler)
                ++count;
            if (count == size)
                return ErrBadPadding;
            outLen = size - count;
            return Ok;
        }
        default:
            if (len == 0)
                return ErrBadPadding;
            count = padType == padding::COUNT_MINUS_ONE ? static_cast<unsigned char>(buf[0] + 1) : buf[0];
            if (count > len)
                return ErrBadPadding;
            outLen = len - count;
            return Ok;
        }
    }
};

/// a = a * x in the field of the block size.
template <std::size_t nb>
void timesX(Limb (&a)[nb]) {
    constexpr Limb overflow = blockField<8 * nb>.limb(0);
    const Limb top = a[nb - 1] >> 63;
    for (std::size_t i = nb - 1; i > 0; --i)
        a[i] = a[i] << 1 | a[i - 1] >> 63;
    a[0] = a[0] << 1 ^ (overflow & maskOf(top));
}

template <std::size_t blockSize>
struct XtsRegisters {
    Limb tweak[blockSize / 8];
    unsigned char last[blockSize];
};

/// XTS of DSTU 7624:2014: one key, and the first block goes under E(IV) * x. No ciphertext stealing.
template <BlockCipher Core>
class T_DSTU7624_XTS final : public ModeOver<Core, XtsRegisters<Core::blockSize>> {
    using Base = ModeOver<Core, XtsRegisters<Core::blockSize>>;
    using Base::m;
    using Base::m_core;
    static constexpr std::size_t size = Core::blockSize;

public:
    T_DSTU7624_XTS() : Base({size, size, Ending::block, false, true}) {}

    /// Without an IV the last block that was written takes its place.
    int init(const void* iv, std::size_t len) override {
        if (!this->takesIv(iv, len))
            return ErrBadLength;
        m_core.encrypt(m.last, iv ? iv : m.last, 1);
        memcpy(m.tweak, m.last, size);
        timesX(m.tweak);
        return Ok;
    }

protected:
    void encrypt(void* out, const void* in, std::size_t n) override {
        crypt(out, in, n, [this](void* blocks, std::size_t k) { m_core.encrypt(blocks, blocks, k); });
    }
    void decrypt(void* out, const void* in, std::size_t n) override {
        crypt(out, in, n, [this](void* blocks, std::size_t k) { m_core.decrypt(blocks, blocks, k); });
    }

private:
    template <class Cipher>
    void crypt(void* out, const void* in, std::size_t n, Cipher cipher) {
        unsigned char tweaks[runSize], blocks[runSize];
        inRuns<size>(out, in, n, [&](unsigned char* to, const unsigned char* from, std::size_t k) {
            for (std::size_t i = 0; i < k; ++i) {
                memcpy(tweaks + i * size, m.tweak, size);
                timesX(m.tweak);
            }
            xorBytes(blocks, from, tweaks, k * size);
            cipher(blocks, k);
            xorBytes(to, blocks, tweaks, k * size);
            memcpy(m.last, to + (k - 1) * size, size);
        });
    }
};

} // namespace velkor
