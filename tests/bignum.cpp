/*
 * Tests the big number type in three ways: against digests of Python's results, against worked
 * edge cases, and against calls that must fail without changing anything. The two number() helpers
 * build operands and text() turns a number back into hex, so most checks compare short strings. In
 * the arithmetic calls the object is the left operand and the first argument receives the result,
 * which may be an operand as well. Storage reaches past the nominal size, with a carry limb and
 * the upper half of a product, and many cases aim at those bits.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <typeinfo>

#include <velkor/velkor.h>

#include "handle.h"
#include "hostile.h"
#include "vectors.h"

using namespace velkor;

namespace {

// Loads whole limbs as raw bytes, lowest byte first, so a caller may pass one limb more than bits
// holds to fill the carry limb.
Handle<IBigNum> number(std::size_t bits, const Limbs& limbs = {0}) {
    Handle<IBigNum> x;
    EXPECT_EQ(createBigNum(bits, x.out()), Ok);
    EXPECT_EQ(x->Load(reinterpret_cast<const unsigned char*>(limbs.data()), 8 * limbs.size()), Ok);
    return x;
}

Handle<IBigNum> number(std::size_t bits, const char* hex) {
    Handle<IBigNum> x = number(bits);
    EXPECT_TRUE(x->FromString(hex, 16, true));
    return x;
}

// The first call has no buffer, so it fails and only reports a length. That length may exceed the
// need, so the final size comes from the second call, which counts the terminator. Zero gives an
// empty string.
std::string text(const IBigNum& x, std::size_t radix = 16) {
    std::size_t len = 0;
    EXPECT_FALSE(x.ToString(static_cast<char*>(nullptr), len, radix));
    std::string out(len, '#');
    EXPECT_TRUE(x.ToString(&out[0], len, radix));
    out.resize(len - 1);
    return out;
}

} // namespace

// Every operation against the digests that tools/number_vectors.py makes of Python's results.
TEST(BigNum, AllSizesAgreeWithPython) {
    for (const Vector& vector : readVectors("numbers.vec")) {
        if (!vector.has("exported"))
            continue;
        const std::size_t bits = vector.number("exported"), n = bits / 64;
        Hostile hostile(bits);
        std::map<std::string, Digest> digests;
        for (int i = 0; i < 12; ++i) {
            // The digests depend on the sequence of draws, so the order a, b, m, e, count, radix
            // must stay as it is. The extra limb fills the carry limb too.
            const Limbs limbs = hostile(n + 1);
            const auto a = number(bits, limbs), b = number(bits, hostile(n + 1)),
                       m = number(bits, hostile(n + 1)),
                       e = number(bits, hostile(std::min<std::size_t>(n + 1, bits <= 1024 ? 9 : 2)));
            const std::size_t count = hostile.below(bits + 70), radix = 2 + hostile.below(62);
            auto add = [&](const char* name, const IBigNum& r) {
                const std::string digits = text(r);
                digests[name].add(digits.data(), digits.size());
            };
            const auto r = number(bits);
            // Mov copies a into r, so each operation starts from the same value and none sees what
            // the one before left behind.
            auto change = [&](const char* name, const std::function<void()>& operation) {
                a->Mov(*r);
                operation();
                add(name, *r);
            };
            change("Add", [&] { r->Add(*r, *b); });
            change("Sub", [&] { r->Sub(*r, *b); });
            change("Inc", [&] { r->Inc(); });
            change("Dec", [&] { r->Dec(); });
            change("Shl", [&] { r->Shl(count); });
            change("Shr", [&] { r->Shr(count); });
            change("Mul", [&] { r->Mul(*r, *b); });
            change("Sqr", [&] { r->Sqr(*r); });
            change("Mod", [&] { r->Mod(*m); });
            // Unlike "Mul", which shows only the low part as text, this reduces the full
            // double-length product, so r must not be touched between the two calls.
            change("MulMod", [&] { r->Mul(*r, *b), r->Mod(*m); });
            // Pow leaves its result alone when the modulus is zero, so r needs a known value
            // beforehand.
            r->Zero();
            a->Pow(*r, *e, *m);
            add("Pow", *r);
            const long order = a->Cmp(*b);
            digests["Cmp"].add(&order, 1);
            const std::string digits = text(*a, radix);
            digests["ToString"].add(digits.data(), digits.size());
            r->FromString(digits.c_str(), radix, true);
            add("FromString", *r);
        }
        // The extra value is "exported" itself. Comparing the counts catches a vector entry that
        // no operation here has produced.
        EXPECT_EQ(digests.size() + 1, vector.values.size());
        for (const auto& digest : digests)
            EXPECT_EQ(digest.second.value(), vector.number(digest.first))
                << vector.where << ": " << digest.first;
    }
}

TEST(BigNum, Sizes) {
    // Starts non-null so that the check below shows a failed creation clearing the pointer.
    IBigNum* x = reinterpret_cast<IBigNum*>(1);
    EXPECT_EQ(createBigNum(256, nullptr), ErrNullPointer);
    // Sizes are rounded up to whole limbs, and the rounded size must be supported: 960 fails, yet
    // 961 becomes 1024. With the largest values, adding 63 to round up would wrap around to a tiny
    // number.
    for (std::size_t bits : {0ul, 513ul, 960ul, 1025ul, 4097ul, 16385ul, 1ul << 63, ~0ul}) {
        EXPECT_EQ(createBigNum(bits, &x), ErrBadKeySize) << bits;
        EXPECT_EQ(x, nullptr);
    }
    for (auto pair : {std::make_pair(1, 64), {65, 128}, {449, 512}, {961, 1024}, {16321, 16384}})
        EXPECT_EQ(number(std::size_t(pair.first))->GetBitSize(), std::size_t(pair.second));
}

TEST(BigNum, OperandsOfAnotherSizeChangeNothing) {
    const auto a = number(256, "5"), b = number(512, "7"), r = number(256, "9");
    EXPECT_THROW(a->Add(*r, *b), std::bad_cast);
    EXPECT_THROW(a->Sub(*b, *r), std::bad_cast);
    EXPECT_THROW(a->Mul(*r, *b), std::bad_cast);
    EXPECT_THROW(a->Sqr(*b), std::bad_cast);
    EXPECT_THROW(a->Cmp(*b), std::bad_cast);
    EXPECT_THROW(a->Mod(*b), std::bad_cast);
    EXPECT_THROW(a->Pow(*r, *a, *b), std::bad_cast);
    EXPECT_THROW(a->Mov(*b), std::bad_cast);
    // Still 5, 7 and 9, so each mismatch was found before anything was written, whether it lay in
    // the result, an operand or the modulus.
    EXPECT_EQ(text(*a) + text(*b) + text(*r), "579");
}

TEST(BigNum, AwkwardModuliAndOperands) {
    const auto a = number(64, "A"), zero = number(64), one = number(64, "1"), e = number(64, "3"),
               r = number(64, "77");
    a->Mod(*zero);
    a->Pow(*r, *e, *zero);
    EXPECT_EQ(text(*a) + text(*r), "A77");
    // A zero exponent gives 1 even with a zero modulus, whereas the call above, with exponent 3,
    // left r at 77.
    a->Pow(*r, *zero, *zero);
    EXPECT_TRUE(r->IsOne());
    a->Pow(*r, *e, *one);
    EXPECT_TRUE(r->IsZero());
    a->Pow(*e, *e, *number(64, "7")); // the result is the exponent: 1000 mod 7
    EXPECT_EQ(text(*e), "6");
    // A modulus with a carry limb.
    const auto m = number(64, "FFFFFFFFFFFFFFFF"), big = number(64, "FFFFFFFFFFFFFFFF");
    // FFFFFFFFFFFFFFFFh + 10h = 2^64 + 15, which sets bit 64, just above the nominal size.
    m->Add(*m, *number(64, "10"));
    big->Pow(*r, *number(64, "2"), *m); // (m - 10h)^2 = 100h
    EXPECT_EQ(text(*r), "100");
}

// After a product the upper half counts for Mod alone, and whatever changes the number drops it.
TEST(BigNum, UpperHalfOfAProduct) {
    const auto a = number(64, "FFFFFFFFFFFFFFFF"), m = number(64, "FFFFFFFFFFFFFFFE");
    const auto r = number(64);
    // a is m + 1, so its square leaves 1 modulo m.
    a->Mul(*r, *a);
    r->Mod(*m);
    EXPECT_TRUE(r->IsOne());
    const auto zero = number(128), one = number(128, "1"), three = number(128, "3"), x = number(128);
    // Each change must leave x at a value that is 1 modulo 3. The square 2^254 is itself 1 modulo
    // 3, so if Inc kept the upper half, Mod would see 2^254 + 1 and give 2.
    const auto leavesOne = [&](auto change) {
        number(128, "80000000000000000000000000000000")->Mov(*x);
        x->Sqr(*x); // bit 254
        EXPECT_TRUE(x->IsZero());
        change();
        x->Mod(*three);
        EXPECT_TRUE(x->IsOne());
    };
    leavesOne([&] { x->Inc(); });
    leavesOne([&] { one->Add(*x, *zero); });
    leavesOne([&] { one->Sub(*x, *zero); });
    // This first Mod does use the upper half and stores 1. The second one, in the helper, must see
    // that 1 alone.
    leavesOne([&] { x->Mod(*three); });
    leavesOne([&] { x->SetBit(0); });
    leavesOne([&] {
        number(128, "80000000000000000000000000000001")->Sqr(*x); // bits 254, 128 and 0
        // Bit 128 lies in the carry limb and is cleared by hand; bit 254 must go as a side effect,
        // leaving 1.
        x->ClearBit(128);
    });
    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(rngId(alg::FIXED_DATA_RNG, 0), rng.out()), Ok);
    rng->Init("\1", 1);
    leavesOne([&] { EXPECT_EQ(x->Rand(rng.get(), 1), Ok); });
    // A draw of double length has an upper half of its own.
    Bytes drawn(32);
    // Byte 31, bit 4 is 31 * 8 + 4 = 252, and 2^252 is 1 modulo 3. Dropping the drawn upper half
    // would give 0.
    drawn[31] = 0x10; // bit 252
    rng->Init(drawn.data(), drawn.size());
    leavesOne([&] { EXPECT_EQ(x->Rand(rng.get(), 32), Ok); });
}

TEST(BigNum, Bits) {
    const auto x = number(256);
    EXPECT_EQ(x->MSB(), -1);
    EXPECT_EQ(x->LSB(), -1);
    for (std::size_t bit : {640ul, 1000ul, ~0ul}) { // beyond the object
        x->SetBit(bit);
        x->ClearBit(bit);
    }
    x->SetBit(256);
    x->SetBit(257);
    x->SetBit(3);
    // GetBit reads up to the index equal to the size and returns -1 beyond it, although MSB still
    // finds bit 257.
    EXPECT_EQ(x->GetBit(256), 1);
    EXPECT_EQ(x->GetBit(257), -1);
    EXPECT_EQ(x->MSB(), 257);
    EXPECT_EQ(x->LSB(), 3);
    // The index given is the highest bit kept, so this clears 257 but not 256.
    x->ClearUpperBits(256);
    EXPECT_EQ(x->MSB(), 256);
    x->ClearUpperBits(255);
    EXPECT_EQ(text(*x), "8");
    x->ClearBit(3);
    EXPECT_TRUE(x->IsZero());
}

TEST(BigNum, BytesAndRandomFill) {
    const auto x = number(64, "1122334455667788");
    unsigned char bytes[17] = {1, 2, 3};
    std::size_t len = 7;
    EXPECT_EQ(x->Save(nullptr, len), ErrNullPointer);
    // The buffer is too short, so Save writes the needed length to len and leaves the bytes
    // untouched.
    EXPECT_EQ(x->Save(bytes, --len), ErrBadLength);
    EXPECT_EQ(len, 8u);
    EXPECT_EQ(bytes[0], 1);
    EXPECT_EQ(x->Load(nullptr, 3), ErrNullPointer);
    EXPECT_EQ(x->Load(bytes, 17), ErrBadLength);

    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(rngId(alg::FIXED_DATA_RNG, 0), rng.out()), Ok);
    rng->Init(bytes, 3);
    EXPECT_EQ(x->Rand(nullptr, 2), ErrNullPointer);
    EXPECT_EQ(x->Rand(rng.get(), 0), Ok);
    EXPECT_EQ(x->Rand(rng.get(), 4), ErrBadLength) << "the generator has three bytes";
    EXPECT_EQ(text(*x), "1122334455667788");
    // The failed draw used up nothing, so three bytes remain. Rand replaces just the low bytes,
    // while Load further down clears the rest.
    EXPECT_EQ(x->Rand(rng.get(), 3), Ok);
    EXPECT_EQ(text(*x), "1122334455030201");
    rng->Init(Bytes(49).data(), 49);
    EXPECT_EQ(x->Rand(rng.get(), 49), ErrBadLength);
    EXPECT_EQ(x->Load(bytes, 3), Ok);
    EXPECT_EQ(text(*x), "30201");
}

TEST(BigNum, TextInput) {
    const auto x = number(256);
    struct Case {
        const char* text;
        std::size_t radix;
        bool bigEndian, whole;
        const char* hex;
    };
    // With bigEndian false the bytes of the value are reversed, not the digits: 12345 is 3039h and
    // becomes 3930h. Up to radix 42 "a" counts as 10; from 43 on it is its distance from "A" plus
    // 10, so 42. In the last row the leading 1 does not fit, so the call returns false but stores
    // the 5.
    for (const Case& c : std::vector<Case>{
             {"12345", 10, true, true, "3039"},
             {"12345", 10, false, true, "3930"},
             {"01AABB", 16, false, true, "BBAA01"},
             {"0x1a", 16, true, true, "1A"},
             {"- 1 2,3 ", 10, true, true, "7B"},
             {"", 10, true, true, ""},
             {"z[", 37, true, true, "24"},
             {"u", 63, true, true, "3E"},
             {"a", 42, true, true, "A"},
             {"a", 43, true, true, "2A"},
             {"123", 64, true, false, ""},
             {"123", 1, true, false, ""},
             {nullptr, 10, true, false, ""},
             {"10000000000000000000000000000000000000000000000000000000000000005", 16, true, false, "5"},
         }) {
        // Leaves a stale bit in the carry limb, which every case must clear, including those that
        // are refused.
        x->SetBit(256);
        EXPECT_EQ(x->FromString(c.text, c.radix, c.bigEndian), c.whole) << c.text;
        EXPECT_EQ(text(*x), c.hex);
    }
    EXPECT_TRUE(x->FromString(L"1\uFF11"
                              L"F",
                              16, true)); // a wide digit one is none
    EXPECT_EQ(text(*x), "1F");
}

TEST(BigNum, TextOutput) {
    const auto x = number(64, "FF");
    wchar_t wide[20] = L"#";
    std::size_t len = 20;
    EXPECT_FALSE(x->ToString(wide, len, 64));
    EXPECT_EQ(len, 20u);
    EXPECT_TRUE(x->ToString(wide, len, 10));
    EXPECT_EQ(std::wstring(wide), L"255");
    EXPECT_EQ(len, 4u);
    len = 2;
    EXPECT_FALSE(x->ToString(wide, len, 10));
    // A failed call may report more than the exact four characters, so only a lower bound is
    // checked.
    EXPECT_GE(len, 4u);
    x->Zero();
    len = 1;
    EXPECT_TRUE(x->ToString(wide, len, 10));
    EXPECT_EQ(len, 1u);
}
