/*
 * Tests the random generators in two ways. matches drives a bare generator with entropy from a
 * vector and compares its output, while the tests around TRNG use a source that can be told to
 * fail and check that no bytes come out without fresh entropy. The system's own source is tested
 * through a getrandom defined here, which reports an error on request. Both failure switches are
 * static variables, so a test sets them before it draws.
 */
#include <gtest/gtest.h>

#include <cerrno>
#include <set>
#include <sys/random.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <velkor/algorithm.h>

#include "cipher/aes.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "rng/device.h"
#include "rng/dstu4145_drbg.h"
#include "rng/generator.h"
#include "rng/hash_chain.h"
#include "rng/hash_drbg.h"
#include "rng/hmac_drbg.h"
#include "vectors.h"

using namespace velkor;

namespace {

/// Delivers the bytes it was given, then fails.
struct FixedEntropy {
    Bytes data;
    std::size_t used = 0;

    // Delivers a request in full or not at all; used never exceeds the size, so the subtraction
    // cannot wrap. The code -77 can be recognised when it is passed on.
    int Randomize(void* out, std::size_t len) {
        if (len > data.size() - used)
            return -77;
        memcpy(out, &data[used], len);
        used += len;
        return Ok;
    }
};

// Replays the sequence behind a vector: personalization before instantiation, additional input
// before the first output, and a reseed between the second and third part. Another order would
// give other bytes. An empty value is not set at all.
template <class Drbg>
void matches(const Vector& v) {
    Drbg drbg;
    FixedEntropy seeder{v.bytes("entropy")};
    const auto set = [&](unsigned nParam, const Bytes& value) {
        if (!value.empty()) {
            ASSERT_EQ(drbg.SetSpecParam(nParam, value.data(), value.size(), 0), Ok);
        }
    };
    set(4, v.bytes("personalization"));
    const Bytes nonce = v.bytes("nonce");
    ASSERT_EQ(drbg.instantiate(seeder, nonce.data(), nonce.size()), Ok);
    set(3, v.bytes("additional"));
    Bytes out(v.bytes("out").size());
    // The output is made in three equal requests, 96 bytes as 3 * 32, so its length has to be
    // divisible by 3; a remainder would stay zero and not match.
    const std::size_t third = out.size() / 3;
    drbg.generate(&out[0], third);
    drbg.generate(&out[third], third);
    ASSERT_EQ(drbg.reseed(seeder), Ok);
    drbg.generate(&out[2 * third], third);
    EXPECT_EQ(toHex(out), v.text("out"));
}

template <template <class> class Drbg>
void matchesOver(const Vector& v) {
    switch (v.number("hash")) {
    case alg::SHA1:
        return matches<Drbg<CSHA160>>(v);
    case alg::SHA256:
        return matches<Drbg<CSHA256>>(v);
    case alg::SHA384:
        return matches<Drbg<CSHA384>>(v);
    case alg::SHA512:
        return matches<Drbg<CSHA512>>(v);
    default:
        FAIL() << "no such hash";
    }
}

} // namespace

TEST(Drbg, FollowsSp80090A) {
    for (const Vector& v : readVectors("drbg.vec")) {
        SCOPED_TRACE(v.where);
        v.number("kind") == alg::HASH_DRBG ? matchesOver<THashDRBG>(v) : matchesOver<THMACDRBG>(v);
    }
}

TEST(Drbg, FollowsTheNationalGenerators) {
    for (const Vector& v : readVectors("national_drbg.vec")) {
        SCOPED_TRACE(v.where);
        // rngId joins the kind of generator and the primitive under it into one constant, so a
        // pair can be a case label.
        switch (rngId(unsigned(v.number("kind")), unsigned(v.number("over")))) {
        case rngId(alg::DSTU4145_RNG, alg::GOST28147):
            matches<TDSTU41452002_DRBG<CGOST2814789>>(v);
            break;
        case rngId(alg::DSTU4145_RNG, alg::AES_128):
            matches<TDSTU41452002_DRBG<CAes128>>(v);
            break;
        case rngId(alg::DSTU4145_RNG, alg::DSTU7624_256_512):
            matches<TDSTU41452002_DRBG<TDSTU76242014<256, 512, 18>>>(v);
            break;
        case rngId(alg::DSTU4145_RNG, alg::DSTU8845_256):
            matches<TDSTU41452002_DRBG<CDSTU8845_256>>(v);
            break;
        case rngId(alg::HASH_CHAIN_RNG, alg::GOST34311):
            matches<TGOST3431095DRBG<CGOST3431195>>(v);
            break;
        case rngId(alg::HASH_CHAIN_RNG, alg::SHA256):
            matches<TGOST3431095DRBG<CSHA256>>(v);
            break;
        default:
            FAIL() << "no such generator";
        }
    }
}

