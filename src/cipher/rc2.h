#pragma once

#include <cstddef>
#include <cstdint>

#include <velkor/export.h>

#include "cipher/block_cipher.h"
#include "cipher/counter.h"
#include "common/memory.h"

/// The PITABLE of RFC 2268, section 2.
extern "C" VELKOR_API const unsigned char g_rfc2268_sbox_default[256];

/// RC2 (RFC 2268). The effective key length is always the length of the key in bits.
class CRC2 : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = 8;
    static constexpr velkor::KeyBits keyBits{40, 1024, 8};
    static constexpr unsigned specParamCount = 0;
    using Counter = velkor::BigEndianCounter<8, 0>;

    ~CRC2() { clear(); }

    std::size_t keySize() const { return sizeof m_key; }
    /// Any number of bits from 40 to 1024, else -9.
    int setKey(const void* key, std::size_t bits);
    void clear() { velkor::wipe(m_key); }
    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) { return velkor::ErrUnknownParam; }
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrUnknownParam; }

private:
    std::uint16_t m_key[64]{};
};
