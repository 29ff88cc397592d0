#pragma once

#include <cstddef>
#include <cstdint>

#include <velkor/export.h>

#include "cipher/auth_params.h"
#include "cipher/block_cipher.h"
#include "cipher/counter.h"
#include "common/memory.h"

/// AES (FIPS 197). Runs of blocks are computed eight at a time in bit planes, in a time that does not depend
/// on key or data, and so is the key schedule. A single block, as the chaining modes need it, goes through
/// look-up tables.
class VELKOR_API CAesImpl : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = 16;
    static constexpr std::size_t shortestRun = 2; ///< that encrypt computes without look-ups
    static constexpr unsigned specParamCount = 5, tagSizeParam = 3;
    using Counter = velkor::BigEndianCounter<16, 8>;

    ~CAesImpl() { wipeKeys(); }

    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;
    void clear();

    /// 0: without effect. 1: associated data. 2: message length. 3: tag length. 4: size of the CCM length
    /// field in bytes.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrNotOffered; }
    const velkor::AuthParams& authParams() const { return m_auth; }

    // Programs link to these by name. They change the state block in place; inv_key comes between preset_key
    // and decrypt_state.
    void preset_key_128(const void* key);
    void preset_key_192(const void* key);
    void preset_key_256(const void* key);
    void preset_key_128(const unsigned char* key);
    void preset_key_192(const unsigned char* key);
    void preset_key_256(const unsigned char* key);
    void inv_key(unsigned rounds);
    void encrypt_state_128();
    void encrypt_state_192();
    void encrypt_state_256();
    void decrypt_state_128();
    void decrypt_state_192();
    void decrypt_state_256();
    static const unsigned char m_abF128[17]; ///< x^128 + x^7 + x^2 + x + 1, the polynomial of GCM

protected:
    explicit CAesImpl(unsigned rounds);
    void expandKey(const void* key);

private:
    /// One round key in bit planes, the same for each of the eight blocks.
    struct alignas(16) Planes {
        std::uint64_t plane[8][2];
    };

    void wipeKeys();

    // Programs make such objects from declarations of their own: a pointer to virtual functions in the place
    // of m_rounds, then the same up to m_auth. What they call by name keeps to the schedule and the state.
    std::size_t m_rounds;
    std::uint32_t m_encryption[60] = {};

public:
    unsigned char state[16] = {};

private:
    velkor::AuthParams m_auth;
    std::uint32_t m_decryption[60] = {}; ///< of the equivalent inverse cipher
    Planes m_planes[15] = {};
};

template <unsigned bits>
class TAes final : public CAesImpl {
public:
    static constexpr velkor::KeyBits keyBits{bits, bits, 0};

    TAes() : CAesImpl(bits / 32 + 6) {}
    std::size_t keySize() const { return bits / 8; }
    int setKey(const void* key, std::size_t size) {
        if (size != bits)
            return velkor::ErrBadLength;
        expandKey(key);
        return velkor::Ok;
    }
};

using CAes128 = TAes<128>;
using CAes192 = TAes<192>;
using CAes256 = TAes<256>;
