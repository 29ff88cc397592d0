#pragma once

#include <velkor/cipher.h>

namespace velkor {

constexpr unsigned lastPaddingType = padding::COUNT_FORCE;

/// The types that mark the end of a message by a 1 bit.
constexpr bool isBitPadding(unsigned type) {
    return type == padding::FIPS80038A || type == padding::DSTU7624 || type == padding::FIPS80038A_FORCE ||
           type == padding::DSTU7624_FORCE;
}

/// Keeps the bits leading bits of byte, all of them for a multiple of 8.
constexpr unsigned char leadingBits(unsigned char byte, std::size_t bits) {
    return bits % 8 == 0 ? byte : byte & static_cast<unsigned char>(0xff00 >> bits % 8);
}

/// Builds the last block of a message from its last len < blockSize bytes, of which the last one holds
/// lastBits leading bits (a multiple of 8 for all). Returns how many bytes of the encrypted block to write:
/// len without padding, else blockSize, or 0 when the message needs no further block. addsBlock: the FORCE
/// types complete a message of whole blocks by a block of padding.
std::size_t pad(unsigned char* block, std::size_t blockSize, const void* in, std::size_t len,
                std::size_t lastBits, unsigned type, bool addsBlock);

/// Finds the end of the message in len decrypted bytes: 0, -34 or, for an unknown type, -13. Only as much of
/// the padding is checked as it takes to find its length: peers fill the rest as they like, and a stricter
/// check would tell an attacker more about the plaintext.
int removePadding(std::size_t& outLen, std::size_t& lastBits, unsigned char* buf, std::size_t len,
                  unsigned type);

} // namespace velkor
