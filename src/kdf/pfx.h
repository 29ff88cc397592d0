/*
 * Stretches salt and password by repetition, hashes them behind a block of purpose bytes and
 * rehashes the digest as often as the iteration count asks. TPBKDF2Pfx goes on past one digest by
 * adding the last one into its salt and password blocks, while TPBKDFUAPfx stops at one digest and
 * fixes the purpose byte at 3. Both need a salt set through SetSpecParam before DeriveKey, and
 * both hash with a copy of m_hash so that its settings survive.
 */
#pragma once

#include <algorithm>

#include "kdf/object.h"

namespace velkor {

/// data over and over until len bytes are full. data is not empty.
inline SecureBuffer repeated(const void* data, std::size_t size, std::size_t len) {
    SecureBuffer out(len);
    // Steps by size, so a size of 0 would never end. For 10 bytes into 64, the seventh copy starts
    // at 60 and is cut to 4.
    for (std::size_t at = 0; at < len; at += size)
        memcpy(out.data() + at, data, std::min(size, len - at));
    return out;
}

} // namespace velkor

/// The derivation of PKCS #12 (RFC 7292, appendix B). Each byte of the password is one character.
template <class H>
class TPBKDF2Pfx : public velkor::KdfObject<H, 4> {
public:
    explicit TPBKDF2Pfx(unsigned algId) : velkor::KdfObject<H, 4>(algId) {}

    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned) override {
        using namespace velkor;
        pParam = this->checkParam(nParam, pParam, len);
        if (len == 0)
            return ErrBadLength;
        switch (nParam) {
        case 1:
            m_salt = SecureBuffer(pParam, len);
            return Ok;
        case 2:
            return this->setCount(m_nIterationCount, pParam, len);
        case 3: {
            std::uint32_t purpose;
            if (const int code = this->setCount(purpose, pParam, len); code != Ok)
                return code;
            const bool known = purpose >= 1 && purpose <= 3;
            // A number outside 1 to 3 is refused and also puts the purpose back to 1, whereas a
            // failing setCount leaves the old one in place.
            m_nPurpose = known ? static_cast<unsigned char>(purpose) : 1;
            return known ? Ok : ErrBadParamValue;
        }
        default: // 0 is accepted and has no effect
            return Ok;
        }
    }

    int DeriveKey(const void* password, std::size_t passwordLen, void* pDerivedKey,
                  std::size_t len) override {
        using namespace velkor;
        pDerivedKey = checkBuffer(pDerivedKey, len, "pDerivedKey != nullptr");
        if (!password && passwordLen > 0)
            return ErrNullPointer;
        if (len == 0)
            return ErrBadLength;
        if (m_salt.empty() || m_nIterationCount == 0)
            return ErrMissingParam;

        // Characters of 16 bits, most significant byte first, and a zero after them.
        SecureBuffer wide(2 * passwordLen + 2);
        // Only the low byte of each pair is written, the others relying on the buffer starting as
        // zeros: "ab" becomes 00 61 00 62 00 00. An empty password still leaves two zero bytes, so
        // repeated has something to copy.
        for (std::size_t i = 0; i < passwordLen; ++i)
            wide.data()[2 * i + 1] = static_cast<const unsigned char*>(password)[i];
        SecureBuffer salt = repeated(m_salt.data(), m_salt.size(), roundUp(m_salt.size()));
        SecureBuffer secret = repeated(wide.data(), wide.size(), roundUp(wide.size()));

        unsigned char purpose[v], a[H::digestSize], b[v];
        WipeAtExit wipedA(a), wipedB(b);
        H core = this->m_hash;
        memset(purpose, m_nPurpose, v);
        for (auto out = static_cast<unsigned char*>(pDerivedKey);;) {
            this->hash(core, a, {purpose, salt, secret});
            for (std::uint32_t i = 1; i < m_nIterationCount; ++i)
                this->hash(core, a, {a});
            const std::size_t n = std::min(len, sizeof a);
            memcpy(out, a, n);
            out += n;
            len -= n;
            if (len == 0)
                return Ok;
            // A 20-byte digest over 64-byte blocks fills b with three copies and its first 4
            // bytes.
            for (std::size_t i = 0; i < v; ++i)
                b[i] = a[i % sizeof a];
            // Both lengths are multiples of v, so the walk ends exactly after the last block.
            // These are local buffers; m_salt keeps its value for the next call.
            for (SecureBuffer* part : {&salt, &secret})
                for (std::size_t at = 0; at < part->size(); at += v)
                    addPlusOne(part->data() + at, b);
        }
    }

