/*
 * Runs the known-answer tests of the library's algorithms and writes a report, and separately puts
 * random bytes through statistical tests. Two constant tables drive the report: suite is walked
 * whole for kind 0, and kinds is searched by algorithm number for the rest. Both hold groups of
 * one or two lines, and each line pairs a printed name with a function that runs its tests. The
 * statistical half shares nothing with the tables: selfTest draws a sample from a generator and
 * hands it to statTest, which callers can also use on bytes of their own.
 */
#include <velkor/selftest.h>

#include <ostream>

#include <velkor/algorithm.h>
#include <velkor/info.h>
#include <velkor/status.h>

#include "common/draw.h"
#include "known_answers.h" // written by the build

using namespace velkor;

namespace {

/// One line of the report: an algorithm and its tests, which run up to the first that fails.
struct Line {
    // In a group's second line, null here means that there is no such line.
    const char* name;
    bool (*passes)();
};

template <class... Tests>
bool passes() {
    // The fold calls the tests from left to right. Each test object is a temporary that is built
    // only when its turn comes and lives until the whole expression ends, so the objects of one
    // line exist side by side.
    return (Tests().VerifyAll() && ...);
}

/// Lines that follow each other; the second needs the first to pass.
struct Group {
    // The empty default leaves second.name null, which report takes as the end of the group; {aes}
    // is therefore a full entry.
    Line first, second = {};
};

} // namespace

// Stands between the two unnamed namespaces because it needs external linkage to be exported. It
// folds the cipher, MAC, CCM and GCM tests into one class that passes can run like a single test.
class VELKOR_API CTestAes {
public:
    bool VerifyAll();
};
bool CTestAes::VerifyAll() { return passes<CCryptTestAes, CMacTestAes, CCCMCryptTestAes, GCMCryptTestAes>(); }

class VELKOR_API CTestDSTU76242014 {
public:
    bool VerifyAll();
};
// The same pattern with five tests: the first that fails ends the run, and the report shows one
// line for them all.
bool CTestDSTU76242014::VerifyAll() {
    return passes<CCryptTestDSTU76242014, CCryptWrapTestDSTU76242014, CMacTestDSTU76242014,
                  CCCMTestDSTU76242014, CGCMTestDSTU76242014>();
}

