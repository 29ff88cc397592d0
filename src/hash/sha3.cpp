/*
 * Runs Keccak-f[1600] over a run of message blocks for the SHA-3 and SHAKE cores. keccakAbsorb
 * flips six lanes of the state, then XORs in and permutes block after block through round, and at
 * the end flips the lanes back, so that callers only meet the standard form. The round constants
 * are computed at compile time.
 */
#include "hash/sha3.h"

#include <bit>

#include "common/stack.h"

using std::rotl;

namespace {

using Lane = std::uint64_t;

/// The constants of the step iota, FIPS 202, 3.2.5.
constexpr auto roundConstants = [] {
    std::array<Lane, 24> constants{};
    unsigned lfsr = 1;
    for (Lane& constant : constants)
        for (int j = 0; j < 7; ++j) {
            // Bit j of a round lands at position 2^j - 1, and the register runs on from round to
            // round: the first constant is 1, the second 0x8082.
            if (lfsr & 1)
                constant |= Lane(1) << ((1 << j) - 1);
            // Keeps the register at eight bits, as 0x171 clears the bit shifted out: 0x80 becomes
            // 0x100 ^ 0x171 = 0x71.
            lfsr = lfsr << 1 ^ (lfsr >> 7) * 0x171;
        }
    return constants;
}();

/// One round from a to r. The lanes 1, 2, 8, 12, 17 and 20 are held inverted on both sides: most complements
/// in the step chi then cancel out, which counts on processors without an and-not.
[[gnu::always_inline]] inline void round(Lane* r, const Lane* a, Lane constant) {
    // r must not overlap a: r[1] is written before the third group reads a[1].
    const Lane c0 = a[0] ^ a[5] ^ a[10] ^ a[15] ^ a[20];
    const Lane c1 = a[1] ^ a[6] ^ a[11] ^ a[16] ^ a[21];
    const Lane c2 = a[2] ^ a[7] ^ a[12] ^ a[17] ^ a[22];
    const Lane c3 = a[3] ^ a[8] ^ a[13] ^ a[18] ^ a[23];
    const Lane c4 = a[4] ^ a[9] ^ a[14] ^ a[19] ^ a[24];
    const Lane d0 = c4 ^ rotl(c1, 1), d1 = c0 ^ rotl(c2, 1), d2 = c1 ^ rotl(c3, 1);
    const Lane d3 = c2 ^ rotl(c4, 1), d4 = c3 ^ rotl(c0, 1);

    Lane b0 = a[0] ^ d0;
    Lane b1 = rotl(a[6] ^ d1, 44);
    Lane b2 = rotl(a[12] ^ d2, 43);
    Lane b3 = rotl(a[18] ^ d3, 21);
    Lane b4 = rotl(a[24] ^ d4, 14);
    // Here b0 and b2 arrive inverted and b1 plain, so by De Morgan this is the plain b0 ^ (~b1 &
    // b2) of chi.
    r[0] = b0 ^ (b1 | b2) ^ constant;
    r[1] = b1 ^ (~b2 | b3);
    r[2] = b2 ^ (b3 & b4);
    r[3] = b3 ^ (b4 | b0);
    r[4] = b4 ^ (b0 & b1);

    b0 = rotl(a[3] ^ d3, 28);
    b1 = rotl(a[9] ^ d4, 20);
    b2 = rotl(a[10] ^ d0, 3);
    b3 = rotl(a[16] ^ d1, 45);
    b4 = rotl(a[22] ^ d2, 61);
    r[5] = b0 ^ (b1 | b2);
    r[6] = b1 ^ (b2 & b3);
    r[7] = b2 ^ (b3 | ~b4);
    r[8] = b3 ^ (b4 | b0);
    r[9] = b4 ^ (b0 & b1);

    b0 = rotl(a[1] ^ d1, 1);
    b1 = rotl(a[7] ^ d2, 6);
    b2 = rotl(a[13] ^ d3, 25);
    b3 = rotl(a[19] ^ d4, 8);
    b4 = rotl(a[20] ^ d0, 18);
    r[10] = b0 ^ (b1 | b2);
    r[11] = b1 ^ (b2 & b3);
    r[12] = b2 ^ (~b3 & b4);
    r[13] = ~b3 ^ (b4 | b0);
    r[14] = b4 ^ (b0 & b1);

    b0 = rotl(a[4] ^ d4, 27);
    b1 = rotl(a[5] ^ d0, 36);
    b2 = rotl(a[11] ^ d1, 10);
    b3 = rotl(a[17] ^ d2, 15);
    b4 = rotl(a[23] ^ d3, 56);
    r[15] = b0 ^ (b1 & b2);
    r[16] = b1 ^ (b2 | b3);
    r[17] = b2 ^ (~b3 | b4);
    r[18] = ~b3 ^ (b4 & b0);
    r[19] = b4 ^ (b0 | b1);

    b0 = rotl(a[2] ^ d2, 62);
    b1 = rotl(a[8] ^ d3, 55);
    b2 = rotl(a[14] ^ d4, 39);
    b3 = rotl(a[15] ^ d0, 41);
    b4 = rotl(a[21] ^ d1, 2);
    r[20] = b0 ^ (~b1 & b2);
    r[21] = ~b1 ^ (b2 | b3);
    r[22] = b2 ^ (b3 & b4);
    r[23] = b3 ^ (b4 | b0);
    r[24] = b4 ^ (b0 & b1);
}

void invert(velkor::KeccakState& a) {
    for (int lane : {1, 2, 8, 12, 17, 20})
        a[lane] = ~a[lane];
}

} // namespace

void velkor::keccakAbsorb(KeccakState& state, const unsigned char* blocks, std::size_t count,
                          std::size_t rate) {
    // Once per call is enough, as ~a ^ m = ~(a ^ m) keeps a lane inverted while blocks are
    // absorbed. With a count of 0 the two calls cancel out.
    invert(state);
    sealed<leafRoom>([=, &state]() mutable {
        markStack();
        for (; count > 0; --count, blocks += rate) {
            // The rate has to be a multiple of 8. At 136 bytes, 17 lanes take input and the other
            // 8 change only through the permutation.
            for (std::size_t i = 0; i < rate / 8; ++i)
                state[i] ^= load<Lane>(blocks + 8 * i);
            Lane between[25];
            // Rounds go in pairs, out to between and back, so the result ends in state without a
            // copy.
            for (std::size_t i = 0; i < 24; i += 2) {
                round(between, state.data(), roundConstants[i]);
                round(state.data(), between, roundConstants[i + 1]);
            }
        }
    });
    invert(state);
}
