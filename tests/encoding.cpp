/*
 * Tests the message encodings that prepare a message for a public-key operation: known answers,
 * least sizes, noise, messages in pieces, recovered message parts, replaced hash tables and the
 * factory's error codes. make() turns an identifier into an object, set() gives it numbered
 * parameters, and encode(), decode() and verify() wrap its calls with buffers whose filling shows
 * what a failed call wrote. Parameters stay in an object from call to call, so several tests pair
 * the encoding object with a second one that was told less. The strings in KnownAnswers have the
 * lowest byte first, so headers known from the standards stand at their end.
 */
#include <array>

#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

using Encoding = Handle<IMEM>;

constexpr unsigned allHashes[] = {alg::GOST34311,    alg::SHA1,         alg::SHA224,      alg::SHA256,
                                  alg::SHA384,       alg::SHA512,       alg::SHA512_224,  alg::SHA512_256,
                                  alg::DSTU7564_256, alg::DSTU7564_384, alg::DSTU7564_512};

// A failed creation is recorded with EXPECT and not ASSERT, because GoogleTest's ASSERT macros
// can't be used in a function that returns a value. The caller then goes on with whatever the
// handle holds.
Encoding make(unsigned algId) {
    Encoding encoding;
    EXPECT_EQ(createMEMCtx(algId, encoding.out()), Ok) << std::hex << algId;
    return encoding;
}

/// What sets a parameter. An empty value has an address, too, as PSS wants it.
int set(IMEM& encoding, unsigned nParam, const Bytes& value, unsigned flags = 0) {
    return encoding.SetSpecParam(nParam, value.empty() ? &nParam : (const void*)value.data(), value.size(),
                                 flags);
}

// The 200 spare bytes leave room for rounding up and for results longer than the bits suggest:
// 1023 bits give 127 + 200 bytes here, and the EMSA1 result takes 128. On failure out keeps its
// full size.
int encode(IMEM& encoding, const Bytes& message, std::size_t bits, Bytes& out) {
    out.assign(bits / 8 + 200, 0xEE);
    std::size_t len = out.size();
    // An empty message still gets a non-null address, that of len, with size 0, so the call is
    // judged by its length and not refused for the pointer.
    const int code = encoding.Encode(message.empty() ? (const void*)&len : message.data(), message.size(),
                                     bits, out.data(), len);
    if (code == Ok)
        out.resize(len);
    return code;
}

// The buffer is one byte longer than the input, so it has an address even for empty input. After a
// failure it keeps that size and the filling 0xEE, which OaepRefusesEverythingAlike compares to
// show that nothing was written.
int decode(IMEM& encoding, const Bytes& encoded, std::size_t bits, Bytes& out) {
    out.assign(encoded.size() + 1, 0xEE);
    std::size_t len = out.size();
    const int code = encoding.Decode(encoded.data(), encoded.size(), bits, out.data(), len);
    if (code == Ok)
        out.resize(len);
    return code;
}

int verify(IMEM& encoding, const Bytes& message, const Bytes& encoded, std::size_t bits) {
    return encoding.Verify(message.data(), message.size(), encoded.data(), encoded.size(), bits);
}

// Asks the hash object itself, so the sizes of salts, seeds and least encodings in the tests
// follow the library instead of a second table.
std::size_t digestSize(unsigned hash) {
    Handle<IHash> object;
    EXPECT_EQ(createHashCtx(hashId(hash), object.out()), Ok);
    return object->GetDigestSize();
}

/// Every identifier of the factory, with salt, seed or padding set.
std::vector<Encoding> all() {
    std::vector<Encoding> encodings;
    // Combinations that the factory refuses are left out without a failure, since not every method
    // goes with every hash. The Factory test checks the final count, so a combination that gets
    // lost is noticed there.
    auto add = [&](unsigned algId) {
        Encoding encoding;
        if (createMEMCtx(algId, encoding.out()) == Ok)
            encodings.push_back(std::move(encoding));
    };
    for (const unsigned hash : allHashes) {
        // Relies on the method identifiers being consecutive from EMSA1 to OAEP. EME1 takes no
        // hash and is left out here, or it would be tried once per hash; it is added a single time
        // after the loops.
        for (unsigned method = alg::EMSA1; method <= alg::OAEP; ++method)
            if (method != alg::EME1)
                add(encodingId(method, hash));
        for (unsigned mode = mode::DSTU9041_256; mode <= mode::DSTU9041_768; ++mode)
            add(encodingId(alg::DSTU9041_ENCODING, hash, mode));
    }
    add(encodingId(alg::EME1, 0));
    for (const Encoding& encoding : encodings) {
        // The lowest byte of an identifier is the method and the next one the hash: 0x0B001286
        // gives 0x86 and 0x12. The shift binds tighter than the mask, so no parentheses are
        // needed.
        const unsigned method = encoding->GetAlgId() & 0xff, hash = encoding->GetAlgId() >> 8 & 0xff;
        if (method == alg::EMSA4 || method == alg::EMSR3 || method == alg::OAEP) {
            EXPECT_EQ(set(*encoding, 1, Bytes(digestSize(hash), 7)), Ok);
        }
        // EME1 has its padding in parameter 0. Its 8 bytes are counted in the least size that
        // LeastBits expects, so both places must change together.
        if (method == alg::EME1) {
            EXPECT_EQ(set(*encoding, 0, Bytes(8, 7)), Ok);
        }
    }
    return encodings;
}

} // namespace

