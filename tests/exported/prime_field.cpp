/*
 * Compares prime field arithmetic with results from a vector file, for many modulus sizes and
 * several ways of reduction. A map leads from a field name in the file to a function that builds
 * that field from the vector's p and runs the operations listed there. The other tests fix what
 * happens at the ends of the range, how random elements are made from bytes, and how Jacobi
 * symbols and Lucas sequences behave.
 */
#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "exported/number_theory.h"
#include "exported/prime_field.h"
#include "registers.h"
#include "rng/fixed_data.h"
#include "vectors.h"

using namespace velkor;

namespace {

/// Runs the operations that v names, each with its result in the place of an operand.
template <std::size_t N>
void compare(IField<N>& field, const Vector& v) {
    using Reg = TBigReg<N>;
    auto value = [&](const char* name) { return number<N>(v.text(name)); };
    const Reg a = value("a"), b = value("b");
    EXPECT_EQ(hex(field.getModule()), v.text("p"));
    const std::pair<const char*, std::function<void(Reg&)>> operations[] = {
        {"product", [&](Reg& r) { field.modMul(r, b, r); }},
        {"inverse", [&](Reg& r) { field.modInverse(r, r); }},
        {"sum", [&](Reg& r) { field.modSelfAdd(b, r); }},
        {"difference", [&](Reg& r) { field.modSelfSub(b, r); }},
        {"power", [&](Reg& r) { field.modPow(r, b, r); }},
        {"reduced", [&](Reg& r) { field.modReduce(value("wide"), r); }},
        {"root",
         [&](Reg& r) {
             // Squaring first makes sure that a root exists. Of the two roots, the vector says
             // which one the field has to return.
             field.modSqr(r, r);
             EXPECT_TRUE(field.modSqrt(r, r));
         }},
    };
    for (const auto& [name, run] : operations) {
        if (!v.has(name))
            continue;
        Reg r = a;
        run(r);
        EXPECT_EQ(hex(r), v.text(name)) << name;
    }
    if (!v.has("jacobi"))
        return;
    std::string symbols;
    Reg r = a, root;
    for (int i = 0; i < 4; ++i, field.modSelfAdd(1, r)) {
        const int symbol = field.isQuadraticResidue(r);
        symbols += (i ? " " : "") + std::to_string(symbol);
        // Set to b so that a failed modSqrt can be seen to leave its output alone. A symbol of 0
        // counts as having a root, so just -1 is expected to fail.
        root = b;
        EXPECT_EQ(field.modSqrt(r, root), symbol >= 0);
        if (symbol >= 0)
            field.modSqr(root, root);
        EXPECT_EQ(hex(root), hex(symbol >= 0 ? r : b));
    }
    EXPECT_EQ(symbols, v.text("jacobi"));
}

using Runner = void (*)(const Vector&);
using Runners = std::map<std::string, Runner>;

template <std::size_t N, class Reducer>
void run(const Vector& v) {
    TFpField<N, Reducer> field(number<N>(v.text("p")));
    compare<N>(field, v);
}
template <std::size_t... N>
void addGeneral(Runners& all) {
    ((all["barrett/" + std::to_string(N)] = run<N, TBarrettReducer<N, TBigNum<N>>>), ...);
}
template <std::size_t... N>
void addLarge(Runners& all) {
    ((all["large/" + std::to_string(N)] = run<N, TBarrettReducer<N, TLargeNum<N>>>), ...);
}
template <std::size_t... N>
void addFips(Runners& all) {
    ((all["nist/" + std::to_string(N)] = run<N, TMersenneReducer<N, 0>>), ...);
}
template <std::size_t N, unsigned t, unsigned... c>
void addSpecial(Runners& all) {
    ((all["special/" + std::to_string(N) + "/" + std::to_string(c)] = run<N, TGMersenneReducer<N, t, c>>),
     ...);
}

Runners allFields() {
    Runners all;
    addGeneral<160, 163, 167, 173, 179, 191, 192, 224, 225, 233, 255, 256, 257, 283, 307, 320, 367, 384, 409,
               431, 448, 512, 521, 571, 768>(all);
    // Each size is one more than a multiple of 64, so the modulus has a single bit in its top
    // word.
    addLarge<129, 257, 513, 1025, 2049, 3073, 4097, 5121, 6145, 7169, 8193>(all);
    addFips<192, 224, 256, 384, 521>(all);
    addSpecial<130, 0, 5>(all);
    addSpecial<255, 0, 19>(all);
    addSpecial<448, 0, 0>(all);
    addSpecial<256, 1, 435, 587, 923, 1299, 1539>(all);
    addSpecial<384, 1, 2147, 3819, 4283, 7275, 7467>(all);
    addSpecial<512, 1, 875, 1827, 3459, 4475, 6579>(all);
    addSpecial<768, 1, 9659, 10923, 12963, 15963, 22467>(all);
    return all;
}

template <std::size_t N>
std::unique_ptr<IField<N>> makeField(const std::string& p) {
    return std::make_unique<TFpField<N, TBarrettReducer<N, TBigNum<N>>>>(number<N>(p));
}

const std::string p224 = "ffffffffffffffffffffffffffffffff000000000000000000000001";
const std::string p256 = "ffffffff00000001000000000000000000000000ffffffffffffffffffffffff";

} // namespace

