#pragma once

#include "cipher/gcm_start.h"
#include "common/stack.h"
#include "mac/cipher_mac.h"

/// GMAC (SP 800-38D) over AES. The data to authenticate is the associated data of the settings; there is no
/// message.
template <class Aes>
class T_GMAC final : public velkor::KeyedCipher<Aes> {
public:
    static constexpr std::size_t blockSize = 16;
    static constexpr std::size_t maxIVSize = 12;

    ~T_GMAC() { velkor::wipe(m_start); }

    int Init(const void* iv, std::size_t len) {
        if (!iv || len == 0)
            return velkor::ErrBadLength;
        if (!this->m_bKeyed)
            return velkor::ErrNoKey;
        velkor::sealed([&] { m_start.begin(this->m_cipher, iv, len); });
        return velkor::Ok;
    }
    int FinishBits(unsigned char, std::size_t nBits) {
        if (nBits > 0)
            return velkor::ErrNotOffered;
        velkor::sealed<velkor::leafRoom>([&] { m_start.finish(this->m_state, 0); });
        return velkor::Ok;
    }

private:
    velkor::GcmStart m_start{};
};
