/*
 * Checks how points are read from and written to bytes, apart from any real curve. expectLoad
 * feeds Load a pattern of given length and first byte, and compares the code, the form and the
 * whole coordinate registers. The other tests cover coordinates given separately, lengths and null
 * pointers, and the way Store and Save report the size they need. Coordinates are little-endian,
 * and SomeCurve stands in where Store needs a curve to compress.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "curve/point.h"
#include "vectors.h"

using namespace velkor;

namespace {

/// Compresses as a curve would: x doubled plus a bit, or x after its prefix.
struct SomeCurve {
    template <class Point, class Reg>
    unsigned char compress(const Point& P, Reg& out, bool prefixed) const {
        out = P.x;
        if (!prefixed)
            add(out.limb, out.limb, out.limb, Reg::width);
        return prefixed ? 3 : 0;
    }
};

/// Loads len bytes, all 01 but for the first; x and y tell how many bytes of 01 the coordinates then have.
template <std::size_t N>
void expectLoad(std::size_t len, int first, bool prefixed, int code, int form, std::size_t x, std::size_t y) {
    SCOPED_TRACE(testing::Message() << N << " bits, " << len << " bytes, first " << first << " prefixed "
                                    << prefixed);
    // One byte more than is passed, so that in[0] exists even for len 0.
    Bytes in(len + 1, 1);
    in[0] = std::uint8_t(first);
    WeierstrassPoint<N> P;
    // A known pattern in all bytes shows up whatever Load fails to set, and lets a refused call be
    // checked for having changed nothing.
    memset(static_cast<void*>(&P), 0xAA, sizeof P);
    const auto before = P;
    ASSERT_EQ(P.Load(in.data(), len, prefixed), code);
    if (code != Ok) {
        EXPECT_EQ(memcmp(&P, &before, sizeof P), 0) << "a refused point leaves traces";
        return;
    }
    EXPECT_EQ(P.form, form);
    for (auto [reg, bytes] : {std::pair(&P.x, x), std::pair(&P.y, y)}) {
        Bytes expected(sizeof reg->limb, 0);
        std::fill_n(expected.begin(), bytes, 1);
        // Without a prefix or a second half, the first byte belongs to x itself.
        if (reg == &P.x && form == 0)
            expected[0] = std::uint8_t(first);
        EXPECT_EQ(Bytes(reinterpret_cast<const std::uint8_t*>(reg->limb),
                        reinterpret_cast<const std::uint8_t*>(reg->limb + reg->size)),
                  expected);
    }
}

} // namespace

TEST(Points, LoadForms) {
    // A coordinate of 163 bits takes 21 bytes, so the full form is 1 + 2 * 21 = 43 bytes with its
    // prefix and 42 without. Bare data is split into halves if it is long enough, and otherwise
    // taken as a compressed x.
    expectLoad<163>(43, 4, true, Ok, 4, 21, 21);
    expectLoad<163>(44, 4, true, ErrBadLength, 0, 0, 0);
    expectLoad<163>(42, 1, false, Ok, 4, 21, 21);
    expectLoad<163>(41, 1, false, Ok, 4, 20, 20); // an odd byte is no part of a half
    expectLoad<163>(40, 1, false, Ok, 4, 20, 20);
    expectLoad<163>(22, 3, true, Ok, 3, 21, 0);
    expectLoad<163>(22, 2, true, Ok, 2, 21, 0);
    expectLoad<163>(23, 3, true, ErrBadLength, 0, 0, 0);
    expectLoad<163>(21, 5, true, Ok, 0, 21, 0); // no prefix after all
    expectLoad<163>(22, 1, false, ErrBadLength, 0, 0, 0);
    expectLoad<163>(84, 1, false, ErrBadLength, 0, 0, 0);
    // A coordinate of 225 bits takes 29 bytes, yet 56 bytes are split into halves of 28, while 29
    // bytes are one compressed x.
    expectLoad<225>(56, 1, false, Ok, 4, 28, 28);
    expectLoad<225>(29, 1, false, Ok, 0, 29, 0);
    expectLoad<521>(133, 4, true, Ok, 4, 66, 66);
    expectLoad<256>(33, 1, false, Ok, 0, 33, 0); // x and the compression bit take 257 bits
    expectLoad<256>(0, 1, false, ErrBadLength, 0, 0, 0);
    expectLoad<256>(0, 4, true, ErrBadLength, 0, 0, 0);
    // A prefix of 4 with one byte after it leaves nothing to split, and a prefix of 2 alone has no
    // x.
    expectLoad<256>(2, 4, true, ErrBadLength, 0, 0, 0);
    expectLoad<256>(1, 2, true, ErrBadLength, 0, 0, 0);
}

TEST(Points, LongCoordinates) {
    WeierstrassPoint<163> P;
    Bytes x(41, 0), y(41, 0);
    // Bits 160 to 162, the highest that a coordinate of 163 bits may have. The zero bytes above
    // them are accepted.
    x[20] = 7;
    EXPECT_EQ(P.Load(x.data(), x.size(), y.data(), y.size()), Ok);
    for (const std::size_t at : {20, 21, 40}) { // 2^163 and above
        y[at] = 8;
        EXPECT_EQ(P.Load(x.data(), x.size(), y.data(), y.size()), ErrBadLength) << at;
        y[at] = 0;
    }
    // With 42 bytes the length itself is refused, though the added byte is zero.
    x.push_back(0);
    EXPECT_EQ(P.Load(x.data(), x.size(), y.data(), y.size()), ErrBadLength);
    EXPECT_EQ(P.Load(x.data(), 21, Bytes(100).data(), 100), ErrBadLength);
    Bytes packed(100);
    packed[0] = 3;
    EXPECT_EQ(P.Load(packed.data(), packed.size(), true), ErrBadLength);
    // Behind the prefix, byte 21 is byte 20 of x, so this is 2^163 again.
    packed[21] = 8;
    EXPECT_EQ(P.Load(packed.data(), 22, true), ErrBadLength);
    EXPECT_EQ(P.Load(nullptr, 21, y.data(), 21), ErrNullPointer);
    EXPECT_EQ(P.Load(x.data(), 21, nullptr, 21), ErrNullPointer);
    EXPECT_EQ(P.Load(nullptr, 21, true), ErrNullPointer);
    // A null y is accepted along with length 0: x is then taken as compressed, form 0.
    EXPECT_EQ(P.Load(x.data(), 21, nullptr, 0), Ok);
    EXPECT_EQ(P.form, 0);
}

TEST(Points, Store) {
    WeierstrassPoint<160> P;
    const Bytes x(20, 0x81), y(20, 2);
    ASSERT_EQ(P.Load(x.data(), 20, y.data(), 20), Ok);
    // 0x81 doubled is 0x102: the lowest byte becomes 2, each later one 2 plus the carry, 3, and
    // the last carry makes a 21st byte of 1.
    Bytes doubled(21, 3);
    doubled[0] = 2;
    doubled[20] = 1;
    const Bytes expected[] = {x + y, Bytes{4} + x + y, doubled, Bytes{3} + x};
    const SomeCurve curve;
    for (std::size_t type = 0; type < 4; ++type) {
        Bytes out(64, 0xCC);
        const std::size_t need = expected[type].size();
        // One byte too few must be refused, with len set to the size needed. A null buffer gets
        // the same answer in len even when the length given was ample, so a caller can ask for the
        // size first.
        std::size_t len = need - 1;
        EXPECT_EQ(P.Store(out.data(), len, &curve, type), ErrBadLength);
        EXPECT_EQ(len, need);
        len = 1000;
        EXPECT_EQ(P.Store(nullptr, len, &curve, type), type < 2 ? ErrBadLength : ErrNullPointer);
        EXPECT_EQ(len, need);
        EXPECT_EQ(out, Bytes(64, 0xCC));
        EXPECT_EQ(P.Store(out.data(), len, &curve, type), Ok);
        // The byte after the output still has its filling, so nothing was written past need.
        EXPECT_EQ(out[need], 0xCC);
        out.resize(need);
        EXPECT_EQ(out, expected[type]);
    }
    std::size_t len = 7;
    EXPECT_EQ(P.Store(nullptr, len, &curve, 4), ErrBadFormat);
    EXPECT_EQ(len, 7u);
    std::size_t xLen = 20, yLen = 19;
    Bytes xOut(20), yOut(20);
    EXPECT_EQ(P.Save(xOut.data(), xLen, yOut.data(), yLen), ErrBadLength);
    // The same call now succeeds, because the refused one has corrected yLen from 19 to 20.
    EXPECT_EQ(P.Save(xOut.data(), xLen, yOut.data(), yLen), Ok);
    EXPECT_EQ(xOut + yOut, x + y);
}
