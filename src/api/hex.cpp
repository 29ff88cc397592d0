/*
 * Converts between bytes and hexadecimal text, with optional reversal, separators and line breaks.
 * The version of byte2hexStr for a plain buffer builds the text through the one for strings and
 * predicts its length when asked with a null buffer.
 */
#include <velkor/hex.h>

#include <string.h>

/// 0 to 9, a to f and A to F, and some value for every other character.
static unsigned digit(char c) { return static_cast<signed char>(c) <= '9' ? c & 15 : (c - 0x57) & 15; }

void hexStr2byte(const char* text, unsigned char* bytes, unsigned long* count) {
    const std::size_t len = text ? strlen(text) : 0;
    *count = (len + 1) / 2;
    if (!bytes || len == 0)
        return;
    // A lone first digit becomes a byte of its own, so the rest splits into pairs: "ABC" gives 0A
    // BC.
    if (len % 2 != 0)
        *bytes++ = static_cast<unsigned char>(digit(*text++));
    for (; *text; text += 2)
        *bytes++ = static_cast<unsigned char>(digit(text[0]) << 4 | digit(text[1]));
}

int byte2hexStr(const unsigned char* bytes, unsigned long n, std::string& text, bool reverse, bool breaks,
                char separator) {
    if (!bytes)
        return 0;
    std::string result;
    for (unsigned long i = 0; i < n; ++i) {
        // A break comes before bytes 16, 32 and so on, but in reverse order not before the last
        // one: 17 bytes make two lines forwards and one line reversed.
        if (breaks && i > 0 && i % 16 == 0 && !(reverse && i == n - 1))
            result += '\n';
        const unsigned char byte = bytes[reverse ? n - 1 - i : i];
        result += "0123456789ABCDEF"[byte >> 4];
        result += "0123456789ABCDEF"[byte & 15];
        if (static_cast<signed char>(separator) > 0)
            result += separator;
    }
    text.swap(result);
    return 1;
}

int byte2hexStr(const unsigned char* bytes, unsigned long n, char* text, unsigned long* size, bool reverse,
                bool breaks, char separator) {
    if (!text) {
        // Mirrors the breaks of the loop above: 33 bytes give 2 forwards and 1 reversed. The test
        // n > reverse keeps the unsigned subtraction from wrapping.
        const unsigned long lines = breaks && n > reverse ? (n - 1 - reverse) / 16 : 0;
        *size = n * (static_cast<signed char>(separator) > 0 ? 3 : 2) + lines + 1;
        return 1;
    }
    static const unsigned char none = 0;
    std::string result;
    if (!byte2hexStr(n == 0 ? &none : bytes, n, result, reverse, breaks, separator) || *size <= result.size())
        return 0;
    memcpy(text, result.c_str(), result.size() + 1);
    *size = result.size() + 1;
    return 1;
}