TEST(Encoding, Vectors) {
    for (const Vector& vector : readVectors("encoding.vec")) {
        SCOPED_TRACE(vector.where);
        const auto algId = unsigned(vector.number("alg")), method = algId & 0xff;
        const std::size_t bits = vector.number("bits");
        const Bytes message = vector.bytes("message");
        Bytes encoded, out;
        // The reader goes without parameters 0 and 1, so what it needs of them has to come out of
        // the encoded bytes. A single object for both sides would hide a decoder that falls back
        // on the values set for encoding.
        const Encoding encoding = make(algId), reader = make(algId);
        for (unsigned nParam = 0; nParam < encoding->GetSpecParamCount(); ++nParam)
            if (const std::string name = "param" + std::to_string(nParam); vector.has(name)) {
                ASSERT_EQ(set(*encoding, nParam, vector.bytes(name)), Ok);
                if (nParam > 1) { // salt and seed are read
                    ASSERT_EQ(set(*reader, nParam, vector.bytes(name)), Ok);
                }
            }
        ASSERT_EQ(encode(*encoding, message, bits, encoded), Ok);
        EXPECT_EQ(toHex(encoded), vector.text("encoded"));
        EXPECT_EQ(verify(*reader, message, encoded, bits), Ok);

        const std::size_t half = message.size() / 2;
        // Encodes once more in two parts, which must give the same bytes. ErrNotSupported marks an
        // encoding that can't work in pieces, and messages of 0 or 1 byte have an empty first half
        // and are skipped.
        if (const int code = encoding->EncodeInit(message.data(), half);
            code != ErrNotSupported && half > 0) {
            std::size_t len = out.size();
            ASSERT_EQ(code, Ok);
            ASSERT_EQ(encoding->EncodeUpdate(message.data() + half, message.size() - half), Ok);
            // The buffer has exactly the size of the result from the single call, so the encoding
            // in pieces has to manage without spare room.
            out.assign(encoded.size(), 0);
            len = out.size();
            ASSERT_EQ(encoding->EncodeFinish(bits, out.data(), len), Ok);
            EXPECT_EQ(out, encoded);
        }
        // EMSR1 carries its parameter 1 in the encoding, and decoding returns that value instead
        // of the message. The message has to be given to the reader as parameter 2 first, because
        // Decode has no argument for it.
        const bool besides = method == alg::EMSR1;
        if (besides) {
            ASSERT_EQ(set(*reader, 2, message), Ok);
        }
        const int code = decode(*reader, encoded, bits, out);
        if (code != ErrNotSupported) {
            EXPECT_EQ(code, method == alg::OAEP && message.empty() ? ErrOutOfRange : Ok);
            EXPECT_EQ(toHex(out), vector.text(besides ? "param1" : "message"));
        }
        // A change, a byte less and one more are seen.
        for (std::size_t i = 0; i < encoded.size(); ++i) {
            // The same XOR twice restores the byte, so each round changes a single bit. Only a
            // negative code is asked for, as the reason depends on the byte hit, and a method that
            // can't decode passes with its ErrNotSupported.
            encoded[i] ^= 2;
            EXPECT_LT(verify(*reader, message, encoded, bits), 0) << i;
            EXPECT_LT(decode(*reader, encoded, bits, out), 0) << i;
            encoded[i] ^= 2;
        }
        encoded.push_back(1);
        EXPECT_LT(verify(*reader, message, encoded, bits), 0);
        // Takes off the byte just added and one more: 128 bytes have grown to 129 and are cut to
        // 127.
        encoded.resize(encoded.size() - 2);
        EXPECT_LT(verify(*reader, message, encoded, bits), 0);
        EXPECT_LT(decode(*reader, encoded, bits, out), 0);
    }
}