namespace {

// The lines from here to edcKas stand in both suite and kinds. Defining them once keeps name and
// tests the same in both reports.
constexpr Line aes = {"AES", passes<CTestAes>};
constexpr Line gost28147 = {"GOST 28147-89", passes<CCryptTestGost28147, CMacTestGost28147>};
constexpr Line dstu7624 = {"DSTU 7624:2014", passes<CTestDSTU76242014>};
constexpr Line dstu8845 = {"DSTU 8845:2019", passes<CCryptTestDSTU88452019>};
constexpr Line chacha20 = {"ChaCha20 based on RFC 8439", passes<CCryptTestCHACHA20>};
// Follows chacha20 as the second line of its group in both tables, so it is neither run nor
// printed when the plain cipher fails.
constexpr Line chacha20Poly1305 = {"AEAD-ChaCha20-Poly1305 based on RFC 8439",
                                   passes<CAEADTestChacha20Poly1305>};
constexpr Line poly1305 = {"Poly1305 based on RFC 8439", passes<CMacTestPoly1305>};
constexpr Line gost34311 = {"GOST 34.311-95", passes<CHashTestGOST3431195>};
constexpr Line sha1 = {"SHA-1", passes<CHashTestSHA1>};
// One test class answers for all six hashes, so asking for any of them through kinds runs and
// reports the whole set.
constexpr Line sha2 = {"SHA-224, SHA-256, SHA-384, SHA-512, SHA-512/224, SHA-512/256", passes<CHashTestSHA2>};
constexpr Line sha3 = {"SHA-3/224, SHA-3/256, SHA-3/384, SHA-3/512, SHAKE-128, SHAKE-256",
                       passes<CHashTestSHA3>};
constexpr Line dstu7564 = {"DSTU 7564:2014", passes<CHashTestDSTU75642014>};
constexpr Line dstu4145 = {"DSTU 4145:2002 over GF(2^163)", passes<CDSTestDSTU41452002>};
constexpr Line ecdsa = {
    "ECDSA based on IEEE P1363-2000 with NIST FIPS 186-3 over GF(p), p=192, 256, 384 and SEC2 over "
    "GF(p), p=224, 256",
    passes<CDSTestECDSA>};
constexpr Line dstu9041 = {"DSTU 9041:2020 Encryption", passes<CESTestDSTU9041>};
constexpr Line edcKas = {"EdCKAS-DH1 based on RFC 7748 over GF(p255) and GF(p448)",
                         passes<CKASTestEdCKASDH1>};

/// Kind 0. Some names differ from those under the algorithm's own kind.
constexpr Group suite[] = {
    {aes},
    {gost28147},
    {dstu7624},
    {dstu8845},
    {chacha20, chacha20Poly1305},
    {poly1305},
    {gost34311},
    {sha1},
    {sha2},
    {sha3},
    {dstu7564},
    {dstu4145},
    {ecdsa},
    {{"RSA1 Signature based on IEEE P1363-2000", passes<CDSTestRSA1S>}},
    {{"EdDSA Signature based on RFC8032 over GF(p255) and GF(p448)", passes<CESTestRFC8032>}},
    {{"RSA Encryption based on PKCS#1 v2.2", passes<CESTestRSAOAEP>}},
    {dstu9041},
    {{"ECKAS-DH1 based on IEEE P1363-2000 with NIST FIPS186-3 over GF(2^m) and GF(p), with RFC5639-r and "
      "RFC5639-t over GF(p)",
      passes<CKASTestECKASDH1>}},
    {edcKas},
};

/// The other kinds, by algorithm numbers.
// clang-format off
constexpr struct {
    // Lower end of the range of numbers that the row answers for; both ends belong to it.
    unsigned first;
    Group group;
    // Has to be declared after first, as members are initialised in that order and the default
    // copies it. A row without a third value thus matches one number, while {alg::AES_128, {aes},
    // alg::AES_256} matches all from the first to the last.
    unsigned last = first;
} kinds[] = {
    {alg::DES, {{"DES", passes<CCryptTestDes, CMacTestDes>}}},
    {alg::TRIPLE_DES, {{"TDES", passes<CCryptTestTDes, CMacTestTDes>}}},
    {alg::GOST28147, {gost28147}},
    {alg::AES_128, {aes}, alg::AES_256},
    {alg::DSTU7624_128_128, {dstu7624}, alg::DSTU7624_512_512},
    {alg::DSTU8845_256, {dstu8845}, alg::DSTU8845_512},
    {alg::RC2, {{"RC2 based on RFC 2268", passes<CCryptTestRC2>}}},
    {alg::CHACHA20, {chacha20, chacha20Poly1305}},
    {alg::GOST34311, {gost34311,
        {"GOST 34.311-95 in HMAC mode", passes<CHMacTestGOST3431195>}}},
    {alg::SHA1, {sha1, {"SHA-1 in HMAC mode", passes<CHMacTestSHA1>}}},
    {alg::SHA224, {sha2, {
        "SHA-224, SHA-256, SHA-384, SHA-512, SHA-512/224, SHA-512/256 in HMAC mode",
        passes<CHMacTestSHA2>}}, alg::SHA512_256},
    {alg::DSTU7564_256, {dstu7564,
        {"DSTU 7564:2014 in KMAC mode", passes<CKMacTestDSTU75642014>}}, alg::DSTU7564_512},
    {alg::SHA3_224, {sha3}, alg::SHA3_512},
    {alg::DSTU4145, {dstu4145}},
    {alg::ECDSA, {ecdsa}},
    {alg::ECGDSA, {{
        "ECGDSA based on BSI-TR-03111:2012 with NIST FIPS 186-3 over GF(p), p=192 and SEC2 over GF(p), p=224",
        passes<CDSTestECGDSA>}}},
    {alg::RSA1S, {
        {"RSA1S Signature based on IEEE P1363-2000", passes<CDSTestRSA1S>},
        {"RSA-PSS Signature based on PKCS#1 v2.2", passes<CDSTestRSAPSS>}}},
    {alg::RSA2S, {{"RSA2 Signature based on X9.31", passes<CDSTestRSA2S>}}},
    {alg::RSAE, {
        {"RSA-OAEP Encryption based on PKCS#1 v2.2", passes<CESTestRSAOAEP>},
        {"RSA Encryption based on PKCS#1 v1.5", passes<CDSTestRSAE_PKCS1_15>}}},
    {alg::EDDSA, {
        {"EdDSA Signature based on RFC 8032 over GF(p255) and GF(p448)", passes<CESTestRFC8032>}}},
    {alg::DSTU9041_SET1, {dstu9041}, alg::DSTU9041_SET5},
    {alg::ECKAS_DH1, {{
        "ECKAS-DH1 based on IEEE P1363-2000 with NIST FIPS186-3 over GF(2^m) and GF(p), with on RFC 5639-r "
        "and RFC 5639-t over GF(p)",
        passes<CKASTestECKASDH1>}}},
    {alg::XDH, {edcKas}},
    {alg::KDF1, {{"KDF1/MGF1 based on ISO-18033-2", passes<CKDFTestKDF1>}}},
    {alg::KDF2, {{"KDF2 based on ISO-18033-2", passes<CKDFTestKDF2>}}},
    {alg::KDF3, {{"KDF3", passes<CKDFTestKDF3>}}},
    {alg::MGF1, {{"KDF1/MGF1 based on ISO-18033-2", passes<CKDFTestKDF1>}}},
    {alg::PBKDF1, {{"PBKDF1 based on PKCS#5 v1", passes<CPBKDFTestPBKDF1>}}},
    {alg::PBKDF2, {{"PBKDF2 based on PKCS#5 v2", passes<CPBKDFTestPBKDF2>}}},
    {alg::PBKDF_UA_PFX, {{"PBKDFUA PFX", passes<CPBKDFTestPBKDFUAPfx>}}},
    {alg::PBKDF_PFX, {{"PBKDF PFX", passes<CPBKDFTestPBKDF2Pfx>}}},
    {alg::PBES2, {{"PBES2 based on PKCS#5 v2", passes<CPBESTestPBES2>}}},
    {alg::PBMAC1, {{"PBMAC1 based on PKCS#5 v2", passes<CPBMACTestPBMAC1>}}},
    {alg::EMSA1, {{"EMSA1 based on IEEE P1363-2000", passes<CEMSATestEMSA1>}}},
    {alg::EMSA2, {{"EMSA2 on IEEE P1363-2000 & x9.31", passes<CEMSATestEMSA2>}}},
    {alg::EMSA3, {{"EMSA3 based on PKCS#1 v1.5", passes<CEMSATestEMSA3>}}},
    {alg::EMSA4, {{"EMSA4 based on PKCS#1 v2.2", passes<CEMSATestEMSA4>}}},
    {alg::EMSR1, {{"EMSR1 based on PKCS#1 v1.5", passes<CEMSRTestEMSR1>}}},
    {alg::EMSR3, {{"EMSR3 based on PKCS#1 v1.5", passes<CEMSRTestEMSR3>}}},
    {alg::EME1, {{"EME1 based on PKCS#1 v1.5", passes<CEMETestEME1>}}},
    {alg::OAEP, {{"EME2-OAEP based on PKCS#1 v2.2", passes<CEMETestEME2>}}},
    {alg::DSTU9041_ENCODING, {
        {"EME based on DSTU 9041:2020", passes<CEMETestDSTU90412020>}}},
    {alg::POLY1305, {poly1305}},
    {alg::SHAKE128, {sha3}, alg::SHAKE256},
    {alg::SHAMIR, {{"Shamir's sharding scheme", passes<CSSSTestShamir>}}},
    {alg::RC4, {{"RC4", passes<CCryptTestRC4>}}},
    {alg::RC5_32, {{"RC5 based on RFC 2040", passes<CCryptTestRC5>}}, alg::RC5_64},
};
// clang-format on

bool report(std::ostream& out, const Line& line) {
    // The tests run before anything is printed, so a line appears only with its result. std::endl
    // then flushes it, and finished lines can be seen while later tests still run.
    const bool ok = line.passes();
    out << (ok ? "    [Ok]    " : "    [Failed]") << line.name << std::endl;
    return ok;
}

// A group passes if its first line does and the second either has no name or passes too. After a
// failed first line the second leaves no trace in the report.
bool report(std::ostream& out, const Group& group) {
    return report(out, group.first) && (!group.second.name || report(out, group.second));
}

// In bytes, which makes 20,000 bits. The limits in statTest belong to this length and have to
// change with it.
constexpr std::size_t sampleSize = 2500;

} // namespace

