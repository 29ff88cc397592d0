#include "hash/dstu7564.h"

#include "cipher/dstu7624_tables.h"
#include "common/unroll.h"

namespace velkor {

struct Dstu7564Layers::Own {
    unsigned char sboxes[4][256];
    unsigned char matrix[8][8];
    unsigned long table[8][256];
};

int Dstu7564Layers::set(unsigned nParam, const void* pParam, std::size_t len) {
    if (len == 0)
        return ErrBadParamValue;
    if (len != (nParam == 0 ? sizeof Own::sboxes : sizeof Own::matrix))
        return ErrBadLength;
    auto own = std::make_shared<Own>();
    memcpy(own->sboxes, m_own ? m_own->sboxes : g_dstu7624_sbox_enc_default, sizeof own->sboxes);
    memcpy(own->matrix, m_own ? m_own->matrix : g_dstu7624_mds_mtx_default, sizeof own->matrix);
    memcpy(nParam == 0 ? &own->sboxes[0][0] : &own->matrix[0][0], pParam, len);
    genCombainedTable(own->matrix, own->sboxes, own->table);
    m_own = std::move(own);
    return Ok;
}

Dstu7564Layers::Table Dstu7564Layers::table() const {
    return m_own ? m_own->table : static_cast<Table>(g_dstu7624_sbox_enc_mds_subst);
}

namespace {

template <std::size_t columns>
using State = typename Kupyna<columns>::State;

/// The rounds of a permutation: constants, then substitution, row shift and diffusion as one table look-up a
/// byte. Row r moves by r columns, the last one of the wide state by 11.
template <std::size_t columns, class AddConstants>
[[gnu::always_inline]] inline void permute(State<columns>& s, Dstu7564Layers::Table table,
                                           AddConstants addConstants) {
    constexpr std::size_t rounds = columns == 8 ? 10 : 14;
    for (std::size_t round = 0; round < rounds; ++round) {
        unroll<columns>([&](auto c) __attribute__((always_inline)) { addConstants(s[c], c, round); });
        unsigned char old[columns][8];
        memcpy(old, &s, sizeof old);
        unroll<columns>([&](auto c) __attribute__((always_inline)) {
            std::uint64_t column = 0;
            unroll<8>([&](auto row) __attribute__((always_inline)) {
                constexpr std::size_t shift = row == 7 && columns == 16 ? 11 : row;
                column ^= table[row][old[(c + columns - shift) % columns][row]];
            });
            s[c] = column;
        });
    }
}

template <std::size_t columns>
void permuteP(State<columns>& s, Dstu7564Layers::Table table) {
    permute<columns>(
        s, table, [](std::uint64_t& column, std::size_t c, std::size_t round) { column ^= c << 4 ^ round; });
}

template <std::size_t columns>
void permuteQ(State<columns>& s, Dstu7564Layers::Table table) {
    permute<columns>(s, table, [](std::uint64_t& column, std::size_t c, std::size_t round) {
        column += 0x00f0f0f0f0f0f0f3 ^ ((columns - 1 - c) << 4 ^ round) << 56;
    });
}

} // namespace

template <std::size_t columns>
void Kupyna<columns>::compress(State& h, const unsigned char* blocks, std::size_t count,
                               Dstu7564Layers::Table table) {
    for (; count > 0; --count, blocks += sizeof h) {
        State p, q;
        for (std::size_t c = 0; c < columns; ++c) {
            q[c] = load<std::uint64_t>(blocks + 8 * c);
            p[c] = q[c] ^ h[c];
        }
        permuteP<columns>(p, table);
        permuteQ<columns>(q, table);
        for (std::size_t c = 0; c < columns; ++c)
            h[c] ^= p[c] ^ q[c];
    }
}

template <std::size_t columns>
void Kupyna<columns>::transform(State& h, Dstu7564Layers::Table table) {
    State p = h;
    permuteP<columns>(p, table);
    for (std::size_t c = 0; c < columns; ++c)
        h[c] ^= p[c];
}

template struct Kupyna<8>;
template struct Kupyna<16>;

} // namespace velkor
