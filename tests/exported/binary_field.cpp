/*
 * Compares binary field arithmetic with a slow model that works on single coefficients, for field
 * polynomials of many degrees. checkField builds a model and a field from the same exponents, and
 * Checker feeds both the same values, while toReg and toPoly carry them between registers and
 * bitsets. Checker only borrows the field and the model, so both have to outlive it. The remaining
 * tests cover refused polynomials, random draws, and the quadratic equations and cube roots solved
 * on top of a field.
 */
#include <bitset>
#include <gtest/gtest.h>

#include "exported/polynomial_theory.h"
#include "rng/fixed_data.h"

using namespace velkor;

namespace {

template <std::size_t m>
using PolynomialField = TF2mField<m, TPolynomialReducer<m, fromCaller>, TBigPoly<m>>;

/// The same fields coefficient by coefficient.
class Model {
public:
    using Poly = std::bitset<1408>;

    // The highest exponent has to come first, since the degree is taken from it: {163, 7, 6, 3, 0}
    // gives degree 163 and sets five bits of f.
    explicit Model(std::initializer_list<std::size_t> exponents) : degree(*exponents.begin()) {
        for (std::size_t e : exponents)
            f.set(e);
    }

    Poly reduce(Poly x) const {
        // Going down from the top, each step clears bit i with the highest term of f and otherwise
        // changes only lower bits, so one pass is enough. With degree 163, bit 165 is replaced by
        // the lower terms of f moved up by 2.
        for (std::size_t i = x.size(); i-- > degree;)
            if (x[i])
                x ^= f << (i - degree);
        return x;
    }
    Poly mul(const Poly& a, const Poly& b) const {
        Poly product;
        // Bits of a from the degree upwards are ignored, so a has to be reduced. With both
        // operands reduced, the largest degree used here, 571, gives products of at most 1141
        // bits, which fit into the 1408.
        for (std::size_t i = 0; i < degree; ++i)
            if (a[i])
                product ^= b << i;
        return reduce(product);
    }
    /// a + a^q + a^(q^2) + ..., terms in all, for q = 2 or 4.
    Poly sumOfPowers(const Poly& a, int squarings, std::size_t terms) const {
        // The sum starts with a itself, so the loop adds terms - 1 powers. In degree d, one
        // squaring and d terms make the trace, two squarings and d / 2 + 1 terms the half-trace.
        Poly sum = a, power = a;
        for (std::size_t i = 1; i < terms; ++i) {
            for (int j = 0; j < squarings; ++j)
                power = mul(power, power);
            sum ^= power;
        }
        return sum;
    }

    const std::size_t degree;
    Poly f;
};

template <class Reg>
Reg toReg(const Model::Poly& x) {
    Reg r{};
    // Fills the limbs above the working width too. The bits of x are read without a range check,
    // so a register may have at most 1408 / 64 = 22 limbs.
    for (std::size_t i = 0; i < Reg::size * limbBits; ++i)
        r[i / limbBits] |= Limb(x[i]) << i % limbBits;
    return r;
}

/// The value in the working width of a register.
template <std::size_t m>
Model::Poly toPoly(const TBigReg<m>& r) {
    Model::Poly x;
    for (std::size_t i = TBigReg<m>::width; i-- > 0;)
        x = x << limbBits | Model::Poly(r.limb[i]);
    return x;
}

/// Checks every operation of a field on values that reach its corners, on registers full of old data and with
/// the result in place of an operand.
template <std::size_t m>
class Checker {
public:
    using Reg = TBigReg<m>;
    using Poly = Model::Poly;

    Checker(IField<m>& field, const Model& model) : field_(field), model_(model) {}