private:
    static constexpr std::size_t v = H::blockSize;

    // With v at 64, a size of 64 stays 64 and 65 becomes 128.
    static std::size_t roundUp(std::size_t size) { return (size + v - 1) / v * v; }

    /// block = block + b + 1 modulo 2^(8v), most significant byte first.
    static void addPlusOne(unsigned char* block, const unsigned char* b) {
        // Starting at 1 supplies the plus one. A sum is at most 1 + 255 + 255 = 511, so the carry
        // into the next byte is 0 or 1, and what leaves the top byte is dropped.
        unsigned carry = 1;
        for (std::size_t i = v; i-- > 0; carry >>= 8) {
            carry += block[i] + b[i];
            block[i] = static_cast<unsigned char>(carry);
        }
    }

    velkor::SecureBuffer m_salt;
    // Has a usable default, so the count may be left unset here, unlike in TPBKDFUAPfx.
    std::uint32_t m_nIterationCount = 1024;
    unsigned char m_nPurpose = 1;
};

/// The national counterpart over GOST 34.311-95: one digest of key at most. Salt and password are repeated to
/// the next multiple of 32 bytes above their length.
template <class H>
class TPBKDFUAPfx : public velkor::KdfObject<H, 5> {
public:
    explicit TPBKDFUAPfx(unsigned algId) : velkor::KdfObject<H, 5>(algId) {}

    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override {
        using namespace velkor;
        pParam = this->checkParam(nParam, pParam, size);
        switch (nParam) {
        case 1: // accepted, without effect
            return Ok;
        case 2:
            if (size == 0)
                return ErrBadParamValue;
            m_salt = stretched(pParam, size);
            return Ok;
        case 3:
            return this->setCount(m_nIterationCount, pParam, size);
        case 4:
            return ErrBadParamValue;
        default:
            return this->setTable(0, pParam, size, flags);
        }
    }

    int DeriveKey(const void* pPasswordParam, std::size_t passwordLen, void* pDerivedKey,
                  std::size_t len) override {
        using namespace velkor;
        pPasswordParam = checkBuffer(pPasswordParam, passwordLen, "pPasswordParam != nullptr");
        pDerivedKey = checkBuffer(pDerivedKey, len, "pDerivedKey!= nullptr");
        // An empty password has to stop here, because stretched would hand repeated a size of 0.
        if (passwordLen == 0 || len == 0)
            return ErrNullPointer;
        if (m_salt.empty() || m_nIterationCount == 0)
            return ErrMissingParam;
        if (len > H::digestSize)
            return ErrBadKeySize;
        unsigned char purpose[32], t[H::digestSize];
        WipeAtExit wiped(t);
        H core = this->m_hash;
        memset(purpose, 3, sizeof purpose);
        // The password goes in byte for byte, without the 16-bit widening of TPBKDF2Pfx.
        this->hash(core, t, {purpose, m_salt, stretched(pPasswordParam, passwordLen)});
        for (std::uint32_t i = 1; i < m_nIterationCount; ++i)
            this->hash(core, t, {t});
        memcpy(pDerivedKey, t, len);
        return Ok;
    }

private:
    // 8 bytes become 32, and 32 become 64, since a full multiple still gains another 32.
    static velkor::SecureBuffer stretched(const void* data, std::size_t size) {
        return velkor::repeated(data, size, size / 32 * 32 + 32);
    }

    velkor::SecureBuffer m_salt;
    std::uint32_t m_nIterationCount = 0;
};
