/*
 * Tests groups over prime, binary and Edwards curves through a common set of helpers. Stored
 * tables are compared with multiples that the curve calculates itself, drawn points with known
 * values or with membership in the group, and cofactors with what can be derived from the curve's
 * values. One group is also used by two threads at once, whose results must equal those of the
 * same work done in sequence.
 */
#include <gtest/gtest.h>

#include <thread>

#include "curve_values.h"
#include "ecc/curve_values.h"
#include "generator.h"
#include "named_curves.h"
#include "registers.h"

using namespace velkor;

namespace {

/// The stored table holds, for every v and block j, the sum of 2^(i*4c + j*c) G over the bits i of v.
template <std::size_t N, class Point>
void expectStoredTable(const NamedCurve<N, Point>& s) {
    SCOPED_TRACE(N);
    // A column count of N / 32 + 1 gives 9 for N = 257, so the eight bits of v stand 36 apart and
    // the four blocks are shifted by 9 each.
    constexpr std::size_t columns = N / 32 + 1, bytes = (N + 7) / 8;
    ASSERT_NE(s.stored, nullptr);
    const auto stored = s.group(true, true);
    // Takes v from 1 to 16 and then every 17th, 33, 50 and so on up to 254, which keeps the test
    // short but still reaches each of the eight bits.
    for (std::size_t v = 1; v < 256; v += v < 16 ? 1 : 17)
        for (std::size_t j = 0; j < 4; ++j) {
            TBigReg<N> k{};
            for (std::size_t i = 0; i < 8; ++i) {
                // For N = 257, v = 3 and j = 1 this sets the bits 9 and 45, so the entry must be
                // (2^9 + 2^45) G.
                const std::size_t at = (4 * i + j) * columns;
                k[at / 64] |= (v >> i & 1) << at % 64;
            }
            Point expected, R;
            s.curve->mul(s.G, k, expected);
            // There is no entry for v = 0, hence v - 1. An entry is x followed by y; with N = 257
            // that is 66 bytes, so v = 2, j = 1 starts at (4 + 1) * 66 = 330.
            const unsigned char* entry = s.stored + ((v - 1) * 4 + j) * 2 * bytes;
            ASSERT_EQ(R.Load(entry, bytes, entry + bytes, bytes), Ok);
            EXPECT_EQ(text(R), text(expected)) << "entry " << v << ", " << j;
            stored.mul(k, R);
            EXPECT_EQ(text(R), text(expected)) << "multiple " << v << ", " << j;
        }
}

/// 0 and the y of the neutral point are drawn again, then y comes, whose x is the root that IEEE P1363-2000,
/// A.2.5, finds. The bit after it tells whether the point is negated.
template <class Curve>
void expectDrawnPoint(const Curve& curve, unsigned char y, const std::string& x) {
    typename Curve::Affine points[2];
    Bytes data;
    // Each drawn value fills a whole element: its byte comes first and resize appends the zeros,
    // so the number is little-endian.
    for (const unsigned char drawn : {(unsigned char)0, (unsigned char)points[0].neutralY, y}) {
        data.push_back(drawn);
        data.resize(data.size() + points[0].format.bytes - 1);
    }
    // Both rounds read the same elements and differ in the last byte only. The points must then be
    // negatives of each other, which negating the second one shows.
    for (const unsigned char bit : {0, 1}) {
        const auto rng = fixedData(data + Bytes{bit});
        ASSERT_EQ(curve.randPoint(rng.get(), points[bit]), Ok);
    }
    EXPECT_EQ(hex(points[0].x), x);
    curve.neg(points[1]);
    EXPECT_EQ(text(points[0]), text(points[1]));
}

} // namespace

TEST(Group, StoredTables) {
    expectStoredTable(binaryCurve<257>(g_aDSTU4145SystemParams[6]));
    expectStoredTable(binaryCurve<431>(g_aDSTU4145SystemParams[9]));
    expectStoredTable(binaryCurve<283>(g_aFIPS1863F2mSystemParams[2]));
    expectStoredTable(binaryCurve<571>(g_aFIPS1863F2mSystemParams[4]));
    expectStoredTable(primeCurve<256>(g_aFIPS1863FpSystemParams[2]));
    expectStoredTable(primeCurve<521>(g_aFIPS1863FpSystemParams[4]));
    expectStoredTable(edwardsCurve<255>(g_aRFC8032EdCSystemParams[0]));
    expectStoredTable(edwardsCurve<448>(g_aRFC8032EdCSystemParams[1]));
}

