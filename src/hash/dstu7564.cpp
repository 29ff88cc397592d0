/*
 * Computes the permutations P and Q on a state of 8 or 16 columns, and the compression and final
 * transformation built from them. P and Q share one round function and differ in how constants
 * enter. Nothing is kept between calls: the caller owns h, which is updated in place, and passes
 * the table.
 */
#include "hash/dstu7564.h"

#include "common/stack.h"
#include "common/unroll.h"

namespace velkor {

namespace {

template <std::size_t columns>
using State = typename Kupyna<columns>::State;

/// The rounds of a permutation: constants, then substitution, row shift and diffusion as one table look-up a
/// byte. Row r moves by r columns, the last one of the wide state by 11.
template <std::size_t columns, class AddConstants>
[[gnu::always_inline]] inline void permute(State<columns>& s, const Dstu7624Layers::FoldedRow* table,
                                           AddConstants addConstants) {
    constexpr std::size_t rounds = columns == 8 ? 10 : 14;
    markStack();
    for (std::size_t round = 0; round < rounds; ++round) {
        unroll<columns>([&](auto c) __attribute__((always_inline)) { addConstants(s[c], c, round); });
        // Each new column takes bytes from eight old ones, so the look-ups need a copy that
        // writing s[c] leaves alone.
        unsigned char old[columns][8];
        memcpy(old, &s, sizeof old);
        unroll<columns>([&](auto c) __attribute__((always_inline)) {
            std::uint64_t column = 0;
            unroll<8>([&](auto row) __attribute__((always_inline)) {
                constexpr std::size_t shift = row == 7 && columns == 16 ? 11 : row;
                // In the wide state, row 7 of column 0 comes from column (0 + 16 - 11) % 16 = 5.
                column ^= table[row][old[(c + columns - shift) % columns][row]];
            });
            s[c] = column;
        });
    }
}

template <std::size_t columns>
void permuteP(State<columns>& s, const Dstu7624Layers::FoldedRow* table) {
    permute<columns>(
        s, table, [](std::uint64_t& column, std::size_t c, std::size_t round) { column ^= c << 4 ^ round; });
}

template <std::size_t columns>
void permuteQ(State<columns>& s, const Dstu7624Layers::FoldedRow* table) {
    permute<columns>(s, table, [](std::uint64_t& column, std::size_t c, std::size_t round) {
        // Added as one 64-bit number, so carries cross bytes, unlike the XOR in P. With 8 columns,
        // column 0 in round 2 has the top byte 7 << 4 ^ 2 = 0x72.
        column += 0x00f0f0f0f0f0f0f3 ^ ((columns - 1 - c) << 4 ^ round) << 56;
    });
}

} // namespace

template <std::size_t columns>
void Kupyna<columns>::compress(State& h, const unsigned char* blocks, std::size_t count,
                               const Dstu7624Layers::FoldedRow* table) {
    sealed<leafRoom>([&] {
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
    });
}

template <std::size_t columns>
void Kupyna<columns>::transform(State& h, const Dstu7624Layers::FoldedRow* table) {
    sealed<leafRoom>([&] {
        State p = h;
        permuteP<columns>(p, table);
        for (std::size_t c = 0; c < columns; ++c)
            h[c] ^= p[c];
    });
}

// The templates are defined in this source file, so a width used elsewhere must be instantiated
// here.
template struct Kupyna<8>;
template struct Kupyna<16>;

} // namespace velkor
