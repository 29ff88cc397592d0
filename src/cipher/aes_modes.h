#pragma once

#include <string.h>

#include "cipher/aes.h"
#include "cipher/ghash.h"
#include "cipher/modes.h"
#include "cipher/padding.h"

namespace velkor {

/// The counter half of CCM (SP 800-38C, A.3): takes the nonce, at most 15 bytes, as IV. The first keystream
/// block is for the tag, which the MAC of the same mode computes.
template <BlockCipher Core>
class T_CCM_CTR final : public T_CTR<Core> {
public:
    int init(const void* nonce, std::size_t len) override {
        if (len > 15 || (!nonce && len > 0))
            return ErrBadLength;
        unsigned char block[16] = {static_cast<unsigned char>(14 - len)};
        if (len > 0)
            memcpy(block + 1, nonce, len);
        return T_CTR<Core>::init(block, sizeof block);
    }
};

/// Counts in the last four bytes of a block, most significant first.
struct GcmCounter {
    unsigned char block[16];

    void next(unsigned char* out) {
        storeBig(block + 12, loadBig<std::uint32_t>(block + 12) + 1);
        memcpy(out, block, 16);
    }
};

struct GcmRegisters {
    GcmStart start;
    GcmCounter counter;
    std::uint64_t associatedSize, textSize;
    unsigned char tag[16];
};

/// GCM (SP 800-38D) with IVs of any length. It needs no padding, and ignores what type is asked for.
template <BlockCipher Core>
class T_GCM final : public ModeOver<Core, GcmRegisters> {
    using Base = ModeOver<Core, GcmRegisters>;
    using Base::m;
    using Base::m_core;

public:
    T_GCM() : Base({16, 16, Ending::tagged}) {}

    int init(const void* iv, std::size_t len) override {
        if (!iv || len == 0)
            return ErrBadLength;
        m.start.begin(m_core, iv, len);
        memcpy(m.counter.block, m.start.block, 16);
        m.associatedSize = m_core.authParams().associatedData.size();
        m.textSize = 0;
        return Ok;
    }

    std::size_t tagSize() const override { return m_core.authParams().tagSize; }

    const unsigned char* tag() const override { return m.tag; }

    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t,
                       unsigned) override {
        // The mask of the tag and the last piece of keystream, side by side.
        unsigned char mask[32];
        WipeAtExit wiped(mask);
        memcpy(mask, m.start.block, 16);
        m.counter.next(mask + 16);
        m_core.encrypt(mask, mask, 2);
        if (!this->encrypts())
            m.start.hash.update(in, len);
        xorBytes(out, in, mask + 16, len);
        if (this->encrypts())
            m.start.hash.update(out, len);
        m.start.hash.updateLengths(m.associatedSize, m.textSize + len);
        m.start.hash.value(m.tag);
        xorBytes(m.tag, m.tag, mask, 16);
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
        unsigned char last[16];
        WipeAtExit wiped(last);
        xorKeystream(m_core, m.counter, last, out, in, n);
        m.textSize += 16 * n;
    }
};

} // namespace velkor
