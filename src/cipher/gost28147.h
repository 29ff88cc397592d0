#pragma once

#include <cstddef>
#include <cstdint>

#include <velkor/export.h>

#include "cipher/block_cipher.h"
#include "common/bytes.h"
#include "common/memory.h"
#include "common/table.h"

/// Default S-box: row j substitutes bits 4j to 4j+3 of the round input. The serial form packs two entries a
/// byte, the first in the high half.
extern "C" {
extern VELKOR_API const unsigned char g_gost28147_sbox_default[8][16];
extern VELKOR_API const unsigned char g_gost28147_sbox_default_serial[64];
}

/// GOST 28147-89 with an exchangeable S-box. A new core holds the default S-box and the zero key.
class VELKOR_API CGOST2814789 : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = 8;
    static constexpr velkor::KeyBits keyBits{256, 256, 0};
    static constexpr unsigned specParamCount = 1;

    CGOST2814789();
    CGOST2814789(const CGOST2814789&) = default;
    CGOST2814789& operator=(const CGOST2814789&) = default;
    virtual ~CGOST2814789();

    std::size_t keySize() const { return sizeof m_key; }
    /// -9 unless bits is 256.
    int setKey(const void* key, std::size_t bits);
    /// Forgets the key and keeps the S-box.
    void clear() {
        velkor::wipe(m_key);
        velkor::wipe(N1);
        velkor::wipe(N2);
    }
    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;

    /// Encrypts four blocks, block i under the i-th of four keys given one after the other: one step of
    /// GOST 34.311-95.
    void encryptWithKeys(void* out, const void* in, const void* keys) const;

    /// The 16 rounds of the authentication code (imitovstavka), in place.
    void macStep(std::uint32_t& n1, std::uint32_t& n2) const;

    /// Parameter 0 is the S-box, in the format that flags names:
    ///   0  128 bytes, byte 16j + i is entry i of row j
    ///   1  64 bytes, row after row, two entries a byte, the first in the high half
    ///   2  64 bytes, byte 16m + i is entry i of row 2m in the low half and of row 2m + 1 in the high half
    ///   3  4096 bytes, the folded tables themselves, taken unchecked
    ///   4  as 1 with the first entry in the low half
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    /// Hands the S-box back in format 3.
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) const;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags);

    /// 0, or -8 with the S-box unchanged when an entry is above 15 or a row repeats one.
    int set_sbox_unpacked(const unsigned char (*rows)[16]);
    int set_sbox_serial(const unsigned char* packed);
    int set_sbox_striped(const unsigned char* packed);
    int set_sbox_reverse_serial(const unsigned char* packed);
    static int check_sbox_out(const unsigned char (*rows)[16]);
    static int check_sbox_perm(const unsigned char (*rows)[16]);

    /// The gamma mode: from the encrypted IV on, one half of the block counts by 0x01010101 modulo 2^32, the
    /// other one by 0x01010104 modulo 2^32 - 1.
    class Counter {
    public:
        void start(const CGOST2814789& core, const unsigned char* iv, unsigned char*);
        void next(unsigned char* out) {
            velkor::store(out, m_n3);
            velkor::store(out + 4, m_n4);
            m_n3 += 0x01010101;
            // The end-around carry of a sum modulo 2^32 - 1, which is written 0xffffffff and never 0.
            m_n4 += 0x01010104;
            m_n4 += m_n4 < 0x01010104;
        }

    private:
        std::uint32_t m_n3, m_n4;
    };

    // Programs link to these by name (exported/ciphers.cpp). They change the block N1 || N2 in place;
    // encrypted or decrypted it reads N2 || N1.
    void encrypt_state();
    void decrypt_state();
    void mac_state();

private:
    // In the order of the declarations that programs have.
    std::uint32_t m_key[8];
    // Two rows, their place in the word and the rotation by 11 in one look-up for each byte of the round
    // input.
    velkor::Table<std::uint32_t, 4, 256> m_table; ///< not an array, which would be copied word by word

public:
    std::uint32_t N1 = 0, N2 = 0;
};
