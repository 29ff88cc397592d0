/*
 * Runs the number operations on generated operands and condenses all results of one operation into
 * a digest, which is compared with the stored one. Hostile starts from the size N and yields the
 * operands one after another, so the order of the draws is part of what the digests stand for.
 * checkRegister covers the arithmetic of registers and checkReducer the reductions, and the tests
 * at the end call them for each size in the lists. Limbs outside a number carry a mark that shows
 * stray writes.
 */
#include <gtest/gtest.h>

#include <map>

#include "exported/reducer.h"
#include "hostile.h"
#include "registers.h"
#include "vectors.h"

using namespace velkor;

// Every operation, for every size, against the digests that tools/number_vectors.py makes of Python's
// results. That script also prints the cases of a digest.
namespace {

constexpr int cases = 12;

const Vector& expected(const std::string& kind, const std::string& which) {
    // The vectors are read once, on the first call, and stay in place, so the returned reference
    // remains valid. A kind and size without a vector make at throw.
    static const auto blocks = [] {
        std::map<std::string, Vector> map;
        for (const Vector& block : readVectors("numbers.vec"))
            for (const char* name : {"register", "barrett", "mersenne"})
                if (block.has(name))
                    map[std::string(name) + ' ' + block.text(name)] = block;
        return map;
    }();
    return blocks.at(kind + ' ' + which);
}

class Digests {
public:
    template <class Word>
    void add(const std::string& name, const Word* words, std::size_t n) {
        digests_[name].add(words, n);
    }
    void check(const Vector& vector) const {
        // Besides the digests, a vector holds its kind and perhaps a modulus. Comparing the counts
        // also catches a stored digest whose operation was not run.
        EXPECT_EQ(1 + vector.has("modulus") + digests_.size(), vector.values.size()) << vector.where;
        for (const auto& [name, digest] : digests_)
            EXPECT_EQ(digest.value(), vector.number(name)) << vector.where << ": " << name;
    }

private:
    std::map<std::string, Digest> digests_;
};

constexpr Limb mark = 0x5555;

/// The limbs above the number are marked: nothing may read or write them.
template <std::size_t N>
TBigReg<N> marked(const Limbs& limbs = {}) {
    // The limbs given may not outnumber those of the register, as the copy has no check of its
    // own.
    TBigReg<N> r;
    std::fill(std::copy(limbs.begin(), limbs.end(), r.limb), r.limb + r.size, mark);
    return r;
}

/// Outside of the template, where it would be compiled for every operation and size.
void expectEqual(const Limb* a, const Limb* b, std::size_t n, std::size_t bits, const char* name) {
    EXPECT_TRUE(std::equal(a, a + n, b)) << bits << name;
}

template <std::size_t N>
void checkRegister() {
    using Big = TBigNum<N>;
    using Large = TLargeNum<N>;
    using Reg = TBigReg<N>;
    constexpr std::size_t s = Reg::width, d = Reg::doubleWidth;
    Hostile hostile(N);
    Digests digests;
    for (int i = 0; i < cases; ++i) {
        // Adding, dropping or moving a draw here changes the operands of everything after it, and
        // with them the digests.
        const Reg a = marked<N>(hostile(s)), b = marked<N>(hostile(s)), x = marked<N>(hostile(d));
        // count can exceed the 64 * d bits of a double number, so shifts that push out everything
        // are covered too.
        const unsigned long word = hostile.next(), count = hostile.below(64 * d + 70),
                            radix = 2 + hostile.below(62);

        // Only the first limbs enter the digest; those above must still hold the mark.
        auto result = [&](const char* name, std::size_t limbs, const Reg& r) {
            digests.add(name, r.limb, limbs);
            expectEqual(r.limb + limbs, marked<N>().limb, r.size - limbs, N, name);
        };
        /// operation(r, p, q) into a register of its own, and then into each operand.
        auto run = [&](const char* name, std::size_t limbs, const Reg& p, const Reg& q, auto operation) {
            // The result in a register of its own is the one that goes into the digest. The two
            // calls that write over an operand are only compared with it.
            Reg r = marked<N>(), first = p, second = q;
            operation(r, p, q);
            result(name, limbs, r);
            operation(first, first, q);
            operation(second, p, second);
            expectEqual(r.limb, first.limb, limbs, N, name);
            expectEqual(r.limb, second.limb, limbs, N, name);
        };
        auto change = [&](const char* name, auto operation) {
            Reg r = a;
            operation(r);
            result(name, s, r);
        };

        run("add", s, a, b, Big::add);
        change("sub", [&](Reg& r) { Big::selfSub(r, b); });
        change("addSmall", [&](Reg& r) { Big::selfAddSmall(r, word); });
        change("subSmall", [&](Reg& r) { Big::selfSubSmall(r, word); });
        change("reverseBytes", Large::reverseBytes);
        run("shl", s, a, b, [&](Reg& r, const Reg& p, const Reg&) { Large::shl(r, count, p); });
        run("shr", s, a, b, [&](Reg& r, const Reg& p, const Reg&) { Large::shr(r, count, p); });
        run("shl2", d, x, b, [&](Reg& r, const Reg& p, const Reg&) { Large::shl2(r, count, p); });
        run("shr2", d, x, b, [&](Reg& r, const Reg& p, const Reg&) { Large::shr2(r, count, p); });
        run("double", d, x, b, [](Reg& r, const Reg& p, const Reg&) { Big::shl2(r, p); });
        run("half", d, x, b, [](Reg& r, const Reg& p, const Reg&) { Big::shr2(r, p); });
        run("mod", s, a, b, [](Reg& r, const Reg& p, const Reg& q) { Large::mod(p, q, r); });
        run("mod2", s, x, b, [](Reg& r, const Reg& p, const Reg& q) { Large::mod2(p, q, r); });
        run("div2", d, x, b, [](Reg& r, const Reg& p, const Reg& q) { Large::div2(p, q, r); });
        run("quotient", s, a, b, [](Reg& r, const Reg& p, const Reg& q) { Large::div(p, q, r, r); });
        run("gcd", s, a, b, Large::gcd);
        Reg a0 = a, b0 = b;
        // With the top limbs empty, the least common multiple is at most a product of two numbers
        // of s - 1 limbs.
        a0[s - 1] = b0[s - 1] = 0;
        run("lcm", d, a0, b0, Large::lcm);

        Reg r = marked<N>();
        // mul and sqr work on value limbs and write twice as many. Where d is larger than that,
        // the mark would stay in the top limb and get into the digest, so the limb is cleared
        // first.
        r[d - 1] = 0;
        mul(r.limb, a.limb, b.limb, Reg::value);
        result("mul", d, r);
        sqr(r.limb, a.limb, Reg::value);
        result("sqr", d, r);
        const long order = Big::cmp(a, b), tops[] = {Large::MSB(a), Large::MSB2(x)};
        digests.add("cmp", &order, 1);
        digests.add("MSB", tops, 2);
        // Radix 2 needs the most room, one character for each of the 64 * s bits, and then the
        // closing zero.
        char text[64 * s + 2];
        std::size_t len = sizeof text;
        ASSERT_TRUE(Large::toString(a, text, len, radix));
        // len comes back with the closing zero counted, so the digest leaves out the last
        // character.
        EXPECT_EQ(text[len - 1], 0);
        digests.add("toString", text, len - 1);
    }
    digests.check(expected("register", std::to_string(N)));
}

/// Remainders by the modulus of the vector, or by hostile ones.
template <std::size_t N, class Reducer>
void checkReducer(const std::string& kind, const std::string& which, std::size_t xBits) {
    constexpr std::size_t n = TBigReg<N>::value;
    const Vector& vector = expected(kind, which);
    Hostile hostile(N);
    Digests digests;
    // A fixed modulus is used in four rounds that differ in their inputs. Otherwise each of eight
    // rounds draws a modulus of its own.
    for (int left = vector.has("modulus") ? 4 : 8; left > 0; --left) {
        TBigReg<N> m = {};
        if (vector.has("modulus")) {
            m = number<N>(vector.text("modulus"));
        } else {
            const Limbs limbs = hostile(n);
            std::copy(limbs.begin(), limbs.end(), m.limb);
            // Turns a modulus of zero into one, as nothing can be divided by zero.
            m[0] |= isZero(m.limb, n);
        }
        const Reducer reducer(m);
        for (int i = 0; i < 2 * cases; ++i) {
            TBigReg<N> x = marked<N>(hostile(2 * n)), r = marked<N>();
            if (i % 2 == 1) {
                // A multiple of the modulus, one more or one less.
                TBigReg<N> rest = {}, offset = {};
                // Taking away the remainder leaves a multiple of m, and the offset 0, 1 or m - 1
                // puts x on it, just above it or just below the next. For m = 7 and x = 23 the
                // remainder is 2, and x becomes 21, 22 or 27 with the remainders 0, 1 and 6.
                divide(nullptr, rest.limb, x.limb, 2 * n, m.limb, n);
                const std::size_t neighbour = hostile.below(3);
                if (neighbour == 2)
                    subWord(offset.limb, m.limb, 1, n);
                else
                    offset[0] = neighbour;
                sub(x.limb, x.limb, rest.limb, 2 * n);
                add(x.limb, x.limb, offset.limb, 2 * n);
            }
            // Shifting up and down again clears the bits from xBits upwards. With nine limbs and
            // xBits = 1042 the shift is 1152 - 1042 = 110; with xBits = 128 * n it is 0 and x
            // stays whole.
            shiftLeft(x.limb, x.limb, 128 * n - xBits, 2 * n);
            shiftRight(x.limb, x.limb, 128 * n - xBits, 2 * n);
            reducer.Reduce(x, r);
            digests.add("Reduce", r.limb, n + 1);
            reducer.Reduce(x, x);
            // Before the calls, limb n held the mark in r and a part of the input in x. Comparing
            // n + 1 limbs therefore asks Reduce to write that limb as well.
            EXPECT_TRUE(std::equal(r.limb, r.limb + n + 1, x.limb)) << vector.where;
        }
    }
    digests.check(vector);
}

template <std::size_t N, class T>
void checkBarrett(const std::string& type) {
    // The type ends with a space, so the vector is looked up under a name such as "TBigNum 256".
    // The input may use all bits of a double number.
    checkReducer<N, TBarrettReducer<N, T>>("barrett", type + std::to_string(N), 128 * TBigReg<N>::value);
}

// The pointer is null and serves only to deduce the parameters. The name of the vector is made of
// N and c, as in "256 435", and leaves out t.
template <std::size_t N, unsigned t, unsigned c>
void checkMersenne(TGMersenneReducer<N, t, c>*) {
    checkReducer<N, TGMersenneReducer<N, t, c>>("mersenne", std::to_string(N) + ' ' + std::to_string(c),
                                                2 * N);
}
template <std::size_t N>
void checkMersenne(TMersenneReducer<N, 0>*) {
    checkReducer<N, TMersenneReducer<N, 0>>("mersenne", std::to_string(N) + " nist", 2 * N);
}

} // namespace