TEST(Encoding, KnownAnswers) {
    // SHA-1 of "abc" in reverse: the digest starts with a9 99 3e, and the encoding stores the
    // lowest byte first.
    const std::string abcSha1 = "9dd8d09c6cc2507871253eba6a810647363e99a9";
    const Bytes abc{'a', 'b', 'c'};
    // EMSA1 (0x86) keeps the leftmost bits of the digest as a number. Its first bytes are a9 99,
    // so 7 bits give a9 >> 1 = 54, and 13 bits give a999 >> 3 = 1533, stored as 33 15. With more
    // bits than the digest has, zeros follow up to whole bytes: 161 bits take 21 bytes. EMSA2
    // (0x87) and EMSA3 (0x88) fill 128 bytes; read from the end, EMSA3 is the familiar 00 01, ff
    // bytes, 00 and the DER header before the digest.
    const struct {
        unsigned algId;
        std::size_t bits;
        std::string encoded;
    } cases[] = {
        {0x0B001286, 160, abcSha1},
        {0x0B001286, 8, "a9"},
        {0x0B001286, 7, "54"},
        {0x0B001286, 1, "01"},
        {0x0B001286, 12, "990a"},
        {0x0B001286, 13, "3315"},
        {0x0B001286, 161, abcSha1 + "00"},
        {0x0B001286, 1023, abcSha1 + std::string(216, '0')},
        {0x0B001287, 1024, "cc33" + abcSha1 + "ba" + std::string(208, 'b') + "6b"},
        {0x0B001287, 1023, "cc33" + abcSha1 + "ba" + std::string(208, 'b') + "6b"},
        {0x0B001288, 1024,
         abcSha1 +
             "14040005"
             "1a02030e2b05060930213000" +
             std::string(180, 'f') + "0100"},
    };
    Bytes encoded;
    for (const auto& c : cases) {
        ASSERT_EQ(encode(*make(c.algId), abc, c.bits, encoded), Ok);
        EXPECT_EQ(toHex(encoded), c.encoded);
    }

    const Encoding eme1 = make(encodingId(alg::EME1, 0));
    EXPECT_EQ(encode(*eme1, abc, 128, encoded), ErrMissingParam);
    ASSERT_EQ(set(*eme1, 0, Bytes(8, 0xAA)), Ok);
    ASSERT_EQ(encode(*eme1, abc, 128, encoded), Ok);
    // Read from the end: 00 02, the 8 padding bytes of parameter 0, zeros, then the message. 128
    // bits are 16 bytes, and 2 + 8 + 3 are used, so 3 zeros are left between padding and message.
    EXPECT_EQ(toHex(encoded), "636261000000aaaaaaaaaaaaaaaa0200");

    const Encoding emsr1 = make(encodingId(alg::EMSR1, alg::SHA256));
    const Bytes text = fromHex("859eef2fd78aca00");
    ASSERT_EQ(set(*emsr1, 1, fromHex("308bdc4711")), Ok);
    ASSERT_EQ(set(*emsr1, 5, text), Ok);
    ASSERT_EQ(encode(*emsr1, text, 1024, encoded), Ok);
    EXPECT_EQ(toHex(encoded), "1147dc8b30c126b4e037bd36938c0117a90521a8e0c07b15efa75fba6d5c3126c9fe01f2a8");
    // Parameter 3 is the number of digest bytes to keep, as four bytes with the lowest first. With
    // 20 of 32 the leading digest bytes stay, so the 12 bytes that were stored right after
    // parameter 1 disappear from the result.
    ASSERT_EQ(set(*emsr1, 3, {20, 0, 0, 0}), Ok);
    ASSERT_EQ(encode(*emsr1, text, 1024, encoded), Ok);
    EXPECT_EQ(toHex(encoded), "1147dc8b300521a8e0c07b15efa75fba6d5c3126c9fe01f2a8");
    // With nothing of the digest there is nothing to verify.
    ASSERT_EQ(set(*emsr1, 3, Bytes(4)), Ok);
    ASSERT_EQ(encode(*emsr1, text, 1024, encoded), Ok);
    EXPECT_EQ(verify(*emsr1, text, encoded, 1024), ErrVerification);
    EXPECT_EQ(decode(*emsr1, encoded, 1024, encoded), ErrVerification);
    // 129 bytes are one more than 1024 bits can hold. Setting them succeeds, because the size is
    // known only to Encode, and that is where the error appears.
    ASSERT_EQ(set(*emsr1, 1, Bytes(129)), Ok);
    EXPECT_EQ(encode(*emsr1, text, 1024, encoded), ErrBadParamValue);
}

