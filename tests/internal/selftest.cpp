/*
 * Tests the self-test itself: known answers must fail when a bit of them changes, when an object
 * reports impossible properties, or when memory runs out. Tables are texts of consecutive cases,
 * read by Case and run by pass. The memory tests steer the shared counter allocationsLeft and set
 * it back to plenty before anything else is checked.
 */
#include <gtest/gtest.h>

#include <ostream>

#include <velkor/selftest.h>
#include <velkor/status.h>

#include "known_answers.h"
#include "memory.h"
#include "selftest/run.h"

using namespace velkor;

// A case that passes whatever the library computes would be worth nothing.
TEST(KnownAnswers, FailWhenOneBitDiffers) {
    // For each table, the field whose value the library has to compute; a change to an input would
    // prove less.
    const struct {
        const char *table, *answer;
    } sorts[] = {
        {CCryptTestAes::s_cbcTCase, "out"},         {CCryptWrapTestDSTU76242014::s_kwTCase, "out"},
        {GCMCryptTestAes::s_gcmTCase, "out"},       {CHashTestSHA2::s_hash256TCase, "out"},
        {CHMacTestSHA2::s_hmac256TCase, "tag"},     {CCCMCryptTestAes::s_ccmTCase, "tag"},
        {CKDFTestKDF2::m_asTestData, "key"},        {CPBESTestPBES2::m_asTestData, "out"},
        {CPBMACTestPBMAC1::m_asTestData, "tag"},    {CDSTestECDSA::s_signTCase, "signature"},
        {CESTestRFC8032::s_signTCase, "signature"}, {CDSTestRSAPSS::s_signTCase, "signature"},
        {CESTestRSAOAEP::s_cryptTCase, "out"},      {CESTestDSTU9041::s_cryptTCase, "out"},
        {CEMETestEME2::s_EMETCase, "out"},          {CEMSRTestEMSR1::m_asTestData, "recovered"},
        {CKASTestECKASDH1::s_kasTCase, "secret"},   {CSSSTestShamir::s_sssTCase, "shares"},
    };
    for (const auto& [table, answer] : sorts) {
        EXPECT_TRUE(pass({table}));
        const char* end = table;
        std::vector<std::size_t> places; // the last byte of each answer
        while (*end) {
            // Case moves end past the case it reads, which brings the loop to the closing zero
            // byte.
            const Bytes value = Case(end)[answer];
            if (!value.empty())
                places.push_back(std::size_t(reinterpret_cast<const char*>(&value.back()) - table));
        }
        // Copied by range, since the binary values may contain zero bytes that would cut a C
        // string short.
        std::string copy(table, end + 1);
        ASSERT_FALSE(places.empty());
        for (const std::size_t place : places) {
            copy[place] ^= 1;
            EXPECT_FALSE(pass({copy.c_str()})) << copy.substr(0, 20) << " at " << place;
            // Undone at once, so that a single answer is wrong in each run.
            copy[place] ^= 1;
        }
    }
}

TEST(KnownAnswers, FailWhenAnObjectReportsWhatCannotBe) {
    struct Object {
        std::size_t params, min, max, step;

        unsigned GetAlgId() const { return 1; }
        std::size_t GetSpecParamCount() const { return params; }
        int SetSpecParam(unsigned, const void*, std::size_t, unsigned) const { return Ok; }
        void GetKeyBitLens(std::size_t* shortest, std::size_t* longest, std::size_t* between) const {
            *shortest = min;
            *longest = max;
            *between = step;
        }
    };
    // The case sets parameters 0 and 3, so an object needs at least four of them.
    const char* table = "alg 1 \1param0 1 \1param3 1 \1";
    const Case c(table);
    for (const Object& sound : {Object{4, 128, 128, 0}, {5, 128, 256, 64}, {4, 128, 256, 0}})
        EXPECT_NO_THROW(prepare(sound, c));
    // In turn: too few parameters, a minimum above the maximum, a step between equal lengths, and
    // a step of 96 that does not lead from 128 to 256.
    for (const Object& wrong :
         {Object{3, 128, 128, 0}, {4, 256, 128, 0}, {4, 128, 128, 64}, {4, 128, 256, 96}})
        EXPECT_THROW(prepare(wrong, c), Failure);
    const Object another{4, 128, 128, 0}; // than the case names
    // Case has moved the pointer on, so it is set anew; this algorithm is 2, while GetAlgId
    // returns 1.
    table = "alg 1 \2";
    EXPECT_THROW(prepare(another, Case(table)), Failure);
}

// Whichever allocation it is that fails.
TEST(KnownAnswers, FailWithoutMemory) {
    for (const char* table : {GCMCryptTestAes::s_gcmTCase, CDSTestECDSA::s_signTCase}) {
        long available = 0;
        const auto passes = [&] {
            allocationsLeft = available;
            const bool passed = pass({table});
            allocationsLeft = plenty;
            return passed;
        };
        EXPECT_FALSE(passes());
        // Steps of one up to 8, then of about an eighth: 8, 10, 12, 14, 16, 19. Early allocations
        // are tried one by one, and long runs still end soon.
        while (!passes())
            available += 1 + available / 8;
    }
    // One algorithm that fails is enough: after its line, the second, there is memory again.
    struct : std::streambuf {
        int lines = 0;
        // The buffer has no put area, so each character arrives here and newlines can be counted.
        int overflow(int c) override {
            if (c == '\n' && ++lines == 2)
                allocationsLeft = plenty;
            return c;
        }
    } buffer;
    std::ostream report(&buffer);
    allocationsLeft = 0;
    const int code = baseAlgSelfTest(&report, 0);
    allocationsLeft = plenty;
    EXPECT_EQ(code, ErrSelfTest);
}