TEST(Drbg, TheDeviceNeedsInitAndNeverRepeats) {
    CDeviceRand rng(0);
    Bytes first(21), second(21);
    EXPECT_EQ(rng.GetBuf(first.data(), 21), ErrNotInitialised);
    ASSERT_EQ(rng.Init(nullptr, 0), Ok);
    EXPECT_EQ(rng.GetBuf(first.data(), 0), ErrNullPointer);
    ASSERT_EQ(rng.GetBuf(first.data(), 21), Ok);
    ASSERT_EQ(rng.GetBuf(second.data(), 21), Ok);
    // Of the 21 bytes the first 16 must differ between two calls. The other 5 are compared with
    // zeros, to notice a tail that was not filled.
    EXPECT_NE(Bytes(first.begin(), first.begin() + 16), Bytes(second.begin(), second.begin() + 16));
    EXPECT_NE(Bytes(first.begin() + 16, first.end()), Bytes(5)); // a part of the last word
}

namespace {

// Fills with a constant, so two generators start from the same seed. tired is static because the
// object sits inside TRNG, out of the test's reach.
struct TiringEntropy {
    static inline bool tired;

    int Randomize(void* out, std::size_t len) { return tired ? -77 : (memset(out, 7, len), Ok); }
};

template <class Drbg>
void needsEntropy() {
    auto* const rng = new TRNG<Drbg, TiringEntropy>(0);
    TiringEntropy::tired = false;
    EXPECT_EQ(rng->Init(nullptr, 0), Ok);
    TiringEntropy::tired = true;
    // With an interval of 3 the two requests that follow still succeed; the next one has to reseed
    // and meets the tired source.
    const std::uint64_t interval = 3;
    EXPECT_EQ(rng->SetSpecParam(5, &interval, 8, 0), Ok);
    Bytes out(5);
    EXPECT_EQ(rng->GetBuf(out.data(), 5), Ok);
    EXPECT_EQ(rng->GetBuf(out.data(), 5), Ok);
    const Bytes before = out;
    // Asked twice, since a failed reseed must not count as done and let the second request
    // through. out keeps the earlier bytes.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(rng->GetBuf(out.data(), 5), -77);
    EXPECT_EQ(out, before);
    // GetByte has no way to report an error, so a failure shows as 0.
    EXPECT_EQ(rng->GetByte(), 0);
    EXPECT_EQ(rng->Init(nullptr, 0), -77);
    EXPECT_EQ(rng->IsInit(), Ok); // seeded before, but it still refuses
    rng->Destroy();
}

} // namespace

TEST(Drbg, HandsOutNothingWhenReseedingFails) {
    needsEntropy<TGOST3431095DRBG<CSHA256>>();
    needsEntropy<THMACDRBG<CSHA256>>();
    needsEntropy<TDSTU41452002_DRBG<CAes128>>();
}

// Both rounds have the same seed and the same calls; only the additional input differs. Equal
// outputs would mean that bytes made before the input were still handed out.
TEST(Drbg, AdditionalInputCountsFromTheNextByteOn) {
    std::set<Bytes> drawn;
    for (const char* input : {"one", "two"}) {
        auto* const rng = new TRNG<THMACDRBG<CSHA256>, TiringEntropy>(0);
        TiringEntropy::tired = false;
        EXPECT_EQ(rng->Init(nullptr, 0), Ok);
        rng->GetByte(); // more are made already
        EXPECT_EQ(rng->SetSpecParam(3, input, 3, 0), Ok);
        Bytes out(16);
        EXPECT_EQ(rng->GetBuf(out.data(), 16), Ok);
        drawn.insert(out);
        rng->Destroy();
    }
    EXPECT_EQ(drawn.size(), 2u);
}

/// What the system reports next, in place of random bytes.
static int failure = 0;

// Takes the place of the C library's function in this program. With failure at 0 it asks the
// kernel directly; otherwise it fails once and clears failure, so a repeated call gets real bytes.
extern "C" ssize_t getrandom(void* out, std::size_t len, unsigned flags) {
    if (failure == 0)
        return syscall(SYS_getrandom, out, len, flags);
    errno = std::exchange(failure, 0);
    return -1;
}

TEST(Drbg, SeedsAreWhatTheSystemDelivered) {
    for (const int error : {EINTR, EPERM}) {
        Bytes out(32);
        failure = error;
        // An interrupted call must be repeated and then succeed. Any other error has to reach the
        // caller, with the buffer still zero.
        EXPECT_EQ(COSRandomize().Randomize(out.data(), 32), error == EINTR ? Ok : ErrNotInitialised);
        EXPECT_EQ(out == Bytes(32), error != EINTR);
    }
}