TEST(Encoding, LeastBits) {
    const Bytes message(3, 5);
    Bytes encoded, out;
    for (const Encoding& encoding : all()) {
        const unsigned method = encoding->GetAlgId() & 0xff, hash = encoding->GetAlgId() >> 8 & 0xff;
        // The hash byte of EME1 names no hash, so digestSize() must not be asked for it.
        const std::size_t h = method == alg::EME1 ? 0 : digestSize(hash);
        // Length of the DER header before the digest in EMSA3: 15 bytes for SHA-1 and 19 for the
        // SHA-2 hashes.
        const std::size_t info = hash == alg::SHA1 ? 15 : 19;
        std::size_t least = 0;
        switch (method) {
        case alg::EMSA1:
            least = 1;
            break;
        case alg::EMSA2:
            least = 8 * (h + 5);
            break;
        case alg::EMSA3:
            // Header and digest need 11 more bytes, and a partly used top byte counts as one. For
            // SHA-1 that is 15 + 20 + 11 = 46 bytes, reached from 8 * 45 + 1 = 361 bits on.
            least = 8 * (info + h + 10) + 1;
            break;
        case alg::EMSA4:
        case alg::EMSR3:
            // Salt and digest are both h bytes long, as all() sets the salt to the digest's size,
            // and two more bytes frame them.
            least = 8 * (2 * h + 2);
            break;
        case alg::EMSR1:
            least = 8 * h;
            break;
        case alg::EME1:
            least = 8 * (message.size() + 8 + 3);
            break;
        case alg::OAEP:
            least = 8 * (message.size() + 2 * h + 2);
            break;
        default:
            // Leaves the round of the outer loop, not just the switch: the DSTU 9041 encodings
            // have sizes fixed by their mode and are tested further down.
            continue;
        }
        SCOPED_TRACE(testing::Message() << std::hex << encoding->GetAlgId());
        EXPECT_EQ(encode(*encoding, message, least - 1, encoded), ErrBadKeySize);
        EXPECT_EQ(encode(*encoding, message, 0, encoded), ErrBadKeySize);
        // Nine sizes in a row bring every remainder of division by 8, and the first one a second
        // time with a byte more.
        for (std::size_t bits = least; bits < least + 9; ++bits) {
            ASSERT_EQ(encode(*encoding, message, bits, encoded), Ok);
            // EME1 wants a whole number of bytes back.
            EXPECT_EQ(verify(*encoding, message, encoded, method == alg::EME1 ? (bits + 7) / 8 * 8 : bits),
                      Ok)
                << bits;
        }
        std::size_t len = 0;
        if (method == alg::EME1 || method == alg::OAEP) {
            // With such a length, adding the overhead wraps around: for EME1, 2^64 - 4 plus 11 is
            // 7, which would seem to fit into 2048 bits. The refusal also has to come before the
            // message is read, as the buffer holds just 3 bytes.
            EXPECT_EQ(encoding->Encode(message.data(), ~0ul - 3, 2048, encoded.data(), len), ErrBadKeySize);
        }
    }
}

TEST(Encoding, NoiseOfAnyLengthIsRefused) {
    TestGenerator rng;
    const Bytes message(3, 5);
    Bytes out;
    for (const Encoding& encoding : all()) {
        SCOPED_TRACE(testing::Message() << std::hex << encoding->GetAlgId());
        for (std::size_t size = 0; size < 150; ++size) {
            Bytes noise;
            noise.reserve(150); // an empty one has an address, too
            noise.resize(size);
            rng.GetBuf(noise.data(), size);
            // Besides fitting and unrelated sizes these are values at which rounding up to bytes
            // goes wrong: ~0ul + 7 wraps around to 6, while ~0ul - 7 is the largest that still
            // doesn't wrap.
            for (const std::size_t bits : {0ul, 8 * size, 8 * size + 1, 2048ul, ~0ul, ~0ul - 7, 1ul << 63}) {
                // Every third size gets the trailer byte 0xBC of PSS in front and a zero top byte
                // at the end, so that noise also gets past these first checks and reaches the
                // deeper ones.
                if (size > 0 && size % 3 == 0) {
                    noise.front() = 0xBC;
                    noise.back() = 0;
                }
                EXPECT_LT(verify(*encoding, message, noise, bits), 0) << size << " " << bits;
                EXPECT_LT(decode(*encoding, noise, bits, out), 0) << size << " " << bits;
            }
        }
    }
}

