#include <gtest/gtest.h>

#include <stdexcept>
#include <unistd.h>

#include "bignum/division.h"
#include "generator.h"
#include "hostile.h"
#include "memory.h"
#include "rsa/generate.h"
#include "rsa/prime_search.h"

using namespace velkor;

namespace {

/// From some draw on the same few blocks come again and again, and success is reported; without blocks the
/// generator fails or throws.
struct Broken : TestGenerator {
    std::size_t sound, draws = 0;
    std::vector<Limbs> cycle;
    bool throws = false;

    Broken(std::size_t n, std::vector<Limbs> blocks = {}) : sound(n), cycle(std::move(blocks)) {}

    int GetBuf(void* out, std::size_t len) override {
        if (draws++ < sound)
            return TestGenerator::GetBuf(out, len);
        if (cycle.empty())
            return throws ? throw std::runtime_error("broken") : ErrMonobitTest;
        memcpy(out, cycle[draws % cycle.size()].data(), len);
        return Ok;
    }
};

int search(IRNG& rng, std::size_t threads) {
    SecretNumber p(4), q(4);
    return searchPrimes(&rng, 65537, threads, {&p, &q});
}

/// Hands out fixed blocks, one a draw, and fails when they are used up.
struct Script : TestGenerator {
    std::vector<Limbs> blocks;
    std::size_t next = 0;

    int GetBuf(void* out, std::size_t len) override {
        if (next == blocks.size())
            return ErrMonobitTest;
        const Limbs& block = blocks[next++];
        EXPECT_EQ(len, block.size() * sizeof(Limb));
        memcpy(out, block.data(), len);
        return Ok;
    }
    /// A start value and as many bases as it takes to accept a prime.
    void add(const Limbs& start) {
        blocks.push_back(start);
        for (Limb i = 0; i < 50; ++i)
            blocks.push_back({3 + i, 0, 0, 5});
    }
};

Limbs product(const Limb* a, const Limb* b, std::size_t n) {
    Limbs r(2 * n);
    mul(r.data(), a, b, n);
    return r;
}

Limbs remainder(const Limbs& a, const Limbs& m) {
    Limbs r(m.size());
    divide(nullptr, r.data(), a.data(), a.size(), m.data(), m.size());
    return r;
}

void expectSound(const RsaNumbers& key) {
    const std::size_t half = key.p.size(), n = key.n.size();
    ASSERT_EQ(bitLength(key.n, n), key.bits);
    EXPECT_EQ(Limbs(key.n.data(), key.n.data() + n), product(key.p, key.q, half));
    Limbs one(half), e(half), d(key.d.data(), key.d.data() + n);
    one[0] = 1, e[0] = key.e;
    const auto inverts = [&](const SecretNumber& prime, const SecretNumber& dPrime) {
        Limbs order(prime.data(), prime.data() + half);
        --order[0];
        const Limbs reduced(dPrime.data(), dPrime.data() + half);
        EXPECT_EQ(reduced, remainder(d, order));
        EXPECT_EQ(remainder(product(reduced.data(), e.data(), half), order), one);
    };
    inverts(key.p, key.dP);
    inverts(key.q, key.dQ);
    EXPECT_EQ(remainder(product(key.q, key.qInv, half), Limbs(key.p.data(), key.p.data() + half)), one);
    // The least such d: below lcm(p - 1, q - 1), which is at most half of n.
    EXPECT_LT(bitLength(key.d, n), key.bits);
}

// Primes of 256 bits, p - 1 without the factor 65537. The product of the last two has only 511 bits.
const Limbs large = {0x26d, 0, 0, 0xf100000000000000}, larger = {0x81, 0, 0, 0xb504f333f9de6485},
            small = {0x125, 0, 0, 0x8100000000000000};

} // namespace

TEST(RsaGenerate, DrawsPrimesInOrder) {
    Script script;
    script.blocks = {{1, 2, 3, 4}}; // below 2^255: another draw
    script.add({large[0] - 1, 0, 0, large[3]});
    script.add(larger);
    RsaNumbers key(512);
    key.e = 65537;
    ASSERT_EQ(generateKey(&script, 0, key), Ok);
    EXPECT_EQ(script.next, script.blocks.size());
    EXPECT_EQ(Limbs(key.p.data(), key.p.data() + 4), large);
    EXPECT_EQ(Limbs(key.q.data(), key.q.data() + 4), larger);
    expectSound(key);
}