    void run() {
        // The corners are 0, 1, the highest power and the sum of all powers. The random draws that
        // follow must come out already reduced.
        std::vector<Poly> values(4);
        values[1].set(0);
        values[2].set(model_.degree - 1);
        for (std::size_t i = 0; i < model_.degree; ++i)
            values[3].set(i);
        srand(1);
        for (int i = 0; i < 4; ++i) {
            Reg r;
            field_.rand(r);
            values.push_back(toPoly(r));
            EXPECT_EQ(values.back(), model_.reduce(values.back()));
        }
        for (const Poly& a : values) {
            for (const Poly& b : values) {
                same([&](auto& x, auto& y, auto& r) { field_.modMul(x, y, r); }, a, b, model_.mul(a, b));
                // In characteristic 2 subtraction is addition, which is a plain xor and never
                // needs a reduction.
                same([&](auto& x, auto& y, auto& r) { field_.modSub(x, y, r); }, a, b, a ^ b);
            }
            unary(a);
        }
    }

private:
    template <class Operation>
    void same(Operation operation, const Poly& a, const Poly& b, const Poly& expected) {
        const Reg x = toReg<Reg>(a), y = toReg<Reg>(b);
        Reg r;
        // A limb of the working width that the operation leaves unwritten keeps this pattern and
        // spoils the comparison, while the limb just above the width has to keep it.
        std::fill(std::begin(r.limb), std::end(r.limb), 0x5555555555555555);
        operation(x, y, r);
        EXPECT_EQ(toPoly(r), expected);
        EXPECT_EQ(r[Reg::width], 0x5555555555555555u) << "writes too far";
        // Each call overwrites one operand, so each gets a fresh copy. An operation that stores
        // part of its result before it has read all of its input goes wrong here.
        Reg first = x, second = y;
        operation(first, y, first);
        EXPECT_EQ(toPoly(first), expected);
        operation(x, second, second);
        EXPECT_EQ(toPoly(second), expected);
    }

    void unary(const Poly& a) {
        const std::size_t d = model_.degree;
        // As a polynomial the word has degree 63, below every degree tested, so it is already a
        // reduced element.
        const Poly square = model_.mul(a, a), word = Poly(0xF0E1D2C3B4A59687), x(2);
        const auto apply = [&](auto operation, const Poly& expected) {
            // The second operand is ignored here, so in the last call of same the result register
            // starts as zero instead of old data.
            same([&](const Reg& in, const Reg&, Reg& r) { operation(in, r); }, a, {}, expected);
        };
        apply([&](auto& in, auto& r) { field_.modSqr(in, r); }, square);
        apply([&](auto& in, auto& r) { field_.modMul(in, 0xF0E1D2C3B4A59687, r); }, model_.mul(a, word));
        apply([&](auto& in, auto& r) { field_.modAdd(in, 0xF0E1D2C3B4A59687, r); }, a ^ word);
        apply([&](auto& in, auto& r) { field_.modShl(in, r); }, model_.mul(a, x));
        apply([&](auto& in, auto& r) { field_.modShl(in, 100, r); }, model_.reduce(a << 100));
        // Right shifts drop the low coefficients and do not divide by x in the field. 64 moves
        // whole limbs, 77 = 64 + 13 moves limbs and bits, and 100000 lies beyond the register and
        // must leave zero.
        apply([&](auto& in, auto& r) { field_.modShr(in, r); }, a >> 1);
        apply([&](auto& in, auto& r) { field_.modShr(in, 64, r); }, a >> 64);
        apply([&](auto& in, auto& r) { field_.modShr(in, 77, r); }, a >> 77);
        apply([&](auto& in, auto& r) { field_.modShr(in, 100000, r); }, {});
        // The power 0 has to be 1 for a = 0 as well.
        apply([&](auto& in, auto& r) { field_.modPow(in, 0, r); }, 1);
        apply([&](auto& in, auto& r) { field_.modPow(in, 5, r); }, model_.mul(model_.mul(square, square), a));
        apply([&](auto& in, auto& r) { field_.halfTrace(in, r); }, model_.sumOfPowers(a, 2, d / 2 + 1));
        EXPECT_EQ(Poly(field_.trace(toReg<Reg>(a))), model_.sumOfPowers(a, 1, d));
        EXPECT_EQ(field_.isQuadraticResidue(toReg<Reg>(a)), 2);

        // wide reaches degree 2d - 2, the highest that a product of two reduced elements can have,
        // 324 for d = 163.
        Reg r = toReg<Reg>(a), wide = toReg<Reg>(a << (d - 1) ^ a);
        EXPECT_TRUE(field_.modSqrt(r, r));
        EXPECT_EQ(model_.mul(toPoly(r), toPoly(r)), a);
        field_.modInverse(toReg<Reg>(a), r);
        // Zero has no inverse, and 1 is expected for it. Before the call r held the root of zero,
        // which is 0, so the 1 can only come from modInverse.
        EXPECT_EQ(a.none() ? toPoly(r) : model_.mul(toPoly(r), a), 1);
        field_.modReduce(wide, wide);
        EXPECT_EQ(toPoly(wide), model_.reduce(a << (d - 1) ^ a));
    }

