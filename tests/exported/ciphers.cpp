/*
 * Ties the large precomputed tables of the ciphers to their small S-boxes and to the block
 * functions, and checks that different ways into one cipher agree. Where a cipher can work on its
 * own state or under several keys at once, its ordinary call on a buffer serves as the reference.
 * The AES test relies on published ciphertext instead.
 */
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>

#include "cipher/aes.h"
#include "cipher/des.h"
#include "cipher/dstu7624_tables.h"
#include "cipher/gost28147.h"

TEST(Dstu7624Tables, DecryptionTableUndoesTheEncryptionTable) {
    // The matrix and the S-boxes of one column, then their inverses: T'(T(w)) with the S-boxes taken off the
    // outside.
    for (int r = 0; r < 8; ++r)
        for (int x = 0; x < 256; ++x) {
            const unsigned long column = g_dstu7624_sbox_enc_mds_subst[r][x];
            unsigned long back = 0;
            // Table k undoes S-box k % 4 and then applies the inverse matrix. Sending byte k of
            // the column through that S-box first cancels the undoing, so the xor of the eight
            // entries is the inverse matrix times the column. What remains is the S-box output for
            // x, alone in byte r.
            for (int k = 0; k < 8; ++k)
                back ^=
                    g_dstu7624_sbox_dec_mds_inv_subst[k][g_dstu7624_sbox_enc_default[k % 4]
                                                                                    [column >> 8 * k & 255]];
            ASSERT_EQ(back, static_cast<unsigned long>(g_dstu7624_sbox_enc_default[r % 4][x]) << 8 * r);
        }
}

TEST(Gost28147, TakesTheDefaultSboxInEveryFormat) {
    static const unsigned char reverse[] = {0x9a, 0x6d, 0xbe, 0x54, 0x1f, 0xc3, 0x07, 0x28};
    static const unsigned char striped[] = {0x8a, 0x09, 0xcd, 0x46, 0x9e, 0x6b, 0x74, 0xb5};
    unsigned char formats[5][4096] = {};
    std::size_t size = 4096;
    // 9 is none of the five formats, so the 3 expected below must have been written by
    // GetSpecParam.
    unsigned flags = 9;
    ASSERT_EQ(CGOST2814789().GetSpecParam(0, formats[3], size, flags), 0);
    EXPECT_EQ(size, 4096u);
    EXPECT_EQ(flags, 3u);
    memcpy(formats[0], g_gost28147_sbox_default, 128);
    memcpy(formats[1], g_gost28147_sbox_default_serial, 64);
    // formats[f] holds the S-box in the layout that flag f selects. Layout 4 packs neighbours:
    // entries 0 and 1, which are 0xa and 9, give 0x9a. Layout 2 packs rows in pairs: entries 0 and
    // 16, which are 0xa and 8, give 0x8a. Each entry has to be below 16, or it would run into the
    // other half of its byte.
    for (int i = 0; i < 128; ++i) {
        const unsigned char entry = formats[0][i];
        formats[4][i / 2] |= entry << (i % 2 * 4);
        formats[2][i / 32 * 16 + i % 16] |= entry << (i / 16 % 2 * 4);
    }
    EXPECT_EQ(memcmp(formats[4], reverse, 8), 0);
    EXPECT_EQ(memcmp(formats[2], striped, 8), 0);

    const std::size_t sizes[] = {128, 64, 64, 4096, 64};
    unsigned char other[8][16];
    for (int i = 0; i < 128; ++i)
        other[i / 16][i % 16] = i % 16;
    for (unsigned format = 0; format < 5; ++format) {
        CGOST2814789 core;
        // Another S-box goes in first, so a SetSpecParam that changes nothing cannot pass by
        // leaving the default in place.
        ASSERT_EQ(core.set_sbox_unpacked(other), 0);
        ASSERT_EQ(core.SetSpecParam(0, formats[format], sizes[format], format), 0);
        unsigned char table[4096];
        ASSERT_EQ(core.GetSpecParam(0, table, size, flags), 0);
        EXPECT_EQ(memcmp(table, formats[3], 4096), 0) << "format " << format;
    }
}

TEST(Gost28147, EncryptsFourBlocksUnderFourKeys) {
    unsigned char keys[128], in[32], together[32], single[32];
    for (int i = 0; i < 128; ++i)
        keys[i] = static_cast<unsigned char>(i * 7);
    // All four blocks hold the bytes 1 to 8, so differences between their results come from the
    // keys alone. The keys do differ, because multiples of the odd number 7 do not repeat within
    // 128 bytes.
    for (int i = 0; i < 32; ++i)
        in[i] = static_cast<unsigned char>(i % 8 + 1);
    CGOST2814789 core;
    core.encryptWithKeys(together, in, keys);
    for (int i = 0; i < 4; ++i) {
        core.setKey(keys + 32 * i, 256);
        core.encrypt(single + 8 * i, in + 8 * i, 1);
    }
    EXPECT_EQ(memcmp(together, single, 32), 0);
}

TEST(Gost28147, ChangesItsStateInPlace) {
    const unsigned char key[32] = {1, 2, 3};
    CGOST2814789 core;
    ASSERT_EQ(core.setKey(key, 256), 0);
    std::uint32_t block[2] = {7, 9};
    core.N1 = block[0];
    core.N2 = block[1];
    core.encrypt(block, block, 1);
    core.encrypt_state();
    // The state ends with its halves exchanged compared with the block in memory. Decryption again
    // wants the first word in N1, hence the swap, and leaves its result exchanged too, with the 7
    // in N2.
    EXPECT_EQ(core.N2, block[0]);
    EXPECT_EQ(core.N1, block[1]);
    std::swap(core.N1, core.N2);
    core.decrypt_state();
    EXPECT_EQ(core.N2, 7u);
    EXPECT_EQ(core.N1, 9u);
}

