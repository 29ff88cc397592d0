/*
 * Runs the point operations of the curve classes on curves from the parameter tables and compares
 * points reached in different ways, such as a multiple against repeated additions.
 * expectOperations takes a row of a table, builds the field, the order and the curve from it, and
 * does the same checks for prime and binary fields. The twisted curve of the last table has other
 * point types and gets a test of its own. Printing and comparing points come last.
 */
#include <gtest/gtest.h>

#include <numeric>
#include <sstream>
#include <typeinfo>

#include <velkor/params.h>

#include "curve/edwards_group.h"
#include "exported/curve.h"
#include "exported/prime_field.h"
#include "registers.h"

using namespace velkor;

namespace {

// The null pointer only selects the overload by the type of number and is never read.
template <std::size_t N>
TFpField<N, TBarrettReducer<N, TBigNum<N>>> fieldOf(const TBigReg<N>& p, TBigNum<N>*) {
    return TFpField<N, TBarrettReducer<N, TBigNum<N>>>(p);
}
template <std::size_t m>
TF2mField<m, TPolynomialReducer<m, fromCaller>, TBigPoly<m>> fieldOf(TBigReg<m> f, TBigPoly<m>*) {
    // f is a copy, so the mark does not reach the caller.
    f[f.value] = 1; // above the polynomial, where programs may leave anything
    return TF2mField<m, TPolynomialReducer<m, fromCaller>, TBigPoly<m>>(f);
}

/// On the curve of a row; phi is expected of a point with x = n + 4.
template <template <std::size_t, class> class Curve, std::size_t N, class F, class Row>
void expectOperations(const Row& row, const char* phi) {
    SCOPED_TRACE(N);
    auto field = fieldOf<N>(tableNumber<N>(row.pBaseModule, row.nBaseModuleLen), static_cast<F*>(nullptr));
    const auto n = tableNumber<N>(row.pBasePointOrder, row.nBasePointOrderLen);
    TFpField<N, TBarrettReducer<N, TBigNum<N>>> order(n);
    const auto coefficient = [](TBigReg<N> x) {
        x[x.value] = 1; // above the element, where programs may leave anything
        return x;
    };
    // The members of the row decide which constructor is called: b alone as a word, a as a word
    // with b as bytes, or both as bytes. The checks depend on the type Row, so branches naming
    // members that a row lacks are not compiled.
    auto curve = [&] {
        if constexpr (requires { row.nB; })
            return Curve<N, F>(coefficient({{row.nB}}), &field, &order);
        else if constexpr (requires { row.nA; })
            return Curve<N, F>(row.nA, coefficient(tableNumber<N>(row.pB, row.nBLen)), &field, &order);
        else
            return Curve<N, F>(coefficient(tableNumber<N>(row.pA, row.nALen)),
                               coefficient(tableNumber<N>(row.pB, row.nBLen)), &field, &order);
    }();
    TAffineECPoint<N, F> G, P, R;
    ASSERT_EQ(G.Load(row.pBasePointX, row.nBasePointXLen, row.pBasePointY, row.nBasePointYLen), Ok);

    curve.mul(G, 0, R);
    EXPECT_TRUE(R.IsInfinity());
    P = G;
    // The first addition meets two equal points, so add has to cope with a doubling, and it writes
    // over its own operand each time.
    for (unsigned long k = 1; k < 12; ++k, curve.add(P, G, P)) {
        curve.mul(G, k, R);
        EXPECT_EQ(text(R), text(P)) << k;
    }
    // The largest word is 2^64 - 1. One more G makes 2^64 G, the same as 64 doublings.
    curve.mul(G, ~0ul, R);
    curve.add(R, G, R);
    P = G;
    for (int i = 0; i < 64; ++i)
        curve.dbl(P, P);
    EXPECT_EQ(text(R), text(P)) << "2^64 G";

    // Through projective points, of which the first has Z = 3.
    constexpr bool isBinary = std::is_same_v<F, TBigPoly<N>>;
    typename Curve<N, F>::Projective Q;
    // For prime fields x = X / Z^2 and y = Y / Z^3, so Z = 3 calls for the factors 9 and 27. For
    // binary fields x = X / Z and y = Y / Z^2, and the square of the polynomial 3 is 5, because x
    // + 1 squared is x^2 + 1.
    field.modMul(G.x, isBinary ? 3 : 9, Q.X);
    field.modMul(G.y, isBinary ? 5 : 27, Q.Y);
    Q.Z = {{3}};
    EXPECT_EQ(curve.check(Q), Ok);
    curve.dbl(Q, Q);
    curve.addmx(Q, G, Q);
    curve.toAffine(Q, R);
    curve.mul(G, 3, P);
    EXPECT_EQ(text(R), text(P));
    // Q is 3G and P becomes -3G, so the sum is infinity, which is then doubled in place.
    curve.neg(P);
    curve.addmx(Q, P, Q);
    curve.add(Q, Q, Q);
    std::end(Q.Z.limb)[-1] = 1; // holds no coordinate
    EXPECT_TRUE(Q.IsInfinity());
    EXPECT_EQ(curve.check(Q), Ok);

    P = G;
    curve.neg(P);
    // A point and its negative share x, so IsEqual has to count them as equal.
    EXPECT_TRUE(P.IsEqual(G));
    EXPECT_FALSE(R.IsEqual(G));
    // This point need not lie on the curve, as only its x matters. Reduction by the order turns n
    // + 4 into 4; with a null phi the x is expected back unreduced.
    P.x = n;
    P.x[0] += 4;
    auto out = n;
    curve.phi(P, out);
    EXPECT_EQ(hex(out), phi ? phi : hex(P.x));
}

/// On the first curves of a table, which have these sizes.
template <template <std::size_t, class> class Curve, template <std::size_t> class F, std::size_t... N,
          class Row>
void expectOperations(const Row* row, const char* phi = "4") {
    (expectOperations<Curve, N, F<N>>(*row++, phi), ...);
}

} // namespace

