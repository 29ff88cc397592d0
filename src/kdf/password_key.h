#pragma once

#include <cstdint>

#include "common/bytes.h"
#include "common/memory.h"

namespace velkor {

/// The password and the settings by which PBES2 and PBMAC1 make a key of it.
template <class Kdf>
class PasswordKey {
public:
    /// bits: length of the key.
    PasswordKey(unsigned kdfId, std::size_t maxSaltSize, std::size_t bits)
        : kdf(kdfId), m_nMaxSaltSize(maxSaltSize), m_nBits(bits) {}

    Kdf kdf;

    /// -14 for a null pointer with a length.
    int setPassword(const void* password, std::size_t len) {
        if (!password && len > 0)
            return ErrNullPointer;
        m_password = SecureBuffer(password, len);
        return Ok;
    }

    /// 4: salt, 5: iteration count, 6: key length in bytes. A refused count or length leaves none.
    int setParam(unsigned nParam, const void* value, std::size_t size) {
        if (nParam == 4) {
            if (size < 8 || size > m_nMaxSaltSize)
                return ErrBadParamValue;
            m_bSaltSet = true;
            return kdf.SetSpecParam(2, value, size, 0);
        }
        if ((nParam != 5 && nParam != 6) || size != 4)
            return ErrBadParamValue;
        const std::size_t n = load<std::uint32_t>(value);
        if (nParam == 6) {
            m_bSizeSet = 8 * n == m_nBits;
            return m_bSizeSet ? Ok : ErrBadParamValue;
        }
        m_bCountSet = n >= 1000 && n <= 10000;
        return m_bCountSet ? kdf.SetSpecParam(3, value, size, 0) : ErrBadParamValue;
    }

    /// Makes the key and hands it to use(key, bits).
    template <class Use>
    int derive(Use use) {
        if (!m_bSaltSet || !m_bCountSet || !m_bSizeSet)
            return ErrMissingParam;
        if (m_password.empty())
            return ErrNoKey;
        SecureBuffer key(m_nBits / 8);
        const bool made = kdf.DeriveKey(m_password.data(), m_password.size(), key.data(), key.size()) == Ok;
        return made && use(key.data(), 8 * key.size()) == Ok ? Ok : ErrNoKey;
    }

private:
    const std::size_t m_nMaxSaltSize, m_nBits;
    SecureBuffer m_password;
    bool m_bSaltSet = false, m_bCountSet = false, m_bSizeSet = false;
};

} // namespace velkor
