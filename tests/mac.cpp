/*
 * Checks the MAC objects against stored vectors, against tags built by hand from a hash or a block
 * cipher, and against expected error codes. A tag comes from SetKey, Init, any number of Updates
 * and Finish or FinishBits, and can then be read with GetDigest or compared with Verify. The
 * helpers prepare, init and tagOf take the vectors along that path. Objects are deliberately
 * reused, given up halfway and copied, to show that no state leaks from one message into the next.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

// No IV is passed as a null pointer with length 0. The data() of an empty vector need not be null,
// so the case is spelled out.
int init(IKeyedDigest* mac, const Vector& v) {
    const Bytes iv = v.bytes("iv");
    return mac->Init(iv.empty() ? nullptr : iv.data(), iv.size());
}

/// The MAC object of a vector, with its parameters and its key.
void prepare(Handle<IKeyedDigest>& mac, const Vector& v) {
    ASSERT_EQ(createKeyedDigestCtx(unsigned(std::stoul(v.text("alg"), nullptr, 16)), mac.out()), Ok);
    const auto setParams = [&] {
        for (unsigned n = 0; n < mac->GetSpecParamCount(); ++n)
            if (const std::string param = "param" + std::to_string(n); v.has(param)) {
                const Bytes value = v.bytes(param);
                ASSERT_EQ(mac->SetSpecParam(n, value.data(), value.size(), 0), Ok);
            }
    };
    setParams();
    // Neither a longer key nor a message that was given up leaves a trace.
    std::size_t longest;
    mac->GetKeyBitLens(nullptr, &longest, nullptr);
    // The buffer serves both as the longest key and as a message of 100 bytes, so it must not be
    // shorter than that: a longest key of 256 bits needs 32 bytes, and 100 are allocated.
    const Bytes other(std::max<std::size_t>(longest / 8, 100), 0xa5), key = v.bytes("key");
    mac->SetKey(other.data(), longest);
    init(mac.get(), v);
    mac->Update(other.data(), 100);
    ASSERT_EQ(mac->SetKey(key.data(), 8 * key.size()), Ok);
    setParams(); // they may also come after the key
}

// Ends the message under way, so each use needs an init before it.
Bytes tagOf(IKeyedDigest* mac, std::size_t len) {
    Bytes tag(len);
    EXPECT_EQ(mac->Finish(), Ok);
    EXPECT_EQ(mac->GetDigest(tag.data(), len), Ok);
    return tag;
}

} // namespace

TEST(Mac, MatchesKnownAnswers) {
    for (const Vector& v : readVectors("mac.vec")) {
        SCOPED_TRACE(v.where);
        Handle<IKeyedDigest> mac, half;
        // An ASSERT that fails inside prepare leaves only prepare. This wrapper ends the test as
        // well, before it works with an object that may not exist.
        ASSERT_NO_FATAL_FAILURE(prepare(mac, v));
        const Bytes in = v.bytes("in"), tag = v.bytes("tag");
        ASSERT_EQ(init(mac.get(), v), Ok);
        // The tag of the empty message, kept to show further down that later messages leave no
        // trace in the object.
        const Bytes ofNothing = tagOf(mac.get(), tag.size());
        // The first size takes the message in one Update and, being at least 1, is valid for an
        // empty message too. Pieces of 7 make the cuts fall inside blocks.
        for (std::size_t piece : {in.size() + 1, std::size_t(7)}) {
            init(mac.get(), v);
            mac->Update(Bytes(100).data(), 100); // given up
            ASSERT_EQ(init(mac.get(), v), Ok);
            for (std::size_t at = 0; at < in.size(); at += piece)
                ASSERT_EQ(mac->Update(&in[at], std::min(piece, in.size() - at)), Ok);
            EXPECT_EQ(toHex(tagOf(mac.get(), tag.size())), toHex(tag)) << "pieces of " << piece;
        }
        EXPECT_EQ(mac->Verify(tag.data(), tag.size()), Ok);
        ASSERT_EQ(init(mac.get(), v), Ok);
        EXPECT_EQ(tagOf(mac.get(), tag.size()), ofNothing) << "after another message";

        // A copy in the middle of a message goes on by itself.
        ASSERT_EQ(init(mac.get(), v), Ok);
        // The copy is taken with half the message absorbed. An odd length splits unevenly: of 5
        // bytes, 2 come before the copy and 3 after.
        ASSERT_EQ(mac->Update(in.data(), in.size() / 2), Ok);
        ASSERT_EQ(mac->Clone(half.out()), Ok);
        if (!in.empty()) {
            ASSERT_EQ(mac->Update("other", 5), Ok);
        }
        ASSERT_EQ(half->Update(in.data() + in.size() / 2, in.size() - in.size() / 2), Ok);
        EXPECT_EQ(toHex(tagOf(half.get(), tag.size())), toHex(tag));
        EXPECT_EQ(mac->Finish(), Ok);
        // The original went on with other bytes than the copy, so the tag must not match. For an
        // empty message nothing was added, and it still does.
        EXPECT_EQ(mac->Verify(tag.data(), tag.size()), in.empty() ? Ok : ErrVerification);
    }
}

TEST(Mac, VerifiesNothingButAFinishedTag) {
    for (unsigned id : {macId(alg::SHA256, mode::HMAC), macId(alg::DSTU7624_128_128, mode::CBC_MAC),
                        macId(alg::AES_128, mode::CBC_MAC), macId(alg::POLY1305, mode::HMAC)}) {
        SCOPED_TRACE(id);
        Handle<IKeyedDigest> mac;
        ASSERT_EQ(createKeyedDigestCtx(id, mac.out()), Ok);
        const Bytes key(64, 5), zeros(64);
        std::size_t bits;
        // Asks for the shortest key, in bits; prepare takes the longest from the second argument.
        mac->GetKeyBitLens(&bits, nullptr, nullptr);
        EXPECT_EQ(mac->Update("a", 1), ErrNotInitialised);
        // Init succeeds without a key; it is Update and Finish that report its absence.
        EXPECT_EQ(mac->Init(), Ok);
        EXPECT_EQ(mac->Update("a", 1), ErrNoKey);
        EXPECT_EQ(mac->Finish(), ErrNoKey);
        ASSERT_EQ(mac->SetKey(key.data(), bits), Ok);
        // No message has been finished, so a guess of zeros must get an error and not a
        // comparison.
        EXPECT_EQ(mac->Verify(zeros.data(), 8), ErrNotInitialised);
        ASSERT_EQ(mac->Init(), Ok);
        ASSERT_EQ(mac->Update("a", 1), Ok);
        Bytes tag(mac->GetDigestSize());
        EXPECT_EQ(mac->GetDigest(tag.data(), tag.size()), ErrNotInitialised);
        ASSERT_EQ(mac->Finish(), Ok);
        // The second Finish is refused, yet the tag of the first can still be read.
        EXPECT_EQ(mac->Finish(), ErrNotInitialised);
        ASSERT_EQ(mac->GetDigest(tag.data(), tag.size()), Ok);
        // A comparison over no bytes would accept anything, so length 0 is an error. It shares its
        // code with the null pointer.
        EXPECT_EQ(mac->Verify(tag.data(), 0), ErrNullPointer);
        EXPECT_EQ(mac->Verify(nullptr, 4), ErrNullPointer);
        // Verify accepts the first four bytes alone. The change to the last byte is therefore
        // checked over the full length, where it must count.
        EXPECT_EQ(mac->Verify(tag.data(), 4), Ok);
        tag.back() ^= 1;
        EXPECT_EQ(mac->Verify(tag.data(), tag.size()), ErrVerification);
        // Whether this Init succeeds does not matter: in both cases the tag of the message before
        // must be gone.
        mac->Init(key.data(), 3); // an IV that some refuse
        EXPECT_EQ(mac->Verify(tag.data(), 4), ErrNotInitialised);
    }
}

TEST(Mac, RefusesWhatItDoesNotOffer) {
    // An address that is compared but not followed. It tells an output pointer that was left alone
    // from one that was set to null.
    IKeyedDigest* const untouched = reinterpret_cast<IKeyedDigest*>(8);
    const struct {
        unsigned id;
        int code;
    } cases[] = {
        {0x02080014, ErrNotOffered},       {0x030A0004, ErrUnsupportedMode},
        {0x030A0007, ErrUnknownAlgorithm}, {0x03080011, ErrUnknownAlgorithm},
        {0x0307000C, ErrUnknownAlgorithm}, {0x03060004, ErrUnsupportedMode},
        {0x032A0090, ErrUnsupportedMode},  {0x03100014, ErrUnknownAlgorithm},
        {0x030B0007, ErrUnknownAlgorithm}, {0x03080004, ErrUnknownAlgorithm},
    };
    for (const auto& c : cases) {
        IKeyedDigest* mac = untouched;
        EXPECT_EQ(createKeyedDigestCtx(c.id, &mac), c.code) << std::hex << c.id;
        // ErrNotOffered leaves the caller's pointer as it was; the other refusals set it to null.
        EXPECT_EQ(mac, c.code == ErrNotOffered ? untouched : nullptr);
    }
    EXPECT_EQ(createKeyedDigestCtx(0x03080014, nullptr), ErrNullPointer);
    // Key lengths one byte to either side of 256 bits: 31 bytes for POLY1305 and 33 for
    // DSTU7564_256. The buffer of 33 bytes covers both, and the check accepts any negative code.
    for (const auto& [id, bits] :
         {std::pair(macId(alg::POLY1305, mode::HMAC), 248), {macId(alg::DSTU7564_256, mode::KMAC), 264}}) {
        Handle<IKeyedDigest> mac;
        ASSERT_EQ(createKeyedDigestCtx(id, mac.out()), Ok);
        EXPECT_LT(mac->SetKey(Bytes(33).data(), std::size_t(bits)), 0) << id;
    }

    // GMAC over AES takes no message, not even a few bits, and what it refused has no tag.
    Handle<IKeyedDigest> gmac;
    Bytes tag(16);
    ASSERT_EQ(createKeyedDigestCtx(macId(alg::AES_128, mode::GMAC), gmac.out()), Ok);
    ASSERT_EQ(gmac->SetKey(tag.data(), 128), Ok);
    ASSERT_EQ(gmac->Init(tag.data(), 12), Ok);
    EXPECT_EQ(gmac->FinishBits(0x80, 1), ErrNotOffered);
    EXPECT_EQ(gmac->GetDigest(tag.data(), 16), ErrNotInitialised);
}

// HMAC over GOST 34.311-95: the vector starts the inner hash alone.
TEST(Mac, HmacTakesAStartVector) {
    // The key fills a block of 32 bytes exactly, so it is neither hashed nor padded, and both pads
    // are one repeated byte: 9 ^ 0x36 and 9 ^ 0x5c.
    const Bytes start(32, 7), inside(32, 9 ^ 0x36), outside(32, 9 ^ 0x5c), key(32, 9);
    Handle<IHash> hash;
    ASSERT_EQ(createHashCtx(hashId(alg::GOST34311), hash.out()), Ok);
    const auto digest = [&](const Bytes& iv, const Bytes& pad, const Bytes& text) {
        EXPECT_EQ(hash->Init(iv.empty() ? nullptr : iv.data(), iv.size()), Ok);
        hash->Update(pad.data(), pad.size());
        hash->Update(text.data(), text.size());
        hash->Finish();
        Bytes out(32);
        hash->GetDigest(out.data(), out.size());
        return out;
    };
    Handle<IKeyedDigest> mac;
    ASSERT_EQ(createKeyedDigestCtx(macId(alg::GOST34311, mode::HMAC), mac.out()), Ok);
    ASSERT_EQ(mac->SetKey(key.data(), 256), Ok);
    ASSERT_EQ(mac->Init(start.data(), start.size()), Ok);
    mac->Update("abc", 3);
    // The inner digest begins from the start vector, the outer one from none: H(outside, H from
    // start(inside, "abc")).
    EXPECT_EQ(tagOf(mac.get(), 32), digest({}, outside, digest(start, inside, {'a', 'b', 'c'})));
}

namespace {

// Counts 1, 2, 3 and so on, so that bytes which are lost or swapped change the result.
Bytes message(std::size_t len) {
    Bytes bytes(len);
    for (std::size_t i = 0; i < len; ++i)
        bytes[i] = std::uint8_t(i + 1);
    return bytes;
}

/// DSTU 7624 with blocks of 128 bits, one block at a time.
Bytes encryptBlock(const Bytes& key, Bytes block, bool encrypt = true) {
    Handle<ISymCipher> cipher;
    EXPECT_EQ(createSymCipherCtx(cipherId(alg::DSTU7624_128_128, mode::ECB), 0, cipher.out()), Ok);
    cipher->SetKey(key.data(), 8 * key.size(), encrypt);
    cipher->Init();
    // Works in place, with the same buffer as input and output. With encrypt false it undoes the
    // encryption, which beforeEncryption below relies on.
    EXPECT_EQ(cipher->ProcessBlocks(block.data(), block.data(), 1), Ok);
    return block;
}

// The result is as long as a, so b must not be shorter.
Bytes operator^(Bytes a, const Bytes& b) {
    for (std::size_t i = 0; i < a.size(); ++i)
        a[i] ^= b[i];
    return a;
}

} // namespace

TEST(Mac, Dstu7624CompletesTheLastBlock) {
    // The tail is the padded block written out: three bytes of message, then 0x80 and zeros. The
    // MAC gets only the 2, 3, 4 and has to add the rest itself.
    const Bytes key(16, 9), first(16, 1), tail = {2, 3, 4, 0x80, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    Bytes tag(16), padded(16);

    // tag = E(E(first) + E(1) + tail).
    Handle<IKeyedDigest> mac;
    ASSERT_EQ(createKeyedDigestCtx(macId(alg::DSTU7624_128_128, mode::CBC_MAC), mac.out()), Ok);
    ASSERT_EQ(mac->SetKey(key.data(), 128), Ok);
    mac->Init();
    mac->Update(first.data(), 16);
    mac->Update(tail.data(), 3);
    ASSERT_EQ(mac->Finish(), Ok);
    // The number 1 in the lowest byte of a block. Its encryption is mixed into the last block
    // before the final encryption.
    Bytes one(16);
    one[0] = 1;
    const Bytes expected = encryptBlock(key, encryptBlock(key, first) ^ encryptBlock(key, one) ^ tail);
    EXPECT_EQ(mac->Verify(expected.data(), 16), Ok);

    mac->Init();
    mac->Update(first.data(), 16);
    mac->Update(tail.data(), 2);
    ASSERT_EQ(mac->FinishBits(0x05, 7), Ok); // 0000010 and the 1 that ends it
    Bytes bits = tail;
    // The seven bits and the 1 that ends them fill this byte completely as 0x05, so the 0x80 in
    // the next byte has to go.
    bits[2] = 5;
    bits[3] = 0;
    const Bytes ofBits = encryptBlock(key, encryptBlock(key, first) ^ encryptBlock(key, one) ^ bits);
    EXPECT_EQ(mac->Verify(ofBits.data(), 16), Ok);

    // GMAC with its padding flag hashes the padded block as it would a whole one.
    Handle<IKeyedDigest> gmac;
    ASSERT_EQ(createKeyedDigestCtx(macId(alg::DSTU7624_128_128, mode::GMAC), gmac.out()), Ok);
    const unsigned flag = 1;
    // Without this parameter the two tags below would not be expected to agree.
    ASSERT_EQ(gmac->SetSpecParam(4, &flag, 4, 0), Ok);
    ASSERT_EQ(gmac->SetKey(key.data(), 128), Ok);
    gmac->Init();
    gmac->Update(tail.data(), 3);
    gmac->Finish();
    gmac->GetDigest(tag.data(), 16);
    gmac->Init();
    gmac->Update(tail.data(), 16);
    gmac->Finish();
    EXPECT_EQ(gmac->Verify(tag.data(), 16), Ok);

    // Two last bits are taken and counted as three: 19 bits in all.
    auto beforeEncryption = [&] {
        // The tag is the encryption of one block. Decrypting it uncovers the value before that
        // step, in which a difference in length shows directly.
        gmac->GetDigest(tag.data(), 16);
        return encryptBlock(key, tag, false);
    };
    gmac->Init();
    gmac->Update(tail.data(), 2);
    ASSERT_EQ(gmac->FinishBits(0xbf, 2), Ok);
    const Bytes partial = beforeEncryption();
    // 0xbf is 1011 1111. The first three bits, 101, are kept and a 1 ends them, which gives 1011
    // 0000 or 0xb0.
    bits[2] = 0xb0;
    gmac->Init();
    gmac->Update(bits.data(), 16);
    gmac->Finish();
    // Both messages hash the same block, so only the lengths differ: 19 is 0x13 and 128 is 0x80,
    // which together give 0x93 in the lowest byte.
    EXPECT_EQ(toHex(partial ^ beforeEncryption()), "93000000000000000000000000000000"); // 19 ^ 128
}

TEST(Mac, TakesLastBitsAsTheHashBelowDoes) {
    const Bytes text = {'t', 'e', 'x', 't'};
    for (unsigned kind :
         {alg::SHA1, alg::SHA384, alg::SHA3_256, alg::SHAKE128, alg::DSTU7564_384, alg::GOST34311}) {
        SCOPED_TRACE(kind);
        Handle<IKeyedDigest> mac;
        Handle<IHash> hash;
        ASSERT_EQ(createKeyedDigestCtx(macId(kind, mode::HMAC), mac.out()), Ok);
        ASSERT_EQ(createHashCtx(hashId(kind), hash.out()), Ok);
        // A key of exactly one block is used as it is, so the pads below can be written as
        // repeated bytes, 7 ^ 0x36 and 7 ^ 0x5c.
        const Bytes key(hash->GetBlockSize(), 7);
        mac->SetKey(key.data(), 8 * key.size());
        mac->Init();
        mac->Update(text.data(), text.size());
        EXPECT_EQ(mac->FinishBits(0xa5, 5), Ok);

        hash->Init();
        hash->Update(Bytes(key.size(), 7 ^ 0x36).data(), key.size());
        hash->Update(text.data(), text.size());
        // The same byte and bit count go straight to the hash, so the MAC must pass them on
        // unchanged. The outer hash takes whole bytes and ends with a plain Finish.
        hash->FinishBits(0xa5, 5);
        Bytes digest(hash->GetDigestSize());
        hash->GetDigest(digest.data(), digest.size());
        hash->Init();
        hash->Update(Bytes(key.size(), 7 ^ 0x5c).data(), key.size());
        hash->Update(digest.data(), digest.size());
        hash->Finish();
        hash->GetDigest(digest.data(), digest.size());
        EXPECT_EQ(mac->Verify(digest.data(), digest.size()), Ok);

        // A new key, hashed or not, leaves the tag to be read.
        EXPECT_EQ(mac->SetKey(message(200).data(), 8 * 200), Ok);
        EXPECT_EQ(mac->Verify(digest.data(), digest.size()), Ok);
        // Eight bits are a whole byte, which belongs in Update. The length is reported although no
        // message is under way.
        EXPECT_EQ(mac->FinishBits(0, 8), ErrBadLength);
    }
}

TEST(Mac, TakesLastBitsAsOneMoreByte) {
    for (unsigned id : {macId(alg::AES_128, mode::CBC_MAC), macId(alg::GOST28147, mode::CBC_MAC),
                        macId(alg::POLY1305, mode::HMAC)})
        for (std::size_t len : {0, 3, 7, 15, 31}) {
            SCOPED_TRACE(std::to_string(id) + " after " + std::to_string(len));
            Handle<IKeyedDigest> mac;
            ASSERT_EQ(createKeyedDigestCtx(id, mac.out()), Ok);
            std::size_t keyBits;
            mac->GetKeyBitLens(&keyBits, nullptr, nullptr);
            mac->SetKey(message(32).data(), keyBits);
            Bytes text = message(len);
            mac->Init();
            mac->Update(text.data(), len);
            EXPECT_EQ(mac->FinishBits(0xff, 3), Ok);
            Bytes tag(mac->GetDigestSize());
            mac->GetDigest(tag.data(), tag.size());
            // The three top bits of 0xff, with zeros behind them, are 1110 0000 or 0xe0.
            text.push_back(0xe0);
            mac->Init();
            mac->Update(text.data(), text.size());
            mac->Finish();
            EXPECT_EQ(mac->Verify(tag.data(), tag.size()), Ok);
        }
}

TEST(Mac, StoresParametersThatItDoesNotUse) {
    const struct {
        unsigned id, param;
        std::size_t size;
    } cases[] = {{macId(alg::AES_128, mode::CBC_MAC), 3, 4},
                 {macId(alg::AES_128, mode::GMAC), 3, 4},
                 {macId(alg::DSTU7624_128_128, mode::CBC_MAC), 7, 4},
                 {macId(alg::DSTU7624_128_128, mode::GMAC), 8, 8}};
    // An unsigned long has eight bytes on 64-bit Linux, so a parameter of 4 or 8 bytes can be read
    // from the same variable.
    const unsigned long values[] = {0, 1000};
    for (const auto& c : cases)
        for (const unsigned long& value : values) {
            Handle<IKeyedDigest> mac;
            ASSERT_EQ(createKeyedDigestCtx(c.id, mac.out()), Ok);
            EXPECT_EQ(mac->SetSpecParam(c.param, &value, c.size, 0), Ok) << std::hex << c.id;
        }
    Handle<IKeyedDigest> gost;
    ASSERT_EQ(createKeyedDigestCtx(macId(alg::GOST28147, mode::CBC_MAC), gost.out()), Ok);
    // The size claims room for one byte but there is no buffer, and the null pointer must be what
    // is reported.
    std::size_t size = 1;
    unsigned flags = 0;
    EXPECT_EQ(gost->GetSpecParam(0, nullptr, size, flags), ErrNullPointer);
}