    IField<m>& field_;
    const Model& model_;
};

template <std::size_t m, PolynomialSource source>
void checkField(std::initializer_list<std::size_t> exponents, std::size_t bitSize) {
    SCOPED_TRACE(testing::Message() << m << " bits, source " << source);
    const Model model(exponents);
    const auto f = toReg<TBigReg<m>>(model.f);
    TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>> field(f);
    EXPECT_EQ(field.getModuleBitSize(), bitSize);
    EXPECT_EQ(toPoly(field.getModule()), model.f);
    Checker<m>(field, model).run();
}

// The bit size is the degree plus one, so m + 1 is right only for a polynomial of degree m. Fields
// whose m is one above the degree go to checkField directly.
template <std::size_t m, PolynomialSource source>
void checkBoth(std::initializer_list<std::size_t> exponents) {
    checkField<m, source>(exponents, m + 1);
    checkField<m, fromCaller>(exponents, m + 1);
}

} // namespace

TEST(BinaryField, AgreesWithItsModel) {
    checkBoth<167, fromDSTU4145>({167, 6, 0});
    checkBoth<173, fromDSTU4145>({173, 10, 2, 1, 0});
    checkBoth<179, fromDSTU4145>({179, 4, 2, 1, 0});
    checkBoth<191, fromDSTU4145>({191, 9, 0});
    checkBoth<233, fromDSTU4145>({233, 9, 4, 1, 0});
    checkBoth<257, fromDSTU4145>({257, 12, 0});
    checkBoth<307, fromDSTU4145>({307, 8, 4, 2, 0});
    checkBoth<367, fromDSTU4145>({367, 21, 0});
    checkBoth<431, fromDSTU4145>({431, 5, 3, 1, 0});
    checkBoth<233, fromFIPS186>({233, 74, 0});
    checkBoth<283, fromFIPS186>({283, 12, 7, 5, 0});
    checkBoth<409, fromFIPS186>({409, 87, 0});
    checkBoth<571, fromFIPS186>({571, 10, 5, 2, 0});
    checkBoth<163, fromDSTU4145>({163, 7, 6, 3, 0});
    // The line above has already run this polynomial with fromCaller.
    checkField<163, fromFIPS186>({163, 7, 6, 3, 0}, 164);
    checkField<129, fromDSTU7624>({128, 7, 2, 1, 0}, 129);
    checkField<257, fromDSTU7624>({256, 10, 5, 2, 0}, 257);
    checkField<513, fromDSTU7624>({512, 8, 5, 2, 0}, 513);
}

