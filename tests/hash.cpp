#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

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
    EXPECT_EQ(hash->Init(), Ok);
    const std::size_t len = bits / 8;
    for (std::size_t at = 0; at < len; at += piece, piece *= 2)
        EXPECT_EQ(hash->Update(data.data() + at, std::min(piece, len - at)), Ok);
    EXPECT_EQ(bits % 8 ? hash->FinishBits(data[len], bits % 8) : hash->Finish(), Ok);
    return digest(hash);
}

} // namespace

TEST(Hash, AgreesForEveryLengthAndEveryCut) {
    for (const Vector& vector : readVectors("hash.vec")) {
        SCOPED_TRACE(vector.where);
        const unsigned id = unsigned(std::stoul(vector.text("alg"), nullptr, 16));
        Handle<IHash> hash, outer;
        ASSERT_EQ(createHashCtx(id, hash.out()), Ok);
        ASSERT_EQ(createHashCtx(id, outer.out()), Ok);
        EXPECT_EQ(hash->GetAlgId(), id);

        EXPECT_EQ(toHex(digest(hash.get(), {'a', 'b', 'c'}, 24, 3)), vector.text("abc"));
        for (std::size_t piece : {std::size_t(1), std::size_t(37), message().size()})
            EXPECT_EQ(toHex(digest(hash.get(), message(), 8 * message().size(), piece)), vector.text("long"));

        auto digestOfDigests = [&](std::size_t first, std::size_t step) {
            outer->Init();
            for (std::size_t bits = first; bits <= 8 * 340 + 7; bits += step)
                if (step == 8 || bits % 8 != 0) {
                    const Bytes inner = digest(hash.get(), message(), bits, 1 + bits / 8 % 150);
                    outer->Update(inner.data(), inner.size());
                }
            outer->Finish();
            return toHex(digest(outer.get()));
        };
        EXPECT_EQ(digestOfDigests(0, 8), vector.text("lengths"));
        EXPECT_EQ(digestOfDigests(1, 1), vector.text("bits"));
    }
}

TEST(Hash, RefusesWhatItDoesNotOffer) {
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
    ASSERT_EQ(createHashCtx(0x02FFFF14, hash.out()), Ok);
    EXPECT_EQ(hash->GetAlgId(), 0x02FFFF14u);
    EXPECT_EQ(hash->Update("abc", 3), ErrNotInitialised);
    EXPECT_EQ(hash->Finish(), ErrNotInitialised);

    const Bytes abc = digest(hash.get(), {'a', 'b', 'c'}, 24, 3);
    EXPECT_EQ(hash->Update("abc", 0), ErrNotInitialised);
    EXPECT_EQ(hash->Finish(), ErrNotInitialised);
    EXPECT_EQ(digest(hash.get()), abc);

    hash->Init(&abc, 1000);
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
    EXPECT_EQ(hash->GetDigest(out.data(), 0), Ok);
    EXPECT_EQ(out[0], 0xee);
    EXPECT_EQ(hash->GetDigest(out.data(), 5), Ok);
    EXPECT_EQ(out[5], 0xee);
    EXPECT_EQ(hash->Verify(out.data(), 5), Ok);
    EXPECT_EQ(hash->GetDigest(out.data(), 100), Ok);
    EXPECT_EQ(Bytes(out.begin(), out.begin() + 32), abc);
    EXPECT_EQ(out[32], 0xee);
    EXPECT_EQ(hash->Verify(out.data(), 100), Ok);
    out[31] ^= 1;
    EXPECT_EQ(hash->Verify(out.data(), 32), ErrVerification);
    EXPECT_EQ(hash->Verify(out.data(), 31), Ok);
    EXPECT_EQ(hash->GetDigest(nullptr, 32), ErrNullPointer);
    EXPECT_EQ(hash->Verify(nullptr, 32), ErrNullPointer);
}

TEST(Hash, CloneGoesOnByItself) {
    for (unsigned kind : {alg::SHA1, alg::SHA512, alg::SHA3_384}) {
        Handle<IHash> hash, copy;
        ASSERT_EQ(createHashCtx(hashId(kind), hash.out()), Ok);
        const Bytes whole = digest(hash.get(), message(), 8 * 500, 500);
        ASSERT_EQ(createHashCtx(hashId(alg::SHA256), copy.out()), Ok);
        hash->Init();
        hash->Update(message().data(), 301);
        ASSERT_EQ(hash->Clone(copy.out()), Ok);
        hash->Update("other", 5);
        hash->Finish();
        EXPECT_EQ(copy->Update(message().data() + 301, 199), Ok);
        EXPECT_EQ(copy->Finish(), Ok);
        EXPECT_EQ(digest(copy.get()), whole);
        EXPECT_EQ(copy->Clone(copy.out()), Ok);
        EXPECT_EQ(digest(copy.get()), whole);
    }
    Handle<IHash> foreign, copy;
    ASSERT_EQ(parseHashShaModes(0x01000014, foreign.out()), Ok);
    EXPECT_EQ(foreign->Clone(copy.out()), ErrNotOffered);
    EXPECT_EQ(copy.get(), nullptr);
}