TEST(PrimeField, AgreesWithIntegers) {
    Runners fields = allFields();
    // 25 general, 11 large, 5 nist and 23 special fields. A name used twice would replace an entry
    // and lower the count.
    EXPECT_EQ(fields.size(), 64u);
    std::set<std::string> seen;
    for (const Vector& v : readVectors("prime_field.vec")) {
        const std::string name = v.text("field");
        SCOPED_TRACE(v.where + " " + name);
        // Without this check, indexing the map with an unknown name would insert a null function
        // and call it.
        ASSERT_TRUE(fields.count(name));
        fields[name](v);
        seen.insert(name);
    }
    EXPECT_EQ(seen.size(), fields.size());
}

TEST(PrimeField, EndsOfTheRange) {
    const auto field = makeField<256>(p256);
    const auto p = field->getModule(), zero = number<256>("0");
    auto last = p, r = p;
    // p is odd, so taking 1 from the lowest word needs no borrow and gives p - 1.
    --last[0];
    field->modAdd(last, 1, r);
    EXPECT_EQ(hex(r), "0");
    // 2(p - 1) is p - 2 after one subtraction, and the last digit goes from f to d.
    field->modAdd(last, last, r);
    EXPECT_EQ(hex(r), p256.substr(0, 63) + "d");
    field->modSub(zero, last, r);
    EXPECT_EQ(hex(r), "1");
    field->modSub(zero, 1, r);
    EXPECT_EQ(hex(r), hex(last));
    field->modSelfSub(r, r);
    EXPECT_EQ(hex(r), "0");
    field->modNeg(r);
    EXPECT_EQ(hex(r), "0");
    field->modNeg(last, r);
    EXPECT_EQ(hex(r), "1");

    field->modInverse(zero, r);
    EXPECT_EQ(hex(r), "0");
    field->modInverse(p, r);
    EXPECT_EQ(hex(r), "0");
    field->modInverse(last, r);
    EXPECT_EQ(hex(r), hex(last));

    field->modPow(zero, 0, r);
    EXPECT_EQ(hex(r), "1");
    // With exponent 1 the base comes back as it was given, p and not 0.
    field->modPow(p, 1, r);
    EXPECT_EQ(hex(r), p256);
    // The exponent is odd, so -1 stays -1.
    field->modPow(last, ~0ul, r);
    EXPECT_EQ(hex(r), hex(last));

    field->modShl(last, 2, r);
    EXPECT_EQ(hex(r), p256.substr(0, 63) + "b");
    // The constant in the loop is (p + 1) / 2, the inverse of 2, so 1000 products undo the 1000
    // doublings.
    field->modShl(number<256>("3"), 1000, r);
    for (int i = 0; i < 1000; ++i) // halve
        field->modMul(r, number<256>("7fffffff80000000800000000000000000000000800000000000000000000000"), r);
    EXPECT_EQ(hex(r), "3");
    // A plain shift that drops the low bit, not a division by 2 in the field: 3 gives 1.
    field->modShr(r, r);
    EXPECT_EQ(hex(r), "1");

    // Roots of what is no element, and of 0 and 1.
    r = p;
    EXPECT_FALSE(field->modSqrt(p, r));
    // p leaves 3 when divided by 4, so -1 has no root. Both failures leave r at p.
    EXPECT_FALSE(field->modSqrt(last, r));
    EXPECT_EQ(hex(r), p256);
    for (const char* x : {"0", "1"}) {
        EXPECT_TRUE(field->modSqrt(number<256>(x), r));
        EXPECT_EQ(hex(r), x);
    }
}

