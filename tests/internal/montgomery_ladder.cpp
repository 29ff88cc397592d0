/*
 * Runs the x-only ladder on the vectors of RFC 7748 and on scalars around the order of the base
 * point. In agree, the byte strings are copied straight into limbs, which takes a little-endian
 * machine, and the scalar is clamped before the ladder sees it. The second test calls the ladder
 * without clamping, since clamped scalars could not reach zero or the order.
 */
#include <gtest/gtest.h>

#include "curve/montgomery_ladder.h"
#include "field/field25519.h"
#include "field/field448.h"
#include "vectors.h"

using namespace velkor;

namespace {

/// X25519 and X448 of RFC 7748, section 5.
template <class Field, std::size_t N, Limb a24>
Bytes agree(const Bytes& k, const Bytes& u) {
    constexpr std::size_t n = Field::limbs;
    Limb scalar[n], coordinate[n];
    memcpy(scalar, k.data(), sizeof scalar);
    memcpy(coordinate, u.data(), sizeof coordinate);
    // Clears the low bits, three for X25519 and two for X448, which makes the scalar a multiple of
    // the cofactor. The top bit N - 1 is then set: bit 62 of the last limb for N = 255, bit 63 for
    // N = 448.
    scalar[0] &= N == 255 ? ~Limb(7) : ~Limb(3);
    if (N == 255)
        scalar[n - 1] &= ~Limb(0) >> 1;
    scalar[n - 1] |= Limb(1) << (N - 1) % limbBits;
    typename Field::Element r;
    Field::load(r, coordinate);
    ladder(Field(), r, scalar, N, a24, r);
    Field::store(coordinate, r);
    return Bytes(reinterpret_cast<std::uint8_t*>(coordinate),
                 reinterpret_cast<std::uint8_t*>(coordinate + n));
}
constexpr auto x25519 = agree<Field25519, 255, 121665>;
constexpr auto x448 = agree<Field448, 448, 39081>;

} // namespace

TEST(MontgomeryLadder, Rfc7748) {
    for (const Vector& vector : readVectors("x25519_x448.vec")) {
        SCOPED_TRACE(vector.where);
        const auto function = vector.number("bits") == 255 ? x25519 : x448;
        Bytes k = vector.bytes("k"), u = vector.bytes("u");
        // Iterated as in the RFC: the result becomes the next scalar and the old scalar the next
        // coordinate.
        for (unsigned long i = vector.number("times", 1); i > 0; --i) {
            Bytes r = function(k, u);
            u = k;
            k = r;
        }
        EXPECT_EQ(toHex(k), vector.text("out"));
    }
}

TEST(MontgomeryLadder, MultiplesOfTheOrder) {
    const Limb n[4] = {0x5812631a5cf5d3ed, 0x14def9dea2f79cd6, 0, 0x1000000000000000};
    const Field25519::Element u = {9};
    const auto multiple = [&](long more, std::size_t bits) {
        Limb k[4], x[4];
        memcpy(k, n, sizeof k);
        // A negative number wraps round to a subtraction; the low limb of n is large enough for no
        // carry or borrow to arise.
        k[0] += Limb(more);
        Field25519::Element r;
        ladder(Field25519(), u, k, bits, 121665, r);
        Field25519::store(x, r);
        return toHex(Bytes(reinterpret_cast<std::uint8_t*>(x), reinterpret_cast<std::uint8_t*>(x + 4)));
    };
    // The neutral element has no x, and comes out as 0.
    EXPECT_EQ(multiple(0, 253), std::string(64, '0'));
    EXPECT_EQ(multiple(1, 253), "09" + std::string(62, '0'));
    // A point and its negative share their x, so n - 1 gives 9 just as n + 1 does. The bit counts
    // above 253 add leading zeros, which must not matter.
    EXPECT_EQ(multiple(-1, 256), "09" + std::string(62, '0'));
    EXPECT_EQ(multiple(2, 255), multiple(-2, 254));
    EXPECT_EQ(multiple(0, 0), std::string(64, '0'));
}
