/*
 * Pins down the bytes of signatures (r, s) in the layouts of CECSignature, chosen by a format
 * number or by two flags. The helpers build a value from limbs and turn what Save writes into hex
 * text, with an error code in front. Loading is checked by saving again, and refusals by their
 * code, the reported length and what is left in the buffer or value.
 */
#include <gtest/gtest.h>

#include <velkor/algorithm.h>

#include "ecc/signature.h"
#include "vectors.h"

using namespace velkor;

namespace {

// Nine limbs hold 576 bits, enough for the 521-bit values below; limbs not given are zero.
struct Limbs {
    Limb limb[9];
};

CECSignature signature(std::size_t bits, const Limbs& r, const Limbs& s,
                       unsigned algId = signatureId(alg::ECDSA, curves::FIPS186_FP)) {
    CECSignature value(bits, algId);
    value.set(r, s);
    return value;
}

/// The bytes that Save writes, after its code if that is not 0.
template <class Format, class... Flags>
std::string saved(const ISignature& value, Format format, Flags... flags) {
    // The extra byte is kept out of len and must still be 0xee afterwards, which shows that Save
    // stays within its buffer.
    Bytes out(value.GetByteSize() + 1, 0xee);
    std::size_t len = out.size() - 1;
    const int code = value.Save(out.data(), len, format, flags...);
    EXPECT_EQ(out.back(), 0xee);
    out.resize(len);
    return (code == Ok ? "" : std::to_string(code) + " ") + toHex(out);
}

/// The digits filled up with zeros to a number of n bytes.
std::string wide(const std::string& digits, std::size_t n, bool bigEndian) {
    // The digits must not exceed 2n, or the unsigned difference wraps.
    const std::string zeros(2 * n - digits.size(), '0');
    return bigEndian ? zeros + digits : digits + zeros;
}

} // namespace

TEST(SignatureValue, SavesEachLayout) {
    const auto value = signature(256, {{0x0102}}, {{0x030405}});
    // Both halves get the length of the longer number, 3 bytes here, so r = 0x0102 is filled up to
    // 020100 or 000102. The order is s r little-endian, r s big-endian, r s little-endian, s r
    // big-endian.
    const char* const trimmed[] = {"050403020100", "000102030405", "020100050403", "030405000102"};
    EXPECT_EQ(saved(value, 0u), wide("0201", 32, false) + wide("050403", 32, false));
    EXPECT_EQ(saved(value, 1u), trimmed[0]);
    EXPECT_EQ(saved(value, 2u), wide("0102", 32, true) + wide("030405", 32, true));
    EXPECT_EQ(saved(value, 3u), wide("030405", 32, true) + wide("0102", 32, true));
    EXPECT_EQ(saved(value, 4u), trimmed[1]);
    for (unsigned format : {7u, 8u, 9u, 10u})
        EXPECT_EQ(saved(value, format), saved(value, format - 7));
    EXPECT_EQ(saved(value, 11u), trimmed[2]);
    EXPECT_EQ(saved(value, 12u), trimmed[0]);
    EXPECT_EQ(saved(value, 13u), trimmed[1]);
    EXPECT_EQ(saved(value, 14u), trimmed[3]);
    // A refused format still clears the full 64 bytes, hence 128 zeros after the code.
    for (unsigned format : {5u, 6u, 15u})
        EXPECT_EQ(saved(value, format), "-7 " + std::string(128, '0'));
}

TEST(SignatureValue, TrimsByFlagsForDstu4145Alone) {
    const unsigned dstu = signatureId(alg::DSTU4145, curves::DSTU4145);
    const auto packed = signature(257, {{0x0102}}, {{3}}, dstu);
    // The first flag puts s in front, the second selects big-endian. With this algorithm both
    // halves shrink to 2 bytes, as r = 0x0102 needs.
    EXPECT_EQ(saved(packed, false, false), "02010300");
    EXPECT_EQ(saved(packed, true, false), "03000201");
    EXPECT_EQ(saved(packed, false, true), "01020003");
    EXPECT_EQ(saved(packed, true, true), "00030102");
    const auto custom = signature(257, {{1}}, {{3}}, signatureId(alg::DSTU4145, curves::DSTU4145_CUSTOM));
    // On the custom curve the same flags keep full halves: 257 bits take 33 bytes.
    EXPECT_EQ(saved(custom, false, false), wide("01", 33, false) + wide("03", 33, false));
    EXPECT_EQ(saved(custom, true, false), wide("03", 33, false) + wide("01", 33, false));
    EXPECT_EQ(saved(custom, false, true), wide("01", 33, true) + wide("03", 33, true));
    // Zero still takes one byte in each half.
    EXPECT_EQ(saved(signature(163, {{0}}, {{0}}, dstu), false, false), "0000");
}

TEST(SignatureValue, LoadsWhatSaveWrote) {
    // r fills all 521 bits, so the trimmed formats 1 and 4 have full halves as well.
    const auto value =
        signature(521, {{0x1122334455667788, 0, 0, 0, 0, 0, 0, 0, 0x1ff}}, {{0x99aa, 0, 0, 1}});
    CECSignature copy(521, 0);
    for (unsigned format : {0u, 1u, 2u, 3u, 4u, 7u, 8u, 9u, 10u}) {
        const Bytes bytes = fromHex(saved(value, format));
        ASSERT_EQ(copy.Load(bytes.data(), bytes.size(), format), Ok);
        EXPECT_EQ(saved(copy, 0u), saved(value, 0u)) << format;
    }
    // Bit 0 of the counter is the first flag and bit 1 the second, which covers the four
    // combinations.
    for (int flags = 0; flags < 4; ++flags) {
        const Bytes bytes = fromHex(saved(value, flags % 2 == 1, flags / 2 == 1));
        ASSERT_EQ(copy.Load(bytes.data(), bytes.size(), flags % 2 == 1, flags / 2 == 1), Ok);
        EXPECT_EQ(saved(copy, 0u), saved(value, 0u)) << flags;
    }
}

