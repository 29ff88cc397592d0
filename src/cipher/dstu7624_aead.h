/*
 * Builds two authenticated modes on a block cipher, both of which encrypt with a counter
 * keystream: one hashes the ciphertext with a polynomial hash, the other chains the plaintext
 * through the cipher itself. init starts the registers and takes in the associated data, so the
 * parameters have to be set before it. encrypt and decrypt then process whole blocks, and finish
 * handles the remaining bytes and leaves the tag in m.tag. Keystream position and authentication
 * state carry over from call to call, so the blocks must come in message order.
 */
#pragma once

#include <string.h>

#include <velkor/cipher.h>

#include "cipher/dstu7624.h"
#include "cipher/modes.h"
#include "cipher/padding.h"
#include "cipher/polynomial_hash.h"

namespace velkor {

// init resets the hash and both counts, and each later call moves them on. The counts are in bits
// and go into the last block that is hashed.
template <class Core>
struct Dstu7624GcmRegisters {
    CounterRegisters<Core> keystream;
    PolynomialHash<Core::blockSize> hash;
    std::uint64_t dataBits, textBits;
    unsigned char tag[Core::blockSize];
};

/// GCM of DSTU 7624:2014. The tag is the encrypted hash of a message of whole blocks, but the bare hash of
/// any other: peers expect it so, although it gives the hash key away.
template <BlockCipher Core>
class T_DSTU7624_GCM final : public TaggedMode<Core, Dstu7624GcmRegisters<Core>> {
    using Base = TaggedMode<Core, Dstu7624GcmRegisters<Core>>;
    using Base::m;
    using Base::m_core;
    static constexpr std::size_t size = Core::blockSize;

public:
    T_DSTU7624_GCM() : Base({size, size, Ending::tagged}) {}

    int init(const void* iv, std::size_t len) override {
        // The IV is required here and has to fill exactly one block.
        if (!iv || len != size)
            return ErrBadLength;
        m.keystream.start(m_core, iv);
        // The key of the hash is the encryption of a block of zeros.
        unsigned char block[size] = {};
        m_core.encrypt(block, block, 1);
        m.hash.start(block);

        const SecureBuffer& data = m_core.authParams().associatedData;
        // With 16-byte blocks, 20 bytes of data give whole = 16 and tail = 4; the tail is padded
        // to a block of its own. dataBits still counts the 20 bytes alone, 160 bits.
        const std::size_t tail = data.size() % size, whole = data.size() - tail;
        m.hash.absorb(data.data(), whole / size);
        if (tail > 0) {
            pad(block, size, data.data() + whole, tail, 8, padding::DSTU7624, false);
            m.hash.absorb(block, 1);
        }
        m.dataBits = 8 * data.size();
        m.textBits = 0;
        return Ok;
    }

    /// The padding type completes the last block for the hash alone.
    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t lastBits,
                       unsigned padType) override {
        if (len > 0) {
            // len may be at most one block. The work is done in text, and out is written only
            // after in has been read for the hash, so the two may be the same buffer.
            unsigned char text[size] = {}, hashed[size];
            memcpy(text, in, len);
            // The unused low bits are cleared before encryption here, and for decryption only
            // after the keystream has been applied, since they mean nothing until then.
            if (this->encrypts())
                text[len - 1] = leadingBits(text[len - 1], lastBits);
            m.keystream.crypt(m_core, text, text, 1);
            pad(hashed, size, this->encrypts() ? text : in, len, lastBits, padType, false);
            m.hash.absorb(hashed, 1);
            m.textBits += 8 * len;
            if (!this->encrypts())
                text[len - 1] = leadingBits(text[len - 1], lastBits);
            memcpy(out, text, len);
        }
        // Each length takes eight bytes at the start of its half; in blocks above 16 bytes the
        // rest of each half stays zero.
        unsigned char lengths[size] = {};
        store(lengths, m.dataBits);
        store(lengths + size / 2, m.textBits);
        m.hash.add(lengths);
        m.hash.copyValue(m.tag);
        if (len == 0)
            m_core.encrypt(m.tag, m.tag, 1);
        return len;
    }

protected:
    // The hash covers the ciphertext in both directions, so it follows the keystream here.
    void encrypt(void* out, const void* in, std::size_t n) override {
        m.keystream.crypt(m_core, out, in, n);
        m.hash.absorb(out, n);
        m.textBits += 8 * size * n;
    }
    // The hash comes first, because writing out may overwrite the ciphertext in in.
    void decrypt(void* out, const void* in, std::size_t n) override {
        m.hash.absorb(in, n);
        m.keystream.crypt(m_core, out, in, n);
        m.textBits += 8 * size * n;
    }
};

// mac is the running chain value over header, associated data and plaintext; tag receives it once
// it has been encrypted.
template <class Core>
struct Dstu7624CcmRegisters {
    CounterRegisters<Core> keystream;
    unsigned char mac[Core::blockSize], tag[Core::blockSize];
};

