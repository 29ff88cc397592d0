/*
 * Checks the cipher tables against each other and the GOST 28147 core against itself. The DSTU
 * 7624 tables have to be inverse to one another, the default S-box has to load alike from five
 * layouts, and encrypting four blocks under four keys at once has to equal four single
 * encryptions.
 */
#include <cstring>
#include <gtest/gtest.h>

#include "cipher/dstu7624_tables.h"
#include "cipher/gost28147.h"

TEST(Dstu7624Tables, DecryptionTableUndoesTheEncryptionTable) {
    // The matrix and the S-boxes of one column, then their inverses: T'(T(w)) with the S-boxes taken off the
    // outside.
    for (int r = 0; r < 8; ++r)
        for (int x = 0; x < 256; ++x) {
            const unsigned long column = g_dstu7624_sbox_enc_mds_subst[r][x];
            unsigned long back = 0;
            for (int k = 0; k < 8; ++k)
                back ^=
                    g_dstu7624_sbox_dec_mds_inv_subst[k][g_dstu7624_sbox_enc_default[k % 4]
                                                                                    [column >> 8 * k & 255]];
            // What remains is the S-box value of x, back in byte r, where it entered the column.
            ASSERT_EQ(back, static_cast<unsigned long>(g_dstu7624_sbox_enc_default[r % 4][x]) << 8 * r);
        }
}

TEST(Gost28147, TakesTheDefaultSboxInEveryFormat) {
    static const unsigned char reverse[] = {0x9a, 0x6d, 0xbe, 0x54, 0x1f, 0xc3, 0x07, 0x28};
    static const unsigned char striped[] = {0x8a, 0x09, 0xcd, 0x46, 0x9e, 0x6b, 0x74, 0xb5};
    unsigned char formats[5][4096] = {};
    std::size_t size = 4096;
    // Starts at a value that is no expected result, so the 3 below must have been written by the
    // call.
    unsigned flags = 9;
    ASSERT_EQ(CGOST2814789().GetSpecParam(0, formats[3], size, flags), 0);
    EXPECT_EQ(size, 4096u);
    EXPECT_EQ(flags, 3u);
    memcpy(formats[0], g_gost28147_sbox_default, 128);
    memcpy(formats[1], g_gost28147_sbox_default_serial, 64);
    for (int i = 0; i < 128; ++i) {
        const unsigned char entry = formats[0][i];
        // Two entries share a byte, the even one in the low half: entries a and 9 give 0x9a.
        formats[4][i / 2] |= entry << (i % 2 * 4);
        // Rows are paired here: entry 0 and entry 16 share byte 0, entry 1 and entry 17 share byte
        // 1.
        formats[2][i / 32 * 16 + i % 16] |= entry << (i / 16 % 2 * 4);
    }
    EXPECT_EQ(memcmp(formats[4], reverse, 8), 0);
    EXPECT_EQ(memcmp(formats[2], striped, 8), 0);

    const std::size_t sizes[] = {128, 64, 64, 4096, 64};
    unsigned char other[8][16];
    // Loaded first in each round, so that a SetSpecParam without effect would show in the table.
    for (int i = 0; i < 128; ++i)
        other[i / 16][i % 16] = i % 16;
    for (unsigned format = 0; format < 5; ++format) {
        CGOST2814789 core;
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
    // The four blocks are equal, 1 to 8 each, so their results differ through the keys alone.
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