TEST(SignatureValue, RefusesBadBytes) {
    auto value = signature(256, {{5}}, {{6}});
    const Bytes bytes(300, 1);
    // Formats 11 and 14 can be saved but not loaded. The lengths 129 and 130 lie above the 128
    // bytes, two numbers of 64, that are accepted further down.
    struct {
        std::size_t len;
        unsigned format;
        int code;
    } const cases[] = {{130, 0, ErrBadLength}, {129, 12, ErrBadLength}, {63, 12, ErrZeroValue},
                       {64, 5, ErrBadFormat},  {64, 11, ErrBadFormat},  {64, 14, ErrBadFormat},
                       {64, 15, ErrBadFormat}};
    for (const auto& c : cases)
        EXPECT_EQ(value.Load(bytes.data(), c.len, c.format), c.code) << c.len << " " << c.format;
    EXPECT_EQ(value.Load(nullptr, 0, 0u), ErrNullPointer);
    EXPECT_EQ(value.Load(nullptr, 63, false, false), ErrNullPointer);
    // After all these refusals the value still holds 5 and 6.
    EXPECT_EQ(saved(value, 11u), "0506");

    // Numbers of double width can be loaded; what does not fit the halves is not written.
    ASSERT_EQ(value.Load(bytes.data(), 128, 0u), Ok);
    // Each number now has 64 bytes, of which format 0 writes the low 32. The trimmed format 1
    // would need all of them and fails.
    EXPECT_EQ(saved(value, 0u), toHex(Bytes(64, 1)));
    EXPECT_EQ(saved(value, 1u), "-6 " + std::string(128, '0'));
    // Loading no bytes succeeds and makes both numbers zero, which format 1 refuses to save and
    // format 11 does not.
    ASSERT_EQ(value.Load(bytes.data(), 0, 0u), Ok);
    EXPECT_EQ(saved(value, 1u), "-24 " + std::string(128, '0'));
    EXPECT_EQ(saved(value, 11u), "0000");
    // Format 1 writes s first, so 0403 is already in the buffer when the zero r is refused.
    EXPECT_EQ(saved(signature(256, {{0}}, {{0x0304}}), 1u), "-24 0403" + std::string(124, '0'));
}

TEST(SignatureValue, AsksForTheFullBuffer) {
    const auto value = signature(163, {{1}}, {{2}});
    Bytes out(42, 0xee);
    std::size_t len = 0;
    // The needed length, two halves of 21 bytes for 163 bits, is reported even without a buffer
    // and for a format that is refused elsewhere.
    EXPECT_EQ(value.Save(nullptr, len, 15u), ErrNullPointer);
    EXPECT_EQ(len, 42u);
    len = 41;
    // Two bytes would do for this trimmed layout, yet the buffer must have room for the full one.
    EXPECT_EQ(value.Save(out.data(), len, 11u), ErrBadLength);
    EXPECT_EQ(len, 42u);
    EXPECT_EQ(out, Bytes(42, 0xee));
}

TEST(SignatureValue, Ed448HasHalvesOf57Bytes) {
    // The top limb of s starts at bit 448, so its 0x80 is the 57th byte, which halves of 56 bytes
    // would lose.
    auto value = signature(448, {{1}}, {{2, 0, 0, 0, 0, 0, 0, 0x80}});
    const std::string s = "02" + std::string(110, '0') + "80";
    EXPECT_EQ(saved(value, 7u), wide("01", 57, false) + s);
    EXPECT_EQ(saved(value, 8u), s + wide("01", 57, false));
    EXPECT_EQ(saved(value, false, true), saved(value, 9u));
    EXPECT_EQ(saved(value, true, true), "80" + std::string(110, '0') + "02" + wide("01", 57, true));
    EXPECT_EQ(saved(value, 0u), "-7 " + std::string(228, '0'));
    std::size_t len = 113;
    Bytes out(114);
    // The order of the checks shows here: a zero number is reported before the short buffer, with
    // len unchanged, and the short buffer before format 0, which this size does not have.
    EXPECT_EQ(signature(448, {{0}}, {{1}}).Save(out.data(), len, 0u), ErrZeroValue);
    EXPECT_EQ(len, 113u);
    EXPECT_EQ(value.Save(out.data(), len, 0u), ErrBadLength);
    EXPECT_EQ(len, 114u);

    const Bytes bytes(258, 3);
    EXPECT_EQ(value.Load(bytes.data(), 114, 0u), ErrBadFormat);
    EXPECT_EQ(value.Load(bytes.data(), 226, 9u), ErrBadLength);
    EXPECT_EQ(value.Load(bytes.data(), 255, 9u), ErrZeroValue);
    ASSERT_EQ(value.Load(bytes.data(), 114, 9u), Ok);
    EXPECT_EQ(saved(value, 7u), toHex(Bytes(114, 3)));
}
