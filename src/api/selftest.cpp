#include <velkor/selftest.h>

#include <ostream>

#include <velkor/info.h>
#include <velkor/status.h>

#include "known_answers.h" // written by the build

using namespace velkor;

namespace {

/// One line of the report: an algorithm and its tests, which run up to the first that fails.
struct Line {
    const char* name;
    bool (*passes)();
};

template <class... Tests>
bool passes() {
    return (Tests().VerifyAll() && ...);
}

/// Lines that follow each other; the second needs the first to pass.
struct Group {
    Line first, second = {};
};

} // namespace

class VELKOR_API CTestAes {
public:
    bool VerifyAll();
};
bool CTestAes::VerifyAll() { return passes<CCryptTestAes, CMacTestAes, CCCMCryptTestAes, GCMCryptTestAes>(); }

class VELKOR_API CTestDSTU76242014 {
public:
    bool VerifyAll();
};
bool CTestDSTU76242014::VerifyAll() {
    return passes<CCryptTestDSTU76242014, CCryptWrapTestDSTU76242014, CMacTestDSTU76242014,
                  CCCMTestDSTU76242014, CGCMTestDSTU76242014>();
}

namespace {

constexpr Line aes = {"AES", passes<CTestAes>};
constexpr Line gost28147 = {"GOST 28147-89", passes<CCryptTestGost28147, CMacTestGost28147>};
constexpr Line dstu7624 = {"DSTU 7624:2014", passes<CTestDSTU76242014>};
constexpr Line dstu8845 = {"DSTU 8845:2019", passes<CCryptTestDSTU88452019>};
constexpr Line chacha20 = {"ChaCha20 based on RFC 8439", passes<CCryptTestCHACHA20>};
constexpr Line chacha20Poly1305 = {"AEAD-ChaCha20-Poly1305 based on RFC 8439",
                                   passes<CAEADTestChacha20Poly1305>};
constexpr Line poly1305 = {"Poly1305 based on RFC 8439", passes<CMacTestPoly1305>};
constexpr Line gost34311 = {"GOST 34.311-95", passes<CHashTestGOST3431195>};
constexpr Line sha1 = {"SHA-1", passes<CHashTestSHA1>};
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
constexpr struct {
    unsigned first, last;
    Group group;
} kinds[] = {
    {1, 1, {{"DES", passes<CCryptTestDes, CMacTestDes>}}},
    {2, 2, {{"TDES", passes<CCryptTestTDes, CMacTestTDes>}}},
    {3, 3, {gost28147}},
    {4, 6, {aes}},
    {7, 11, {dstu7624}},
    {12, 13, {dstu8845}},
    {14, 14, {{"RC2 based on RFC 2268", passes<CCryptTestRC2>}}},
    {15, 15, {chacha20, chacha20Poly1305}},
    {16, 16, {gost34311, {"GOST 34.311-95 in HMAC mode", passes<CHMacTestGOST3431195>}}},
    {18, 18, {sha1, {"SHA-1 in HMAC mode", passes<CHMacTestSHA1>}}},
    {19,
     24,
     {sha2,
      {"SHA-224, SHA-256, SHA-384, SHA-512, SHA-512/224, SHA-512/256 in HMAC mode", passes<CHMacTestSHA2>}}},
    {25, 27, {dstu7564, {"DSTU 7564:2014 in KMAC mode", passes<CKMacTestDSTU75642014>}}},
    {28, 31, {sha3}},
    {32, 32, {dstu4145}},
    {33, 33, {ecdsa}},
    {34,
     34,
     {{"ECGDSA based on BSI-TR-03111:2012 with NIST FIPS 186-3 over GF(p), p=192 and SEC2 over GF(p), p=224",
       passes<CDSTestECGDSA>}}},
    {39,
     39,
     {{"RSA1S Signature based on IEEE P1363-2000", passes<CDSTestRSA1S>},
      {"RSA-PSS Signature based on PKCS#1 v2.2", passes<CDSTestRSAPSS>}}},
    {40, 40, {{"RSA2 Signature based on X9.31", passes<CDSTestRSA2S>}}},
    {41,
     41,
     {{"RSA-OAEP Encryption based on PKCS#1 v2.2", passes<CESTestRSAOAEP>},
      {"RSA Encryption based on PKCS#1 v1.5", passes<CDSTestRSAE_PKCS1_15>}}},
    {42, 42, {{"EdDSA Signature based on RFC 8032 over GF(p255) and GF(p448)", passes<CESTestRFC8032>}}},
    {50, 54, {dstu9041}},
    {64,
     64,
     {{"ECKAS-DH1 based on IEEE P1363-2000 with NIST FIPS186-3 over GF(2^m) and GF(p), with on RFC 5639-r "
       "and RFC "
       "5639-t over GF(p)",
       passes<CKASTestECKASDH1>}}},
    {73, 73, {edcKas}},
    {120, 120, {{"KDF1/MGF1 based on ISO-18033-2", passes<CKDFTestKDF1>}}},
    {121, 121, {{"KDF2 based on ISO-18033-2", passes<CKDFTestKDF2>}}},
    {122, 122, {{"KDF3", passes<CKDFTestKDF3>}}},
    {124, 124, {{"KDF1/MGF1 based on ISO-18033-2", passes<CKDFTestKDF1>}}},
    {126, 126, {{"PBKDF1 based on PKCS#5 v1", passes<CPBKDFTestPBKDF1>}}},
    {127, 127, {{"PBKDF2 based on PKCS#5 v2", passes<CPBKDFTestPBKDF2>}}},
    {128, 128, {{"PBKDFUA PFX", passes<CPBKDFTestPBKDFUAPfx>}}},
    {129, 129, {{"PBKDF PFX", passes<CPBKDFTestPBKDF2Pfx>}}},
    {131, 131, {{"PBES2 based on PKCS#5 v2", passes<CPBESTestPBES2>}}},
    {132, 132, {{"PBMAC1 based on PKCS#5 v2", passes<CPBMACTestPBMAC1>}}},
    {134, 134, {{"EMSA1 based on IEEE P1363-2000", passes<CEMSATestEMSA1>}}},
    {135, 135, {{"EMSA2 on IEEE P1363-2000 & x9.31", passes<CEMSATestEMSA2>}}},
    {136, 136, {{"EMSA3 based on PKCS#1 v1.5", passes<CEMSATestEMSA3>}}},
    {137, 137, {{"EMSA4 based on PKCS#1 v2.2", passes<CEMSATestEMSA4>}}},
    {138, 138, {{"EMSR1 based on PKCS#1 v1.5", passes<CEMSRTestEMSR1>}}},
    {140, 140, {{"EMSR3 based on PKCS#1 v1.5", passes<CEMSRTestEMSR3>}}},
    {141, 141, {{"EME1 based on PKCS#1 v1.5", passes<CEMETestEME1>}}},
    {142, 142, {{"EME2-OAEP based on PKCS#1 v2.2", passes<CEMETestEME2>}}},
    {143, 143, {{"EME based on DSTU 9041:2020", passes<CEMETestDSTU90412020>}}},
    {144, 144, {poly1305}},
    {145, 146, {sha3}},
    {147, 147, {{"Shamir's sharding scheme", passes<CSSSTestShamir>}}},
    {148, 148, {{"RC4", passes<CCryptTestRC4>}}},
    {149, 150, {{"RC5 based on RFC 2040", passes<CCryptTestRC5>}}},
};

bool report(std::ostream& out, const Line& line) {
    const bool ok = line.passes();
    out << (ok ? "    [Ok]    " : "    [Failed]") << line.name << std::endl;
    return ok;
}

bool report(std::ostream& out, const Group& group) {
    return report(out, group.first) && (!group.second.name || report(out, group.second));
}

constexpr std::size_t sampleSize = 2500;

} // namespace