/// Polynomials that no standard has, the second with its two highest terms side by side.
TEST(BinaryField, TakesAnyPolynomialOfItsDegree) {
    checkField<163, fromCaller>({163, 99, 97, 3, 0}, 164);
    // Here a folded bit can land at or above the degree again: x^168 becomes x^167 + x^166 + x^3 +
    // x, and the first of these has to be folded once more.
    checkField<167, fromCaller>({167, 166, 165, 2, 0}, 168);
    EXPECT_DEATH(PolynomialField<163>(TBigReg<163>{}), "terms_ > 1");
    EXPECT_DEATH(PolynomialField<163>(TBigReg<163>{{1}}), "terms_ > 1");
    EXPECT_DEATH(PolynomialField<163>(TBigReg<163>{{3}}), "terms_ > 1"); // x + 1
}

TEST(BinaryField, DrawsAndCutsRandomElements) {
    TF2mField<129, TPolynomialReducer<129, fromDSTU7624>, TBigPoly<129>> field(
        toReg<TBigReg<129>>(Model({128, 7, 2, 1, 0}).f));
    CTestRand rng(0);
    unsigned char bytes[17];
    // With all bits set the cut becomes visible: 17 bytes are 136 bits, but an element has 128, so
    // nothing may arrive in r[2].
    std::fill_n(bytes, 17, 0xff);
    bytes[0] = 0x12;
    rng.Init(bytes, 17);
    TBigReg<129> r;
    std::fill(std::begin(r.limb), std::end(r.limb), 0x5555555555555555);
    EXPECT_EQ(field.rand(&rng, r), Ok);
    EXPECT_EQ(r[0], 0xffffffffffffff12u);
    EXPECT_EQ(r[1], ~Limb(0));
    EXPECT_EQ(r[2] | r[3], 0u);
    EXPECT_NE(field.rand(&rng, r), Ok) << "no bytes left";
    // A failed draw must clear the register and not leave the earlier element in it.
    EXPECT_EQ(r[0] | r[1] | r[2] | r[3], 0u);
    EXPECT_EQ(field.rand(nullptr, r), ErrNotInitialised);
}

TEST(PolynomialTheory, SolvesQuadraticEquationsAndTakesCubeRoots) {
    const Model model({283, 12, 7, 5, 0});
    PolynomialField<283> field(toReg<TBigReg<283>>(model.f));
    const TPolynomialTheory<283, TBigPoly<283>> theory(&field);
    srand(2);
    int solved = 0;
    for (int i = 0; i < 20; ++i) {
        TBigReg<283> beta, z{{7}};
        field.rand(beta);
        const Model::Poly b = toPoly(beta);
        // 2^283 - 1 is not divisible by 3, so cubing is one to one and every element has a cube
        // root.
        EXPECT_TRUE(theory.cubeRoot(beta, z));
        const Model::Poly root = toPoly(z);
        EXPECT_EQ(model.mul(root, model.mul(root, root)), b);
        // In odd degree the half-trace H satisfies H^2 + H = b + trace(b), so it is a root exactly
        // when the trace is 0. If there is no root, the operand must survive although it is also
        // the result.
        if (theory.sqe(beta, beta)) {
            ++solved;
            EXPECT_EQ(model.mul(toPoly(beta), toPoly(beta)) ^ toPoly(beta), b);
        } else {
            EXPECT_EQ(toPoly(beta), b);
            EXPECT_EQ(model.sumOfPowers(b, 1, 283), 1);
        }
    }
    EXPECT_GT(solved, 0);
    EXPECT_LT(solved, 20);

    // In a field of even degree the half-trace is no root, whatever the trace.
    PolynomialField<283> even(toReg<TBigReg<283>>(Model({282, 35, 0}).f));
    TBigReg<283> z{{7}};
    EXPECT_EQ(even.trace({{2}}), 0);
    // With d / 2 + 1 terms in even degree, H^2 + H = b + b^2 + trace(b), which is not b for b = x
    // even though its trace is 0. The 7 in z shows that a refusal writes nothing.
    EXPECT_FALSE((TPolynomialTheory<283, TBigPoly<283>>(&even).sqe({{2}}, z)));
    EXPECT_EQ(toPoly(z), 7);
}