TEST(ExportedCurves, Operations) {
    expectOperations<TFpEllipticCurveEquationW, TBigNum, 192, 224, 256, 384, 521>(g_aFIPS1863FpSystemParams);
    expectOperations<TFpEllipticCurveEquationW, TBigNum, 160, 192, 224, 256, 320, 384, 512>(
        g_aRFC5639FpTSystemParams);
    expectOperations<TFpBrEllipticCurveEquationW, TBigNum, 160, 192, 224, 256, 320, 384, 512>(
        g_aRFC5639FpRSystemParams);
    expectOperations<TFpKoblitzCurveEquation, TBigNum, 192, 225, 256>(g_aSEC2SystemParams);
    expectOperations<TF2mEllipticCurveEquationW, TBigPoly, 163, 233, 283, 409, 571>(
        g_aFIPS1863F2mSystemParams);
    expectOperations<TUAF2mEllipticCurveEquationW, TBigPoly, 163, 167, 173, 179, 191, 233, 257, 307, 367,
                     431>(g_aDSTU4145SystemParams, nullptr);
}

TEST(ExportedCurves, KoblitzCurvesRefuseALongB) {
    // The limbs 7 and 1 make 2^64 + 7, which no longer fits into one word.
    EXPECT_DEATH((TFpKoblitzCurveEquation<256, TBigNum<256>>({{7, 1}}, nullptr, nullptr)), "b < 2\\^64");
}

