#pragma once

#include "cipher/dstu7624.h"
#include "cipher/polynomial_hash.h"
#include "common/bytes.h"
#include "common/stack.h"
#include "mac/cipher_mac.h"

/// The authentication mode of DSTU 7624:2014. The last block is masked, so a whole block is held back until
/// the next one or the end comes.
template <velkor::BlockCipher Cipher>
class T_DSTU7624_MAC_CBC final : public velkor::CipherMac<T_DSTU7624_MAC_CBC<Cipher>, Cipher> {
    static constexpr std::size_t size = Cipher::blockSize;

public:
    T_DSTU7624_MAC_CBC() = default;
    T_DSTU7624_MAC_CBC(const T_DSTU7624_MAC_CBC&) = default;
    ~T_DSTU7624_MAC_CBC() { velkor::wipe(m_last); }

    /// An IV of one block is accepted and has no effect.
    int Init(const void* iv, std::size_t len) {
        if (len != (iv ? size : 0))
            return velkor::ErrBadLength;
        this->start();
        memset(m_last, 0, size);
        m_bHeld = false;
        return velkor::Ok;
    }

    void ProcessBlocks(const unsigned char* blocks, std::size_t count) {
        velkor::sealed<velkor::leafRoom>([&] {
            for (; count > 0; --count, blocks += size) {
                if (m_bHeld)
                    chain();
                memcpy(m_last, blocks, size);
                m_bHeld = true;
            }
        });
    }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return velkor::ErrBadLength;
        bool padded = this->m_cipher.authParams().flag;
        if (this->m_nFill > 0 || nBits > 0) {
            // A 1 bit after the message, then zeros.
            unsigned char tail[size] = {this->endMarker(lastByte, nBits)};
            this->Update(tail, size - this->m_nFill);
            padded = true;
        }
        velkor::sealed<velkor::leafRoom>([&] {
            unsigned char mask[size] = {padded};
            this->m_cipher.encrypt(mask, mask, 1);
            velkor::xorBytes(m_last, m_last, mask, size);
            chain();
        });
        m_bHeld = false;
        return velkor::Ok;
    }

private:
    void chain() {
        velkor::xorBytes(this->m_state, this->m_state, m_last, size);
        this->m_cipher.encrypt(this->m_state, this->m_state, 1);
    }

    bool m_bHeld = false;
    alignas(16) unsigned char m_last[size] = {}; ///< the last whole block, zeros for an empty message
};

/// GMAC of DSTU 7624:2014.
template <velkor::BlockCipher Cipher>
class T_DSTU7624_GMAC final : public velkor::CipherMac<T_DSTU7624_GMAC<Cipher>, Cipher> {
    static constexpr std::size_t size = Cipher::blockSize;

public:
    T_DSTU7624_GMAC() = default;
    T_DSTU7624_GMAC(const T_DSTU7624_GMAC&) = default;
    ~T_DSTU7624_GMAC() { velkor::wipe(m_hash); }

    /// An IV of one block is accepted and has no effect.
    int Init(const void* iv, std::size_t len) {
        if (len != (iv ? size : 0))
            return velkor::ErrBadLength;
        if (!this->m_bKeyed)
            return velkor::ErrNoKey;
        this->start();
        velkor::sealed<velkor::leafRoom>([&] { this->m_cipher.encrypt(this->m_state, this->m_state, 1); });
        m_hash.start(this->m_state);
        m_nBits = 0;
        return velkor::Ok;
    }

    void ProcessBlocks(const unsigned char* blocks, std::size_t count) {
        m_hash.absorb(blocks, count);
        m_nBits += 8 * size * count;
    }

    int FinishBits(unsigned char lastByte, std::size_t nBits) {
        if (nBits > 7)
            return velkor::ErrBadLength;
        if (this->m_nFill > 0 || nBits > 0 || m_nBits == 0) {
            const bool marked = this->m_cipher.authParams().flag && (this->m_nFill > 0 || nBits > 0);
            // A last partial byte counts one bit more than it has. Stored codes depend on it.
            const std::size_t kept = nBits > 0 ? nBits + 1 : 0;
            unsigned char tail[size] = {
                static_cast<unsigned char>((lastByte & 0xff00 >> kept) | (marked ? 0x80 >> kept : 0))};
            const std::uint64_t bits = m_nBits + (nBits > 0 ? 8 * this->m_nFill + kept : 8 * size);
            this->Update(tail, size - this->m_nFill);
            m_nBits = bits;
        }
        velkor::sealed<velkor::leafRoom>([&] {
            m_hash.copyValue(this->m_state);
            velkor::store(this->m_state, velkor::load<std::uint64_t>(this->m_state) ^ m_nBits);
            this->m_cipher.encrypt(this->m_state, this->m_state, 1);
        });
        return velkor::Ok;
    }

private:
    velkor::PolynomialHash<size> m_hash{};
    std::uint64_t m_nBits = 0;
};
