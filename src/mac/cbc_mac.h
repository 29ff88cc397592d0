#pragma once

#include "cipher/aes.h"
#include "cipher/gost28147.h"
#include "common/bytes.h"
#include "common/stack.h"
#include "mac/cipher_mac.h"

namespace velkor {

/// The chaining of CBC-MAC. A last block that is not full is completed by zeros, so that messages which
/// differ in zeros at their end may share a tag.
template <class Mac, BlockCipher Cipher>
class CbcChain : public CipherMac<Mac, Cipher> {
public:
    void ProcessBlocks(const unsigned char* blocks, std::size_t count) {
        sealed<leafRoom>([&] {
            for (; count > 0; --count, blocks += Cipher::blockSize) {
                xorBytes(this->m_state, this->m_state, blocks, Cipher::blockSize);
                static_cast<Mac*>(this)->step();
            }
        });
    }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        const int code = this->appendBits(lastByte, nBits);
        if (code == Ok && this->m_nFill > 0) {
            const unsigned char zeros[Cipher::blockSize] = {};
            this->Update(zeros, Cipher::blockSize - this->m_nFill);
        }
        return code;
    }

    void step() { this->m_cipher.encrypt(this->m_state, this->m_state, 1); }
};

} // namespace velkor

/// CBC-MAC (FIPS 113, ISO/IEC 9797-1 algorithm 1) with an optional start vector.
template <velkor::BlockCipher Cipher>
class TMAC_CBC final : public velkor::CbcChain<TMAC_CBC<Cipher>, Cipher> {
    static constexpr bool overGost = std::is_same_v<Cipher, CGOST2814789>;

public:
    static constexpr std::size_t digestSize = overGost ? 4 : Cipher::blockSize;

    int Init(const void* iv, std::size_t len) {
        if (len != (iv ? Cipher::blockSize : 0))
            return velkor::ErrBadLength;
        this->start();
        if (iv)
            memcpy(this->m_state, iv, len);
        return velkor::Ok;
    }

    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) const {
        if (overGost && !pParam)
            return velkor::ErrNullPointer;
        return this->m_cipher.GetSpecParam(nParam, pParam, len, flags);
    }

    /// GOST 28147-89 has 16 rounds of its own for the code, of which the first word is the tag.
    void step() {
        if constexpr (overGost) {
            std::uint32_t n1 = velkor::load<std::uint32_t>(this->m_state);
            std::uint32_t n2 = velkor::load<std::uint32_t>(this->m_state + 4);
            this->m_cipher.macStep(n1, n2);
            velkor::store(this->m_state, n1);
            velkor::store(this->m_state + 4, n2);
        } else {
            velkor::CbcChain<TMAC_CBC, Cipher>::step();
        }
    }
};

/// The MAC half of CCM (SP 800-38C): the tag before it is encrypted, of which the first bytes count.
template <velkor::BlockCipher Aes>
class T_CCM final : public velkor::CbcChain<T_CCM<Aes>, Aes> {
public:
    /// A nonce of 15 bytes less the size of the length field.
    int Init(const void* nonce, std::size_t len) {
        using namespace velkor;
        const AuthParams& params = this->m_cipher.authParams();
        const std::uint64_t q = params.lengthField;
        if (!nonce && len > 0)
            return ErrNullPointer;
        if (q < 2 || q > 8 || len != 15 - q || params.tagSize < 4 || params.tagSize > 16 ||
            params.tagSize % 2 != 0)
            return ErrBadLength;
        if (!this->m_bKeyed)
            return ErrNoKey;
        this->start();

        // SP 800-38C, A.2.1.
        const SecureBuffer& aad = params.associatedData;
        unsigned char block[16] = {};
        storeBig(block + 8, params.messageLength);
        block[0] =
            static_cast<unsigned char>((aad.empty() ? 0 : 0x40) | (params.tagSize - 2) / 2 << 3 | (q - 1));
        memcpy(block + 1, nonce, len);
        this->Update(block, sizeof block);
        if (aad.empty())
            return Ok;

        // A.2.2.
        unsigned char size[10];
        std::size_t n;
        if (aad.size() < 0xff00) {
            storeBig(size, static_cast<std::uint16_t>(aad.size()));
            n = 2;
        } else if (aad.size() >> 32 == 0) {
            storeBig<std::uint16_t>(size, 0xfffe);
            storeBig(size + 2, static_cast<std::uint32_t>(aad.size()));
            n = 6;
        } else {
            storeBig<std::uint16_t>(size, 0xffff);
            storeBig<std::uint64_t>(size + 2, aad.size());
            n = 10;
        }
        this->Update(size, n);
        this->Update(aad.data(), aad.size());
        return this->FinishBits(0, 0);
    }
};
