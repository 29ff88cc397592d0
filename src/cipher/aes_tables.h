#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "common/bytes.h"
#include "common/stack.h"

/// AES on a single block through look-up tables.
namespace velkor::aes {

constexpr std::uint8_t times2(std::uint8_t a) { return std::uint8_t(a << 1 ^ (a >> 7) * 0x1b); }

struct SBoxes {
    std::uint8_t forward[256] = {}, inverse[256] = {};
};

constexpr SBoxes makeSBoxes() {
    SBoxes s;
    // p runs through the powers of the generator 3 and q through those of its inverse (FIPS 197, 5.1.1).
    std::uint8_t p = 1, q = 1;
    do {
        p = std::uint8_t(p ^ times2(p));
        q ^= std::uint8_t(q << 1);
        q ^= std::uint8_t(q << 2);
        q ^= std::uint8_t(q << 4);
        if (q & 0x80)
            q ^= 0x09;
        s.forward[p] =
            std::uint8_t(q ^ std::rotl(q, 1) ^ std::rotl(q, 2) ^ std::rotl(q, 3) ^ std::rotl(q, 4) ^ 0x63);
    } while (p != 1);
    s.forward[0] = 0x63;
    for (unsigned x = 0; x < 256; ++x)
        s.inverse[s.forward[x]] = std::uint8_t(x);
    return s;
}

constexpr SBoxes sboxes = makeSBoxes();

/// A substitution together with its column of (Inv)MixColumns, for each of the four rows.
using RoundTable = std::array<std::array<std::uint32_t, 256>, 4>;

constexpr std::uint32_t product(std::uint8_t a, unsigned factor) {
    std::uint8_t sum = 0;
    for (; factor; factor >>= 1, a = times2(a))
        if (factor & 1)
            sum ^= a;
    return sum;
}

constexpr RoundTable makeRoundTable(const std::uint8_t (&sbox)[256], const std::uint8_t (&column)[4]) {
    RoundTable table{};
    for (unsigned x = 0; x < 256; ++x) {
        std::uint32_t word = 0;
        for (unsigned row = 0; row < 4; ++row)
            word |= product(sbox[x], column[row]) << 8 * row;
        for (unsigned row = 0; row < 4; ++row)
            table[row][x] = std::rotl(word, 8 * int(row));
    }
    return table;
}

constexpr RoundTable encryptionTable = makeRoundTable(sboxes.forward, {2, 1, 1, 3});
constexpr RoundTable decryptionTable = makeRoundTable(sboxes.inverse, {14, 9, 13, 11});

/// One block through the tables. Row r comes from r columns on in encryption and from r columns back in
/// decryption, which begins with the last round key.
template <bool encrypts>
void tableBlock(void* out, const void* in, const std::uint32_t* key, unsigned rounds) {
    static constexpr const RoundTable& t = encrypts ? encryptionTable : decryptionTable;
    static constexpr const std::uint8_t(&sbox)[256] = encrypts ? sboxes.forward : sboxes.inverse;
    const auto mixed = [](std::uint32_t k, std::uint32_t a, std::uint32_t b, std::uint32_t c,
                          std::uint32_t d) {
        return k ^ t[0][a & 255] ^ t[1][b >> 8 & 255] ^ t[2][c >> 16 & 255] ^ t[3][d >> 24];
    };
    const auto last = [](std::uint32_t k, std::uint32_t a, std::uint32_t b, std::uint32_t c,
                         std::uint32_t d) {
        return k ^ (std::uint32_t(sbox[a & 255]) | std::uint32_t(sbox[b >> 8 & 255]) << 8 |
                    std::uint32_t(sbox[c >> 16 & 255]) << 16 | std::uint32_t(sbox[d >> 24]) << 24);
    };
    const auto round = [](auto step, const std::uint32_t* k, std::uint32_t(&c)[4]) {
        const std::uint32_t c0 = c[0], c1 = c[1], c2 = c[2], c3 = c[3];
        c[0] = encrypts ? step(k[0], c0, c1, c2, c3) : step(k[0], c0, c3, c2, c1);
        c[1] = encrypts ? step(k[1], c1, c2, c3, c0) : step(k[1], c1, c0, c3, c2);
        c[2] = encrypts ? step(k[2], c2, c3, c0, c1) : step(k[2], c2, c1, c0, c3);
        c[3] = encrypts ? step(k[3], c3, c0, c1, c2) : step(k[3], c3, c2, c1, c0);
    };

    markStack();
    constexpr int next = encrypts ? 4 : -4;
    if (!encrypts)
        key += 4 * rounds;
    auto from = static_cast<const unsigned char*>(in);
    std::uint32_t c[4] = {load<std::uint32_t>(from) ^ key[0], load<std::uint32_t>(from + 4) ^ key[1],
                          load<std::uint32_t>(from + 8) ^ key[2], load<std::uint32_t>(from + 12) ^ key[3]};
    for (unsigned r = 1; r < rounds; ++r)
        round(mixed, key += next, c);
    round(last, key + next, c);
    auto to = static_cast<unsigned char*>(out);
    // In words as the chaining modes read them: two halves of a word would hold up the next block.
    store(to, c[0] | std::uint64_t(c[1]) << 32);
    store(to + 8, c[2] | std::uint64_t(c[3]) << 32);
}

} // namespace velkor::aes
