/*
 * Encrypts or decrypts a stream of bytes in CFB mode under a key derived from a password.
 * SetSpecParam and SetPassword fill m_key and m_cipher, Init has m_key derive the key straight
 * into m_cipher and loads the IV, and Process may then be called repeatedly with pieces of
 * different lengths. m_feedback, m_keystream and m_nUsed carry the position inside a block from
 * one call to the next.
 */
#pragma once

#include <algorithm>

#include <velkor/password.h>

#include "cipher/gost28147.h"
#include "common/check.h"
#include "kdf/password_key.h"
#include "kdf/pbkdf2.h"

/// PBES2 (RFC 8018, 6.2) with PBKDF2 over H and a cipher in CFB.
template <class H, velkor::BlockCipher Cipher>
class TPBES2 : public velkor::IdentifiedObject<IPBES> {
public:
    static constexpr unsigned SPEC_PARAMS_COUNT = 7;

    /// hashHasTables: over GOST 28147-89, whether the identifier names a hash that takes S-boxes.
    TPBES2(unsigned algId, bool hashHasTables)
        : IdentifiedObject(algId), m_key(0, 32, Cipher::keyBits.max), m_bHashHasTables(hashHasTables) {}
    ~TPBES2() {
        velkor::wipe(m_feedback);
        velkor::wipe(m_keystream);
    }

    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }

    // Index 0 goes to the cipher and index 1 becomes parameter 0 of the derivation, both only over
    // CGOST2814789; the rest keep their index on the way to m_key.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override {
        using namespace velkor;
        check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
        pParam = checkBuffer(pParam, len, "pParam != nullptr");
        switch (nParam) {
        case 0:
            return overGost ? m_cipher.SetSpecParam(0, pParam, len, flags) : ErrBadParamValue;
        case 1:
            return overGost && m_bHashHasTables ? m_key.kdf.SetSpecParam(0, pParam, len, flags)
                                                : ErrBadParamValue;
        default:
            return m_key.setParam(nParam, pParam, len);
        }
    }

    int SetPassword(const void* password, std::size_t len, bool encryption) override {
        const int code = m_key.setPassword(password, len);
        // The direction changes only with an accepted password and waits here until Init, so a
        // message under way keeps its own.
        if (code == velkor::Ok)
            m_bNextEncrypts = encryption;
        return code;
    }
    // Tells the direction the next Init will take, which can differ from that of the current
    // message.
    bool IsEncryption() const override { return m_bNextEncrypts; }

    int Init(const void* iv, std::size_t len) override {
        using namespace velkor;
        if (!iv || len != size)
            return ErrBadLength;
        const int code =
            m_key.derive([&](const void* key, std::size_t bits) { return m_cipher.setKey(key, bits); });
        if (code != Ok)
            return code;
        memcpy(m_feedback, iv, size);
        // Zero makes the first Process call encrypt the IV into a fresh keystream block.
        m_nUsed = 0;
        m_bEncrypts = m_bNextEncrypts;
        m_bInit = true;
        return Ok;
    }

    int Process(void* pDst, const void* pSrc, std::size_t len) override {
        using namespace velkor;
        pDst = checkBuffer(pDst, len, "pDst != nullptr");
        pSrc = checkBuffer(pSrc, len, "pSrc != nullptr");
        if (len == 0)
            return ErrBadLength;
        if (!m_bInit)
            return ErrNotInitialised;
        auto out = static_cast<unsigned char*>(pDst);
        auto in = static_cast<const unsigned char*>(pSrc);
        while (len > 0) {
            if (m_nUsed == 0)
                m_cipher.encrypt(m_keystream, m_feedback, 1);
            // With 16-byte blocks, m_nUsed at 10 and len at 20, the passes take 6 and 14 bytes and
            // leave m_nUsed at 14.
            const std::size_t n = std::min(len, size - m_nUsed);
            // The feedback is ciphertext in both directions. When decrypting, that is the input,
            // saved before the XOR because out may be the same buffer as in.
            if (!m_bEncrypts)
                memcpy(m_feedback + m_nUsed, in, n);
            xorBytes(out, in, m_keystream + m_nUsed, n);
            if (m_bEncrypts)
                memcpy(m_feedback + m_nUsed, out, n);
            m_nUsed = (m_nUsed + n) % size;
            out += n;
            in += n;
            len -= n;
        }
        return Ok;
    }

    std::size_t GetBlockSize() const override { return size; }

private:
    static constexpr std::size_t size = Cipher::blockSize;
    static constexpr bool overGost = std::is_same_v<Cipher, CGOST2814789>;

    velkor::PasswordKey<TPBKDF2<H>> m_key;
    const bool m_bHashHasTables;
    Cipher m_cipher;
    bool m_bNextEncrypts = true;
    bool m_bEncrypts = true; ///< the data under way
    bool m_bInit = false;
    std::size_t m_nUsed = 0; ///< bytes of the keystream block
    unsigned char m_feedback[size] = {};
    unsigned char m_keystream[size] = {};
};
