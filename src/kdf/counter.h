/*
 * Stretches a secret into a key of the wanted length by hashing it again and again with a rising
 * counter. The parameters are set first and stay for later derivations; DeriveKey then works on a
 * copy of the hash. The three derived structs choose only the first counter value and whether the
 * counter precedes the secret.
 */
#pragma once

#include <algorithm>

#include "kdf/object.h"

/// Hashes of the secret Z, a 32-bit counter and the shared information S, one after the other: KDF1, KDF2 and
/// MGF1 (ISO/IEC 18033-2) as H(Z, counter, S), KDF3 as H(counter, Z, S).
template <class H>
class TKDF : public velkor::KdfObject<H, 4> {
public:
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override {
        pParam = this->checkParam(nParam, pParam, size);
        switch (nParam) {
        case 1:
            return this->setStart(pParam, size);
        case 2:
            m_sharedInfo = velkor::SecureBuffer(pParam, size);
            return velkor::Ok;
        // Parameters 0 and 3 are tables 0 and 1 of the hash; setTable refuses one that the hash
        // lacks.
        default:
            return this->setTable(nParam == 3, pParam, size, flags);
        }
    }

    int DeriveKey(const void* pSecretValue, std::size_t secretLen, void* pDerivedKey,
                  std::size_t len) override {
        using namespace velkor;
        pSecretValue = checkBuffer(pSecretValue, secretLen, "pSecretValue != nullptr");
        if (!pDerivedKey)
            return ErrNullPointer;
        // Held in 64 bits so that stepping past the last 32-bit value does not wrap.
        std::uint64_t counter = m_nCounterStart;
        // The block count is rounded up and must fit the counters left: 50 bytes from a 20-byte
        // digest take 3 blocks, the last giving 10 bytes.
        if ((len + H::digestSize - 1) / H::digestSize > (std::uint64_t(1) << 32) - counter)
            return ErrBadKeySize;
        unsigned char block[H::digestSize], number[4];
        WipeAtExit wiped(block);
        // One copy serves all blocks, since hash restarts it for each.
        H core = this->m_hash;
        const Piece secret(pSecretValue, secretLen);
        for (auto out = static_cast<unsigned char*>(pDerivedKey); len > 0; ++counter) {
            storeBig(number, static_cast<std::uint32_t>(counter));
            if (m_bCounterFirst)
                this->hash(core, block, {number, secret, m_sharedInfo});
            else
                this->hash(core, block, {secret, number, m_sharedInfo});
            const std::size_t n = std::min(len, sizeof block);
            memcpy(out, block, n);
            out += n;
            len -= n;
        }
        return Ok;
    }

protected:
    TKDF(unsigned algId, std::uint32_t counterStart, bool counterFirst)
        : velkor::KdfObject<H, 4>(algId), m_nCounterStart(counterStart), m_bCounterFirst(counterFirst) {}

private:
    const std::uint32_t m_nCounterStart;
    const bool m_bCounterFirst;
    velkor::SecureBuffer m_sharedInfo;
};

template <class H>
struct TKDF1 : TKDF<H> {
    explicit TKDF1(unsigned algId) : TKDF<H>(algId, 0, false) {}
};

// For the same input, the output of TKDF1 without its first block.
template <class H>
struct TKDF2 : TKDF<H> {
    explicit TKDF2(unsigned algId) : TKDF<H>(algId, 1, false) {}
};

template <class H>
struct TKDF3 : TKDF<H> {
    explicit TKDF3(unsigned algId) : TKDF<H>(algId, 0, true) {}
};