// The heading is written before kind is looked at, so even an unknown number leaves a line in the
// report. The answer is Ok only if every line that was run has passed.
int baseAlgSelfTest(std::ostream* out, unsigned kind) {
    if (!out)
        return ErrNullPointer;
    char version[1024];
    unsigned long len = sizeof version;
    *out << "Testing Norvex Library v";
    // len goes in as the size of the buffer and is then used as the number of characters to write.
    // If the version can't be had, the heading goes without it and the tests run all the same.
    if (getTVRKLibInfo(info::VERSION, version, &len) == Ok)
        out->write(version, std::streamsize(len));
    *out << std::endl;

    if (kind == 0) {
        // The &= below doesn't short-circuit, unlike &&: after a failed group the others are still
        // run and reported, and the failure stays in ok.
        bool ok = true;
        for (const Group& group : suite)
            ok &= report(*out, group);
        return ok ? Ok : ErrSelfTest;
    }
    // The first row whose range holds kind decides, so where ranges overlap the order of the table
    // matters.
    for (const auto& [first, group, last] : kinds)
        if (first <= kind && kind <= last)
            return report(*out, group) ? Ok : ErrSelfTest;
    // Numbers in this range have no row in the table. They answer as a failed test, not as an
    // unknown algorithm, and no line is printed for them.
    const bool untested = alg::ECKAS_DH2 <= kind && kind <= alg::ECKAS_MQV2U;
    return untested ? ErrSelfTest : ErrUnknownAlgorithm;
}