TEST(Encoding, MessagesInPieces) {
    const Bytes message(5, 5);
    Bytes whole, out(128);
    std::size_t len = out.size();
    const Encoding encoding = make(encodingId(alg::EMSA2, alg::SHA256));
    // The pointer is checked before the state: null is reported as such even though no message has
    // been started.
    EXPECT_EQ(encoding->EncodeUpdate(nullptr, 0), ErrNullPointer);
    EXPECT_EQ(encoding->EncodeUpdate(message.data(), 0), ErrNotInitialised);
    EXPECT_EQ(encoding->EncodeFinish(1024, out.data(), len), ErrNotInitialised);
    for (const std::size_t first : {0, 2, 5}) {
        ASSERT_EQ(encoding->EncodeInit(message.data(), 3), Ok);
        ASSERT_EQ(encoding->EncodeInit(message.data(), first), Ok) << "starts again";
        // A refused start leaves the running message alone, which the matching result below
        // depends on.
        EXPECT_EQ(encoding->EncodeInit(nullptr, 0), ErrNullPointer);
        // The second part is read from the beginning again; that is harmless because all five
        // bytes are equal. With first = 5 it is a part of zero bytes.
        ASSERT_EQ(encoding->EncodeUpdate(message.data(), message.size() - first), Ok);
        // The least size here is 8 * (32 + 5) = 296 bits, so 295 fails by one. Neither this error
        // nor the short buffer after it may end the message, since the third EncodeFinish must
        // still succeed.
        EXPECT_EQ(encoding->EncodeFinish(295, out.data(), len), ErrBadKeySize);
        len = 127;
        EXPECT_EQ(encoding->EncodeFinish(1024, out.data(), len), ErrBadLength);
        // The failed call reports the length it needs, and the next call uses it unchanged.
        EXPECT_EQ(len, 128u);
        ASSERT_EQ(encoding->EncodeFinish(1024, out.data(), len), Ok);
        EXPECT_EQ(encoding->EncodeFinish(1024, out.data(), len), ErrNotInitialised);
        ASSERT_EQ(encode(*make(encoding->GetAlgId()), message, 1024, whole), Ok);
        EXPECT_EQ(out, whole);
    }
    // An empty message has a header of its own.
    ASSERT_EQ(encoding->EncodeInit(message.data(), 0), Ok);
    ASSERT_EQ(encoding->EncodeFinish(1024, out.data(), len), Ok);
    // The header is the last byte stored: 0x4B here, where the known answers for "abc" end with
    // 0x6B.
    EXPECT_EQ(out.back(), 0x4B);
    // Another operation ends the message instead of mixing with it.
    ASSERT_EQ(encoding->EncodeInit(message.data(), 3), Ok);
    EXPECT_EQ(verify(*encoding, message, whole, 1024), Ok);
    EXPECT_EQ(encoding->EncodeFinish(1024, out.data(), len), ErrNotInitialised);

    // The missing salt is reported at the start already, not after the whole message has been
    // taken in.
    for (const unsigned method : {alg::EMSA4, alg::EMSR3}) {
        const Encoding salted = make(encodingId(method, alg::SHA1));
        EXPECT_EQ(salted->EncodeInit(message.data(), 3), ErrMissingParam);
        EXPECT_EQ(encode(*salted, message, 1024, out), ErrMissingParam);
    }
}

TEST(Encoding, MessagePartInside) {
    const Bytes inside(11, 3), beside(50, 4);
    Bytes encoded, out;
    for (const unsigned hash : allHashes) {
        SCOPED_TRACE(hash);
        // Salt and digest of h bytes, two framing bytes and the part inside. For SHA-1 that makes
        // 2 * 20 + 2 + 11 = 53 bytes or 424 bits.
        const std::size_t h = digestSize(hash), least = 8 * (2 * h + 2 + inside.size());
        const Encoding signer = make(encodingId(alg::EMSR3, hash)),
                       reader = make(encodingId(alg::EMSR3, hash));
        ASSERT_EQ(set(*signer, 1, Bytes(h, 9)), Ok);
        ASSERT_EQ(set(*signer, 2, inside), Ok);
        EXPECT_EQ(encode(*signer, beside, least - 1, encoded), ErrBadKeySize);
        for (const std::size_t bits : {least, least + 1, least + 70}) {
            ASSERT_EQ(encode(*signer, beside, bits, encoded), Ok);
            // Decode has no argument for the part beside the encoding, so the reader gets it as
            // parameter 3, while Verify takes it as its message. The last step of a round sets a
            // wrong one, so it has to be set anew each time.
            ASSERT_EQ(set(*reader, 3, beside), Ok);
            ASSERT_EQ(decode(*reader, encoded, bits, out), Ok);
            EXPECT_EQ(out, inside);
            EXPECT_EQ(verify(*reader, beside, encoded, bits), Ok);
            EXPECT_EQ(verify(*reader, inside, encoded, bits), ErrVerification);
            EXPECT_EQ(verify(*make(encodingId(alg::EMSA4, hash)), beside, encoded, bits), ErrVerification);
            std::size_t len = 10;
            // A buffer of 10 bytes is too short for the 11 inside. The code for this is
            // ErrWeakKey, unlike the ErrBadLength of EncodeFinish, but the needed length is
            // reported in the same way.
            EXPECT_EQ(reader->Decode(encoded.data(), encoded.size(), bits, out.data(), len), ErrWeakKey);
            EXPECT_EQ(len, 11u);
            ASSERT_EQ(set(*reader, 3, inside), Ok);
            EXPECT_EQ(decode(*reader, encoded, bits, out), ErrVerification);
        }
    }
}

