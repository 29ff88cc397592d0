/*
 * Checks the modes of DSTU 7624 through the cipher interface, mainly by working out the expected
 * bytes from another mode or from a second run. The key, the IV and the messages are fixed. One
 * cipher often serves several messages, and then a new Init or SetKey has to stand between them
 * wherever the state left by the last message must not carry over.
 */
#include "cipher.h"

#include <new>
#include <set>

using namespace velkor;

namespace {

constexpr unsigned kalyna = alg::DSTU7624_128_128;
const Bytes key = countingBytes(16), iv(16, 0x5a);

// Encrypts or decrypts whole blocks on their own, so that a test can repeat or undo a single step
// of another mode.
Bytes ecb(const Bytes& blocks, bool encrypt) {
    return finalBytes(*keyedCipher(cipherId(kalyna, mode::ECB), key, encrypt), blocks);
}

Bytes part(const Bytes& bytes, std::size_t from, std::size_t len) {
    return Bytes(bytes.begin() + long(from), bytes.begin() + long(from + len));
}

// b must be at least as long as a, which sets the length of the result.
Bytes operator^(Bytes a, const Bytes& b) {
    for (std::size_t i = 0; i < a.size(); ++i)
        a[i] ^= b[i];
    return a;
}

// The type of value decides the length that the cipher is told: 12u goes as 4 bytes, 32ul as 8
// where long has 64 bits.
template <class T>
int setParam(ISymCipher& cipher, unsigned n, T value) {
    return cipher.SetSpecParam(n, &value, sizeof value, 0);
}

// The 77s equal none of the expected results, so an output that was never written shows.
struct Unpadded {
    int code;
    std::size_t len = 77, lastBits = 77;
};

// RemovePadding may clear bits in the buffer but cannot shorten it; the length of the message
// comes back in len.
Unpadded unpad(ISymCipher& cipher, Bytes& buffer, unsigned type) {
    Unpadded r;
    r.code = cipher.RemovePadding(r.len, r.lastBits, buffer.data(), buffer.size(), type);
    return r;
}

// Of 21 bytes 5 remain for the second block, and they meet bytes 11 to 15 of the keystream, not 0
// to 4. That keystream is the encryption of the first ciphertext block. The last byte is encrypted
// whole although only 3 of its bits count.
TEST(Dstu7624Cfb, AlignsTheLastBlockToItsEnd) {
    const Bytes message = countingBytes(21);
    const Cipher cipher = keyedCipher(cipherId(kalyna, mode::CFB), key, true, iv);
    const Bytes encrypted = finalBytes(*cipher, message, {3, padding::NONE});
    const Bytes keystream = ecb(part(encrypted, 0, 16), true);
    EXPECT_EQ(part(encrypted, 16, 5), part(message, 16, 5) ^ part(keystream, 11, 5));

    // What a padded block decrypts to, with dataAt as the start of the data: behind the padding,
    // or 0 for the types that append 80 and zeros. 13 bytes leave 3 to fill, so the count is 03,
    // or 02 for type 8, which counts one less and gives 00 after 15 bytes. An empty message
    // becomes a whole block of padding.
    const struct {
        std::vector<unsigned> types;
        std::size_t len;
        const char* block;
        std::size_t dataAt = 0;
    } cases[] = {
        {{1, 7, 9, 15}, 13, "030303d0d0d0d0d0d0d0d0d0d0d0d0d0", 3},
        {{3, 11}, 13, "030000d0d0d0d0d0d0d0d0d0d0d0d0d0", 3},
        {{8}, 13, "020202d0d0d0d0d0d0d0d0d0d0d0d0d0", 3},
        {{4, 12}, 13, "000000d0d0d0d0d0d0d0d0d0d0d0d0d0", 3},
        {{5, 13}, 13, "202020d0d0d0d0d0d0d0d0d0d0d0d0d0", 3},
        {{2, 6, 10, 14}, 13, "d0d0d0d0d0d0d0d0d0d0d0d0d0800000"},
        {{8}, 15, "00d0d0d0d0d0d0d0d0d0d0d0d0d0d0d0", 1},
        {{11}, 0, "10000000000000000000000000000000", 16},
    };
    for (const auto& c : cases)
        for (unsigned type : c.types) {
            SCOPED_TRACE(type);
            const Cipher decrypting = keyedCipher(cipherId(kalyna, mode::CFB), key, false, iv);
            // Without the IV the shared cipher would go on from the block of the previous case.
            cipher->Init(iv.data(), iv.size());
            Bytes block = finalBytes(*decrypting, finalBytes(*cipher, Bytes(c.len, 0xd0), {8, type}));
            EXPECT_EQ(toHex(block), c.block);
            const Unpadded r = unpad(*cipher, block, type);
            EXPECT_EQ(r.code, Ok);
            EXPECT_EQ(part(block, c.dataAt, r.len), Bytes(c.len, 0xd0));
        }
    // No valid padding can be read from these: nothing but zeros, nothing but one repeated byte, a
    // count of 0x20 = 32 in a block of 16, and less than a block.
    Bytes zeros(16), repeated(16, 0x41), tooLong(16, 0x20), shorter(8);
    EXPECT_EQ(unpad(*cipher, zeros, padding::ZEROS).code, ErrBadPadding);
    EXPECT_EQ(unpad(*cipher, repeated, padding::SPACES).code, ErrBadPadding);
    EXPECT_EQ(unpad(*cipher, tooLong, padding::PKCS7).code, ErrBadPadding);
    EXPECT_EQ(unpad(*cipher, shorter, padding::ZEROS).code, ErrBadPadding);
}

// Without a new IV these modes go on from the last block.
TEST(Dstu7624, GoesOnWithoutAnIv) {
    for (unsigned m : {mode::CFB, mode::CTR, mode::XTS}) {
        const Cipher cipher = keyedCipher(cipherId(kalyna, m), key, true, iv);
        // In CTR zeros encrypt to the keystream itself, so the last ciphertext block is also the
        // last keystream block.
        const Bytes zeros(48), first = finalBytes(*cipher, zeros);
        ASSERT_EQ(cipher->Init(), Ok);
        const Bytes second = finalBytes(*cipher, zeros);
        const Cipher other = keyedCipher(cipherId(kalyna, m), key, true, part(first, 32, 16));
        EXPECT_EQ(second, finalBytes(*other, zeros)) << m;
    }
}

TEST(Dstu7624Gcm, LeavesTheTagOfAPartialLastBlockUnencrypted) {
    // The same ciphertext, once as a message that ends inside its block and once completed to a whole one,
    // has the same hash but for the length of the text, which stands in the second half of the length block.
    const unsigned id = aeadId(kalyna, mode::GCM);
    const Cipher cipher = keyedCipher(id, key, true, iv);
    const Bytes message(20, 0x33), encrypted = finalBytes(*cipher, message, {8, padding::DSTU7624});
    ASSERT_EQ(encrypted.size(), 36u);
    const Bytes completed = part(encrypted, 0, 20) + Bytes{0x80} + Bytes(11);

    // Encrypting the ciphertext under the same keystream gives the plaintext that leads to the completed
    // ciphertext.
    ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
    const Bytes plain = part(finalBytes(*cipher, completed), 0, 32);
    ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
    const Bytes whole = finalBytes(*cipher, plain);
    ASSERT_EQ(part(whole, 0, 32), completed);
    Bytes lengths(16);
    // The number of text bits stands little-endian from byte 8 on: 20 bytes are 160, or a0 00, and
    // 32 bytes are 256, or 00 01. The xor a0 01 exchanges one for the other.
    lengths[8] = 160 ^ (256 & 255);
    lengths[9] = 256 >> 8;
    // The tag of the whole message is an encrypted block, so it is decrypted before the lengths
    // are exchanged; the tag of the partial one is compared as it stands.
    EXPECT_EQ(part(encrypted, 20, 16), ecb(part(whole, 32, 16), false) ^ lengths);
}

// With cipherId the length given to FinalBytes for decryption covers the ciphertext alone, 40
// bytes, and the 12 bytes of the tag are read from behind it. So the buffer has to hold all 52.
TEST(Dstu7624Aead, FindsTheTagAfterTheInputOfClass1) {
    const Bytes message = countingBytes(40);
    for (unsigned m : {mode::GCM, mode::CCM}) {
        const Cipher cipher = makeCipher(cipherId(kalyna, m));
        ASSERT_EQ(setParam(*cipher, 7, 12u), Ok);
        ASSERT_EQ(setParam(*cipher, 8, 32ul), Ok);
        ASSERT_EQ(cipher->SetKey(key.data(), 128, true), Ok);
        ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
        const Bytes encrypted = finalBytes(*cipher, message);
        ASSERT_EQ(encrypted.size(), 52u);
        ASSERT_EQ(cipher->SetKey(key.data(), 128, false), Ok);
        ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
        Bytes out(40);
        std::size_t n = 0;
        EXPECT_EQ(cipher->FinalBytes(out.data(), n, encrypted.data(), 40), Ok);
        EXPECT_EQ(n, 40u);
        EXPECT_EQ(out, message);
        // Pieces of any length leave the tag no place after them.
        ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
        EXPECT_EQ(cipher->ProcessBytes(out.data(), n, encrypted.data(), 40), Ok);
        EXPECT_EQ(cipher->FinalBytes(out.data(), n, nullptr, 0), ErrBadLength);
    }
}

// A tag of 0 or 17 bytes is refused at once. A width for CCM is judged later: SetSpecParam takes 3
// and 68, and Init refuses them, just as it reports a missing width.
TEST(Dstu7624Aead, RefusesWhatCannotAuthenticate) {
    for (unsigned m : {mode::GCM, mode::CCM}) {
        const Cipher cipher = makeCipher(aeadId(kalyna, m));
        EXPECT_EQ(setParam(*cipher, 7, 0u), ErrBadParamValue);
        EXPECT_EQ(setParam(*cipher, 7, 17u), ErrBadParamValue);
        ASSERT_EQ(cipher->SetKey(key.data(), 128, false), Ok);
        EXPECT_EQ(cipher->Init(iv.data(), 15), ErrBadLength);
        if (m == mode::CCM) {
            EXPECT_EQ(cipher->Init(iv.data(), 16), ErrMissingParam);
            for (const unsigned long width : {3, 68}) {
                ASSERT_EQ(setParam(*cipher, 8, width), Ok);
                EXPECT_EQ(cipher->Init(iv.data(), 16), ErrBadParamValue);
            }
        }
        ASSERT_EQ(setParam(*cipher, 8, 32ul), Ok);
        ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
        // With aeadId the tag is part of the input: 15 bytes cannot hold one of 16, while 16 zeros
        // are an empty message with a wrong tag.
        finalBytes(*cipher, Bytes(15), {}, ErrBadLength);
        finalBytes(*cipher, Bytes(16), {}, ErrVerification);
    }
}

// Of 16k + 13 to 15 bytes of associated data the rest does not fit beside the length in one block.
TEST(Dstu7624Ccm, AuthenticatesAssociatedDataOfEveryLength) {
    // The set keeps equal tags once, so a lost last byte would lower the count: 48 lengths with 2
    // last bytes each make 96.
    std::set<Bytes> tags;
    for (std::size_t len = 1; len <= 48; ++len)
        for (const unsigned char last : {0, 1}) {
            const Cipher cipher = makeCipher(aeadId(kalyna, mode::CCM));
            Bytes data(len);
            data.back() = last;
            ASSERT_EQ(cipher->SetSpecParam(5, data.data(), len, 0), Ok);
            ASSERT_EQ(setParam(*cipher, 8, 32ul), Ok);
            ASSERT_EQ(cipher->SetKey(key.data(), 128, true), Ok);
            ASSERT_EQ(cipher->Init(iv.data(), 16), Ok);
            tags.insert(finalBytes(*cipher, {}));
        }
    EXPECT_EQ(tags.size(), 96u);
}

// After the message come its length in bits, little-endian in half a block, one set bit, zeros up
// to the end of the block and a further block of zeros. 18 bytes are 144 bits, hence 90 and seven
// zeros, then 80. After a partly used byte all this moves by bits: 39 bytes and 2 bits are 314 =
// 0x13a, so the bits 01 of 7f followed by 3a 01 give 4e 80 40, and the marker becomes 20.
TEST(Dstu7624KeyWrap, WritesLengthMarkerAndZerosAfterTheMessage) {
    const struct {
        unsigned cipher;
        Bytes message;
        std::size_t lastBits;
        Bytes wrapped;
    } cases[] = {
        {kalyna, {}, 8, Bytes(8) + Bytes{0x80} + Bytes(7 + 16)},
        {kalyna, Bytes(18, 7), 8, Bytes(18, 7) + fromHex("9000000000000000") + Bytes{0x80} + Bytes(5 + 16)},
        {kalyna, Bytes(39, 7) + Bytes{0x7f}, 2, Bytes(39, 7) + fromHex("4e8040000000000020") + Bytes(16)},
        {kalyna, Bytes(47, 7) + Bytes{0xff}, 1,
         Bytes(47, 7) + fromHex("bc80800000000000") + Bytes{0x40} + Bytes(8 + 16)},
        {alg::DSTU7624_256_256, Bytes(81, 7), 8,
         Bytes(81, 7) + fromHex("8802") + Bytes(14) + Bytes{0x80} + Bytes(30 + 32)},
    };
    for (const auto& c : cases) {
        const Bytes wrapKey = countingBytes(c.cipher == kalyna ? 16 : 32);
        const Cipher wrap = keyedCipher(cipherId(c.cipher, mode::KW_P), wrapKey, true);
        // KW_P has its own layout, so the padding type, here 99, must not matter.
        const Bytes wrapped = finalBytes(*wrap, c.message, {c.lastBits, 99});
        // The plain wrap of the same blocks is the same.
        const Cipher plain = keyedCipher(cipherId(c.cipher, mode::KW), wrapKey, true);
        EXPECT_EQ(wrapped, finalBytes(*plain, c.wrapped));

        const Cipher unwrap = keyedCipher(cipherId(c.cipher, mode::KW_P), wrapKey, false);
        Bytes back = finalBytes(*unwrap, wrapped);
        EXPECT_EQ(toHex(back), toHex(c.wrapped));
        const Unpadded r = unpad(*unwrap, back, 0);
        EXPECT_EQ(r.code, Ok);
        EXPECT_EQ(r.lastBits, c.lastBits % 8);
        ASSERT_EQ(r.len, c.message.size());
        if (c.lastBits == 8) {
            EXPECT_EQ(part(back, 0, r.len), c.message);
        } else {
            // For 2 bits the mask is 0xff00 >> 2 & 0xff = 0xc0. The byte was 4e before unpad, with
            // the start of the length in it, and must now be 40.
            EXPECT_EQ(back[r.len - 1], c.message.back() & (0xff00 >> c.lastBits & 0xff));
        }
        if (r.len > 0) {
            Bytes longer = c.wrapped;
            // This byte belongs to the length, which goes from 90 to 91 in the second case and no
            // longer fits the place of the marker.
            ++longer[r.len];
            EXPECT_EQ(unpad(*unwrap, longer, 0).code, ErrVerification);
        }
    }
}

// FinalBytes returns Ok for damaged input of whole blocks; it is RemovePadding that reports the
// damage, so its code has to be looked at before the result is used.
TEST(Dstu7624KeyWrap, RefusesDamageAndCutMessages) {
    for (unsigned m : {mode::KW, mode::KW_P}) {
        const Cipher wrap = keyedCipher(cipherId(kalyna, m), key, true);
        const Cipher unwrap = keyedCipher(cipherId(kalyna, m), key, false);
        Bytes wrapped = finalBytes(*wrap, countingBytes(32), {8, padding::DSTU7624}), givenUp(16);
        // A key that was given up does not go to the next recipient.
        ASSERT_EQ(wrap->ProcessBlocks(givenUp.data(), givenUp.data(), 1), Ok);
        ASSERT_EQ(wrap->SetKey(key.data(), 128, true), Ok);
        EXPECT_EQ(finalBytes(*wrap, countingBytes(32), {8, padding::DSTU7624}), wrapped);
        for (std::size_t i = 0; i < wrapped.size(); ++i) {
            wrapped[i] ^= 0x10;
            Bytes back = finalBytes(*unwrap, wrapped);
            EXPECT_EQ(unpad(*unwrap, back, padding::DSTU7624).code, ErrVerification);
            wrapped[i] ^= 0x10;
        }
        finalBytes(*unwrap, Bytes(33), {}, ErrBadLength);
        finalBytes(*unwrap, {}, {}, ErrBadLength);
        for (std::size_t len : {0, 15}) {
            Bytes cut(len);
            EXPECT_EQ(unpad(*unwrap, cut, padding::DSTU7624).code, ErrVerification);
        }
        // A marker whose length field would begin before the buffer, one of two bits, and keys from KW.
        for (Bytes other : {Bytes{0x80} + Bytes(31), Bytes{1, 2, 3, 24} + Bytes(7) + Bytes{0x81} + Bytes(20),
                            countingBytes(32) + Bytes(16), Bytes(48)})
            EXPECT_EQ(unpad(*unwrap, other, 0).code, m == mode::KW ? Ok : ErrVerification) << toHex(other);
    }
    // Plain KW pads only on request: 20 bytes are refused without padding and become 32 with
    // PKCS7, while DSTU7624 brings 18 bytes to 32 and adds a block.
    const Cipher wrap = keyedCipher(cipherId(kalyna, mode::KW), key, true);
    finalBytes(*wrap, Bytes(20), {8, padding::NONE}, ErrBadLength);
    finalBytes(*wrap, Bytes(20), {8, 16}, ErrUnknownAlgorithm);
    EXPECT_EQ(finalBytes(*wrap, {}), Bytes());
    EXPECT_EQ(finalBytes(*wrap, {}, {8, padding::DSTU7624}).size(), 16u);
    EXPECT_EQ(finalBytes(*wrap, Bytes(20), {8, padding::PKCS7}).size(), 32u);
    EXPECT_EQ(finalBytes(*wrap, Bytes(18), {8, padding::DSTU7624}).size(), 48u);
    unsigned char block[16];
    // 2^60 blocks of 16 bytes are 2^64 bytes, which wraps to 0 in 64 bits, so the call has to
    // throw before it relies on that product.
    EXPECT_THROW(wrap->ProcessBlocks(block, block, std::size_t(1) << 60), std::bad_alloc);
}

// A cipher with S-boxes 5x + 1 and a matrix that adds the last byte of a column to the others.
TEST(Dstu7624, TakesTablesOfTheCallerFromTheNextKeyOn) {
    // 5x + 1 permutes the byte values because 5 is odd, so each assignment can be turned round for
    // the inverse. The matrix applied twice adds the last byte twice, which cancels, so it serves
    // both directions.
    unsigned char sboxes[4][256], inverse[4][256], matrix[8][8] = {};
    for (int s = 0; s < 4; ++s)
        for (int x = 0; x < 256; ++x)
            inverse[s][static_cast<unsigned char>(5 * x + 1)] = static_cast<unsigned char>(x),
                                                          sboxes[s][x] =
                                                              static_cast<unsigned char>(5 * x + 1);
    for (int i = 0; i < 8; ++i)
        matrix[i][i] = matrix[i][7] = 1; // its own inverse
    const Cipher cipher = keyedCipher(cipherId(kalyna, mode::ECB), key, true);
    const Bytes message = countingBytes(48), usual = finalBytes(*cipher, message);
    const void* const tables[] = {sboxes, inverse, matrix, matrix};
    for (unsigned n = 0; n < 4; ++n) {
        EXPECT_EQ(cipher->SetSpecParam(n, tables[n], n < 2 ? 1023 : 65, 0), ErrBadLength);
        ASSERT_EQ(cipher->SetSpecParam(n, tables[n], n < 2 ? 1024 : 64, 0), Ok);
    }
    // The key was set before the tables, so they must not show until the next SetKey.
    EXPECT_EQ(finalBytes(*cipher, message), usual);
    ASSERT_EQ(cipher->SetKey(key.data(), 128, true), Ok);
    const Bytes encrypted = finalBytes(*cipher, message);
    EXPECT_NE(encrypted, usual);
    ASSERT_EQ(cipher->SetKey(key.data(), 128, false), Ok);
    EXPECT_EQ(finalBytes(*cipher, encrypted), message);
    cipher->Clear();
    ASSERT_EQ(cipher->SetKey(key.data(), 128, true), Ok);
    EXPECT_EQ(finalBytes(*cipher, message), usual);
}

} // namespace
