/*
 * Checks how curve parameters are stored, converted and handed back through the generic parameter
 * calls, and that the exported curve tables hold the expected values. A small wrapper creates a
 * parameter object, writes hex into it and reads it back as text that shows either format and
 * value or the error code. Within a test the steps build on each other, since the object keeps
 * what earlier calls set and refused calls must leave it as it was.
 */
#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "vectors.h"

using namespace velkor;

namespace {

// Owns the object from creation to Destroy, so a copy of this struct would destroy it twice.
struct Params {
    Params(unsigned scheme, unsigned family, std::size_t bits) {
        EXPECT_EQ(createCommonSystemParams(signatureId(scheme, family), bits, &object), Ok);
    }
    ~Params() { object->Destroy(); }
    int set(unsigned nParam, const std::string& hex, unsigned format = 1) {
        const Bytes value = fromHex(hex);
        return object->SetSpecParam(nParam, value.data(), value.size(), format);
    }
    /// The value after its format, or the code.
    std::string get(unsigned nParam, unsigned format = 99) {
        // Text that begins with a minus is an error code, all else is format, colon and hex. The
        // call may overwrite format, so the 99 passed by default shows up in the result where the
        // call left it alone, as it does for plain integers.
        Bytes value(200);
        std::size_t size = value.size();
        if (const int code = object->GetSpecParam(nParam, value.data(), size, format))
            return std::to_string(code);
        value.resize(size);
        return std::to_string(format) + ":" + toHex(value);
    }

    ICommonSystemParams* object = nullptr;
};

} // namespace

TEST(Params, KeepsNumbersLittleEndian) {
    Params params(alg::ECDSA, curves::FIPS186_FP, 256);
    EXPECT_EQ(params.get(0), "1:");
    EXPECT_EQ(params.get(2), "-7");
    EXPECT_EQ(params.get(3), "99:01000000");
    // Formats 0 and 2 reverse the bytes and format 1 takes them as they are, but reading always
    // reports format 1.
    for (unsigned nParam : {0u, 1u}) {
        params.set(nParam, "010203", 0);
        EXPECT_EQ(params.get(nParam), "1:030201");
        params.set(nParam, "010203", 1);
        EXPECT_EQ(params.get(nParam), "1:010203");
        params.set(nParam, "010203", 2);
        EXPECT_EQ(params.get(nParam), "1:030201");
    }
    // Parameter 5 is kept as given: even format 2, which reversed the numbers above, leaves its
    // order alone.
    params.set(5, "010203", 2);
    EXPECT_EQ(params.get(5), "1:010203");
    // A 32-bit integer, here -3 with the low byte first. A fifth byte is refused even if zero, and
    // the old value stays.
    EXPECT_EQ(params.set(4, "fdffffff"), Ok);
    EXPECT_EQ(params.set(4, "fdffffff00"), ErrBadLength);
    EXPECT_EQ(params.get(4), "99:fdffffff");
    params.set(6, "0a0b", 5);
    // The value can be read back only in the format it was stored with; asking for 4 instead of 5
    // fails.
    EXPECT_EQ(params.get(6, 5), "5:0a0b");
    EXPECT_EQ(params.get(6, 4), "-24");
    EXPECT_EQ(params.get(12), "-5");

    Params random(alg::ECGDSA, curves::RFC5639_R1_CUSTOM, 256);
    // For this family parameter 4 is a long number, so five bytes are accepted and format 0
    // reverses them.
    random.set(4, "0102030405", 0);
    EXPECT_EQ(random.get(4), "1:0504030201");

    Params koblitz(alg::ECDSA, curves::SEC2_KOBLITZ, 256);
    EXPECT_EQ(koblitz.set(4, "07"), Ok);
    EXPECT_EQ(koblitz.get(4), "99:07000000");
    EXPECT_EQ(koblitz.set(5, "07"), ErrUnknownParam);
}

TEST(Params, TakesPointsInEveryFormat) {
    Params params(alg::DSTU4145, curves::DSTU4145, 257);
    struct {
        unsigned format;
        const char* value;
        const char* expected;
    } const cases[] = {
        {0, "01020304", "7:02010403"},    {1, "0401020304", "7:02010403"}, {2, "010203", "9:030201"},
        {3, "020102", "10:020201"},       {7, "01020304", "7:01020304"},   {8, "0401020304", "7:01020304"},
        {9, "010203", "9:010203"},        {10, "030102", "10:030102"},     {6, "0401020304", "7:02010403"},
        {6, "030102", "10:030201"},       {6, "07010203", "7:01070302"},   {13, "0401020304", "7:01020304"},
        {11, "010203", "7:010203030400"}, {12, "0405", "7:010203040500"},  {4, "0102", "7:02010405"},
        {5, "060708", "7:020100080706"},
    };
    // One object serves all rows, so their order matters. After 0102 and 0304, format 11 replaces
    // the first coordinate by 010203 and the second is padded to 030400; format 12 then replaces
    // the second. Format 6 goes by the leading byte: 04 and 03 are taken as prefixes, while 07
    // counts as data.
    for (const auto& c : cases) {
        EXPECT_EQ(params.set(2, c.value, c.format), Ok);
        EXPECT_EQ(params.get(2), c.expected) << c.format << " " << c.value;
    }
    EXPECT_EQ(params.set(2, "0102", 14), ErrBadFormat);
    EXPECT_EQ(params.get(2), "7:020100080706");
}

