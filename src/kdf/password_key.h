#pragma once

#include "common/bytes.h"
#include "common/memory.h"

namespace velkor {

/// The password and the settings by which PBES2 and PBMAC1 make a key of it.
template <class Kdf>
class PasswordKey {
public:
    PasswordKey(unsigned kdfId, std::size_t maxSaltSize) : kdf(kdfId), m_nMaxSaltSize(maxSaltSize) {}

    Kdf kdf;

    /// -14 for a null pointer with a length.
    int setPassword(const void* password, std::size_t len) {
        if (!password && len > 0)
            return ErrNullPointer;
        m_password = SecureBuffer(password, len);
        return Ok;
    }

    int setSalt(const void* salt, std::size_t size) {
        if (size < 8 || size > m_nMaxSaltSize)
            return ErrBadParamValue;
        m_bSaltSet = true;
        return kdf.SetSpecParam(2, salt, size, 0);
    }

    /// A refused count leaves none.
    int setIterationCount(const void* count, std::size_t size) {
        if (size != 4)
            return ErrBadParamValue;
        const auto n = load<std::uint32_t>(count);
        m_bCountSet = n >= 1000 && n <= 10000;
        return m_bCountSet ? kdf.SetSpecParam(3, count, size, 0) : ErrBadParamValue;
    }

    /// Takes the one length that suits; any other leaves none.
    int setKeySize(const void* keySize, std::size_t size, std::size_t bits) {
        if (size != 4)
            return ErrBadParamValue;
        const std::size_t wanted = load<std::uint32_t>(keySize);
        m_nKeySize = 8 * wanted == bits ? wanted : 0;
        return m_nKeySize > 0 ? Ok : ErrBadParamValue;
    }

    /// Makes the key and hands it to use(key, bits).
    template <class Use>
    int derive(Use use) {
        if (!m_bSaltSet || !m_bCountSet || m_nKeySize == 0)
            return ErrMissingParam;
        if (m_password.empty())
            return ErrNoKey;
        SecureBuffer key(m_nKeySize);
        const bool made = kdf.DeriveKey(m_password.data(), m_password.size(), key.data(), key.size()) == Ok;
        return made && use(key.data(), 8 * key.size()) == Ok ? Ok : ErrNoKey;
    }

private:
    const std::size_t m_nMaxSaltSize;
    SecureBuffer m_password;
    std::size_t m_nKeySize = 0;
    bool m_bSaltSet = false;
    bool m_bCountSet = false;
};

} // namespace velkor