TEST(Numbers, Registers) {
// The size lists expand CHECK once for each of their entries, so it has to be defined before them
// and removed before it gets another meaning.
#define CHECK(N) checkRegister<N>();
    VELKOR_PRIME_FIELD_SIZES(CHECK)
    VELKOR_LARGE_NUMBER_SIZES(CHECK)
#undef CHECK
}

TEST(Numbers, BarrettReducers) {
#define CHECK(N) checkBarrett<N, TBigNum<N>>("TBigNum ");
    VELKOR_CURVE_SIZES(CHECK)
#undef CHECK
#define CHECK(N) checkBarrett<N, TLargeNum<N>>("TLargeNum ");
    VELKOR_RSA_SIZES(CHECK)
    VELKOR_SHARING_SIZES(CHECK)
#undef CHECK
}

TEST(Numbers, MersenneReducers) {
// The kind is pasted into the class name, so G gives TGMersenneReducer and an empty kind
// TMersenneReducer. The other arguments pass through with their commas.
#define CHECK(kind, ...) checkMersenne(static_cast<T##kind##MersenneReducer<__VA_ARGS__>*>(nullptr));
    VELKOR_MERSENNE_REDUCERS(CHECK)
#undef CHECK
}

TEST(Numbers, BytesOfARegister) {
    // The 7 stands in bits 32 to 34 of limb 2, which is byte 16 + 4 = 20, so the number takes 21
    // bytes.
    TBigReg<163> x = {{0x0201, 0, 0x700000000}};
    unsigned char out[32] = {};
    std::size_t len = 0;
    EXPECT_EQ(TBigNum<163>::save(x, nullptr, len, false), ErrNullPointer);
    EXPECT_EQ(len, 21u);
    // One byte too few is refused, and len comes back with the length needed, so the next call can
    // use it as it is.
    EXPECT_EQ(TBigNum<163>::save(x, out, --len, true), ErrBadLength);
    EXPECT_EQ(len, 21u);
    EXPECT_EQ(TBigNum<163>::save(x, out, len, true), Ok);
    EXPECT_EQ(out[0], 1);
    EXPECT_EQ(out[20], 7);
    // Without the high limb the value is 0x0201, and the length asked for drops to 2.
    x[2] = 0;
    len = 1;
    EXPECT_EQ(TBigNum<163>::save(x, out, len, false), ErrBadLength);
    EXPECT_EQ(len, 2u);
    EXPECT_EQ(TBigNum<163>::save(x, out, len, false), Ok);
    x[0] = 0;
    len = 32;
    EXPECT_EQ(TBigNum<163>::save(x, out, len, false), ErrZeroValue);
    EXPECT_EQ(len, 32u);
    // This byte held 2 after the save before. A zero value is reported as an error and leaves len
    // alone, yet its bytes are still written.
    EXPECT_EQ(out[1], 0);
}
