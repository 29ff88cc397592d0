/*
 * Checks the hash objects against known answers and pins down their contract: which identifiers
 * are offered, the order of calls, lengths, cloning and parameters. A hash goes through Init, any
 * number of Updates, then Finish or FinishBits, after which its digest can be read until the next
 * Init. The longer digest helper runs that whole cycle, the shorter one only reads a finished
 * hash. Several tests compare an unusual path, such as a clone or a restored state, with a digest
 * made the plain way.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

// Built once, at the first call. The period of 251 is odd, so neighbouring blocks of 32, 64 or 128
// bytes differ and a skipped or swapped block would show.
const Bytes& message() {
    static const Bytes bytes = [] {
        Bytes all(1000003);
        for (std::size_t i = 0; i < all.size(); ++i)
            all[i] = std::uint8_t(i % 251);
        return all;
    }();
    return bytes;
}

Bytes digest(const IHash* hash) {
    Bytes out(hash->GetDigestSize());
    EXPECT_EQ(hash->GetDigest(out.data(), out.size()), Ok);
    EXPECT_EQ(hash->Verify(out.data(), out.size()), Ok);
    return out;
}

/// Hashes in pieces of 1, 2, 4, ... bytes when piece is 1, else of piece bytes.
Bytes digest(IHash* hash, const Bytes& data, std::size_t bits, std::size_t piece) {
    // The first Init and Update leave data behind that the second Init must throw away.
    hash->Init();
    hash->Update("given up", 8);
    EXPECT_EQ(hash->Init(), Ok);
    const std::size_t len = bits / 8;
    // The offset moves on by the piece just hashed before the piece doubles: from 1 the pieces
    // start at 0, 1, 3 and 7, and from 37 they are 37, 74 and 148 bytes long.
    for (std::size_t at = 0; at < len; at += piece, piece *= 2)
        EXPECT_EQ(hash->Update(data.data() + at, std::min(piece, len - at)), Ok);
    // For 13 bits one whole byte has gone through Update, and FinishBits takes data[1] with a
    // count of 5.
    EXPECT_EQ(bits % 8 ? hash->FinishBits(data[len], bits % 8) : hash->Finish(), Ok);
    return digest(hash);
}

} // namespace

TEST(Hash, AgreesForEveryLengthAndEveryCut) {
    std::set<unsigned> known;
    for (const Vector& vector : readVectors("hash.vec")) {
        SCOPED_TRACE(vector.where);
        const unsigned id = unsigned(std::stoul(vector.text("alg"), nullptr, 16));
        Handle<IHash> hash, outer;
        ASSERT_EQ(createHashCtx(id, hash.out()), Ok);
        ASSERT_EQ(createHashCtx(id, outer.out()), Ok);
        EXPECT_EQ(hash->GetAlgId(), id);
        known.insert(id);

        EXPECT_EQ(toHex(digest(hash.get(), {'a', 'b', 'c'}, 24, 3)), vector.text("abc"));
        for (std::size_t piece : {std::size_t(1), std::size_t(37), message().size()})
            EXPECT_EQ(toHex(digest(hash.get(), message(), 8 * message().size(), piece)), vector.text("long"));

        // Folds the digests of many lengths into one, so that a single answer covers them all.
        // Step 8 from 0 takes whole bytes up to 340; step 1 from 1 takes the lengths in between,
        // up to 2727 bits.
        auto digestOfDigests = [&](std::size_t first, std::size_t step) {
            outer->Init();
            for (std::size_t bits = first; bits <= 8 * 340 + 7; bits += step)
                if (step == 8 || bits % 8 != 0) {
                    // The first piece varies from 1 to 150 bytes with the length: 200 bytes go in
                    // as 51, 102 and 47.
                    const Bytes inner = digest(hash.get(), message(), bits, 1 + bits / 8 % 150);
                    outer->Update(inner.data(), inner.size());
                }
            outer->Finish();
            return toHex(digest(outer.get()));
        };
        EXPECT_EQ(digestOfDigests(0, 8), vector.text("lengths"));
        if (vector.has("bits")) {
            EXPECT_EQ(digestOfDigests(1, 1), vector.text("bits"));
        }
    }
    // An algorithm that is offered without a vector fails here, so a new one needs its known
    // answer first.
    for (unsigned number = 0; number < 256; ++number) {
        Handle<IHash> offered;
        EXPECT_EQ(createHashCtx(hashId(number), offered.out()) == Ok, known.contains(hashId(number)))
            << number << " has no known answer";
    }
}

TEST(Hash, RefusesWhatItDoesNotOffer) {
    // This address only tells a pointer left alone from one set to null: an identifier of another
    // kind leaves it, an unknown hash number clears it.
    IHash* const untouched = reinterpret_cast<IHash*>(1);
    IHash* hash = untouched;
    EXPECT_EQ(createHashCtx(macId(alg::SHA256, mode::HMAC), &hash), ErrNotOffered);
    EXPECT_EQ(hash, untouched);
    for (unsigned number : {0u, 15u, 17u, 32u, 144u, 147u}) {
        hash = untouched;
        EXPECT_EQ(createHashCtx(hashId(number), &hash), ErrUnknownAlgorithm) << number;
        EXPECT_EQ(hash, nullptr);
    }
    EXPECT_EQ(parseHashShaModes(hashId(alg::GOST34311), &hash), ErrUnknownAlgorithm);
    EXPECT_EQ(parseHashShaModes(hashId(alg::SHA256), nullptr), ErrNullPointer);
    EXPECT_DEATH(createHashCtx(hashId(alg::SHA256), nullptr), "ppHash != nullptr");
}

TEST(Hash, KeepsTheOrderOfCalls) {
    Handle<IHash> hash;
    // The identifier differs from that of SHA-256 in its middle 16 bits; it is accepted and
    // reported back unchanged.
    ASSERT_EQ(createHashCtx(0x02FFFF14, hash.out()), Ok);
    EXPECT_EQ(hash->GetAlgId(), 0x02FFFF14u);
    EXPECT_EQ(hash->Update("abc", 3), ErrNotInitialised);
    EXPECT_EQ(hash->Finish(), ErrNotInitialised);
    Bytes early(32);
    EXPECT_EQ(hash->GetDigest(early.data(), 32), ErrNotInitialised);
    EXPECT_EQ(hash->Verify(early.data(), 32), ErrNotInitialised);

    const Bytes abc = digest(hash.get(), {'a', 'b', 'c'}, 24, 3);
    // Finish closes the hash even to an empty Update, but the digest stays readable and unchanged.
    EXPECT_EQ(hash->Update("abc", 0), ErrNotInitialised);
    EXPECT_EQ(hash->Finish(), ErrNotInitialised);
    EXPECT_EQ(digest(hash.get()), abc);

    hash->Init(&abc, 1000);
    // A refused null pointer doesn't end the run, as the Update of abc shows. The refused bit
    // count does: after it Update wants a new Init.
    EXPECT_EQ(hash->Update(nullptr, 1), ErrNullPointer);
    EXPECT_EQ(hash->Update(nullptr, 0), Ok);
    EXPECT_EQ(hash->Update("abc", 3), Ok);
    EXPECT_EQ(hash->FinishBits(0, 8), ErrBadLength);
    EXPECT_EQ(hash->Update("abc", 3), ErrNotInitialised);

    std::size_t len = 1;
    unsigned flags = 0;
    char value = 0;
    EXPECT_EQ(hash->SetSpecParam(0, &value, 1, 0), ErrUnknownParam);
    EXPECT_EQ(hash->GetSpecParam(0, &value, len, flags), ErrUnknownParam);
}

TEST(Hash, ReadsAndComparesAsMuchAsAsked) {
    Handle<IHash> hash;
    ASSERT_EQ(createHashCtx(hashId(alg::SHA256), hash.out()), Ok);
    const Bytes abc = digest(hash.get(), {'a', 'b', 'c'}, 24, 3);
    Bytes out(100, 0xee);
    // The filling of 0xee shows how far GetDigest writes: nothing for 0, five bytes for 5, and no
    // more than 32 for 100.
    EXPECT_EQ(hash->GetDigest(out.data(), 0), Ok);
    EXPECT_EQ(out[0], 0xee);
    EXPECT_EQ(hash->GetDigest(out.data(), 5), Ok);
    EXPECT_EQ(out[5], 0xee);
    EXPECT_EQ(hash->Verify(out.data(), 5), Ok);
    EXPECT_EQ(hash->GetDigest(out.data(), 100), Ok);
    EXPECT_EQ(Bytes(out.begin(), out.begin() + 32), abc);
    EXPECT_EQ(out[32], 0xee);
    EXPECT_EQ(hash->Verify(out.data(), 100), Ok);
    // Verify compares as many bytes as asked, up to the digest's 32, so with the last byte changed
    // 31 still agree. Zero bytes are an error here, though GetDigest accepts them.
    out[31] ^= 1;
    EXPECT_EQ(hash->Verify(out.data(), 32), ErrVerification);
    EXPECT_EQ(hash->Verify(out.data(), 31), Ok);
    EXPECT_EQ(hash->Verify(out.data(), 0), ErrNullPointer);
    EXPECT_EQ(hash->GetDigest(nullptr, 32), ErrNullPointer);
    EXPECT_EQ(hash->Verify(nullptr, 32), ErrNullPointer);
}

TEST(Hash, CloneGoesOnByItself) {
    for (unsigned kind : {alg::SHA1, alg::SHA512, alg::SHA3_384, alg::DSTU7564_384, alg::GOST34311}) {
        Handle<IHash> hash, copy;
        ASSERT_EQ(createHashCtx(hashId(kind), hash.out()), Ok);
        const Bytes whole = digest(hash.get(), message(), 8 * 500, 500);
        // copy holds another hash beforehand, which Clone has to replace.
        ASSERT_EQ(createHashCtx(hashId(alg::SHA256), copy.out()), Ok);
        hash->Init();
        hash->Update(message().data(), 301);
        ASSERT_EQ(hash->Clone(copy.out()), Ok);
        hash->Update("other", 5);
        hash->Finish();
        EXPECT_EQ(copy->Update(message().data() + 301, 199), Ok);
        EXPECT_EQ(copy->Finish(), Ok);
        EXPECT_EQ(digest(copy.get()), whole);
        // Source and target are the same object here, so its state must be taken over before the
        // old one is destroyed.
        EXPECT_EQ(copy->Clone(copy.out()), Ok);
        EXPECT_EQ(digest(copy.get()), whole);
    }
    Handle<IHash> foreign, copy;
    ASSERT_EQ(parseHashShaModes(0x01000014, foreign.out()), Ok);
    EXPECT_EQ(foreign->Clone(copy.out()), ErrNotOffered);
    EXPECT_EQ(copy.get(), nullptr);
}

TEST(Hash, Dstu7564TakesItsOwnTablesAtTheNextInit) {
    Handle<IHash> hash, copy;
    ASSERT_EQ(createHashCtx(hashId(alg::DSTU7564_256), hash.out()), Ok);
    Bytes bytes(64);
    for (int i = 0; i < 64; ++i)
        bytes[i] = std::uint8_t(i);
    const std::string standard = "08f4ee6f1be6903b324c4e27990cb24ef69dd58dbe84813ee0a52f6631239875";
    EXPECT_EQ(toHex(digest(hash.get(), bytes, 512, 64)), standard);
    Bytes tail(6);
    // A short read of this hash gives the last bytes of the digest, not the first, and Verify
    // compares the same end.
    hash->GetDigest(tail.data(), 6);
    EXPECT_EQ(toHex(tail), "2f6631239875");
    EXPECT_EQ(hash->Verify(tail.data(), 6), Ok);

    // The standard's matrix: row k is row 0 moved right by k.
    Bytes matrix;
    // Adding 8 keeps the index from going negative: row 1 starts with entry 7 and goes on with 0,
    // 1 and so forth.
    for (int k = 0; k < 8; ++k)
        for (int j = 0; j < 8; ++j)
            matrix.push_back(fromHex("0101050108060704")[(j - k + 8) % 8]);
    EXPECT_EQ(hash->SetSpecParam(1, matrix.data(), 64, 0), Ok);
    EXPECT_EQ(toHex(digest(hash.get(), bytes, 512, 64)), standard);

    // S-boxes set after 10 bytes must not touch the run in progress, which still ends in the
    // standard digest. The clone, made while they wait, carries them along to its own next Init.
    hash->Init();
    hash->Update(bytes.data(), 10);
    Bytes sboxes(1024);
    // As 5 is odd, each run of 256 entries holds every byte value once.
    for (int i = 0; i < 1024; ++i)
        sboxes[i] = std::uint8_t(i * 5 + 1);
    EXPECT_EQ(hash->SetSpecParam(0, sboxes.data(), 1024, 0), Ok);
    ASSERT_EQ(hash->Clone(copy.out()), Ok);
    hash->Update(bytes.data() + 10, 54);
    hash->Finish();
    EXPECT_EQ(toHex(digest(hash.get())), standard);
    const Bytes own = digest(hash.get(), bytes, 512, 64);
    EXPECT_NE(toHex(own), standard);
    EXPECT_EQ(digest(copy.get(), bytes, 512, 64), own);

    EXPECT_EQ(hash->SetSpecParam(2, matrix.data(), 64, 0), ErrUnknownParam);
    EXPECT_EQ(hash->SetSpecParam(0, nullptr, 1024, 0), ErrNullPointer);
    EXPECT_EQ(hash->SetSpecParam(0, sboxes.data(), 0, 0), ErrBadParamValue);
    EXPECT_EQ(hash->SetSpecParam(0, sboxes.data(), 1000, 0), ErrBadLength);
    std::size_t len = 1024;
    unsigned flags = 0;
    EXPECT_EQ(hash->GetSpecParam(0, sboxes.data(), len, flags), ErrNotSupported);
}

TEST(Hash, Gost34311TakesSboxAndStartVector) {
    Handle<IHash> hash;
    ASSERT_EQ(createHashCtx(hashId(alg::GOST34311), hash.out()), Ok);
    // The S-box of the standard's examples, two entries a byte.
    const Bytes sbox = fromHex("4a92d80e6b1c7f53eb4c6dfa23810759581da342efc7609b7da1089fe46cb253"
                               "6c715fd84a9e03b24ba0721d36859cfedb413f590ae7682c1fd057a4923e6b8c");
    EXPECT_EQ(hash->SetSpecParam(0, sbox.data(), 64, 1), Ok);
    const std::pair<std::string, std::string> examples[] = {
        {"", "ce85b99cc46752fffee35cab9a7b0278abb4c2d2055cff685af4912c49490f8d"},
        {"This is message, length=32 bytes",
         "b1c466d37519b82e8319819ff32595e047a28cb6f83eff1c6916a815a637fffa"},
        {"Suppose the original message has length = 50 bytes",
         "471aba57a60a770d3a76130635c1fbea4ef14de51f78b4ae57dd893b62f55208"},
    };
    for (const auto& [text, expected] : examples)
        EXPECT_EQ(toHex(digest(hash.get(), Bytes(text.begin(), text.end()), 8 * text.size(), 7)), expected);
    EXPECT_EQ(hash->SetSpecParam(0, Bytes(64).data(), 64, 1), ErrBadParamValue);

    // In parentheses 32 is a count, so iv is 32 zero bytes. They give the same start as a null
    // pointer does.
    const Bytes iv(32), other(32, 1);
    const Bytes abc = digest(hash.get(), {'a', 'b', 'c'}, 24, 3);
    auto start = [&](const void* vector, std::size_t len) {
        EXPECT_EQ(hash->Init(vector, len), Ok);
        hash->Update("abc", 3);
        hash->Finish();
        return digest(hash.get());
    };
    EXPECT_EQ(start(nullptr, 32), abc);
    EXPECT_EQ(start(iv.data(), 32), abc);
    EXPECT_NE(start(other.data(), 32), abc);
    EXPECT_EQ(hash->Init(iv.data(), 0), ErrNullPointer);
    EXPECT_EQ(hash->Init(iv.data(), 16), ErrBadLength);
    // A refused Init leaves the hash closed, so that nobody goes on with an earlier start.
    EXPECT_EQ(hash->Update("abc", 3), ErrNotInitialised);
}

TEST(Hash, Gost34311SavesAndResumes) {
    Handle<IHash> first, second;
    ASSERT_EQ(createHashCtx(hashId(alg::GOST34311), first.out()), Ok);
    ASSERT_EQ(createHashCtx(hashId(alg::GOST34311), second.out()), Ok);
    const Bytes whole = digest(first.get(), message(), 8 * 1000, 1000);
    first->Init();
    first->Update(message().data(), 777);
    // Init has to come before the parameters, since it starts afresh and would drop a state
    // already restored.
    second->Init();
    unsigned char value[64];
    unsigned flags = 7;
    // 777 bytes leave 777 % 32 = 9 pending in parameter 1, one more than the 8 offered. So the
    // first call fails for each parameter and sets len to the size that lets the second succeed.
    for (unsigned nParam = 1; nParam <= 4; ++nParam) {
        std::size_t len = 8;
        EXPECT_EQ(first->GetSpecParam(nParam, value, len, flags), ErrBadLength);
        EXPECT_EQ(first->GetSpecParam(nParam, value, len, flags), Ok);
        EXPECT_EQ(len, nParam == 1 ? 777 % 32 : 32);
        EXPECT_EQ(flags, 0u);
        EXPECT_EQ(second->SetSpecParam(nParam, value, len, 0), Ok);
    }
    second->Update(message().data() + 777, 223);
    second->Finish();
    EXPECT_EQ(digest(second.get()), whole);

    // A whole pending block, which Update never leaves, has to make room for the last bits.
    auto lastBits = [&](bool pending) {
        second->Init();
        if (pending)
            second->SetSpecParam(1, message().data(), 32, 0);
        else
            second->Update(message().data(), 32);
        EXPECT_EQ(second->FinishBits(0xff, 3), Ok);
        return digest(second.get());
    };
    EXPECT_EQ(lastBits(true), lastBits(false));

    EXPECT_EQ(second->SetSpecParam(1, message().data(), 33, 0), ErrBadParamValue);
    EXPECT_EQ(second->SetSpecParam(3, message().data(), 65, 0), ErrBadParamValue);
    EXPECT_EQ(second->SetSpecParam(4, message().data(), 31, 0), ErrBadParamValue);
    EXPECT_EQ(second->SetSpecParam(4, nullptr, 32, 0), ErrNullPointer);
    EXPECT_EQ(second->SetSpecParam(5, message().data(), 32, 0), ErrUnknownParam);
    std::size_t len = 32;
    // A null buffer to read into ends the process, while a null value to set only returned an
    // error above.
    EXPECT_DEATH(second->GetSpecParam(4, nullptr, len, flags), "pParam != nullptr");
}
