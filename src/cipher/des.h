#pragma once

#include <cstddef>
#include <cstdint>

#include <velkor/export.h>

#include "cipher/block_cipher.h"
#include "cipher/counter.h"
#include "common/memory.h"
#include "common/table.h"

/// A number, whole and in halves.
template <class Whole, class Half>
union TNumberStruct {
    Whole whole;
    Half half[2];
};

/// DES (FIPS 46-3). Parity bits and weak keys are only looked at on request.
class VELKOR_API CDes : public TMemAligner<16> {
public:
    static constexpr std::size_t blockSize = 8;
    static constexpr velkor::KeyBits keyBits{64, 64, 0};
    static constexpr unsigned specParamCount = 0; ///< cipher objects cannot turn the checks on
    using Counter = velkor::BigEndianCounter<8, 0>;

    /// Subkeys of the 16 rounds: the 6-bit groups of the odd and of the even S-boxes, one a byte.
    using Schedule = std::uint32_t[32];

    CDes();
    virtual ~CDes();

    std::size_t keySize() const { return 8; }
    /// -9 unless bits is 64; -17 for a key that a check refuses.
    int setKey(const void* key, std::size_t bits);
    void clear() {
        velkor::wipe(m_schedule);
        velkor::wipe(m_halves);
    }
    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;

    /// 0: every byte of a key must have odd parity; 1: weak keys are refused. A value of 1 or 4 bytes, 0 for
    /// off.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrUnknownParam; }

    /// The subkeys in the order in which they are used.
    static void key_schedule(std::uint32_t* subkeys, const unsigned char* key, bool encrypt);
    /// The 64 weak, semi-weak and possibly weak keys: those that give at most four different subkeys.
    static bool is_weak_key(const void* key);

    /// Each S-box followed by the permutation P, in the form of the halves (des_rounds.h). The two top
    /// bits of the index make no difference.
    static const velkor::Table<std::uint32_t, 8, 256> SPbox;

    // Programs link to these by name (exported/ciphers.cpp).
    int SetKey(const void* key, std::size_t bits, bool encrypt);
    static void swap_key(std::uint32_t* subkeys);
    /// The 16 rounds, without the exchange that ends them, on halves between the permutations.
    static void basic_crypt(TNumberStruct<unsigned, unsigned short>& L,
                            TNumberStruct<unsigned, unsigned short>& R, const std::uint32_t* subkeys);
    /// The initial permutation of byte 0 and of byte 7, the final one of bytes 0 and 1 of the halves: the
    /// other bytes give the same, shifted.
    static const velkor::Table<std::uint64_t, 1, 256> IP_tab06, IP_tab7, FP_tab0, FP_tab31;
    static const velkor::Table<unsigned char, 64, 8> weak_key_tbl;

protected:
    static bool hasOddParity(const void* key);

    // In the order of the declarations that programs have.
    Schedule m_schedule{};
    TNumberStruct<unsigned, unsigned short> m_halves[2]{}; ///< for crypt_state: right, left
    bool m_checksParity : 1 = false;
    bool m_checksWeakness : 1 = false;
};

/// Triple DES with two or three keys: encrypt, decrypt, encrypt. The second check refuses equal neighbours
/// (-18).
class VELKOR_API CTripleDes final : public CDes {
public:
    static constexpr velkor::KeyBits keyBits{128, 192, 64};

    CTripleDes();
    ~CTripleDes() override;

    std::size_t keySize() const { return m_nKeySize; }
    int setKey(const void* key, std::size_t bits);
    int SetKey(const void* key, std::size_t bits, bool encrypt);
    void crypt_state();
    void clear() {
        velkor::wipe(m_schedules);
        m_nKeySize = 0;
    }
    void encrypt(void* out, const void* in, std::size_t nBlocks) const;
    void decrypt(void* out, const void* in, std::size_t nBlocks) const;

private:
    Schedule m_schedules[3]{};
    std::size_t m_nKeyBits = 192, m_nKeySize = 24;
};

/// From the bytes of a block to the halves for CDes::basic_crypt, the right one in the low word, and from the
/// bytes of the halves that it leaves to the block.
VELKOR_API std::uint64_t desInitialPermutation(unsigned char, unsigned char, unsigned char, unsigned char,
                                               unsigned char, unsigned char, unsigned char, unsigned char);
VELKOR_API std::uint64_t desFinalPermutation(unsigned char, unsigned char, unsigned char, unsigned char,
                                             unsigned char, unsigned char, unsigned char, unsigned char);