TEST(RsaGenerate, KeepsTheGreaterPrimeOfAShortProduct) {
    Script script;
    script.blocks = {{0}}; // the exponent: 1 will not do
    script.blocks.push_back({0x10000});
    script.add(small);
    script.add(larger);
    script.add(larger); // equal primes won't do either
    script.add(large);
    RsaNumbers key(512);
    ASSERT_EQ(generateKey(&script, 0, key), Ok);
    EXPECT_EQ(script.next, script.blocks.size());
    EXPECT_EQ(key.e, 65537);
    EXPECT_EQ(Limbs(key.p.data(), key.p.data() + 4), larger);
    EXPECT_EQ(Limbs(key.q.data(), key.q.data() + 4), large);
}

TEST(RsaGenerate, EverySizeAndExponent) {
    TestGenerator rng;
    for (std::size_t bits : {512, 1024, 1536})
        for (unsigned type = 0; type < 5; ++type)
            for (Limb e : {0, 3, 257}) {
                RsaNumbers key(bits);
                key.e = e;
                ASSERT_EQ(generateKey(&rng, type, key), Ok);
                EXPECT_TRUE(key.e % 2 == 1 && key.e > 1 && (e == 0 || key.e == e));
                expectSound(key);
            }
}

TEST(RsaGenerate, Refusals) {
    TestGenerator rng;
    RsaNumbers key(512);
    EXPECT_EQ(generateKey(nullptr, 0, key), ErrNotInitialised);
    for (Limb e : {1, 2, 65536}) {
        key.e = e;
        EXPECT_EQ(generateKey(&rng, 0, key), ErrBadParamValue);
    }
    // A failure at any draw ends the search at once, in all threads.
    for (std::size_t draws : {0, 1, 2, 30, 52, 80}) {
        for (std::size_t threads : {1, 2, 4, 8}) {
            Broken failing(draws), throwing(draws);
            EXPECT_EQ(search(failing, threads), ErrMonobitTest) << draws;
            EXPECT_EQ(failing.draws, draws + 1);
            throwing.throws = true;
            EXPECT_THROW(search(throwing, threads), std::runtime_error) << draws;
            EXPECT_EQ(throwing.draws, draws + 1);
        }
        Broken failing(draws);
        key.e = 0;
        EXPECT_EQ(generateKey(&failing, 0, key), ErrMonobitTest) << draws;
        EXPECT_EQ(key.e, 0);
        EXPECT_EQ(bitLength(key.p, key.p.size()), 0);
    }
    // So does a generator that never delivers a number of full length.
    rng.zeros = true;
    key.e = 3;
    EXPECT_EQ(generateKey(&rng, 0, key), ErrNotInitialised);
}

// Whichever allocation it is that fails, no thread waits for the one that it ended.
TEST(RsaGenerate, SearchesEndWithoutMemory) {
    TestGenerator rng;
    alarm(60);
    for (const std::size_t threads : {1, 2, 4}) {
        bool found = false;
        for (long available = 0; !found; ++available) {
            allocationsLeft = available;
            try {
                found = search(rng, threads) == Ok;
            } catch (const std::bad_alloc&) {
            }
            allocationsLeft = plenty;
        }
    }
    alarm(0);
}

TEST(RsaGenerate, StuckGeneratorsAreRefused) {
    const Limbs zeros(4), ones(4, ~0ul), eighties(4, 0x8080808080808080), one{1, 0, 0, 0};
    std::vector<Limbs> blocks;
    Hostile random;
    for (int i = 0; i < 7; ++i)
        blocks.push_back({random.next(), random.next(), random.next(), random.next() | 1ul << 63});
    const std::vector<std::vector<Limbs>> cycles{{zeros},           {ones}, {eighties}, {one},
                                                 {eighties, zeros}, blocks};
    for (const auto& cycle : cycles)
        for (const std::size_t sound : {0, 1, 4, 19, 30})
            for (std::size_t threads : {1, 2, 4, 8}) {
                Broken rng(sound, cycle);
                EXPECT_EQ(search(rng, threads), ErrNotInitialised)
                    << std::hex << cycle[0][0] << " after " << sound << ", threads: " << threads;
            }
}
