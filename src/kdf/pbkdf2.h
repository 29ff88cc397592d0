/*
 * Derives a key that may span many digests, one HMAC-sized block at a time. The password keys a
 * local copy of the HMAC, each output block starts from the salt and a block number, and the XOR
 * of all its iterations is the block. Salt and count have to be set through SetSpecParam first.
 */
#pragma once

#include <algorithm>
#include <optional>

#include "kdf/object.h"
#include "mac/hmac.h"

/// PBKDF2 (RFC 8018, 5.2) with HMAC over H.
template <class H>
class TPBKDF2 : public velkor::KdfObject<THMAC<H>, 5> {
public:
    explicit TPBKDF2(unsigned algId) : velkor::KdfObject<THMAC<H>, 5>(algId) {}

    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override {
        pParam = this->checkParam(nParam, pParam, len);
        switch (nParam) {
        case 1:
            // Whatever code setStart fails with, the caller sees ErrBadLength.
            return this->setStart(pParam, len) == velkor::Ok ? velkor::Ok : velkor::ErrBadLength;
        case 2:
            m_salt = velkor::SecureBuffer(pParam, len);
            return velkor::Ok;
        case 3:
            return this->setCount(m_nIterationCount, pParam, len);
        default:
            return this->setTable(nParam == 4, pParam, len, flags);
        }
    }

    int DeriveKey(const void* pPasswordParam, std::size_t passwordLen, void* pDerivedKey,
                  std::size_t len) override {
        using namespace velkor;
        pPasswordParam = checkBuffer(pPasswordParam, passwordLen, "pPasswordParam != nullptr");
        pDerivedKey = checkBuffer(pDerivedKey, len, "pDerivedKey!= nullptr");
        if (passwordLen == 0 || len == 0)
            return ErrBadLength;
        if (!m_salt || m_nIterationCount == 0)
            return ErrMissingParam;
        // Block numbers have 32 bits and start at 1, so at most 2^32 - 1 blocks fit; one more
        // would wrap the number to 0.
        if ((len - 1) / size >= 0xffffffff)
            return ErrBadKeySize;
        THMAC<H> prf = this->m_hash;
        if (const int code = prf.SetKey(pPasswordParam, 8 * passwordLen); code != Ok)
            return code;
        unsigned char u[size], t[size], number[4];
        WipeAtExit wipedU(u), wipedT(t);
        std::uint32_t block = 0;
        for (auto out = static_cast<unsigned char*>(pDerivedKey); len > 0;) {
            storeBig(number, ++block);
            this->hash(prf, u, {*m_salt, number});
            memcpy(t, u, size);
            // t begins as the first HMAC; each later one takes the previous u as its message and
            // is folded in.
            for (std::uint32_t i = 1; i < m_nIterationCount; ++i) {
                this->hash(prf, u, {u});
                xorBytes(t, t, u, size);
            }
            // With 32-byte digests, a key of 40 bytes takes 32 from block 1 and 8 from block 2.
            const std::size_t n = std::min(len, size);
            memcpy(out, t, n);
            out += n;
            len -= n;
        }
        return Ok;
    }

private:
    static constexpr std::size_t size = H::digestSize;

    std::optional<velkor::SecureBuffer> m_salt;
    std::uint32_t m_nIterationCount = 0;
};
