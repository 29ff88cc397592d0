#pragma once

#include "cipher/block_cipher.h"
#include "common/memory.h"
#include "common/stack.h"

/// HMAC (RFC 2104) over any hash core. The hash after each of its two key blocks is kept, so that a message
/// costs no more than its own blocks and two.
template <class H>
class THMAC {
public:
    static constexpr std::size_t blockSize = H::blockSize;
    static constexpr std::size_t digestSize = H::digestSize;
    static constexpr std::size_t maxIVSize = H::maxIVSize;
    static constexpr std::size_t specParamCount = H::specParamCount;
    static constexpr velkor::KeyBits keyBits{8 * digestSize, 8 * digestSize, 0};

    THMAC() = default;
    THMAC(const THMAC&) = default;
    THMAC& operator=(const THMAC&) = default;
    ~THMAC() { velkor::wipe(m_key); }

    /// -6 for an empty key or one that ends inside a byte. The last tag can still be read.
    int SetKey(const void* key, std::size_t bits) {
        if (bits == 0 || bits % 8 != 0)
            return velkor::ErrBadLength;
        velkor::wipe(m_key);
        if (bits / 8 > blockSize) {
            m_inner.Reset();
            m_inner.Update(key, bits / 8);
            m_inner.FinishBits(0, 0);
            m_inner.digest(m_key, digestSize);
        } else {
            memcpy(m_key, key, bits / 8);
        }
        prepare();
        return velkor::Ok;
    }

    void Reset() { m_hash = m_inner; }
    /// Over GOST 34.311-95 the inner hash takes a start vector.
    int Init(const void* iv, std::size_t len) requires requires(H& hash) { hash.Init(iv, len); }
    {
        if (!iv && len == 0) {
            Reset();
            return velkor::Ok;
        }
        const int code = m_hash.Init(iv, len);
        if (code == velkor::Ok)
            absorbKey(m_hash, 0x36);
        return code;
    }
    void Update(const void* data, std::size_t len) { m_hash.Update(data, len); }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        const int code = m_hash.FinishBits(lastByte, nBits);
        if (code != velkor::Ok)
            return code;
        velkor::sealed<velkor::leafRoom>([&] {
            unsigned char inner[digestSize];
            velkor::markStack();
            m_hash.digest(inner, digestSize);
            m_hash = m_outer;
            m_hash.Update(inner, digestSize);
        });
        return m_hash.FinishBits(0, 0);
    }
    void digest(void* out, std::size_t len) const { m_hash.digest(out, len); }

    /// Those of the hash, in force from the next message.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
        const int code = m_hash.SetSpecParam(nParam, pParam, len, flags);
        if (code == velkor::Ok) {
            m_inner = m_outer = m_hash;
            prepare();
        }
        return code;
    }
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) const {
        return m_hash.GetSpecParam(nParam, pParam, len, flags);
    }

private:
    void absorbKey(H& hash, unsigned char pad) const {
        unsigned char block[blockSize];
        velkor::WipeAtExit wiped(block);
        for (std::size_t i = 0; i < blockSize; ++i)
            block[i] = m_key[i] ^ pad;
        hash.Update(block, blockSize);
    }

    void prepare() {
        m_inner.Reset();
        absorbKey(m_inner, 0x36);
        m_outer.Reset();
        absorbKey(m_outer, 0x5c);
    }

    H m_hash, m_inner, m_outer;
    unsigned char m_key[blockSize] = {};
};