TEST(Encoding, OaepRefusesEverythingAlike) {
    const Encoding oaep = make(encodingId(alg::OAEP, alg::SHA256));
    Handle<IKDF> mgf;
    ASSERT_EQ(createKDFCtx(kdfId(alg::MGF1, alg::SHA256), mgf.out()), Ok);
    // From the top, the 128 bytes are a zero byte, the masked seed of 32 bytes and the masked data
    // block, which leaves 95.
    constexpr std::size_t size = 128, block = size - 33;
    ASSERT_EQ(set(*oaep, 1, Bytes(32, 7)), Ok);
    Bytes encoded, out;
    ASSERT_EQ(encode(*oaep, Bytes(20, 5), 8 * size, encoded), Ok);
    EXPECT_EQ(verify(*oaep, Bytes(20, 6), encoded, 0), ErrVerification);
    // The data block: 32 bytes for the label, 42 zeros, 01, the message.
    Bytes mask(block);
    ASSERT_EQ(mgf->DeriveKey(Bytes(32, 7).data(), 32, mask.data(), block), Ok);
    // Changes one byte of the data block and repairs the seed. The seed is masked with a value
    // derived from the masked block, so without the repair the decoder would find another seed,
    // unmask the whole block to noise and never get to the single check that is meant.
    auto change = [&](std::size_t at, std::uint8_t by) {
        // Builds the encoded message for the changed block.
        Bytes em(encoded.rbegin(), encoded.rend()), seedMask(32);
        // The block is masked by XOR, so a bit flipped in the masked byte is flipped in the clear
        // one, too.
        em[33 + at] ^= by;
        EXPECT_EQ(mgf->DeriveKey(em.data() + 33, block, seedMask.data(), 32), Ok);
        for (std::size_t i = 0; i < 32; ++i)
            em[1 + i] = seedMask[i] ^ 7;
        return Bytes(em.rbegin(), em.rend());
    };
    // Index 94 is the last byte of the message, which nothing inside the encoding protects: the 5
    // becomes a 4 and decoding succeeds.
    EXPECT_EQ(decode(*oaep, change(block - 1, 1), 0, out), Ok) << "another message";
    const Bytes untouched(size + 1, 0xEE);
    Bytes high = encoded;
    high.back() = 1;
    // These hit the top byte, both ends of the label's hash, the first and last zero at 32 and 73,
    // and the separator at 74, which turns from 01 into 03 or 80. The same code and an untouched
    // buffer keep the caller from telling which check failed.
    for (const Bytes& wrong : {high, change(0, 1), change(31, 0x80), change(32, 2), change(73, 0xFF),
                               change(74, 2), change(74, 0x81)}) {
        EXPECT_EQ(decode(*oaep, wrong, 0, out), ErrVerification);
        EXPECT_EQ(out, untouched);
        EXPECT_EQ(verify(*oaep, Bytes(20, 5), wrong, 0), ErrVerification);
    }
    // No separator at all: a block of zeros after the label.
    ASSERT_EQ(encode(*oaep, {}, 8 * 66, encoded), Ok);
    // Decoding reports an empty message with a code of its own. Verify gives Ok if the expected
    // message is empty as well, and the same ErrOutOfRange otherwise.
    EXPECT_EQ(decode(*oaep, encoded, 0, out), ErrOutOfRange);
    EXPECT_EQ(verify(*oaep, {}, encoded, 0), Ok);
    EXPECT_EQ(verify(*oaep, {1}, encoded, 0), ErrOutOfRange);
}

TEST(Encoding, ZerosAroundTheMessage) {
    const Encoding eme1 = make(encodingId(alg::EME1, 255)), emsa1 = make(encodingId(alg::EMSA1, alg::SHA1));
    Bytes encoded, out;
    ASSERT_EQ(set(*eme1, 0, Bytes(8, 1)), Ok);
    // A zero would end the padding early, so parameter 0 may not contain one.
    EXPECT_EQ(set(*eme1, 0, {1, 2, 0}), ErrBadParamValue);
    // Zeros in front of the message can't be told from the filling between padding and message.
    // Decoding therefore returns {7, 0}, and verifying accepts the message with or without them,
    // while the zero at the end counts.
    const Bytes key{0, 0, 7, 0};
    ASSERT_EQ(encode(*eme1, key, 256, encoded), Ok);
    EXPECT_EQ(verify(*eme1, key, encoded, 256), Ok);
    EXPECT_EQ(verify(*eme1, {7, 0}, encoded, 256), Ok);
    EXPECT_EQ(verify(*eme1, {0}, encoded, 256), ErrVerification);
    ASSERT_EQ(decode(*eme1, encoded, 256, out), Ok);
    EXPECT_EQ(out, (Bytes{7, 0}));
    EXPECT_EQ(decode(*eme1, encoded, 248, out), ErrBadLength);
    // The last two of the 32 bytes are the header 02 and 00.
    for (const std::size_t at : {30, 31}) {
        encoded[at] ^= 1;
        EXPECT_EQ(decode(*eme1, encoded, 256, out), ErrVerification) << "the result of another key";
        encoded[at] ^= 1;
    }

    ASSERT_EQ(encode(*emsa1, key, 160, encoded), Ok);
    // Adds zeros at the high end, which leaves the number unchanged, so the longer form verifies.
    // A one in the top byte changes the number, and 19 bytes are too few for 160 bits.
    encoded.resize(128);
    EXPECT_EQ(verify(*emsa1, key, encoded, 160), Ok);
    encoded[127] = 1;
    EXPECT_EQ(verify(*emsa1, key, encoded, 160), ErrVerification);
    encoded.resize(19);
    EXPECT_EQ(verify(*emsa1, key, encoded, 160), ErrVerification);
}

