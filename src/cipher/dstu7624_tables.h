#pragma once

#include <velkor/export.h>

namespace velkor {

/// An array of arrays that a constexpr function can return.
template <class T, int rows, int columns>
struct Table {
    using Row = T[columns];
    Row row[rows];

    constexpr operator const Row*() const { return row; }
};

} // namespace velkor

/// The substitution and diffusion layers of DSTU 7624:2014, which DSTU 7564:2014 and DSTU 8845:2019 share.
///
/// A folded table T holds both layers for one 64-bit column w with bytes w_0 (least significant) to w_7: the
/// XOR of T[r][w_r] over r is the matrix times the column of the S-box outputs, S-box r mod 4 serving byte r.
extern "C" {
extern VELKOR_API const unsigned char g_dstu7624_sbox_enc_default[4][256];
extern VELKOR_API const velkor::Table<unsigned char, 4, 256> g_dstu7624_sbox_dec_default;
extern VELKOR_API const unsigned char g_dstu7624_mds_mtx_default[8][8];
extern VELKOR_API const unsigned char g_dstu7624_mds_mtx_inv_default[8][8];
extern VELKOR_API const velkor::Table<unsigned long, 8, 256> g_dstu7624_sbox_enc_mds_subst;
extern VELKOR_API const velkor::Table<unsigned long, 8, 256> g_dstu7624_sbox_dec_mds_inv_subst;
/// [a][b] = a * b in GF(2^8) modulo x^8 + x^4 + x^3 + x^2 + 1.
extern VELKOR_API const velkor::Table<unsigned char, 256, 256> g_gf2m8_mul;
}

/// Folds a matrix and four S-boxes into table.
VELKOR_API void genCombainedTable(const unsigned char (*mds)[8], const unsigned char (*sboxes)[256],
                                  unsigned long (*table)[256]);
