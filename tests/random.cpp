/*
 * Checks the random generators for distinct output, argument handling, and behaviour under threads
 * and fork. Distinctness is tested by collecting pieces of output in a set and comparing its size
 * with the number drawn. The fork tests let a child report through a pipe or its exit status, with
 * alarms to end a process that hangs. One test counts mutex locks through a replacement of
 * pthread_mutex_lock that serves the whole program.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdlib>
#include <dlfcn.h>
#include <functional>
#include <pthread.h>
#include <sched.h>
#include <set>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

// Finds what the library offers by trying each algorithm number with each kind; a refused
// combination is skipped, not counted as a failure.
std::vector<unsigned> allGenerators() {
    std::vector<unsigned> all;
    for (unsigned kind : {alg::HASH_CHAIN_RNG, alg::DSTU4145_RNG, alg::HASH_DRBG, alg::HMAC_DRBG})
        for (unsigned algorithm = 0; algorithm < 256; ++algorithm) {
            Handle<IRNG> rng;
            if (createPRNGCtx(rngId(kind, algorithm), rng.out()) == Ok)
                all.push_back(rngId(kind, algorithm));
        }
    return all;
}

// A failed draw is recorded but does not end the test, and the buffer is returned all the same.
Bytes draw(IRNG* rng, std::size_t len) {
    Bytes out(len);
    EXPECT_EQ(rng->GetBuf(out.data(), len), Ok);
    return out;
}

} // namespace

TEST(FixedData, HandsOutItsBytesInOrderAndNoMore) {
    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(0x070F0062, rng.out()), Ok);
    EXPECT_EQ(rng->GetAlgId(), 0x070F0062u);
    const unsigned char data[5] = {3, 2, 7, 8, 9};
    ASSERT_EQ(rng->Init(data, sizeof data), Ok);
    // A bit uses up a whole byte and takes its lowest bit: 3 gives true, 2 gives false. Three
    // bytes remain, so a request for four is refused without consuming them, and the next request
    // for three still gets 7, 8 and 9. Once the data is used up, GetByte returns 0.
    EXPECT_TRUE(rng->GetBit());
    EXPECT_FALSE(rng->GetBit());
    unsigned char out[4] = {};
    EXPECT_EQ(rng->GetBuf(out, 4), ErrBadLength);
    EXPECT_EQ(rng->GetBuf(out, 3), Ok);
    EXPECT_EQ(out[0], 7);
    EXPECT_EQ(out[2], 9);
    EXPECT_EQ(rng->GetByte(), 0);
}

TEST(Random, EveryGeneratorNeedsInitAndNeverRepeats) {
    const auto all = allGenerators();
    EXPECT_GE(all.size(), 15u + 15u + 9u + 13u);
    std::set<Bytes> seen;
    std::size_t drawn = 0;
    Bytes ever(3000); // the bits that any long draw sets
    for (unsigned id : all) {
        SCOPED_TRACE(id);
        // Two objects of each kind are compared with each other too, which catches a generator
        // that starts from the same state every time.
        for (int i = 0; i < 2; ++i) {
            Handle<IRNG> rng;
            ASSERT_EQ(createPRNGCtx(id, rng.out()), Ok);
            unsigned char byte;
            EXPECT_EQ(rng->IsInit(), ErrNotInitialised);
            EXPECT_EQ(rng->GetBuf(&byte, 1), ErrNotInitialised);
            ASSERT_EQ(rng->Init(), Ok);
            EXPECT_EQ(rng->GetBuf(&byte, 0), ErrNullPointer);
            // A long draw and short ones: no 16 bytes come twice.
            Bytes out = draw(rng.get(), ever.size());
            // The long draws of all generators are joined by OR. With over a hundred of them, a
            // position that is still zero at the end was almost surely left unwritten by every
            // one.
            std::transform(ever.begin(), ever.end(), out.begin(), ever.begin(), std::bit_or());
            for (std::size_t len : {16, 1, 15, 528}) {
                const Bytes more = draw(rng.get(), len);
                out.insert(out.end(), more.begin(), more.end());
            }
            // Each object yields 3000 + 16 + 1 + 15 + 528 = 3560 bytes, hence 222 whole pieces of
            // 16; the last 8 bytes are left out. As 3000 is no multiple of 16, the pieces also
            // straddle the borders between draws.
            for (std::size_t at = 0; at + 16 <= out.size(); at += 16, ++drawn)
                seen.insert(Bytes(&out[at], &out[at] + 16));
        }
    }
    EXPECT_EQ(seen.size(), drawn);
    EXPECT_EQ(std::count(ever.begin(), ever.end(), 0), 0);
}

/// Forks, and where the system permits it gives the new process the id 1 of a namespace of its own.
static pid_t forkAsFirst() {
    // With a null stack the raw call behaves like fork, but it bypasses the C library and so runs
    // none of the handlers registered for fork. A generator therefore cannot rely on those
    // handlers or on a changed process id. Without the needed privilege the call fails and a plain
    // fork takes its place.
    const long child = syscall(SYS_clone, CLONE_NEWPID | SIGCHLD, nullptr, nullptr, nullptr, nullptr);
    return child < 0 ? fork() : pid_t(child);
}

TEST(Random, AForkedProcessDrawsItsOwnAlsoUnderTheSameId) {
    int channel[2];
    ASSERT_EQ(pipe(channel), 0);
    if (forkAsFirst() == 0) {
        Handle<IRNG> rng;
        unsigned char out[32];
        // Drawing one byte first makes sure that the generator has a live state for the next fork
        // to duplicate.
        if (createPRNGCtx(rngId(alg::HMAC_DRBG, alg::SHA256), rng.out()) != Ok || rng->Init() != Ok ||
            rng->GetBuf(out, 1) != Ok)
            _exit(1);
        const pid_t copy = forkAsFirst();
        // Both processes execute this line, each with its copy of the generator. Writes of 32
        // bytes to a pipe are atomic, so the two results cannot mix, and their order does not
        // matter.
        const bool written = rng->GetBuf(out, 32) == Ok && write(channel[1], out, 32) == 32;
        // The first process of a pid namespace takes all others in it along when it exits, so it
        // has to wait until its copy has written.
        if (copy > 0)
            waitpid(copy, nullptr, 0);
        _exit(written ? 0 : 1);
    }
    // Without this the reads below would block for ever if a child ended without writing, as the
    // pipe would still have a writer here.
    close(channel[1]);
    Bytes ours(32), theirs(32);
    EXPECT_EQ(read(channel[0], ours.data(), 32), 32);
    EXPECT_EQ(read(channel[0], theirs.data(), 32), 32);
    EXPECT_NE(ours, theirs);
    for (const Bytes& drawn : {ours, theirs})
        EXPECT_NE(drawn, Bytes(32)) << "what was wiped";
    close(channel[0]);
    wait(nullptr);
}

TEST(Random, ThreadsShareAGenerator) {
    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA512), rng.out()), Ok);
    ASSERT_EQ(rng->Init("nonce", 5), Ok);
    std::vector<Bytes> drawn(4000);
    std::vector<std::thread> threads;
    for (std::size_t t = 0; t < 4; ++t)
        threads.emplace_back([&, t] {
            // Each thread fills its own range, 1000 * t to 1000 * t + 999, so the vector needs no
            // lock and the generator is the only object shared for writing.
            for (std::size_t i = 0; i < 1000; ++i)
                drawn[1000 * t + i] = draw(rng.get(), 24);
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(std::set<Bytes>(drawn.begin(), drawn.end()).size(), drawn.size());
}

#ifndef __SANITIZE_ADDRESS__ // whose allocator stays locked if another thread was in it
TEST(Random, AForkedProcessDrawsAndMakesKeysWhateverTheThreadsWereDoing) {
    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(rngId(alg::HMAC_DRBG, alg::SHA256), rng.out()), Ok);
    ASSERT_EQ(rng->Init(), Ok);
    Handle<IRNG> simple;
    ASSERT_EQ(createPRNGCtx(rngId(alg::SIMPLE_RNG, 0), simple.out()), Ok);
    // Goes through the shared generators and the making of keys on two curves. It runs in the
    // threads to keep the library's locks busy, and in the child to show that none was left held.
    const auto work = [&] {
        unsigned char out[5000];
        Handle<IDSPrivateKey> p256, ed25519;
        return rng->GetBuf(out, sizeof out) == Ok && simple->GetBuf(out, sizeof out) == Ok &&
               createDigitalSignatureCtx(signatureId(alg::ECDSA, curves::FIPS186_FP), rng.get(), 256, false,
                                         0, p256.out()) == Ok &&
               createDigitalSignatureCtx(signatureId(alg::EDDSA, curves::RFC8032), rng.get(), 255, false, 0,
                                         ed25519.out()) == Ok;
    };
    std::atomic<bool> stop = false;
    std::vector<std::thread> threads;
    for (int t = 0; t < 3; ++t)
        threads.emplace_back([&] {
            while (!stop)
                work();
        });
    for (int i = 0; i < 20; ++i) {
        const pid_t child = fork();
        if (child == 0) {
            // Only the forking thread exists in the child, so a lock held by another thread would
            // never be released. The alarm then kills the child, and its status is no longer 0.
            alarm(20);
            _exit(work() ? 0 : 1);
        }
        // Starts as a failure, so that a waitpid that delivers nothing is not taken for success.
        int status = -1;
        waitpid(child, &status, 0);
        ASSERT_EQ(status, 0);
    }
    stop = true;
    for (std::thread& thread : threads)
        thread.join();
}
#endif

// The maker of a curve waits for the runtime of OpenMP, which has fork handlers of its own.
TEST(Random, ForkWaitsForTeamsThatMakeCurves) {
    // A deadlock would occur inside fork in this very process, so the alarm covers the whole test
    // and is cancelled at its end.
    alarm(60);
    std::atomic<bool> done = false;
    std::thread maker([&] {
        for (const unsigned standard : {curves::RFC5639_R1, curves::RFC5639_T1})
            for (const std::size_t bits : {160, 192, 224, 256, 320, 384, 512}) {
                Handle<IDSPrivateKey> key;
                EXPECT_EQ(createDigitalSignatureCtx(signatureId(alg::ECDSA, standard), nullptr, bits, true, 1,
                                                    key.out()),
                          Ok);
            }
        done = true;
    });
    while (!done) {
        // The child does nothing, as only the fork itself is tested. It is repeated for as long as
        // curves are being made, to hit many different moments.
        const pid_t child = fork();
        if (child == 0)
            _exit(0);
        waitpid(child, nullptr, 0);
    }
    maker.join();
    alarm(0);
}

// Atomic because locks may be taken in any thread.
static std::atomic<int> locksTaken = 0;

// Exported from the executable, this definition comes before that of the C library when symbols
// are resolved, so calls from shared libraries are counted as well. RTLD_NEXT finds the real
// function, which then does the locking.
extern "C" [[gnu::visibility("default")]] int pthread_mutex_lock(pthread_mutex_t* mutex) noexcept {
    static const auto next =
        reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_NEXT, "pthread_mutex_lock"));
    ++locksTaken;
    return next(mutex);
}

// A server has thousands, and fork would wait for a lock of each.
TEST(Random, KeysBringNoLocksOfTheirOwn) {
    std::vector<Handle<IDSPrivateKey>> keys(1000);
    for (auto& key : keys)
        ASSERT_EQ(createDigitalSignatureCtx(signatureId(alg::ECDSA, curves::FIPS186_FP), nullptr, 256, false,
                                            0, key.out()),
                  Ok);
    // Reset after the keys are made, so that only the locks around fork count. The child
    // increments its own copy of the counter, which does not come back here.
    locksTaken = 0;
    const pid_t child = fork();
    if (child == 0)
        _exit(0);
    waitpid(child, nullptr, 0);
    // A count above zero shows that the replacement is in effect; without it the upper limit would
    // prove nothing. Less than 1000 means less than one lock for each living key.
    EXPECT_GT(locksTaken, 0);
    EXPECT_LT(locksTaken, 1000);
}

TEST(Random, TakesParameters) {
    // 2^48 is accepted for parameter 5 but refused for parameter 6, and the same value passed with
    // a length of 4 fails for its length.
    const std::uint64_t limit = std::uint64_t(1) << 48;
    const unsigned char bytes[129] = {};
    const struct {
        unsigned id, param;
        const void* value;
        std::size_t len;
        int code;
    } cases[] = {
        {rngId(alg::HMAC_DRBG, alg::SHA256), 5, &limit, 8, Ok},
        {rngId(alg::HMAC_DRBG, alg::SHA256), 6, &limit, 8, ErrBadParamValue},
        {rngId(alg::HMAC_DRBG, alg::SHA256), 5, &limit, 4, ErrBadLength},
        {rngId(alg::HMAC_DRBG, alg::SHA256), 1, bytes, 32, Ok},
        {rngId(alg::HMAC_DRBG, alg::SHA256), 1, bytes, 33, ErrBadParamValue},
        {rngId(alg::HMAC_DRBG, alg::SHA256), 2, bytes, 5, ErrBadParamValue},
        {rngId(alg::HMAC_DRBG, alg::SHA256), 3, bytes, 0, Ok},
        {rngId(alg::HMAC_DRBG, alg::DSTU7564_256), 1, bytes, 32, ErrBadLength},
        {rngId(alg::HASH_DRBG, alg::SHA256), 1, bytes, 32, ErrBadParamValue},
        {rngId(alg::HASH_CHAIN_RNG, alg::SHA1), 1, bytes, 20, ErrNotOffered},
        {rngId(alg::HASH_CHAIN_RNG, alg::SHA1), 1, bytes, 21, ErrBadParamValue},
        {rngId(alg::DSTU4145_RNG, alg::AES_128), 1, bytes, 129, ErrBadParamValue},
        {rngId(alg::DSTU4145_RNG, alg::AES_128), 3, bytes, 16, Ok},
        {rngId(alg::DSTU4145_RNG, alg::AES_128), 3, bytes, 17, ErrBadLength},
        {rngId(alg::DSTU4145_RNG, alg::AES_128), 0, bytes, 4, ErrBadParamValue},
        {rngId(alg::DSTU4145_RNG, alg::GOST28147), 0, bytes, 128, ErrBadParamValue},
        {rngId(alg::DSTU4145_RNG, alg::DSTU7624_128_128), 2, bytes, 63, ErrBadLength},
        {rngId(alg::DSTU4145_RNG, alg::DSTU8845_512), 4, bytes, 128, Ok},
    };
    for (const auto& c : cases) {
        Handle<IRNG> rng;
        ASSERT_EQ(createPRNGCtx(c.id, rng.out()), Ok);
        EXPECT_EQ(rng->SetSpecParam(c.param, c.value, c.len, 0), c.code)
            << std::hex << c.id << " " << c.param;
        // Follows refused values as well as accepted ones: a failed SetSpecParam must leave the
        // object fit to start and draw.
        ASSERT_EQ(rng->Init(), Ok);
        draw(rng.get(), 5);
    }
}

TEST(Random, RefusesWhatItDoesNotOffer) {
    for (const auto& [id, code] : {std::pair<unsigned, int>{0x06001464, ErrNotOffered},
                                   {0x07001764, ErrUnsupportedMode},
                                   {0x07001C60, ErrUnsupportedMode},
                                   {0x07000E61, ErrUnsupportedMode},
                                   {0x07000066, ErrNotSupported},
                                   {0x07000067, ErrUnknownAlgorithm}}) {
        IRNG* rng = nullptr;
        EXPECT_EQ(createPRNGCtx(id, &rng), code) << std::hex << id;
    }
    const struct {
        int (*make)(unsigned, IRNG**);
        unsigned id;
        int code;
    } parts[] = {
        {parseRngHashDrbgSha<COSRandomize>, 0x00001464, Ok},
        {parseRngHashDrbgSha<CRdSeedRandomize>, 0x07001564, ErrUnsupportedMode},
        {parseRngHmacDrbgSha<COSRandomize>, 0x07001464, ErrUnknownAlgorithm},
        {parseRngHmacDrbgSha<CRdSeedRandomize>, 0x07001265, Ok},
    };
    for (const auto& part : parts) {
        Handle<IRNG> rng;
        EXPECT_EQ(part.make(part.id, rng.out()), part.code) << std::hex << part.id;
        // The pointer must be filled exactly when the code is Ok; a refusal leaves the handle
        // empty.
        EXPECT_EQ(bool(rng), part.code == Ok);
    }
    Handle<IRNG> chain;
    ASSERT_EQ(createPRNGCtx(0x07001060, chain.out()), Ok);
    // Creation succeeds for this id, so the refusal shows only when Init is given a seed.
    EXPECT_EQ(chain->Init("seed", 4), ErrNotInitialised);
}

TEST(Random, TheSimpleGeneratorRepeats) {
    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(rngId(alg::SIMPLE_RNG, 0), rng.out()), Ok);
    ASSERT_EQ(rng->Init("\1\0\0\0", 4), Ok);
    std::srand(1);
    // The elements of a braced list are evaluated from left to right, so the two calls of rand
    // come in a fixed order; each keeps its low byte.
    const Bytes expected = {std::uint8_t(rand()), std::uint8_t(rand())};
    // Starts the sequence again from seed 1. Should the generator share its state with rand, the
    // two calls above would otherwise have moved it on.
    ASSERT_EQ(rng->Init("\1\0\0\0", 4), Ok);
    EXPECT_EQ(draw(rng.get(), 2), expected);
}
