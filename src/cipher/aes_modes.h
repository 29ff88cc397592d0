#pragma once

#include <string.h>

#include "cipher/aes.h"
#include "cipher/gcm_start.h"
#include "cipher/modes.h"

namespace velkor {

/// The counter half of CCM (SP 800-38C, A.3): takes the nonce, at most 15 bytes, as IV. The first keystream
/// block is for the tag, which the MAC of the same mode computes.
///
/// The counter has the bytes after the nonce. Encryption ends with it: the next block would take its
/// keystream from another nonce.
template <BlockCipher Core>
class T_CCM_CTR final : public T_CTR<Core> {
public:
    int init(const void* nonce, std::size_t len) override {
        if (len > 15 || (!nonce && len > 0))
            return ErrBadLength;
        unsigned char block[16] = {static_cast<unsigned char>(14 - len)};
        if (len > 0)
            memcpy(block + 1, nonce, len);
        m_room = len > 7 ? std::size_t(16) << 8 * (15 - len) : ~std::size_t(0);
        return T_CTR<Core>::init(block, sizeof block);
    }
    std::uint64_t room() const override { return m_room; }

protected:
    void encrypt(void* out, const void* in, std::size_t n) override {
        m_room -= std::min(m_room, 16 * n);
        T_CTR<Core>::encrypt(out, in, n);
    }

private:
    std::size_t m_room = ~std::size_t(0); ///< bytes that the counter still reaches
};

/// SP 800-38D, 5.2.1.1. Soon after, the counter comes to the block that masks the tag.
constexpr std::uint64_t longestGcmText = (std::uint64_t(1) << 36) - 32;

struct GcmRegisters {
    GcmStart start;
    std::uint64_t textSize;
    unsigned char last[16], tag[16];
};

/// GCM (SP 800-38D) with IVs of any length. It needs no padding, and ignores what type is asked for.
template <BlockCipher Aes>
class T_GCM final : public TaggedMode<Aes, GcmRegisters> {
    using Base = TaggedMode<Aes, GcmRegisters>;
    using Base::m;
    using Base::m_core;

public:
    T_GCM() : Base({16, 16, Ending::tagged}) {}

    int init(const void* iv, std::size_t len) override {
        if (!iv || len == 0)
            return ErrBadLength;
        m.start.begin(m_core, iv, len);
        m.textSize = 0;
        return Ok;
    }
    std::uint64_t room() const override { return longestGcmText - m.textSize; }

    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t,
                       unsigned) override {
        const std::uint64_t textSize = m.textSize + len;
        if (!this->encrypts())
            m.start.hash.update(in, len);
        if (len > 0) {
            unsigned char block[16] = {};
            memcpy(block, in, len);
            crypt(block, block, 1);
            memcpy(out, block, len);
        }
        if (this->encrypts())
            m.start.hash.update(out, len);
        m.start.finish(m.tag, textSize);
        return len;
    }

protected:
    void encrypt(void* out, const void* in, std::size_t n) override {
        crypt(out, in, n);
        m.start.hash.update(out, 16 * n);
    }
    void decrypt(void* out, const void* in, std::size_t n) override {
        m.start.hash.update(in, 16 * n);
        crypt(out, in, n);
    }

private:
    void crypt(void* out, const void* in, std::size_t n) {
        const std::size_t ready = m.start.keystream.crypt(out, in, n);
        m.textSize += 16 * n;
        if (n > ready)
            xorKeystream(m_core, m.start.counter, m.last, static_cast<unsigned char*>(out) + 16 * ready,
                         static_cast<const unsigned char*>(in) + 16 * ready, n - ready);
    }
};

} // namespace velkor
