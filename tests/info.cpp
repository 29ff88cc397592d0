/*
 * Pins down the library's text functions: information texts chosen by number, and hex in both
 * directions. They share a pattern, where a call with a null buffer tells the size and a second
 * call fills a buffer of that size. They differ in what they return for it, and in whether a
 * buffer that is too short makes them report the size needed.
 */
#include <gtest/gtest.h>

#include <velkor/velkor.h>

using namespace velkor;

TEST(Info, AnswersEveryType) {
    const char* const texts[] = {"Unknown Info",
                                 VELKOR_VERSION,
                                 "Velkor",
                                 "Norvex - Velkor",
                                 "x86-64 OpenMP",
                                 "Velkor v" VELKOR_VERSION,
                                 "Norvex - Velkor v" VELKOR_VERSION,
                                 "x86-64",
                                 "Linux x86-64",
                                 "Unknown Info"};
    // Types 0 and 9 lie outside the known range and give the fallback text.
    for (unsigned long type = 0; type < 10; ++type) {
        std::string text(100, '#');
        unsigned long size = text.size();
        EXPECT_EQ(getTVRKLibInfo(type, &text[0], &size), Ok);
        EXPECT_EQ(text.substr(0, size), texts[type]);
        EXPECT_EQ(text.substr(size), std::string(100 - size, '#'));
        // One byte too few is refused, but size comes back as the length needed, and a null buffer
        // reports it in the same way. No terminator is counted or written.
        const unsigned long needed = size--;
        EXPECT_EQ(getTVRKLibInfo(type, &text[0], &size), ErrBadLength);
        EXPECT_EQ(size, needed);
        size = 0;
        EXPECT_EQ(getTVRKLibInfo(type, nullptr, &size), ErrNullPointer);
        EXPECT_EQ(size, needed);
    }
    // The combined value is 0 only if each of these calls returns 0.
    EXPECT_EQ(isSSE2() | isAESNI() | isCLMulNI() | isRdSeedNI() | isRdRndNI() | isADX() | isSHANI() |
                  scaleCPU(),
              0);
}

TEST(Hex, ReadsDigitsInPairs) {
    // With an odd count the first digit stands alone: 1AB is 01 AB. Other characters are not
    // skipped but take a digit's place, so 01:AB is read as 0, then 1 with the colon, then AB.
    // That result starts with a null byte, hence the explicit length.
    const std::pair<const char*, std::string> cases[] = {{"01abFF", "\x01\xab\xff"},
                                                         {"1AB", "\x01\xab"},
                                                         {"A", "\x0a"},
                                                         {"", ""},
                                                         {"zz", "\x33"},
                                                         {"01:AB", std::string("\0\x13\xab", 3)}};
    for (const auto& [text, expected] : cases) {
        unsigned char bytes[8];
        unsigned long count = 99;
        hexStr2byte(text, nullptr, &count);
        EXPECT_EQ(count, expected.size());
        hexStr2byte(text, bytes, &count);
        EXPECT_EQ(std::string(bytes, bytes + count), expected) << text;
    }
    unsigned long count = 99;
    hexStr2byte(nullptr, nullptr, &count);
    EXPECT_EQ(count, 0u);
}

TEST(Hex, WritesWithOrderLinesAndSeparator) {
    unsigned char bytes[64];
    for (int i = 0; i < 64; ++i)
        bytes[i] = static_cast<unsigned char>(i);
    // Lines break after 16 bytes and only if more follow, but in reverse order 17 bytes stay on
    // one line and 18 break. A separator follows the last byte too, and char(0x80) counts as none.
    const struct {
        unsigned long n;
        bool reverse, breaks;
        char separator;
        std::string text;
    } cases[] = {
        {0, false, true, ':', ""},
        {3, false, false, ':', "00:01:02:"},
        {3, true, true, ' ', "02 01 00 "},
        {3, false, false, char(0x80), "000102"},
        {16, false, true, 0, "000102030405060708090A0B0C0D0E0F"},
        {17, false, true, 0, "000102030405060708090A0B0C0D0E0F\n10"},
        {17, true, true, 0, "100F0E0D0C0B0A09080706050403020100"},
        {18, true, true, 0, "11100F0E0D0C0B0A0908070605040302\n0100"},
    };
    for (const auto& c : cases) {
        std::string text;
        EXPECT_EQ(byte2hexStr(bytes, c.n, text, c.reverse, c.breaks, c.separator), 1);
        EXPECT_EQ(text, c.text);
    }
    // The size asked for beforehand is the size used.
    for (unsigned long n = 0; n <= 64; ++n)
        for (int options = 0; options < 8; ++options) {
            const bool reverse = options & 1, breaks = options & 2;
            const char separator = options & 4 ? ',' : '\0';
            unsigned long size = 0;
            EXPECT_EQ(byte2hexStr(nullptr, n, nullptr, &size, reverse, breaks, separator), 1);
            std::string text(size, '#');
            // A buffer one byte short must stay untouched, and used unchanged. size includes the
            // terminator, so it is at least 1 and the subtraction can't wrap.
            unsigned long used = size - 1;
            EXPECT_EQ(byte2hexStr(bytes, n, &text[0], &used, reverse, breaks, separator), 0);
            EXPECT_EQ(text, std::string(size, '#'));
            EXPECT_EQ(used, size - 1);
            used = size;
            EXPECT_EQ(byte2hexStr(bytes, n, &text[0], &used, reverse, breaks, separator), 1);
            EXPECT_EQ(used, size);
            EXPECT_EQ(text.find('\0'), size - 1);
        }
    unsigned long size = 100;
    char text[100];
    // For no bytes at a null pointer the buffer form succeeds, while the string form returns 0 and
    // keeps the old text.
    EXPECT_EQ(byte2hexStr(nullptr, 0, text, &size, false, false, 0), 1);
    EXPECT_EQ(byte2hexStr(nullptr, 1, text, &size, false, false, 0), 0);
    std::string string = "old";
    EXPECT_EQ(byte2hexStr(nullptr, 0, string, false, false, 0), 0);
    EXPECT_EQ(string, "old");
}