TEST(Group, RandomElements) {
    TestGenerator rng;
    const auto expectElement = [&]<std::size_t N, class Point>(const NamedCurve<N, Point>& s,
                                                               unsigned cofactor) {
        const auto group = s.group(false, false, cofactor);
        for (int i = 0; i < 4; ++i) {
            // R starts as G, so a call that reports Ok without writing a point is caught.
            Point R = s.G;
            ASSERT_EQ(group.generateElementLargeOrder(&rng, s.n, R), Ok);
            EXPECT_NE(text(R), text(s.G));
            EXPECT_FALSE(R.IsInfinity());
            EXPECT_TRUE(group.isGroupElement(R));
            EXPECT_EQ(s.curve->check(R), Ok);
        }
        Point R = s.G;
        // n + 1 is not the order of the drawn elements, so the search must end with an error
        // instead of returning one of them.
        auto wrong = s.n;
        ++wrong[0];
        EXPECT_EQ(group.generateElementLargeOrder(&rng, wrong, R), ErrBadGroupElement);
        EXPECT_EQ(group.generateElementLargeOrder(nullptr, s.n, R), ErrNotInitialised);
        // Makes the generator itself fail; it is set back afterwards because the later calls share
        // it. R must still be G after all three refusals.
        rng.failure = ErrNotInitialised;
        EXPECT_EQ(group.generateElementLargeOrder(&rng, s.n, R), ErrNotInitialised);
        rng.failure = Ok;
        EXPECT_EQ(text(R), text(s.G));
    };
    expectElement(primeCurve<192>(g_aFIPS1863FpSystemParams[0]), 1);
    expectElement(binaryCurve<173>(g_aDSTU4145SystemParams[2]), 4);
    expectElement(edwardsCurve<255>(g_aRFC8032EdCSystemParams[0]), 8);

    // With a cofactor of 2 where it is 4, every second draw leaves the group: that ends the search.
    const auto s = binaryCurve<173>(g_aDSTU4145SystemParams[2]);
    const auto group = s.group(false, false, 2);
    int refused = 0;
    for (int i = 0; i < 32; ++i) {
        auto R = s.G;
        const int code = group.generateElementLargeOrder(&rng, s.n, R);
        EXPECT_TRUE(code == Ok || code == ErrBadGroupElement);
        refused += code != Ok;
    }
    // If half of the draws are refused, 32 equal outcomes have a chance of about 2^-31.
    EXPECT_GT(refused, 0);
    EXPECT_LT(refused, 32);
}

TEST(Group, EdwardsPointsComeFromTheGenerator) {
    expectDrawnPoint(*rfc8032Group<255>().curve, 3,
                     "1701402bd9ec9f710bb750a74e10d7cee3f269b422cf43f8010919e0fe51fa0b");
    expectDrawnPoint(
        *rfc8032Group<448>().curve, 3,
        "d63b2f3b13e7a02848e514a84f9d84868a704ea96635c7beb6d42467c9ad134c688232ac8bd3df6a10c69858"
        "f6e9f82674842dcf77dc03a9");
    expectDrawnPoint(
        *makeDstu9041Group<384>(g_aDSTU9041EdCSystemParams[5], false)->curve, 1,
        "4a9df4cfd229f2fb7c429c3488b87bfac79bf8320d6d143c01ee74ab9c8c91026dd37256f8adb98fc0b2641423bf89f1");
}

TEST(Group, Members) {
    const auto s = binaryCurve<163>(g_aDSTU4145SystemParams[0]);
    const auto group = s.group();
    auto P = s.G, two = P;
    EXPECT_TRUE(group.isGroupElement(P));
    ASSERT_EQ(s.curve->restore({}, two, 0), Ok); // of order 2
    EXPECT_FALSE(group.isGroupElement(two));
    // G plus the point of order two has order 2n: it is on the curve but not in the group. The
    // neutral element below does belong to it.
    s.curve->add(P, two, P);
    EXPECT_FALSE(group.isGroupElement(P));
    P.Infinity();
    EXPECT_TRUE(group.isGroupElement(P));
}

TEST(Group, TwoThreads) {
    const auto s = primeCurve<256>(g_aFIPS1863FpSystemParams[2]);
    const auto group = s.group(true, true);
    const auto run = [&](Limb seed) {
        // The factors depend on the seed alone, so run can be repeated and compared. Both threads
        // call the same group, while their points, factors and strings are their own.
        auto k = s.n, v = s.n;
        std::string all;
        for (int i = 0; i < 200; ++i) {
            auto P = s.G, R = P;
            // Evaluated from the right: seed takes a step, goes into limb 1 of v, and the new limb
            // goes into limb 0 of k. Both factors change in each round.
            k[0] ^= v[1] ^= seed = seed * 6364136223846793005 + 1;
            group.mul(k, P);
            group.mulAddPublic(v, P, k, R);
            all += text(P) + text(R);
        }
        return all;
    };
    // Calculated before the threads start, so the expected values come from undisturbed calls.
    const std::string expected[] = {run(1), run(2)};
    std::string found[2];
    std::thread first([&] { found[0] = run(1); }), second([&] { found[1] = run(2); });
    first.join();
    second.join();
    EXPECT_EQ(found[0], expected[0]);
    EXPECT_EQ(found[1], expected[1]);
}

TEST(Group, CofactorsAreProven) {
    for (const CurveFamily& family : curveFamilies)
        std::visit(
            [&](const auto& rows) {
                for (const auto& row : rows) {
                    const std::size_t bits = row.nKeyBitSize;
                    SCOPED_TRACE(testing::Message() << family.standard << ", " << bits);
                    CurveValues values;
                    ASSERT_EQ(values.read(*describeRow(signatureId(alg::ECDSA, family.standard), row), family,
                                          bits),
                              Ok);
                    const unsigned cofactor = values.cofactor;
                    // Puts in a wrong cofactor, so provenCofactor cannot pass by repeating the
                    // stored one.
                    values.cofactor = 3;
                    EXPECT_EQ(values.provenCofactor(), cofactor);
                    // By Hasse's theorem the number of points is within 2 sqrt(q) of q + 1. The
                    // flipped bit lies above half the size of q, at 192 for 256 bits with limbs of
                    // 64, so no cofactor fits any more.
                    values.n.limb[bits / 128 + 1] ^= 1;
                    EXPECT_EQ(values.provenCofactor(), 0) << "too far from q";
                    values.n = {{0x10001}};
                    EXPECT_EQ(values.provenCofactor(), 0) << "small subgroup";
                }
            },
            family.rows);
}