TEST(Encoding, TablesReachEveryHash) {
    // S-boxes of GOST 28147 and of DSTU 7564 that are not the standard's.
    Bytes gost(128), kupyna(1024), matrix(64);
    // Eight rows of 16 values below 16. Since 5 is odd, each row is a permutation, and i / 16
    // shifts it so that the rows differ.
    for (std::size_t i = 0; i < gost.size(); ++i)
        gost[i] = std::uint8_t((i * 5 + i / 16) % 16);
    // Four tables of 256 bytes, again permutations, as 7 is odd; the cast takes the value modulo
    // 256.
    for (std::size_t i = 0; i < kupyna.size(); ++i)
        kupyna[i] = std::uint8_t(i * 7 + i / 256);
    // Eight rows with the numbers 1 to 8, each row turned by one against the one before: 1 to 8,
    // then 2 to 8 and 1.
    for (std::size_t i = 0; i < matrix.size(); ++i)
        matrix[i] = std::uint8_t(1 + (i + i / 8) % 8);
    const Bytes message(40, 8);
    Bytes plain, changed;
    // One hash with an S-box, one with S-boxes and a matrix, one with neither. The number beside
    // each method is its S-box parameter; the matrix has the number after it.
    for (const unsigned hash : {alg::GOST34311, alg::DSTU7564_256, alg::SHA256})
        for (const auto& [method, nParam] :
             {std::pair(alg::EMSA1, 1u), std::pair(alg::EMSA4, 2u), std::pair(alg::EMSR1, 6u),
              std::pair(alg::EMSR3, 4u), std::pair(alg::OAEP, 3u)}) {
            SCOPED_TRACE(testing::Message() << hash << " " << method);
            const Encoding own = make(encodingId(method, hash)), standard = make(encodingId(method, hash));
            for (const Encoding* encoding : {&own, &standard})
                if (method != alg::EMSA1) {
                    ASSERT_EQ(set(**encoding, 1, Bytes(32, 7)), Ok);
                }
            const bool boxes = hash != alg::SHA256, both = hash == alg::DSTU7564_256;
            EXPECT_EQ(set(*own, nParam, both ? kupyna : gost), boxes ? Ok : ErrBadParamValue);
            // The refused values must leave the accepted table in place: the encoding below still
            // has to differ from the standard one.
            EXPECT_EQ(set(*own, nParam, {}), ErrBadParamValue);
            EXPECT_EQ(set(*own, nParam, Bytes(100)), boxes ? ErrBadLength : ErrBadParamValue);
            ASSERT_EQ(encode(*standard, message, 1024, plain), Ok);
            ASSERT_EQ(encode(*own, message, 1024, changed), Ok);
            EXPECT_EQ(plain != changed, boxes);
            EXPECT_EQ(verify(*own, message, changed, 1024), Ok);
            EXPECT_EQ(verify(*standard, message, changed, 1024) != Ok, boxes);
            EXPECT_EQ(set(*own, nParam + 1, matrix), both ? Ok : ErrBadParamValue);
            // Reuses plain for the result with S-box and matrix, so the comparison is with the
            // S-box alone and shows the effect of the matrix.
            ASSERT_EQ(encode(*own, message, 1024, plain), Ok);
            EXPECT_EQ(plain != changed, both);
            // The start value is for GOST 34.311-95 alone, though all take it.
            EXPECT_EQ(set(*standard, 0, Bytes(both ? 64 : 32, 1)), Ok);
            EXPECT_EQ(set(*standard, 0, Bytes(31, 1)), ErrBadParamValue);
            ASSERT_EQ(encode(*standard, message, 1024, changed), Ok);
            EXPECT_EQ(verify(*make(encodingId(method, hash)), message, changed, 1024) == Ok,
                      hash != alg::GOST34311);
        }
    EXPECT_EQ(set(*make(encodingId(alg::EMSA2, alg::SHA1)), 1, gost), ErrUnknownParam);
    const Encoding pss = make(encodingId(alg::EMSA4, alg::SHA1));
    // The parameter number is checked before the pointer: 4 is past the last of EMSA4's four, so
    // null isn't what gets reported.
    EXPECT_EQ(pss->SetSpecParam(4, nullptr, 0, 0), ErrUnknownParam);
    EXPECT_EQ(pss->SetSpecParam(1, nullptr, 0, 0), ErrNullPointer);
    EXPECT_EQ(set(*pss, 1, Bytes(19)), ErrBadParamValue);
}

