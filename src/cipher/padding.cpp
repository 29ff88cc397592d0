/*
 * Builds and takes apart the last block of a message. pad writes the filler that the type asks for
 * behind the remaining bytes, and removePadding reads the length of the message back from the
 * decrypted end, in bytes and, for the bit paddings, in bits.
 */
#include "cipher/padding.h"

#include <bit>
#include <string.h>

#include <velkor/status.h>

namespace velkor {

using Byte = unsigned char;

std::size_t pad(Byte* block, std::size_t blockSize, const void* in, std::size_t len, std::size_t lastBits,
                unsigned type, bool addsBlock) {
    // Without remaining bytes a block arises only for a FORCE type in a mode that allows it;
    // otherwise block is left untouched.
    if (len == 0 && !(addsBlock && type >= padding::PKCS7_FORCE))
        return 0;
    if (len > 0)
        memcpy(block, in, len);
    Byte* const filler = block + len;
    const std::size_t missing = blockSize - len;
    // This alone completes the ZEROS types, and X923 and the bit paddings rely on it for the bytes
    // they do not set.
    memset(filler, 0, missing);
    switch (type) {
    case padding::NONE:
        return len;
    case padding::ZEROS:
    case padding::ZEROS_FORCE:
        break;
    case padding::PKCS7:
    case padding::COUNT:
    case padding::PKCS7_FORCE:
    case padding::COUNT_FORCE:
        // 13 bytes in a block of 16 are followed by 3, 3, 3; COUNT_MINUS_ONE below gives 2, 2, 2.
        memset(filler, int(missing), missing);
        break;
    case padding::COUNT_MINUS_ONE:
        memset(filler, int(missing - 1), missing);
        break;
    case padding::SPACES:
    case padding::SPACES_FORCE:
        memset(filler, ' ', missing);
        break;
    case padding::X923:
    case padding::X923_FORCE:
        filler[missing - 1] = Byte(missing);
        break;
    default: // the bit paddings
        // The 1 bit follows the last bit of the message. With whole bytes it opens a new byte,
        // 0x80; with lastBits 3 a last byte 0xa0 becomes 0xb0. For len 0 there is no byte before
        // filler to share.
        if (lastBits % 8 == 0 || len == 0)
            filler[0] = 0x80;
        else
            filler[-1] = leadingBits(filler[-1], lastBits) | Byte(0x80 >> lastBits % 8);
    }
    return blockSize;
}

namespace {

/// Length of buf without the last bytes that equal value.
std::size_t trimmed(const Byte* buf, std::size_t len, Byte value) {
    while (len > 0 && buf[len - 1] == value)
        --len;
    return len;
}

} // namespace

int removePadding(std::size_t& outLen, std::size_t& lastBits, Byte* buf, std::size_t len, unsigned type) {
    if (type > lastPaddingType)
        return ErrUnknownAlgorithm;
    // Set before the checks, so a padding error leaves an empty message of whole bytes.
    outLen = type == padding::NONE ? len : 0;
    lastBits = 8;
    if (type == padding::NONE)
        return Ok;
    const Byte last = len > 0 ? buf[len - 1] : 0;
    switch (type) {
    case padding::ZEROS:
    case padding::ZEROS_FORCE:
        // Zeros that belong to the message go too, and a buffer of nothing but zeros is an error.
        outLen = trimmed(buf, len, 0);
        return outLen > 0 ? Ok : ErrBadPadding;
    case padding::SPACES:
    case padding::SPACES_FORCE:
        outLen = trimmed(buf, len, last);
        return outLen > 0 ? Ok : ErrBadPadding;
    case padding::FIPS80038A:
    case padding::DSTU7624:
    case padding::FIPS80038A_FORCE:
    case padding::DSTU7624_FORCE: {
        const std::size_t marked = trimmed(buf, len, 0);
        if (marked == 0) {
            // No 1 bit was found. FIPS80038A_FORCE then takes the whole buffer as the message.
            if (type != padding::FIPS80038A_FORCE)
                return ErrBadPadding;
            outLen = len;
            return Ok;
        }
        Byte& marker = buf[marked - 1];
        // marked stops at a byte other than 0, so there is a 1 bit to find. 0xb0 has 4 zeros below
        // it: 3 bits are left and the byte becomes 0xa0. 0x80 leaves 0 bits, and the byte is
        // dropped.
        const int bits = 7 - std::countr_zero(marker);
        outLen = bits == 0 ? marked - 1 : marked;
        if (bits > 0) {
            lastBits = std::size_t(bits);
            marker = leadingBits(marker, lastBits);
        }
        return Ok;
    }
    default: {
        const std::size_t count = type == padding::COUNT_MINUS_ONE ? Byte(last + 1) : last;
        if (len == 0 || count > len)
            return ErrBadPadding;
        outLen = len - count;
        return Ok;
    }
    }
}

} // namespace velkor