/// CCM of DSTU 7624:2014: CBC-MAC over the plaintext; the tag is encrypted after it.
template <BlockCipher Core>
class T_DSTU7624_CCM final : public TaggedMode<Core, Dstu7624CcmRegisters<Core>> {
    using Base = TaggedMode<Core, Dstu7624CcmRegisters<Core>>;
    using Base::m;
    using Base::m_core;
    static constexpr std::size_t size = Core::blockSize;

public:
    T_DSTU7624_CCM() : Base({size, size, Ending::stream}) {}

    int init(const void* iv, std::size_t len) override {
        if (!this->takesIv(iv, len))
            return ErrBadLength;
        const AuthParams& params = m_core.authParams();
        if (params.lengthField == 0)
            return ErrMissingParam;
        // A field of one to eight bytes; the standard's examples also write widths between.
        if (params.lengthField < 4 || params.lengthField > 67)
            return ErrBadParamValue;
        // Widths are rounded to whole bytes: 4 to 11 give 1, 12 to 19 give 2, 32 gives 4 and 64 to
        // 67 give 8.
        const std::size_t width = (params.lengthField - 4) / 8 + 1;
        const SecureBuffer& data = params.associatedData;

        unsigned char nonce[size] = {}, block[size];
        if (iv)
            memcpy(nonce, iv, size);
        // The first block is the nonce with its end replaced by the message length and a flag
        // byte. With 16-byte blocks and width 4, nonce bytes 0 to 10 remain, the length takes 11
        // to 14 and the flags 15. A 16-byte tag with associated data gives 3 | 3 << 4 | 1 << 7 =
        // 0xb3.
        memcpy(block, nonce, size);
        memcpy(block + size - 1 - width, &params.messageLength, width);
        block[size - 1] =
            static_cast<unsigned char>((width - 1) | tagCode(params.tagSize) << 4 | !data.empty() << 7);
        memset(m.mac, 0, size);
        authenticate(block, 1);

        // The length of the associated data shares its block with what would begin the last one, if that
        // fits.
        const std::uint64_t dataLength = data.size();
        // For size 16 and width 4, 20 bytes of data leave a rest of 4, which fits: the first 4
        // bytes join the length and one whole block follows. Of 30 bytes the rest of 14 exceeds
        // 12, so the length stands alone and the rest comes last, filled with zeros.
        const std::size_t rest = data.size() % size, first = rest <= size - width ? rest : 0;
        memset(block, 0, size);
        memcpy(block, &dataLength, width);
        if (first > 0)
            memcpy(block + size - first, data.data(), first);
        authenticate(block, 1);
        authenticate(data.data() + first, (data.size() - first) / size);
        if (rest > first) {
            memset(block, 0, size);
            memcpy(block, data.data() + data.size() - rest, rest);
            authenticate(block, 1);
        }
        // The counter starts from the nonce in full, not from the block that gave up its end to
        // the length and flags.
        m.keystream.start(m_core, nonce);
        return Ok;
    }

    // A message may end at any length; finish reads neither the padding type nor the bits of the
    // last byte.
    int checkEnd(std::size_t, unsigned) const override { return Ok; }

    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t,
                       unsigned) override {
        // The keystream runs on from the text into the tag.
        unsigned char keystream[2 * size] = {}, text[size];
        // Encrypting zeros yields the bare keystream. With len = 5, a 16-byte tag and 16-byte
        // blocks, (5 + 16 + 15) / 16 = 2 blocks are made, and the tag uses the bytes from 5 on.
        m.keystream.crypt(m_core, keystream, keystream, (len + this->tagSize() + size - 1) / size);
        if (len > 0) {
            xorBytes(out, in, keystream, len);
            pad(text, size, this->encrypts() ? in : out, len, 8, padding::DSTU7624, false);
            authenticate(text, 1);
        }
        xorBytes(m.tag, m.mac, keystream + len, size);
        return len;
    }

protected:
    // The MAC needs the plaintext, so it runs before the keystream can overwrite it; decrypt has
    // the plaintext only afterwards and reverses the order.
    void encrypt(void* out, const void* in, std::size_t n) override {
        authenticate(static_cast<const unsigned char*>(in), n);
        m.keystream.crypt(m_core, out, in, n);
    }
    void decrypt(void* out, const void* in, std::size_t n) override {
        m.keystream.crypt(m_core, out, in, n);
        authenticate(static_cast<const unsigned char*>(out), n);
    }

private:
    // Continues the chain from m.mac, so a run of blocks may be split over calls at will. It reads
    // whole blocks only; callers fill up a shorter end first.
    void authenticate(const unsigned char* blocks, std::size_t n) {
        for (; n > 0; --n, blocks += size) {
            xorBytes(m.mac, m.mac, blocks, size);
            m_core.encrypt(m.mac, m.mac, 1);
        }
    }

    // Gives 2 for 8 bytes, then 3, 4, 5 and 6 for 16, 32, 48 and 64, and 0 for other lengths. The
    // code thus fits the three bits below the flag for associated data.
    static unsigned tagCode(std::size_t bytes) {
        return bytes == 8 ? 2 : bytes > 0 && bytes <= 64 && bytes % 16 == 0 ? unsigned(bytes / 16) + 2 : 0;
    }
};

} // namespace velkor