// Looks at the first 2500 bytes alone, however long the sample is. The first test that fails gives
// the code.
int statTest(const void* sample, std::size_t len) {
    // Length comes before the pointer: null with a length of 0 answers ErrBadLength, not
    // ErrNullPointer.
    if (len < sampleSize)
        return ErrBadLength;
    if (!sample)
        return ErrNullPointer;
    using Suite = CStatisticalTestSuite;
    const auto data = static_cast<const unsigned char*>(sample);
    std::size_t ones, longest;
    double statistic;
    Suite::MonoBitTest(data, sampleSize, ones);
    // Of 20,000 bits 10,000 ones are expected, and 346 either way are let through: 9654 and 10346
    // pass, 9653 and 10347 don't.
    if (ones < 9654 || ones > 10346)
        return ErrMonobitTest;
    if (const int code = Suite::PokerTest(data, sampleSize, statistic); code != Ok)
        return code;
    if (const int code = Suite::RunTest(data, sampleSize, &longest); code != Ok)
        return code;
    // A longest run of 33 passes and one of 34 fails.
    return longest < 34 ? Ok : ErrRunsTest;
}

// If drawing fails, its code is returned and the sample isn't looked at.
int selfTest(IRNG* rng) {
    unsigned char sample[sampleSize];
    const int code = draw(rng, sample, sizeof sample);
    return code == Ok ? statTest(sample, sizeof sample) : code;
}
