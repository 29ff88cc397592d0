#pragma once

#include "cipher/aes.h"
#include "cipher/gcm_start.h"

/// GMAC (SP 800-38D) over AES. The data to authenticate is the associated data of the settings; there is no
/// message.
template <class Aes>
class T_GMAC {
public:
    static constexpr std::size_t blockSize = 16;
    static constexpr std::size_t digestSize = 16;
    static constexpr std::size_t maxIVSize = 12;
    static constexpr std::size_t specParamCount = Aes::specParamCount;
    static constexpr velkor::KeyBits keyBits = Aes::keyBits;

    ~T_GMAC() {
        velkor::wipe(m_start);
        velkor::wipe(m_tag);
    }

    int SetKey(const void* key, std::size_t bits) {
        const int code = m_aes.setKey(key, bits);
        m_bKeyed |= code == velkor::Ok;
        return code;
    }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
        return m_aes.SetSpecParam(nParam, pParam, len, flags);
    }
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) const {
        return m_aes.GetSpecParam(nParam, pParam, len, flags);
    }

    int Init(const void* iv, std::size_t len) {
        if (!iv || len == 0)
            return velkor::ErrBadLength;
        if (!m_bKeyed)
            return velkor::ErrNoKey;
        m_start.begin(m_aes, iv, len);
        return velkor::Ok;
    }
    int FinishBits(unsigned char, std::size_t nBits) {
        if (nBits > 0)
            return velkor::ErrNotOffered;
        m_start.finish(m_tag, 0);
        return velkor::Ok;
    }
    void digest(void* out, std::size_t len) const { memcpy(out, m_tag, len); }

private:
    Aes m_aes;
    bool m_bKeyed = false;
    velkor::GcmStart m_start{};
    unsigned char m_tag[16] = {};
};