TEST(ExportedCurves, OfDstu9041) {
    const auto& row = g_aDSTU9041EdCSystemParams[0];
    const auto n = tableNumber<256>(row.pNumModule, row.nNumModuleSize);
    TFpField<256, TGMersenneReducer<256, 1, 435>> field(
        tableNumber<256>(row.pPrimeModule, row.nPrimeModuleSize));
    TFpField<256, TBarrettReducer<256, TBigNum<256>>> order(n);
    TFpDSTU9041EllipticCurveEquationE<256, TBigNum<256>> curve(row.nA, row.nD, row.nC, &field, &order);
    TDSTU9041AffineEdCFpPoint<256, TBigNum<256>> G, P, R;
    ASSERT_EQ(G.Load(row.pBasePointX, row.nBasePointXSize, row.pBasePointY, row.nBasePointYSize), Ok);
    EXPECT_EQ(curve.check(G), Ok);
    curve.mul(G, n, P);
    EXPECT_TRUE(P.IsInfinity());
    curve.mul(G, 3, P);
    curve.sub(P, G, P);
    curve.dbl(G, R);
    EXPECT_EQ(text(P), text(R));
    TDSTU9041PrjEdCFpPoint<256, TBigNum<256>> Q, S;
    // Here x = X / Z and y = Y / Z, so all three coordinates carry the factor 3. Two doublings
    // make 4Q, and taking Q away twice leaves 2Q, the same point as R.
    field.modMul(G.x, 3, Q.X);
    field.modMul(G.y, 3, Q.Y);
    Q.Z = {{3}};
    curve.dbl(Q, S);
    curve.dbl(S, S);
    curve.sub(S, Q, S);
    curve.sub(S, Q, S);
    curve.toAffine(S, P);
    EXPECT_EQ(text(P), text(R));
    curve.sub(S, S, S);
    EXPECT_TRUE(S.IsInfinity());
    // Y stays 0 and only the sign of X changes, so IsInfinity may not judge by Y alone.
    field.modNeg(S.X); // (-1, 0) has order 2
    EXPECT_FALSE(S.IsInfinity());
    TBigReg<256> x;
    // compress fills x and returns the value that restore takes as its third argument. Together
    // they must lead back to the same point.
    EXPECT_EQ(curve.restore(x, P, curve.compress(R, x, true)), Ok);
    EXPECT_EQ(text(P), text(R));
    curve.phi(R, x);
    EXPECT_EQ(hex(x), hex(R.x));
}

TEST(ExportedCurves, PointsAsText) {
    const auto printed = [](const auto& P) {
        std::stringbuf text;
        std::ofstream file;
        // ofstream hides the rdbuf that takes a buffer, so the one of the base class is named.
        // Output then goes to the string and no file is opened.
        file.std::ios::rdbuf(&text);
        P.Print(file);
        return text.str();
    };
    TAffineECPoint<163, TBigPoly<163>> P;
    P.Infinity();
    P.x[0] = 0x1a2b;
    P.y[0] = 1;
    // 163 bits need 21 bytes, printed from the lowest up: two and 19 zeros for x, one and 20 zeros
    // for y.
    std::string x = "2B,1A,", y = "01,";
    for (int i = 0; i < 19; ++i)
        x += "00,";
    for (int i = 0; i < 20; ++i)
        y += "00,";
    EXPECT_EQ(printed(P), "\n{ " + x + " }, { " + y + " },\n");
    // A point of another size is accepted by the compiler and is refused only when the call runs.
    EXPECT_THROW(P.IsEqual(TAffineECPoint<167, TBigPoly<167>>()), std::bad_cast);

    unsigned char bytes[64];
    std::iota(bytes, bytes + 64, 0);
    TDSTU9041AffineEdCFpPoint<256, TBigNum<256>> Q, R;
    // Each coordinate takes 32 bytes with the lowest first, but is printed from the highest down,
    // so x begins with 1F.
    ASSERT_EQ(Q.Load(bytes, 64, false), Ok);
    EXPECT_EQ(printed(Q), "\n{ 1F 1E 1D 1C 1B 1A 19 18 17 16 15 14 13 12 11 10 \n"
                          "0F 0E 0D 0C 0B 0A 09 08 07 06 05 04 03 02 01 00 , "
                          "3F 3E 3D 3C 3B 3A 39 38 37 36 35 34 33 32 31 30 \n"
                          "2F 2E 2D 2C 2B 2A 29 28 27 26 25 24 23 22 21 20  }\n");
    R = Q;
    R.y[0] ^= 1;
    // Again only x counts: a changed y leaves the points equal.
    EXPECT_TRUE(R.IsEqual(Q));
    R.x[0] ^= 1;
    EXPECT_FALSE(R.IsEqual(Q));
    EXPECT_THROW(Q.IsEqual(TDSTU9041AffineEdCFpPoint<384, TBigNum<384>>()), std::bad_cast);
}
