/*
 * Checks the library's statistical tests for random data and its built-in algorithm self-test. The
 * helpers build samples of 2500 bytes, 20000 bits, from one fixed pseudo-random sequence and then
 * bend a single property, so that a sample lands just inside or just outside a bound. The
 * Statistics tests feed these to statTest, to the single tests of the suite, or to whole
 * generators through selfTest. The SelfTest tests run baseAlgSelfTest into a string and compare
 * its lines and return codes. The run limits of the suite are static, so a test that changes them
 * has to put them back.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <sstream>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

using Suite = CStatisticalTestSuite;

int test(const Bytes& sample) { return statTest(sample.data(), sample.size()); }

Bytes randomSample(std::size_t len = 2500) {
    // The fixed seed gives the same bytes on each run and platform, since the standard defines the
    // output of mt19937. The exact verdicts below depend on it: another seed could give a sample
    // that fails a bound by chance.
    std::mt19937 engine(1);
    Bytes sample(len);
    std::generate(sample.begin(), sample.end(), [&] { return std::uint8_t(engine() >> 8); });
    return sample;
}

/// Changes the first bits of the sample that are not yet so until it has as many ones.
Bytes withOnes(Bytes sample, std::size_t wanted) {
    // Called for the count it leaves in ones; its statistic is not needed here.
    std::size_t ones;
    Suite::MonoBitTest(sample.data(), sample.size(), ones);
    // The step 7 shares no factor with the 20000 bits, so the walk meets each bit once before it
    // repeats, and the changes are spread out: byte 0 bit 0, byte 0 bit 7, byte 1 bit 6 and so on.
    // Adjacent changes would build long runs and disturb the other tests.
    for (std::size_t i = 0; ones != wanted; i += 7) {
        const bool bit = sample[i / 8 % 2500] >> i % 8 & 1;
        // With too many ones a one is flipped, with too few a zero. The count moves by one towards
        // the goal, so it can't jump over it and the loop ends.
        if (bit == (ones > wanted)) {
            sample[i / 8 % 2500] ^= std::uint8_t(1 << i % 8);
            ones += bit ? -1 : 1;
        }
    }
    return sample;
}

/// A run of ones of the given length between two zeros.
Bytes withRun(Bytes sample, std::size_t len) {
    // Bits count from the lowest of byte 100. For len 33 the loop touches 35 bits: 0 and 34 become
    // zeros, 1 to 33 ones. The two zeros keep neighbouring ones from making the run longer than
    // asked.
    for (std::size_t i = 0; i < len + 2; ++i) {
        const std::uint8_t bit = std::uint8_t(1 << i % 8);
        sample[100 + i / 8] = i == 0 || i == len + 1 ? sample[100 + i / 8] & ~bit : sample[100 + i / 8] | bit;
    }
    return sample;
}

Bytes repeated(Bytes part) {
    Bytes sample;
    // Whole copies are appended, so the result can exceed 2500 bytes; a part of 100 bytes gives
    // exactly 25 copies. An empty part would never end the loop.
    while (sample.size() < 2500)
        sample.insert(sample.end(), part.begin(), part.end());
    return sample;
}

struct Report {
    int code;
    std::string text;
};

// Kind 0 asks for the main algorithms together, other numbers for a single one.
Report report(unsigned kind) {
    std::ostringstream out;
    const int code = baseAlgSelfTest(&out, kind);
    return {code, out.str()};
}

// Adjacent literals are joined at compile time, so the expected heading follows the version macro
// by itself.
const std::string heading = "Testing Norvex Library v" VELKOR_VERSION "\n";

} // namespace

TEST(Statistics, RefuseWhatIsNotRandom) {
    Bytes counter(2500);
    // A 32-bit counter from 0 to 624, lowest byte first: i = 1024 stores 256 as the bytes 0, 1, 0,
    // 0. The upper two bytes stay zero, which leaves far too few ones.
    for (std::size_t i = 0; i < 2500; i += 4) {
        counter[i] = std::uint8_t(i / 4);
        counter[i + 1] = std::uint8_t(i / 1024);
    }
    EXPECT_EQ(test(Bytes(2500)), ErrMonobitTest);
    // Both patterns have exactly 10000 ones and pass the count of ones, but consist of one half
    // byte repeated, 5 here and 12 in the next line.
    EXPECT_EQ(test(Bytes(2500, 0x55)), ErrPokerTest);
    EXPECT_EQ(test(Bytes(2500, 0xcc)), ErrPokerTest);
    EXPECT_EQ(test(counter), ErrMonobitTest);
    EXPECT_EQ(test(repeated(randomSample(100))), ErrPokerTest);
    Bytes biased = randomSample();
    // Four bits in each fifth byte are forced, 2000 of 20000. About half of them were ones
    // already, so the count rises to some 11000, above the bound of 10346.
    for (std::size_t i = 0; i < biased.size(); i += 5) // one bit in ten is always 1
        biased[i] |= 0x0f;
    EXPECT_EQ(test(biased), ErrMonobitTest);
    // Each bit twice: no half byte is rare, but there are too few short runs.
    Bytes doubled(2500);
    const Bytes bits = randomSample(1250);
    // Bit i goes to two neighbouring bits of byte i / 4: bit 5 lands in bits 2 and 3 of byte 1.
    // Each run thus has an even length.
    for (std::size_t i = 0; i < 10000; ++i)
        doubled[i / 4] |= std::uint8_t((bits[i / 8] >> i % 8 & 1) * 3 << i % 4 * 2);
    EXPECT_NE(test(doubled), Ok);
    // Asked directly, because statTest may stop at another of its tests before it comes to the
    // runs.
    EXPECT_EQ(Suite::RunTest(doubled.data(), doubled.size()), ErrRunsTest);
}

TEST(Statistics, AcceptUpToTheirBounds) {
    const Bytes sample = randomSample();
    EXPECT_EQ(test(sample), Ok);
    // The accepted counts are 9654 to 10346. Comparing with ErrMonobitTest alone leaves the other
    // tests free to judge the changed sample as they like.
    for (std::size_t ones : {9653, 9654, 10346, 10347})
        EXPECT_EQ(test(withOnes(sample, ones)) == ErrMonobitTest, ones == 9653 || ones == 10347) << ones;
    EXPECT_EQ(test(withRun(sample, 33)), Ok);
    EXPECT_EQ(test(withRun(sample, 34)), ErrRunsTest);

    Bytes longer = sample;
    // The 1500 added bytes are zeros, a run of at least 12000 bits. The sample still passes, so
    // just the first 2500 bytes count.
    longer.resize(4000);
    EXPECT_EQ(test(longer), Ok);
    EXPECT_EQ(statTest(sample.data(), 2499), ErrBadLength);
    EXPECT_EQ(statTest(nullptr, 2500), ErrNullPointer);

    std::uint64_t counts[12];
    ASSERT_EQ(Suite::RunTest(sample.data(), sample.size(), nullptr, counts), Ok);
    // Lowers one limit below the larger of two counts that this sample really has, so the same
    // bytes now fail.
    const std::uint64_t limit = std::exchange(Suite::m_nRunLimits[11], std::max(counts[5], counts[11]) - 1);
    EXPECT_EQ(test(sample), ErrRunsTest);
    // Later tests in this process read the same limits. An ASSERT before this line could return
    // early and leave the lowered one behind.
    Suite::m_nRunLimits[11] = limit;
}

TEST(Statistics, OfOneByte) {
    const unsigned char one = 0x01, four = 0x0f;
    std::size_t ones, longest;
    std::uint64_t counts[16];
    double statistic;
    // One 1 and seven 0s: (1 - 7)^2 / 8 = 4.5.
    EXPECT_EQ(Suite::MonoBitTest(&one, 1, ones), 4.5);
    EXPECT_EQ(ones, 1u);
    // A run of four ones and a run of four zeros. Each half of the twelve counters belongs to one
    // bit value, with length 4 at its fourth place.
    EXPECT_EQ(Suite::RunTest(&four, 1, &longest, counts), ErrRunsTest);
    EXPECT_EQ(longest, 4u);
    EXPECT_EQ(std::vector<std::uint64_t>(counts, counts + 12),
              (std::vector<std::uint64_t>{0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0}));
    EXPECT_EQ(Suite::PokerTest(&four, 1, statistic, counts), Ok);
    // Two half bytes, 15 and 0, once each: 16 / 2 * (1 + 1) - 2 = 14.
    EXPECT_EQ(statistic, 14);
    EXPECT_EQ(counts[0] + counts[15], 2u);
    // Seven 0s and one 1 give 49 + 1 = 50; of the seven neighbouring pairs six are 00 and one is
    // mixed, which gives 36 + 1 = 37.
    EXPECT_DOUBLE_EQ(Suite::SerialTest(&one, 1), 4.0 / 7 * 37 - 2.0 / 8 * 50 + 1);
    // Bit 8 lies behind the single byte and reads as 0.
    EXPECT_FALSE(Suite::getBitFromArray(&four, 1, 8));
}

// tests/long has every generator.
TEST(Statistics, AcceptGenerators) {
    for (unsigned id : {rngId(alg::HASH_CHAIN_RNG, alg::GOST34311), rngId(alg::HASH_DRBG, alg::SHA256),
                        rngId(alg::HMAC_DRBG, alg::SHA256), rngId(alg::DSTU4145_RNG, alg::AES_128)}) {
        Handle<IRNG> rng;
        ASSERT_EQ(createPRNGCtx(id, rng.out()), Ok) << id;
        EXPECT_EQ(selfTest(rng.get()), ErrNotInitialised);
        ASSERT_EQ(rng->Init(), Ok);
        int failed = 0;
        for (int i = 0; i < 100; ++i)
            failed += selfTest(rng.get()) != Ok;
        EXPECT_LE(failed, 1) << id; // one time in 200,000
    }
    TestGenerator broken;
    broken.zeros = true;
    EXPECT_EQ(selfTest(&broken), ErrMonobitTest);
    // The zeros are still switched on, so this shows that an error of the generator is passed on
    // before the data are judged.
    broken.failure = ErrOutOfRange;
    EXPECT_EQ(selfTest(&broken), ErrOutOfRange);
    EXPECT_EQ(selfTest(nullptr), ErrNotInitialised);
}

TEST(SelfTest, KnowsAndPassesItsAlgorithms) {
    std::string offered;
    // The range goes beyond the highest known number, so that gaps and the end are checked too.
    for (unsigned kind = 1; kind < 300; ++kind) {
        const auto [code, text] = report(kind);
        ASSERT_EQ(text.substr(0, heading.size()), heading);
        std::istringstream lines(text.substr(heading.size()));
        int count = 0;
        for (std::string line; std::getline(lines, line); ++count)
            EXPECT_EQ(line.substr(0, 12), "    [Ok]    ") << line;
        // These numbers print no line, yet are told apart from unknown ones by their code.
        const bool agreement = kind >= 65 && kind <= 72;
        EXPECT_EQ(code, count ? Ok : agreement ? ErrSelfTest : ErrUnknownAlgorithm) << kind;
        if (count)
            offered += std::to_string(kind) + (count == 2 ? "+ " : " ");
    }
    // A plus marks a number that prints two lines, as 15 does. A new algorithm changes this list
    // on purpose.
    EXPECT_EQ(offered,
              "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15+ 16+ 18+ 19+ 20+ 21+ 22+ 23+ 24+ 25+ 26+ 27+ 28 29 30 31 "
              "32 33 34 39+ 40 41+ 42 50 51 52 53 54 64 73 "
              "120 121 122 124 126 127 128 129 131 132 134 135 136 137 138 140 141 142 143 144 145 146 "
              "147 148 149 150 ");
    EXPECT_EQ(baseAlgSelfTest(nullptr, 0), ErrNullPointer);
}

TEST(SelfTest, ReportsEveryMainAlgorithm) {
    const auto [code, text] = report(0);
    EXPECT_EQ(code, Ok);
    EXPECT_EQ(text,
              heading +
                  "    [Ok]    AES\n"
                  "    [Ok]    GOST 28147-89\n"
                  "    [Ok]    DSTU 7624:2014\n"
                  "    [Ok]    DSTU 8845:2019\n"
                  "    [Ok]    ChaCha20 based on RFC 8439\n"
                  "    [Ok]    AEAD-ChaCha20-Poly1305 based on RFC 8439\n"
                  "    [Ok]    Poly1305 based on RFC 8439\n"
                  "    [Ok]    GOST 34.311-95\n"
                  "    [Ok]    SHA-1\n"
                  "    [Ok]    SHA-224, SHA-256, SHA-384, SHA-512, SHA-512/224, SHA-512/256\n"
                  "    [Ok]    SHA-3/224, SHA-3/256, SHA-3/384, SHA-3/512, SHAKE-128, SHAKE-256\n"
                  "    [Ok]    DSTU 7564:2014\n"
                  "    [Ok]    DSTU 4145:2002 over GF(2^163)\n"
                  "    [Ok]    ECDSA based on IEEE P1363-2000 with NIST FIPS 186-3 over GF(p), p=192, 256, "
                  "384 and SEC2 over GF(p), p=224, 256\n"
                  "    [Ok]    RSA1 Signature based on IEEE P1363-2000\n"
                  "    [Ok]    EdDSA Signature based on RFC8032 over GF(p255) and GF(p448)\n"
                  "    [Ok]    RSA Encryption based on PKCS#1 v2.2\n"
                  "    [Ok]    DSTU 9041:2020 Encryption\n"
                  "    [Ok]    ECKAS-DH1 based on IEEE P1363-2000 with NIST FIPS186-3 over GF(2^m) and "
                  "GF(p), with RFC5639-r and RFC5639-t over GF(p)\n"
                  "    [Ok]    EdCKAS-DH1 based on RFC 7748 over GF(p255) and GF(p448)\n");
}
