/*
 * Settles how a message ends, steered by the mode's facts. checkEnd refuses an impossible end
 * before anything is processed, finish pads and encrypts the rest, and removePadding finds where
 * decrypted text stops.
 */
#include "cipher/mode.h"

#include <string.h>

#include "cipher/padding.h"

namespace velkor {

int CipherMode::checkEnd(std::size_t len, unsigned padType) const {
    if (padType > lastPaddingType)
        return ErrUnknownAlgorithm;
    // Padding can complete a block only in encryption: with blocks of 16, 20 bytes are refused in
    // decryption whatever the type.
    if (facts.ending == Ending::block && len % facts.blockSize > 0 &&
        (padType == padding::NONE || !m_encrypts))
        return ErrBadLength;
    // A FORCE type can add a block to whole blocks, so room for at least one byte beyond len is
    // asked.
    const bool isLonger = padType >= padding::PKCS7_FORCE && facts.ending != Ending::tagged;
    return hasRoom(len + isLonger) ? Ok : ErrBadLength;
}

std::size_t CipherMode::finish(unsigned char* out, const unsigned char* in, std::size_t len,
                               std::size_t lastBits, unsigned padType) {
    unsigned char block[256];
    markStack();
    const std::size_t outLen =
        pad(block, facts.blockSize, in, len, lastBits, padType, facts.ending != Ending::stream);
    if (outLen == 0)
        return 0;
    encrypt(block, block, 1); // a keystream that decrypts is the one that encrypts
    memcpy(out, block, outLen);
    // Unused bits are cleared after encryption: for lastBits 3 the last byte is masked with 0xe0.
    if (padType == padding::NONE)
        out[outLen - 1] = leadingBits(out[outLen - 1], lastBits);
    return outLen;
}

int CipherMode::removePadding(std::size_t& outLen, std::size_t& lastBits, unsigned char* buf, std::size_t len,
                              unsigned padType) const {
    if (facts.ending == Ending::tagged) {
        outLen = len;
        lastBits = 8;
        return Ok;
    }
    return velkor::removePadding(outLen, lastBits, buf, len, padType);
}

} // namespace velkor
