/*
 * Computes a message tag under a key derived from a password. Settings and password go to m_key
 * and m_mac beforehand, Init derives the key, keys the MAC and starts the message, and Update,
 * Finish and GetDigest then pass through to m_mac. m_bInit gates these three and is set only when
 * both the keying and the start of the MAC succeeded.
 */
#pragma once

#include <velkor/password.h>

#include "common/check.h"
#include "kdf/password_key.h"
#include "mac/keyed_digest.h"

/// PBMAC1 (RFC 8018, 7.1) with any derivation object and any MAC core.
template <class Kdf, class Mac>
class TPBMAC1 : public velkor::IdentifiedObject<IPBKeyedDigest> {
public:
    static constexpr unsigned SPEC_PARAMS_COUNT = 7;

    /// Whether the identifier names a MAC, and a hash, with S-boxes of their own.
    TPBMAC1(unsigned algId, bool macHasTables, bool hashHasTables)
        : IdentifiedObject(algId), m_key(0, 64, Mac::keyBits.max), m_mac(0), m_bMacHasTables(macHasTables),
          m_bHashHasTables(hashHasTables) {}

    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }

    // Indices are renumbered for the object that owns the setting: 1 is parameter 0 of the
    // derivation, 2 is parameter 1 of the MAC and 3 is parameter 4 of the derivation.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override {
        using namespace velkor;
        check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
        pParam = checkBuffer(pParam, len, "pParam != nullptr");
        switch (nParam) {
        case 0:
            return m_bMacHasTables ? m_mac.SetSpecParam(0, pParam, len, flags) : ErrBadParamValue;
        case 1:
            return m_bHashHasTables ? m_key.kdf.SetSpecParam(0, pParam, len, flags) : ErrBadParamValue;
        case 2:
            return Kdf::tableCount == 2 ? m_mac.SetSpecParam(1, pParam, len, flags) : ErrBadParamValue;
        case 3:
            return m_key.kdf.SetSpecParam(4, pParam, len, flags);
        default:
            return m_key.setParam(nParam, pParam, len);
        }
    }
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) override { return velkor::ErrNotOffered; }

    std::size_t GetBlockSize() const override { return m_mac.GetBlockSize(); }
    std::size_t GetDigestSize() const override { return m_mac.GetDigestSize(); }

    int SetPassword(const void* password, std::size_t len) override {
        return m_key.setPassword(password, len);
    }

    int Init(const void* iv, std::size_t len) override {
        m_bInit = false; // even if this throws: neither the last message nor its tag may pass for the new one
        int code = m_key.derive([&](const void* key, std::size_t bits) { return m_mac.SetKey(key, bits); });
        // The MAC gets its key before its Init, since a core such as T_GMAC answers ErrNoKey
        // otherwise.
        if (code == velkor::Ok)
            code = m_mac.Init(iv, len);
        m_bInit = code == velkor::Ok;
        return code;
    }
    int Update(const void* data, std::size_t len) override {
        return m_bInit ? m_mac.Update(data, len) : velkor::ErrNotInitialised;
    }
    int Finish() override { return m_bInit ? m_mac.Finish() : velkor::ErrNotInitialised; }
    int GetDigest(void* out, std::size_t len) const override {
        if (!out)
            return velkor::ErrNullPointer;
        // The length has to be that of the full tag; a shorter one is refused, not truncated. Both
        // argument checks come before the state check, so a wrong length is reported even without
        // an Init.
        if (len != m_mac.GetDigestSize())
            return velkor::ErrBadLength;
        return m_bInit ? m_mac.GetDigest(out, len) : velkor::ErrNotInitialised;
    }
    // Comparing tags is left to the caller, who reads the computed one with GetDigest.
    int Verify(const void*, std::size_t) const override { return velkor::ErrNotOffered; }

private:
    velkor::PasswordKey<Kdf> m_key;
    TKeyedDigest<Mac> m_mac;
    const bool m_bMacHasTables, m_bHashHasTables;
    bool m_bInit = false;
};
