/*
 * Derives a key by hashing password and salt once and then rehashing the digest until the
 * iteration count is reached. SetSpecParam must have stored a salt and a nonzero count before
 * DeriveKey, which hands out the leading bytes of the last digest.
 */
#pragma once

#include <optional>

#include "kdf/object.h"

/// PBKDF1 (RFC 8018, 5.1): at most one digest of key.
template <class H>
class TPBKDF1 : public velkor::KdfObject<H, 5> {
public:
    explicit TPBKDF1(unsigned algId) : velkor::KdfObject<H, 5>(algId) {}

    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override {
        pParam = this->checkParam(nParam, pParam, size);
        switch (nParam) {
        case 1:
            return this->setStart(pParam, size);
        case 2:
            m_salt = velkor::SecureBuffer(pParam, size);
            return velkor::Ok;
        case 3:
            return this->setCount(m_nIterationCount, pParam, size);
        default:
            return this->setTable(nParam == 4, pParam, size, flags);
        }
    }

    int DeriveKey(const void* pPasswordParam, std::size_t passwordLen, void* pDerivedKey,
                  std::size_t len) override {
        using namespace velkor;
        pPasswordParam = checkBuffer(pPasswordParam, passwordLen, "pPasswordParam != nullptr");
        if (!pDerivedKey)
            return ErrNullPointer;
        if (len > H::digestSize)
            return ErrBadKeySize;
        if (!m_salt || m_nIterationCount == 0)
            return ErrMissingParam;
        unsigned char t[H::digestSize];
        WipeAtExit wiped(t);
        // A copy, so that hashing leaves the configured m_hash untouched for the next call.
        H core = this->m_hash;
        this->hash(core, t, {{pPasswordParam, passwordLen}, *m_salt});
        // The hash above counts as the first iteration, so a count of 1000 makes 999 passes here.
        for (std::uint32_t i = 1; i < m_nIterationCount; ++i)
            this->hash(core, t, {t});
        memcpy(pDerivedKey, t, len);
        return Ok;
    }

private:
    // Optional, so that a salt never set differs from one of zero length.
    std::optional<velkor::SecureBuffer> m_salt;
    std::uint32_t m_nIterationCount = 0;
};
