#pragma once

#include "cipher/block_cipher.h"
#include "common/block_buffer.h"

namespace velkor {

/// What the MACs over a block cipher share: the key and the settings of the cipher, and the tag.
template <BlockCipher Cipher>
class KeyedCipher {
public:
    static constexpr std::size_t digestSize = Cipher::blockSize;
    static constexpr std::size_t specParamCount = Cipher::specParamCount;
    static constexpr KeyBits keyBits = Cipher::keyBits;

    int SetKey(const void* key, std::size_t bits) {
        const int code = m_cipher.setKey(key, bits);
        m_bKeyed |= code == Ok;
        return code;
    }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
        return len == 0 ? ErrBadParamValue : m_cipher.SetSpecParam(nParam, pParam, len, flags);
    }
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) const {
        return m_cipher.GetSpecParam(nParam, pParam, len, flags);
    }
    void digest(void* out, std::size_t len) const { memcpy(out, m_state, len); }

protected:
    KeyedCipher() = default;
    KeyedCipher(const KeyedCipher&) = default;
    KeyedCipher& operator=(const KeyedCipher&) = default;
    ~KeyedCipher() { wipe(m_state); }

    Cipher m_cipher;
    bool m_bKeyed = false;
    alignas(16) unsigned char m_state[Cipher::blockSize] = {};
};

/// A MAC that takes a message block by block.
template <class Mac, BlockCipher Cipher>
class CipherMac : public KeyedCipher<Cipher>, public THashingCache<Mac, Cipher::blockSize> {
public:
    static constexpr std::size_t maxIVSize = Cipher::blockSize;

protected:
    /// Starts a message from a register of zeros.
    void start() {
        memset(this->m_state, 0, sizeof this->m_state);
        this->m_nFill = 0;
    }

    /// Takes in the nBits top bits of the last byte, if there are any.
    int appendBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return ErrBadLength;
        if (nBits > 0) {
            const auto last = static_cast<unsigned char>(lastByte & 0xff00 >> nBits);
            this->Update(&last, 1);
        }
        return Ok;
    }
};

} // namespace velkor
