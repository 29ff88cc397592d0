#pragma once

#include <cstddef>
#include <memory>

#include <velkor/export.h>
#include <velkor/status.h>

#include "common/memory.h"
#include "common/table.h"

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

namespace velkor {

/// The layers of one direction in force in an object: the defaults, or S-boxes and a matrix of the caller.
/// Copies share the caller's tables, which never change.
class Dstu7624Layers {
public:
    using Sbox = unsigned char[256];
    using MatrixRow = unsigned char[8];
    using FoldedRow = unsigned long[256];

    /// Encryption; the hash and the stream cipher use it as well.
    Dstu7624Layers();
    static Dstu7624Layers inverse();

    const Sbox* sboxes() const { return m_sboxes; }
    const FoldedRow* folded() const { return m_folded; }

    /// Four S-boxes, 1024 bytes, or a matrix, 64 bytes, row after row; -6 for another size.
    int setSboxes(const void* sboxes, std::size_t size);
    int setMatrix(const void* matrix, std::size_t size);
    /// The settings of the hash and the stream cipher: 0 for the S-boxes, 1 for the matrix; -8 for an empty
    /// value.
    int set(unsigned nParam, const void* p, std::size_t size) {
        return size == 0 ? ErrBadParamValue : nParam == 0 ? setSboxes(p, size) : setMatrix(p, size);
    }

private:
    struct Own {
        Sbox sboxes[4];
        MatrixRow matrix[8];
        FoldedRow folded[8];

        ~Own() { wipe(this, sizeof *this); }
    };

    Dstu7624Layers(const Sbox* sboxes, const MatrixRow* matrix, const FoldedRow* folded)
        : m_sboxes(sboxes), m_matrix(matrix), m_folded(folded) {}
    void fold(const void* sboxes, const void* matrix);

    const Sbox* m_sboxes;
    const MatrixRow* m_matrix;
    const FoldedRow* m_folded;
    std::shared_ptr<const Own> m_own;
};

} // namespace velkor