// FIPS 197, appendix C.
TEST(Aes, ChangesItsStateInPlace) {
    const unsigned char expected[3][4] = {
        {0x69, 0xc4, 0xe0, 0xd8}, {0xdd, 0xa9, 0x7c, 0xa4}, {0x8e, 0xa2, 0xb7, 0xca}};
    // The key bytes count up from 0 and the text is 00 11 22 up to ff. The shorter key sizes use
    // the first 16 or 24 bytes of the same array.
    unsigned char key[32], text[16];
    for (int i = 0; i < 32; ++i)
        key[i] = static_cast<unsigned char>(i);
    for (int i = 0; i < 16; ++i)
        text[i] = static_cast<unsigned char>(0x11 * i);
    const struct {
        void (CAesImpl::*preset)(const unsigned char*);
        void (CAesImpl::*encrypt)();
        void (CAesImpl::*decrypt)();
    } sizes[] = {{&CAesImpl::preset_key_128, &CAesImpl::encrypt_state_128, &CAesImpl::decrypt_state_128},
                 {&CAesImpl::preset_key_192, &CAesImpl::encrypt_state_192, &CAesImpl::decrypt_state_192},
                 {&CAesImpl::preset_key_256, &CAesImpl::encrypt_state_256, &CAesImpl::decrypt_state_256}};
    for (unsigned i = 0; i < 3; ++i) {
        CAes256 aes;
        (aes.*sizes[i].preset)(key);
        memcpy(aes.state, text, 16);
        (aes.*sizes[i].encrypt)();
        EXPECT_EQ(memcmp(aes.state, expected[i], 4), 0) << i;
        // The object encrypts before inv_key prepares it for decryption with 10, 12 or 14 rounds.
        // Only four bytes of ciphertext are compared above, but the way back involves all sixteen.
        aes.inv_key(10 + 2 * i);
        (aes.*sizes[i].decrypt)();
        EXPECT_EQ(memcmp(aes.state, text, 16), 0) << i;
    }
}

TEST(Des, IsMadeOfItsTables) {
    EXPECT_EQ(CDes::SPbox[0][3], 0x01010404u);
    EXPECT_EQ(CDes::IP_tab06[0][1], 0x0000000200000000u);
    const unsigned char key[8] = {0x13, 0x34, 0x57, 0x79, 0x9b, 0xbc, 0xdf, 0xf1};
    const unsigned char text[8] = {0x01, 0x23, 0x45, 0x67, 0x89, 0xab, 0xcd, 0xef};
    // With false the same text is taken as ciphertext, and nothing but the key schedule changes.
    for (const bool encrypt : {true, false}) {
        std::uint32_t subkeys[32];
        CDes::key_schedule(subkeys, key, encrypt);
        // The initial permutation puts equal bits of neighbouring bytes side by side, so one
        // table, shifted by the number of the byte, serves bytes 0 to 6. Byte 7 has a table of its
        // own.
        std::uint64_t state = CDes::IP_tab7[0][text[7]];
        for (int j = 0; j < 7; ++j)
            state |= CDes::IP_tab06[0][text[j]] << j;
        TNumberStruct<unsigned, unsigned short> right = {unsigned(state)}, left = {unsigned(state >> 32)};
        CDes::basic_crypt(left, right, subkeys);
        const auto byte = [](unsigned word, int n) { return word >> 8 * n & 255; };
        const auto &even = CDes::FP_tab0[0], &odd = CDes::FP_tab31[0];
        // Byte 0 of each half goes through one table and bytes 1 to 3 through the other, and the
        // shifts keep their bits apart.
        const std::uint64_t out = even[byte(right.whole, 0)] | odd[byte(right.whole, 1)] |
                                  odd[byte(right.whole, 2)] << 2 | odd[byte(right.whole, 3)] << 4 |
                                  even[byte(left.whole, 0)] << 1 | odd[byte(left.whole, 1)] << 1 |
                                  odd[byte(left.whole, 2)] << 3 | odd[byte(left.whole, 3)] << 5;
        CDes des;
        std::uint64_t expected;
        ASSERT_EQ(des.SetKey(key, 64, encrypt), 0);
        des.encrypt(&expected, text, 1);
        EXPECT_EQ(out, expected);
    }
}

TEST(Des, KnowsTheWeakKeys) {
    // Keys whose halves repeat every four bits; a fourth of them repeats every two, but for a complement.
    const unsigned char first[] = {0x01, 0x1f, 0xe0, 0xfe}, last[] = {0x01, 0x0e, 0xf1, 0xfe};
    int weak = 0;
    for (unsigned i = 0; i < 256; ++i) {
        unsigned char key[8];
        for (int j = 0; j < 4; ++j) {
            // Each pair of bits in i chooses one byte in both halves. For i = 0x1b the choices are
            // 3, 2, 1, 0 and the key is fe e0 1f 01 fe f1 0e 01.
            key[j] = first[i >> 2 * j & 3];
            key[4 + j] = last[i >> 2 * j & 3];
        }
        const bool listed = std::any_of(CDes::weak_key_tbl.row, CDes::weak_key_tbl.row + 64,
                                        [&](const auto& entry) { return memcmp(entry, key, 8) == 0; });
        // This has to follow the search, which compares whole bytes with the table.
        key[0] ^= 1; // parity makes no difference
        EXPECT_EQ(CDes::is_weak_key(key), listed) << i;
        weak += listed;
    }
    // The 256 keys are all different, so 64 hits in 64 rows mean that each row is one of them and
    // none occurs twice.
    EXPECT_EQ(weak, 64);
}