TEST(PrimeField, DrawsAsManyBytesAsTheRegisterHas) {
    const auto field = makeField<256>(p256);
    CTestRand rng(0);
    auto drawn = [&](Bytes bytes) {
        rng.Init(bytes.data(), bytes.size());
        TBigReg<256> r = number<256>("5");
        const int code = field->rand(&rng, r);
        return code == Ok ? hex(r) : std::to_string(code) + " " + hex(r);
    };
    // The generator's bytes are read lowest first, so p is reversed; drawn whole, it is reduced to
    // 0.
    Bytes p = fromHex(p256);
    std::reverse(p.begin(), p.end());
    EXPECT_EQ(drawn(p), "0");
    EXPECT_EQ(drawn(Bytes(32, 0xff)), "fffffffeffffffffffffffffffffffff000000000000000000000000");
    // One byte short of the register: the error code comes back and r is 0, not the 5 it held
    // before.
    EXPECT_EQ(drawn(Bytes(31, 0xff)), "-6 0");

    // Only the bits that the modulus has count.
    const auto order = makeField<163>("400000000000000000002bec12be2262d39bcf14d");
    // 21 bytes have 168 bits, of which 163 are kept. From 2^163 - 1 the modulus is then subtracted
    // once.
    rng.Init(Bytes(21, 0xff).data(), 21);
    TBigReg<163> r;
    EXPECT_EQ(order->rand(&rng, r), Ok);
    EXPECT_EQ(hex(r), "3fffffffffffffffffffd413ed41dd9d2c6430eb2");
}

TEST(NumberTheory, SmallNumbers) {
    auto symbol = [](const char* a, const char* n) {
        return TNumberTheory<192, TBigNum<192>>::jacobiSymbol(number<192>(a), number<192>(n));
    };
    EXPECT_EQ(symbol("2", "7"), 1);
    EXPECT_EQ(symbol("3", "7"), -1);
    // 15 is 3 times 5 and 2 is a square modulo neither; the two signs cancel to 1.
    EXPECT_EQ(symbol("2", "f"), 1);
    EXPECT_EQ(symbol("3", "9"), 0);
    EXPECT_EQ(symbol("0", "1"), 1);
    // 2 is no Jacobi symbol but marks arguments that aren't accepted: here a is not below n, and
    // in the next line n is even.
    EXPECT_EQ(symbol("8", "7"), 2);
    EXPECT_EQ(symbol("3", "8"), 2);
}

TEST(NumberTheory, LucasSequencesFollowTheirRecurrence) {
    const auto field = makeField<224>(p224);
    const auto P = number<224>("123456789abcdef0123456789"),
               Q = number<224>("fedcba98765432100000000000000001");
    TNumberTheory<224, TBigNum<224>> numbers(field.get());
    TBigReg<224> k{}, U[20], V[20], r, t;
    for (; k[0] < 20; ++k[0])
        numbers.lucas(P, Q, k, V[k[0]], U[k[0]]);
    EXPECT_EQ(hex(U[0]) + hex(U[1]) + hex(V[0]), "012");
    EXPECT_EQ(hex(V[1]), hex(P));
    // Both sequences follow X[i] = P X[i-1] - Q X[i-2] and differ just in their first two terms,
    // which are checked above.
    for (const auto& X : {U, V})
        for (int i = 2; i < 20; ++i) {
            field->modMul(P, X[i - 1], r);
            field->modMul(Q, X[i - 2], t);
            field->modSelfSub(t, r);
            EXPECT_EQ(hex(X[i]), hex(r));
        }
}