TEST(Params, BuildsThePolynomialFromItsExponents) {
    Params params(alg::ECDSA, curves::FIPS186_F2M, 163);
    EXPECT_EQ(params.set(10, "05"), ErrBadParamValue);
    EXPECT_EQ(params.set(10, "00"), Ok);
    EXPECT_EQ(params.get(0), "1:");
    EXPECT_EQ(params.set(7, "a4"), ErrBadParamValue);
    // The degree must be 0xa3 = 163, the size of the field, and each further exponent must be
    // smaller than the one before it.
    EXPECT_EQ(params.set(7, "a3"), Ok);
    EXPECT_EQ(params.set(8, "a3"), ErrBadParamValue);
    EXPECT_EQ(params.set(8, "07"), Ok);
    // x^163 + x^7 + 1 with the low byte first: 0x81 holds bits 7 and 0, and 0x08 in byte 20 is bit
    // 20 * 8 + 3 = 163. Exponents 6 and 3 later turn 0x81 into 0xc9.
    EXPECT_EQ(params.get(0), "1:81" + std::string(38, '0') + "08");
    EXPECT_EQ(params.set(9, "07"), ErrBadParamValue);
    EXPECT_EQ(params.set(9, "06"), Ok);
    EXPECT_EQ(params.set(10, "03"), Ok);
    EXPECT_EQ(params.get(0), "1:c9" + std::string(38, '0') + "08");
    EXPECT_EQ(params.set(7, "ffffffff"), ErrBadParamValue);
    EXPECT_EQ(params.set(8, "08"), Ok); // no polynomial of the refused degree
    EXPECT_EQ(params.get(0), "1:c9" + std::string(38, '0') + "08");
}

TEST(Params, ReportsTheSizeNeededAndRefusesTheRest) {
    Params params(alg::DSTU4145, 0, 163);
    EXPECT_EQ(params.get(11), "99:11000000");
    params.set(0, "0102030405");
    unsigned char out[5];
    unsigned format = 0;
    std::size_t size = 4;
    // The buffer is one byte short, so nothing but the needed size comes back, through the same
    // variable.
    EXPECT_EQ(params.object->GetSpecParam(0, out, size, format), ErrBadLength);
    EXPECT_EQ(size, 5u);
    EXPECT_EQ(params.object->GetSpecParam(0, nullptr, size, format), ErrBadParamValue);
    size = 0;
    EXPECT_EQ(params.object->GetSpecParam(0, out, size, format), ErrBadParamValue);
    EXPECT_EQ(params.object->SetSpecParam(0, out, 0, 1), ErrBadParamValue);

    // Starts out non-null, so that the check for nullptr proves that a failed creation clears the
    // pointer. The object itself still belongs to params.
    ICommonSystemParams* none = params.object;
    EXPECT_EQ(createCommonSystemParams(signatureId(alg::ECDSA, 23), 256, &none), ErrNotCreated);
    EXPECT_EQ(none, nullptr);
    EXPECT_EQ(createCommonSystemParams(signatureId(39, 0), 2048, &none), ErrUnknownAlgorithm);
    EXPECT_EQ(createCommonSystemParams(signatureId(alg::ECDSA, curves::SEC2_KOBLITZ), 256, nullptr),
              ErrNullPointer);
}

// The layout of the tables is relied upon by programs that read them.
TEST(Params, TablesHoldThePublishedCurves) {
    static_assert(sizeof(SECCommonSystemParams) == 112 && sizeof(SECBrCommonSystemParams) == 120 &&
                      sizeof(SKCCommonSystemParams) == 88,
                  "rows are an exported format");
    const auto& p521 = g_aFIPS1863FpSystemParams[4];
    // Lengths leave out leading zero bytes: the field takes 66 bytes, but x of this base point has
    // a zero on top and is stored in 65.
    EXPECT_EQ(p521.nBasePointXLen, 65u);
    EXPECT_EQ(p521.nBasePointYLen, 66u);
    EXPECT_EQ(p521.nA, -3);
    EXPECT_EQ(p521.pBasePointX[0], 0x66);
    const auto& dstu = g_aDSTU4145SystemParams[6];
    EXPECT_EQ(dstu.nKeyBitSize, 257u);
    EXPECT_EQ(dstu.nCoFactor, 4u);
    EXPECT_EQ(dstu.nBasePointOrderLen, 32u);
    // x^257 + x^12 + 1: bit 0 in the first byte, bit 12 in the second, and bit 1 of byte 32 for
    // 257.
    EXPECT_EQ(toHex(Bytes(dstu.pBaseModule, dstu.pBaseModule + 33)), "0110" + std::string(60, '0') + "02");
    EXPECT_EQ(g_aSEC2SystemParams[1].nB, 5u);
    // The order of this 224-bit curve is slightly above 2^224, so it needs 29 bytes where the
    // field needs 28.
    EXPECT_EQ(g_aSEC2SystemParams[1].nBasePointOrderLen, 29u);
    EXPECT_EQ(g_aRFC5639FpRSystemParams[0].pA[19], 0x34);
}