TEST(Encoding, Dstu9041WithItsEncryption) {
    TestGenerator rng;
    for (std::size_t i = 0; i < 4; ++i) {
        const std::size_t bits = std::array{256, 384, 512, 768}[i];
        const unsigned wrap = bits < 512 ? alg::DSTU7624_256_256 : alg::DSTU7624_512_512;
        Handle<IEPrivateKey> key;
        ASSERT_EQ(createAimedEncryptionCtxDSTU9041(encryptionId(alg::DSTU9041_SET1, wrap), &rng, bits, false,
                                                   0, key.out()),
                  Ok);
        ASSERT_EQ(key->Generate(), Ok);
        Handle<IEPublicKey> publicKey;
        ASSERT_EQ(key->GeneratePublicKey(publicKey.out()), Ok);
        const Encoding encoding =
            make(encodingId(alg::DSTU9041_ENCODING, alg::DSTU7564_256, mode::DSTU9041_256 + unsigned(i)));
        const Bytes message{'s', 'e', 'c', 'r', 'e', 't'};
        Bytes encoded, ciphertext(400), out(400);
        ASSERT_EQ(encode(*encoding, message, bits, encoded), Ok);
        EXPECT_EQ(encode(*encoding, message, bits + 1, out), ErrBadLength);
        // The encoded form fills the whole block, so as a message it leaves no room for the bytes
        // that the encoding adds.
        EXPECT_EQ(encode(*encoding, encoded, bits, out), ErrBadLength);
        std::size_t len = ciphertext.size();
        ASSERT_EQ(publicKey->Encrypt(encoded.data(), encoded.size(), ciphertext.data(), len), Ok);
        std::size_t opened = out.size();
        ASSERT_EQ(key->Decrypt(ciphertext.data(), len, out.data(), opened), Ok);
        out.resize(opened);
        ASSERT_EQ(decode(*encoding, out, bits, encoded), Ok);
        EXPECT_EQ(encoded, message);
        out[0] = 0;
        EXPECT_EQ(decode(*encoding, out, bits, encoded), ErrUnknownAlgorithm);

        // Who encrypts may state any length, with the right digest.
        const std::size_t check = std::array{4, 8, 8, 16}[i];
        out[0] = 1;
        out[1 + check] = 0xff;
        Handle<IHash> hash;
        ASSERT_EQ(createHashCtx(hashId(alg::DSTU7564_256), hash.out()), Ok);
        hash->Init();
        hash->Update(&out[1 + check], out.size() - 1 - check);
        hash->Finish();
        hash->GetDigest(&out[1], check);
        EXPECT_EQ(decode(*encoding, out, bits, encoded), ErrVerification);
    }
}

TEST(Encoding, Factory) {
    const auto encodings = all();
    EXPECT_EQ(encodings.size(), 79u);
    for (const Encoding& encoding : encodings) {
        // Indexed by the distance from EMSA1. The zero at index 5 belongs to 0x8B, which the
        // factory doesn't know.
        static constexpr std::size_t counts[] = {3, 2, 0, 4, 8, 0, 6, 1, 5, 3};
        EXPECT_EQ(encoding->GetSpecParamCount(), counts[(encoding->GetAlgId() & 0xff) - alg::EMSA1]);
    }
    EXPECT_EQ(make(0x0BFF1186 + 0x100)->GetAlgId(), 0x0BFF1286u);
    // An address that is compared but not dereferenced. An identifier of another family leaves the
    // caller's pointer as it was, while the other failures set it to null.
    IMEM* const mark = reinterpret_cast<IMEM*>(1);
    for (const auto& [algId, code] :
         {std::pair(0x0A001286u, ErrNotOffered), std::pair(0x0B00128Bu, ErrUnknownAlgorithm),
          std::pair(0x0B001285u, ErrUnknownAlgorithm), std::pair(0x0B001290u, ErrUnknownAlgorithm),
          std::pair(0x0B001C86u, ErrUnknownAlgorithm), std::pair(0x0B001186u, ErrUnknownAlgorithm),
          std::pair(0x0B001088u, ErrUnknownAlgorithm), std::pair(0x0B001987u, ErrUnknownAlgorithm),
          std::pair(0x0B221A8Fu, ErrUnknownAlgorithm), std::pair(0x0B21198Fu, ErrUnsupportedMode),
          std::pair(0x0B261B8Fu, ErrUnsupportedMode)}) {
        IMEM* encoding = mark;
        EXPECT_EQ(createMEMCtx(algId, &encoding), code) << std::hex << algId;
        EXPECT_EQ(encoding, code == ErrNotOffered ? mark : nullptr);
    }
    EXPECT_EQ(createMEMCtx(0x0B001286, nullptr), ErrNullPointer);
}