int baseAlgSelfTest(std::ostream* out, unsigned kind) {
    if (!out)
        return ErrNullPointer;
    char version[1024];
    unsigned long len = sizeof version;
    *out << "Testing Norvex Library v";
    if (getTVRKLibInfo(info::VERSION, version, &len) == Ok)
        out->write(version, std::streamsize(len));
    *out << std::endl;

    if (kind == 0) {
        bool ok = true;
        for (const Group& group : suite)
            ok &= report(*out, group);
        return ok ? Ok : ErrSelfTest;
    }
    for (const auto& [first, last, group] : kinds)
        if (first <= kind && kind <= last)
            return report(*out, group) ? Ok : ErrSelfTest;
    const bool agreement = kind >= 65 && kind <= 72; // schemes without a test
    return agreement ? ErrSelfTest : ErrUnknownAlgorithm;
}

int statTest(const void* sample, std::size_t len) {
    if (len < sampleSize)
        return ErrBadLength;
    if (!sample)
        return ErrNullPointer;
    using Suite = CStatisticalTestSuite;
    const auto data = static_cast<const unsigned char*>(sample);
    std::size_t ones, longest;
    double statistic;
    Suite::MonoBitTest(data, sampleSize, ones);
    if (ones < 9654 || ones > 10346)
        return ErrMonobitTest;
    if (const int code = Suite::PokerTest(data, sampleSize, statistic); code != Ok)
        return code;
    if (const int code = Suite::RunTest(data, sampleSize, &longest); code != Ok)
        return code;
    return longest < 34 ? Ok : ErrRunsTest;
}

int selfTest(IRNG* rng) {
    if (!rng)
        return ErrNotInitialised;
    unsigned char sample[sampleSize];
    const int code = rng->GetBuf(sample, sizeof sample);
    return code == Ok ? statTest(sample, sizeof sample) : code;
}
