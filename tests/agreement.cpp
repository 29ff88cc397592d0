/*
 * Tests key agreement over elliptic curves from outside, through the factories and interfaces of
 * the library. A Party bundles the key pairs of one side, and agree hands it the other side's
 * public keys in their saved form, as a real receiver would get them. One group of tests runs for
 * each curve in a vector file, a second one for each scheme with bad keys and broken generators,
 * and the rest pins down error codes, lengths and what happens to a key after a failure.
 * Parameters are set before key pairs are loaded or generated, because Party derives its public
 * keys at that moment.
 */
#include <set>
#include <typeinfo>

#include "curve_values.h"
#include "keys.h"

using namespace velkor;

namespace {

using Private = Handle<IKASPrivateKey>;
using Public = Handle<IKASPublicKey>;

// The order counts: the expected results in SecretsOfEveryScheme are found by the same index. Of
// schemes with two roles only the initiator is listed, and partner supplies the other.
constexpr unsigned schemes[] = {
    alg::ECKAS_DH1,
    alg::ECKAS_DH2,
    alg::ECKAS_DH2U,
    alg::ECKAS_EGU_INITIATOR,
    alg::ECKAS_MQV1,
    alg::ECKAS_MQV2U,
    alg::ECKAS_MQV1U_INITIATOR,
};

// The responder's number follows the initiator's. In the other schemes both sides use the same
// one.
unsigned partner(unsigned scheme) {
    return scheme == alg::ECKAS_EGU_INITIATOR || scheme == alg::ECKAS_MQV1U_INITIATOR ? scheme + 1 : scheme;
}
bool hasTwoPoints(unsigned scheme) { return scheme == alg::ECKAS_DH2 || scheme == alg::ECKAS_DH2U; }
// Numbers of spec parameters.
std::vector<unsigned> cofactorParams(unsigned scheme) {
    // Schemes with two points have a cofactor setting for each of them, and the numbers of their
    // later parameters are higher by two: the base point is 3 instead of 1.
    return hasTwoPoints(scheme) ? std::vector{1u, 2u} : std::vector{0u};
}
unsigned dstuParam(unsigned scheme) { return hasTwoPoints(scheme) ? 5 : 3; }

int set(IKASPrivateKey& key, unsigned nParam, unsigned value) {
    return key.SetSpecParam(nParam, &value, sizeof value, 0);
}

// Gives the same curve in two ways: by its size, or with custom from a full description of its
// parameters. A failure is recorded but does not stop the test, so the key returned may then be
// empty.
Private createKey(unsigned scheme, unsigned family, std::size_t bits, IRNG* rng, bool custom = false) {
    const unsigned algId = agreementId(scheme, family);
    Private key;
    if (custom)
        EXPECT_EQ(createKASCtxEx(algId, rng, describe(algId, bits).get(), key.out()), Ok) << scheme;
    else
        EXPECT_EQ(createKASCtx(algId, rng, bits, false, 0, key.out()), Ok) << scheme;
    return key;
}

/// The key as its receiver holds it.
Public receive(IKASPrivateKey& receiver, const IKASPublicKey& key, unsigned format = 0) {
    // The new key gets its parameters from the receiver and only the point from the saved bytes.
    // Odd formats are compressed, which Load has to be told; it also checks the point here.
    Public out = emptyPublicKey(receiver);
    const Bytes bytes = save(key, format);
    EXPECT_EQ(out->Load(bytes.data(), bytes.size(), true, format % 2 == 1), Ok);
    return out;
}

Bytes secretOf(const IKASPrivateKey& key, unsigned format) {
    // More than any secret here needs; the length reported by the call cuts it down.
    Bytes out(600);
    std::size_t len = out.size();
    EXPECT_EQ(key.GetSecret(format, out.data(), len), Ok) << format;
    out.resize(len);
    return out;
}

/// One side of an agreement, with both of its key pairs where the scheme has them.
struct Party {
    Party(unsigned scheme_, Private key) : scheme(scheme_), statics(std::move(key)) {
        // A scheme without session keys refuses, as ECKAS_DH1 does, and session stays empty. The
        // other methods take that as the sign to leave it out.
        if (statics->CreateSessionPrivateKey(session.out()) != Ok)
            return;
        EXPECT_EQ(session->GetAlgId(), statics->GetAlgId());
    }
    void setBoth(unsigned nParam, unsigned value) {
        for (const Private* key : {&statics, &session})
            if (*key) {
                EXPECT_EQ(set(**key, nParam, value), Ok);
            }
    }
    // ASSERT_EQ returns from this method only, so a test goes on after a failure here and will
    // report it again when the parties agree.
    void load(const Bytes& d, const Bytes& u) {
        ASSERT_EQ(statics->Load(d.data(), d.size()), Ok);
        if (session) {
            ASSERT_EQ(session->Load(u.data(), u.size()), Ok);
        }
        makePublicKeys();
    }
    void generate() {
        ASSERT_EQ(statics->Generate(), Ok);
        if (session) {
            ASSERT_EQ(session->Generate(), Ok);
        }
        makePublicKeys();
    }
    void makePublicKeys() {
        staticPublic = publicKey(*statics);
        if (session)
            sessionPublic = publicKey(*session);
    }
    int agree(const Party& other) {
        // The static key travels compressed and the session key uncompressed, so that each
        // agreement covers both ways of loading a point.
        const Public W = receive(*statics, *other.staticPublic, 3);
        if (scheme == alg::ECKAS_DH1)
            return statics->DeriveSecret(W.get());
        // Stays empty if the other side has no session key, and a null pointer is passed on.
        const Public V = other.session ? receive(*statics, *other.sessionPublic, 2) : Public();
        // This responder contributes no session key of its own, so its static public key takes
        // that place.
        const bool responds = scheme == alg::ECKAS_MQV1U_RESPONDER;
        return statics->DeriveSecret(session.get(), (responds ? staticPublic : sessionPublic).get(), W.get(),
                                     V.get());
    }

    const unsigned scheme;
    Private statics, session;
    Public staticPublic, sessionPublic;
};

/// The format that shows party B what party A sees in the given one.
unsigned otherFormat(unsigned scheme, unsigned format) {
    // In ECKAS_DH2U both sides compute the same two points but in opposite order. Formats 5 to 9
    // give them the other way round: what A reads in format 3, B reads in 8, and the reverse.
    return scheme == alg::ECKAS_DH2U ? (format + 5) % 10 : format;
}

class AgreementCurves : public testing::TestWithParam<Vector> {
protected:
    Party party(unsigned scheme, bool custom = false) {
        return {scheme, createKey(scheme, family, bits, &rng, custom)};
    }

    // The keys refer to this generator, so it has to live as long as they do; each test gets a
    // fresh one.
    TestGenerator rng;
    const unsigned family = unsigned(GetParam().number("curves"));
    const std::size_t bits = GetParam().number("bits");
};

// Names of tests may only have letters, digits and underscores, so family and size are joined by
// an underscore.
std::string nameOf(const testing::TestParamInfo<Vector>& info) {
    return info.param.text("curves") + "_" + info.param.text("bits");
}

} // namespace

/// Without it the name of a test is the bytes of its vector.
static void PrintTo(const Vector& vector, std::ostream* out) {
    *out << vector.text("curves") << '_' << vector.text("bits");
}

TEST_P(AgreementCurves, SecretsOfEveryScheme) {
    const Vector& vector = GetParam();
    // The values of the vector that make up the secret, in the order of schemes. For two points
    // they are joined: ECKAS_DH2U expects uD and then dU from A, and so dU and then uD from B.
    const std::vector<const char*> results[] = {{"DH"},   {"DH", "uU"}, {"uD", "dU"}, {"uD"},
                                                {"MQV1"}, {"MQV2U"},    {"MQV1U"}};
    for (bool custom : {false, true})
        for (std::size_t i = 0; i < std::size(schemes); ++i) {
            const unsigned scheme = schemes[i];
            SCOPED_TRACE(scheme);
            Party A = party(scheme, custom), B = party(partner(scheme), custom);
            // The vectors hold for this setting at 0, and it has to be in place before the keys
            // are loaded.
            for (Party* side : {&A, &B})
                side->setBoth(dstuParam(scheme), 0);
            // Small letters name the numbers of A, capitals those of B.
            A.load(vector.bytes("d"), vector.bytes("u"));
            B.load(vector.bytes("D"), vector.bytes("U"));
            ASSERT_EQ(A.agree(B), Ok);
            ASSERT_EQ(B.agree(A), Ok);
            // The compressed form has another number in the scheme with a single shared point and
            // no session keys.
            const unsigned compressed = scheme == alg::ECKAS_DH1 ? 4 : 3;
            // Each compressed point takes 29 bytes for 224 bits. In the longer form a zero follows
            // each of them as the new top byte, so 58 bytes become 60. Going from the end to the
            // front keeps the places still to come valid.
            Bytes expected;
            for (const char* name : results[i])
                for (std::uint8_t byte : vector.bytes(name))
                    expected.push_back(byte);
            // The keys for secp224k1 keep their numbers in 225 bits here, in 224 there.
            if (custom && family == curves::SEC2_KOBLITZ && bits == 224)
                for (std::size_t end = expected.size(); end > 0; end -= 29)
                    expected.insert(expected.begin() + long(end), 0);
            EXPECT_EQ(toHex(secretOf(*A.statics, compressed)), toHex(expected));
            EXPECT_EQ(secretOf(*B.statics, otherFormat(scheme, compressed)), expected);
            if (scheme == alg::ECKAS_DH1) {
                // Setting 0 leaves the cofactor out, and deriving again has to replace the secret.
                // Format 0 is the coordinate without the byte that marks compression, hence one
                // byte less.
                ASSERT_EQ(set(*A.statics, 0, 1), Ok);
                ASSERT_EQ(A.agree(B), Ok);
                EXPECT_EQ(secretOf(*A.statics, 0).size(), expected.size() - 1);
                // The vector has the lengths of the named curve, which a described one need not
                // share.
                if (!custom) {
                    EXPECT_EQ(toHex(secretOf(*A.statics, compressed)), vector.text("DHwithoutCofactor"));
                }
            }
        }
}

// Needs no known answers: with fresh keys it is enough that both sides get the same secret in each
// format. Change 0 keeps the settings a key starts with, 1 and 2 turn switches, and 3 makes a new
// base point.
TEST_P(AgreementCurves, BothPartiesAgreeWhateverTheyShare) {
    for (unsigned scheme : schemes)
        for (int change = 0; change < 4; ++change) {
            SCOPED_TRACE(std::to_string(scheme) + " " + std::to_string(change));
            Party A = party(scheme), B = party(partner(scheme));
            for (Party* side : {&A, &B}) {
                // Turns the setting away from where it starts, which is on for ECKAS_DH1 and off
                // for the others.
                if (change == 1)
                    side->setBoth(dstuParam(scheme), scheme != alg::ECKAS_DH1);
                else if (change == 2)
                    for (unsigned nParam : cofactorParams(scheme))
                        side->setBoth(nParam, 1);
                else if (change == 3) {
                    EXPECT_EQ(side->statics->GenerateSpecParam(hasTwoPoints(scheme) ? 3 : 1), Ok);
                }
                // Comes after the change, as the key pairs depend on the settings.
                side->generate();
            }
            ASSERT_EQ(A.agree(B), Ok);
            ASSERT_EQ(B.agree(A), Ok);
            const unsigned formats = hasTwoPoints(scheme) ? 10 : scheme == alg::ECKAS_DH1 ? 5 : 4;
            // The first format is the shortest, so the others must not fall below it.
            const std::size_t first = secretOf(*A.statics, 0).size();
            for (unsigned format = 0; format < formats; ++format) {
                const Bytes secret = secretOf(*A.statics, format);
                EXPECT_EQ(toHex(secret), toHex(secretOf(*B.statics, otherFormat(scheme, format)))) << format;
                EXPECT_GE(secret.size(), first);
                // A secret of zeros only would be equal on both sides too, but it means that
                // nothing was derived.
                EXPECT_NE(std::count(secret.begin(), secret.end(), 0), long(secret.size()));
            }
            // The number just past the last format has to be refused.
            std::size_t len = 0;
            EXPECT_EQ(A.statics->GetSecret(formats, nullptr, len), ErrBadFormat);
        }
}

INSTANTIATE_TEST_SUITE_P(All, AgreementCurves, testing::ValuesIn(readVectors("agreement.vec")), nameOf);

TEST(Agreement, EveryCurveHasKnownSecrets) {
    // Guards the vector file itself: a curve added to one of the library's tables without a vector
    // would otherwise go untested unnoticed. The pairs are family and size.
    std::set<std::pair<std::size_t, std::size_t>> known;
    for (const Vector& vector : readVectors("agreement.vec"))
        known.emplace(vector.number("curves"), vector.number("bits"));
    const auto expectKnown = [&](unsigned family, const auto& table) {
        for (const auto& row : table)
            EXPECT_TRUE(known.contains({family, row.nKeyBitSize}))
                << "agreement.vec has none for curves = " << family << ", bits = " << row.nKeyBitSize;
    };
    expectKnown(curves::DSTU4145, g_aDSTU4145SystemParams);
    expectKnown(curves::FIPS186_F2M, g_aFIPS1863F2mSystemParams);
    expectKnown(curves::FIPS186_FP, g_aFIPS1863FpSystemParams);
    expectKnown(curves::RFC5639_R1, g_aRFC5639FpRSystemParams);
    expectKnown(curves::RFC5639_T1, g_aRFC5639FpTSystemParams);
    expectKnown(curves::SEC2_KOBLITZ, g_aSEC2SystemParams);
}

TEST(Agreement, PublishedSecrets) {
    for (const Vector& vector : readVectors("agreement_published.vec")) {
        SCOPED_TRACE(vector.where);
        TestGenerator rng;
        // The files have the most significant byte first, the library wants the least significant
        // one first.
        const auto little = [&](const char* name) {
            const Bytes bytes = vector.bytes(name);
            return Bytes(bytes.rbegin(), bytes.rend());
        };
        const unsigned family = unsigned(vector.number("curves"));
        const Private key = createKey(alg::ECKAS_DH1, family, vector.number("bits"), &rng);
        ASSERT_EQ(set(*key, 3, 0), Ok);
        Public other;
        // Some vectors give the private number of the other side, others only its point. In the
        // first case the same key object serves twice: it makes the public key from D and is then
        // loaded with d.
        if (vector.has("D")) {
            const Bytes D = little("D");
            ASSERT_EQ(key->Load(D.data(), D.size()), Ok);
            other = publicKey(*key);
        } else {
            // An uncompressed point is x followed by y, each turned round on its own.
            Bytes point = little("x");
            const Bytes y = little("y");
            point.insert(point.end(), y.begin(), y.end());
            ASSERT_EQ(key->GetPublicKey(other.out()), Ok);
            ASSERT_EQ(other->Load(point.data(), point.size()), Ok);
        }
        const Bytes d = little("d");
        ASSERT_EQ(key->Load(d.data(), d.size()), Ok);
        ASSERT_EQ(key->DeriveSecret(other.get()), Ok);
        EXPECT_EQ(secretOf(*key, 0), little("secret"));
    }
    // RFC 7748, 6.1.
    TestGenerator rng;
    const Private key = createKey(alg::XDH, curves::RFC7748, 255, &rng);
    const Bytes d = fromHex("5dab087e624a8a4b79e17f8b83800ee66f3bb1292618b6fd1c2f8b27ff88e0eb");
    const Bytes received = fromHex("8520f0098930a754748b7ddcb43ef75a0dbf3a0d26381af4eba4a98eaa9b4e6a");
    Public other;
    ASSERT_EQ(key->GetPublicKey(other.out()), Ok);
    ASSERT_EQ(other->Load(received.data(), received.size()), Ok);
    ASSERT_EQ(key->Load(d.data(), d.size()), Ok);
    ASSERT_EQ(key->DeriveSecret(other.get()), Ok);
    EXPECT_EQ(toHex(secretOf(*key, 0)), "4a5a2c0d4eaf78d3bb62920725a17ba97daac1fa1ee86fda5540968d09d91c47");
    // Loading nothing is refused and also removes the key that was there, so deriving fails and
    // the former secret reads as 32 zeros.
    EXPECT_EQ(key->Load(d.data(), 0), ErrBadPrivateKey);
    EXPECT_EQ(key->DeriveSecret(other.get()), ErrNoKey);
    EXPECT_EQ(secretOf(*key, 0), Bytes(32));
}

namespace {

/// An agreement between two parties on one curve of each kind, and what can go wrong with it.
class AgreementSchemes : public testing::TestWithParam<unsigned> {
protected:
    // Two curves over binary fields and one over a prime field. Only the size of the last is a
    // multiple of 8, which decides whether a coordinate can be too large without having too many
    // bits.
    static constexpr struct {
        unsigned family;
        std::size_t bits;
    } all[] = {{curves::DSTU4145, 163}, {curves::FIPS186_F2M, 233}, {curves::FIPS186_FP, 256}};

    TestGenerator rng;
};

} // namespace

TEST_P(AgreementSchemes, RefuseHostileKeys) {
    const unsigned scheme = GetParam();
    for (const auto& curve : all) {
        SCOPED_TRACE(curve.family);
        Party A(scheme, createKey(scheme, curve.family, curve.bits, &rng));
        Party B(partner(scheme), createKey(partner(scheme), curve.family, curve.bits, &rng));
        A.generate();
        B.generate();
        ASSERT_EQ(A.agree(B), Ok);
        // What GetSecret shows after a failure: zeros at the length of a good secret.
        const Bytes none(secretOf(*A.statics, 1).size()), good = save(*B.staticPublic);

        // What a checked Load refuses never gets further; the key loaded before stays but for -22.
        const Public peer = receive(*A.statics, *B.staticPublic);
        // The first half of a saved point is x, the second y. Two bits of y are changed, so that x
        // stays valid but the point leaves the curve.
        Bytes offCurve = good, unreduced = good, tooLong = good;
        offCurve.back() ^= 1;
        offCurve[good.size() / 2] ^= 1;
        // Makes x the highest number its bytes can hold, which is above the prime of the 256 bit
        // curve. An empty entry is left out of the loads below.
        std::fill_n(unreduced.begin(), good.size() / 2, 0xff);
        if (curve.bits % 8 != 0) // then it is a bit too long
            unreduced.clear();
        tooLong.resize(2 * good.size() + 2, 1);
        const Bytes neutral(good.size());
        for (const auto& [bytes, code] : {std::pair(offCurve, ErrNoSuchPoint),
                                          {neutral, ErrNoSuchPoint},
                                          {unreduced, ErrNoSuchPoint},
                                          {tooLong, ErrBadLength}}) {
            if (!bytes.empty()) {
                EXPECT_EQ(peer->Load(bytes.data(), bytes.size()), code) << toHex(bytes);
            }
            // After each refusal the peer still has the good key.
            EXPECT_EQ(save(*peer), good);
        }
        EXPECT_EQ(peer->Load(good.data(), 0, true, true), ErrBadLength);
        EXPECT_EQ(peer->Load(nullptr, 0), ErrNullPointer);
        if (curve.family != curves::FIPS186_FP) {
            const unsigned char orderTwo = 0;
            // This refusal differs from those in the loop: the former point is gone afterwards, as
            // Save shows.
            EXPECT_EQ(peer->Load(&orderTwo, 1), ErrNotInGroup);
            std::size_t len = 0;
            EXPECT_EQ(peer->Save(nullptr, len, 0), ErrNoKey);
        }

        // Keys without a point, of another size, off the curve, and the neutral point: the last two pass
        // without a check.
        const Private other = createKey(alg::ECKAS_DH1, curves::FIPS186_FP, 384, &rng);
        ASSERT_EQ(other->Generate(), Ok);
        const Public foreign = publicKey(*other);
        // Three keys that have to be caught when a secret is derived: one never loaded, and two
        // loaded with the check switched off.
        Public empty, stray, zero;
        ASSERT_EQ(A.statics->GetPublicKey(empty.out()), Ok);
        ASSERT_EQ(A.statics->GetPublicKey(stray.out()), Ok);
        ASSERT_EQ(stray->Load(offCurve.data(), offCurve.size(), false), Ok);
        ASSERT_EQ(A.statics->GetPublicKey(zero.out()), Ok);
        ASSERT_EQ(zero->Load(neutral.data(), neutral.size(), false), Ok);
        // Brings both forms of DeriveSecret under one call, so that the same bad keys go through
        // all schemes. The second key has no use in ECKAS_DH1.
        const auto derive = [&](IKASPublicKey* key, IKASPublicKey* sessionKey) {
            if (scheme == alg::ECKAS_DH1)
                return A.statics->DeriveSecret(key);
            return A.statics->DeriveSecret(A.session.get(), A.sessionPublic.get(), key, sessionKey);
        };
        const Public sound = receive(*A.statics, *B.staticPublic);
        for (const auto& [key, code] : {std::pair(empty.get(), ErrNoKey),
                                        {foreign.get(), ErrBadLength},
                                        {stray.get(), ErrNoSuchPoint},
                                        {zero.get(), ErrPointAtInfinity}}) {
            // A good agreement comes first, so there is a secret that the failing call has to
            // wipe. Without it the zeros would prove nothing.
            ASSERT_EQ(A.agree(B), Ok);
            EXPECT_EQ(derive(key, key), code);
            EXPECT_EQ(secretOf(*A.statics, 1), none);
            // With two points either key can be the bad one, and one sound key must not hide it.
            if (hasTwoPoints(scheme)) {
                EXPECT_EQ(derive(sound.get(), key), code);
                EXPECT_EQ(secretOf(*A.statics, 1), none);
                EXPECT_EQ(derive(key, sound.get()), code);
            }
        }
        if (scheme == alg::ECKAS_MQV1 || scheme == alg::ECKAS_MQV2U) { // one neutral point is enough
            EXPECT_EQ(derive(sound.get(), zero.get()), ErrPointAtInfinity);
            EXPECT_EQ(derive(zero.get(), sound.get()), ErrPointAtInfinity);
        }
        // Nor does a party agree with a private key that was refused.
        EXPECT_EQ(B.statics->Load(Bytes(48, 5).data(), 48, false), ErrBadPrivateKey);
        EXPECT_NE(B.agree(A), Ok);
    }
}

TEST_P(AgreementSchemes, ReportBrokenGenerators) {
    const Private key = createKey(GetParam(), curves::FIPS186_F2M, 163, &rng);
    const unsigned basePoint = hasTwoPoints(GetParam()) ? 3 : 1;
    std::size_t len = 0;
    unsigned char byte = 0;
    // An error of the generator has to reach the caller unchanged, and -77 is easy to recognise.
    // No key exists yet, so saving and making a public key fail as well.
    rng.failure = -77;
    EXPECT_EQ(key->Generate(), -77);
    EXPECT_EQ(key->GenerateSpecParam(basePoint), -77);
    EXPECT_EQ(key->Save(&byte, len), ErrNoKey);
    Public none;
    EXPECT_EQ(key->GeneratePublicKey(none.out()), ErrNoKey);
    rng.failure = 0;
    ASSERT_EQ(key->Generate(), Ok);
    // Kept for comparison: a generator that yields only zeros makes the next call fail, and the
    // key pair made before has to survive that.
    const Bytes Q = save(*publicKey(*key));
    rng.zeros = true;
    EXPECT_EQ(key->Generate(), ErrNotInitialised);
    EXPECT_NE(key->GenerateSpecParam(basePoint), Ok);
    EXPECT_EQ(save(*publicKey(*key)), Q);

    // A real generator that was created but not started, to see that its refusal shows up in the
    // same way.
    Handle<IRNG> idle;
    ASSERT_EQ(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), idle.out()), Ok);
    const Private unready = createKey(GetParam(), curves::FIPS186_F2M, 163, idle.get());
    EXPECT_EQ(unready->Generate(), ErrNotInitialised);
    EXPECT_EQ(unready->GenerateSpecParam(basePoint), ErrNotInitialised);
}

// A session key must belong to the same scheme and curve as the static one. The public keys matter
// little here, so W stands in for all of them.
TEST_P(AgreementSchemes, WantSessionKeysOfTheirOwn) {
    const unsigned scheme = GetParam();
    Party A(scheme, createKey(scheme, curves::FIPS186_FP, 256, &rng));
    A.generate();
    IKASPublicKey* const W = A.staticPublic.get();
    // Without session keys the long form is refused before its arguments are looked at, since null
    // pointers do not change the answer.
    if (scheme == alg::ECKAS_DH1) {
        EXPECT_EQ(A.statics->DeriveSecret(nullptr, nullptr, nullptr, nullptr), ErrNotOffered);
        EXPECT_EQ(A.statics->CreateSessionPrivateKey(nullptr), ErrNotOffered);
        return;
    }
    EXPECT_EQ(A.statics->DeriveSecret(nullptr), ErrNotOffered);
    EXPECT_EQ(A.statics->CreateSessionPrivateKey(nullptr), ErrNullPointer);
    // Another scheme, whichever one is tested.
    const unsigned another = scheme == alg::ECKAS_DH2 ? alg::ECKAS_DH2U : alg::ECKAS_DH2;
    for (const Private& wrong :
         {createKey(another, curves::FIPS186_FP, 256, &rng), createKey(scheme, curves::RFC5639_R1, 256, &rng),
          createKey(scheme, curves::FIPS186_FP, 224, &rng), createKey(alg::XDH, curves::RFC7748, 255, &rng)})
        EXPECT_THROW(A.statics->DeriveSecret(wrong.get(), W, W, W), std::bad_cast);
    // Made elsewhere, but the same: then the lack of a secret number tells.
    const Private fresh = createKey(scheme, curves::FIPS186_FP, 256, &rng, true);
    EXPECT_EQ(A.statics->DeriveSecret(fresh.get(), W, W, W), ErrNoKey);
    ASSERT_EQ(fresh->Generate(), Ok);
    // Shows that a key made from described parameters goes together with one made by size, if the
    // curve is the same.
    EXPECT_EQ(A.statics->DeriveSecret(fresh.get(), W, W, W), Ok);
}

INSTANTIATE_TEST_SUITE_P(All, AgreementSchemes, testing::ValuesIn(schemes));

// The schemes differ in what they answer; a row for each.
TEST(Agreement, EachSchemeHasItsCodes) {
    // The codes are written as numbers because they differ between schemes without a common rule.
    // The last four columns tell whether the setting is on at first, whether generated keys lack
    // the top bit, whether Load refuses a number with that bit, and whether Save reports the
    // length without leading zeros.
    const struct {
        unsigned scheme;
        unsigned params;
        int setFormat, getFormat2, getFormat3, generateOther;
        bool dstuAtFirst, cuts, checksShort, savesShort;
    } rows[] = {
        {alg::ECKAS_DH1, 5, -7, -7, -24, -5, true, true, true, true},
        {alg::ECKAS_DH2, 7, -7, -24, -24, -5, false, true, false, true},
        {alg::ECKAS_DH2U, 7, -24, -24, -24, -5, false, true, false, false},
        {alg::ECKAS_EGU_INITIATOR, 5, -7, -24, -24, -5, false, true, false, false},
        {alg::ECKAS_EGU_RESPONDER, 5, -7, -24, -24, -8, false, false, false, false},
        {alg::ECKAS_MQV1, 5, -24, -7, -7, -5, false, true, true, false},
        {alg::ECKAS_MQV1U_INITIATOR, 5, -24, -24, -24, -5, false, true, true, false},
        {alg::ECKAS_MQV1U_RESPONDER, 5, -24, -24, -24, -8, false, true, false, false},
        {alg::ECKAS_MQV2U, 5, -24, -7, -7, -5, false, true, false, false},
    };
    TestGenerator rng;
    for (const auto& row : rows) {
        SCOPED_TRACE(row.scheme);
        const Private key = createKey(row.scheme, curves::FIPS186_FP, 192, &rng);
        // Schemes with 7 parameters are those with two points. The last parameter is read here,
        // while the one before it switches it.
        const unsigned basePoint = row.params == 7 ? 3 : 1, dstu = row.params - 1;
        Bytes out(50);
        std::size_t len = out.size();
        EXPECT_EQ(key->GetSpecParamCount(), row.params);
        EXPECT_EQ(key->SetSpecParam(basePoint, out.data(), 48, 2), row.setFormat);
        EXPECT_EQ(key->GetSpecParam(basePoint, out.data(), len, 2), row.getFormat2);
        EXPECT_EQ(key->GetSpecParam(basePoint, out.data(), len, 3), row.getFormat3);
        EXPECT_EQ(key->GenerateSpecParam(0), row.generateOther);
        EXPECT_EQ(key->GenerateSpecParam(row.params), ErrUnknownParam);
        EXPECT_EQ(key->GetSpecParam(row.params, out.data(), len, 0), ErrUnknownParam);
        // Neither 0 nor 1, so that a call that writes nothing is noticed. The length of 8 has to
        // come back as 4.
        unsigned value = 2;
        len = 8;
        ASSERT_EQ(key->GetSpecParam(dstu, &value, len, 0), Ok);
        EXPECT_EQ(len, 4u);
        EXPECT_EQ(value, unsigned(row.dstuAtFirst));
        len = 3;
        EXPECT_EQ(key->GetSpecParam(dstu, &value, len, 0), ErrBadLength);
        EXPECT_EQ(key->SetSpecParam(dstu, &value, 3, 0), ErrBadParamValue);
        // Any value but zero switches it on, even one whose lowest byte is zero, and it reads back
        // as 1.
        ASSERT_EQ(set(*key, dstu - 1, 256), Ok);
        len = 4;
        ASSERT_EQ(key->GetSpecParam(dstu, &value, len, 0), Ok);
        EXPECT_EQ(value, 1u);

        // A key of 192 bits, as long as the order.
        Bytes d(24);
        // The number 5 + 2^191: its top bit is set, yet it is below the order of this curve.
        d[0] = 5;
        d[23] = 0x80;
        EXPECT_EQ(key->Load(d.data(), d.size()), row.checksShort ? ErrBadPrivateKey : Ok);
        EXPECT_EQ(key->Load(Bytes(24, 0xff).data(), 24), ErrBadPrivateKey);
        EXPECT_EQ(key->Load(d.data(), 49), ErrBadLength);
        // The top of a longer one is not cut off.
        Bytes wide = Bytes{5} + Bytes(47);
        EXPECT_EQ(key->Load(wide.data(), wide.size()), Ok);
        wide.back() = 1;
        for (const bool check : {false, true})
            EXPECT_EQ(key->Load(wide.data(), wide.size(), check), ErrBadPrivateKey);
        len = out.size();
        // The refused load has removed the key. With a null buffer the length is told all the
        // same.
        EXPECT_EQ(key->Save(out.data(), len), ErrNoKey);
        EXPECT_EQ(key->Save(nullptr, len), ErrNullPointer);
        EXPECT_EQ(len, 24u);
        ASSERT_EQ(key->Load(d.data(), 1), Ok);
        // Saving the number 5 still needs room for all 24 bytes. The failing call sets len to 24,
        // which the next one relies on.
        len = 23;
        EXPECT_EQ(key->Save(out.data(), len), ErrBadLength);
        out.assign(50, 7);
        ASSERT_EQ(key->Save(out.data(), len), Ok);
        EXPECT_EQ(len, row.savesShort ? 1u : 24u);
        // All 24 bytes are written even when a length of 1 is reported, and the sevens behind them
        // stay.
        EXPECT_EQ(out, Bytes{5} + Bytes(23) + Bytes(26, 7));
        EXPECT_EQ(key->Load(d.data(), 0, false), ErrBadPrivateKey);
        EXPECT_EQ(key->Load(&d[1], 1), ErrBadPrivateKey); // zero
        // Zero gets in only without the check. Schemes that report the short length then have
        // nothing to save.
        ASSERT_EQ(key->Load(&d[1], 1, false), Ok);
        EXPECT_EQ(key->Save(out.data(), len = 24), row.savesShort ? ErrZeroValue : Ok);
        bool longKey = false;
        // If the top bit were free, 40 keys would all lack it with a chance of about 1 in 2^40.
        // The length is compared first, since a shorter key would not reach the last byte.
        for (int i = 0; i < 40; ++i) {
            ASSERT_EQ(key->Generate(), Ok);
            ASSERT_EQ(key->Save(out.data(), len = 24), Ok);
            longKey |= len == 24 && out[23] >= 0x80;
        }
        EXPECT_EQ(longKey, !row.cuts);
    }
}

TEST(Agreement, LongPrivateKeysAreKeptWholeOrRefused) {
    TestGenerator rng;
    // Numbers have a limb more than the coordinates, but nine at most.
    for (const auto& [bits, longest] : {std::pair(192, 32), {521, 72}}) {
        const Private key = createKey(alg::ECKAS_MQV1, curves::FIPS186_FP, std::size_t(bits), &rng);
        for (int size = bits / 8 + 1; size <= longest * 3 / 2; ++size) {
            const Bytes d(std::size_t(size), 5);
            Bytes saved(d.size());
            std::size_t len = saved.size();
            ASSERT_EQ(key->Load(d.data(), len, false), size <= longest ? Ok : ErrBadPrivateKey) << size;
            EXPECT_EQ(key->Save(saved.data(), len), size <= longest ? Ok : ErrNoKey);
            // A refused key leaves the buffer at zeros, which differ from d.
            EXPECT_EQ(saved == d, size <= longest);
        }
    }
}

TEST(Agreement, SecretsAskForTheirSize) {
    TestGenerator rng;
    // 21 bytes a coordinate. What a null buffer is told, first with room for nothing, then with plenty.
    const struct {
        unsigned scheme, format;
        int noRoom, plenty;
        std::size_t size, sizeOfPlenty;
    } rows[] = {
        {alg::ECKAS_DH1, 0, -14, -14, 21, 21}, {alg::ECKAS_DH1, 1, -6, -6, 42, 42},
        {alg::ECKAS_DH1, 2, -6, -14, 42, 42},  {alg::ECKAS_DH1, 4, -14, -14, 22, 22},
        {alg::ECKAS_MQV1, 1, -6, -6, 42, 42},  {alg::ECKAS_MQV1, 3, -14, -14, 22, 22},
        {alg::ECKAS_DH2, 1, -6, -14, 84, 84},  {alg::ECKAS_DH2, 7, -6, -14, 44, 44},
        {alg::ECKAS_DH2U, 2, -6, -14, 44, 21}, {alg::ECKAS_DH2U, 6, -6, -6, 84, 42},
    };
    // One coordinate gives 21 bytes, a compressed point 22 and a full one 42; two points double
    // that. No key is generated, as sizes have to be known before there is a secret.
    for (const auto& row : rows) {
        SCOPED_TRACE(std::to_string(row.scheme) + " " + std::to_string(row.format));
        const Private key = createKey(row.scheme, curves::DSTU4145, 163, &rng);
        std::size_t len = 0;
        EXPECT_EQ(key->GetSecret(row.format, nullptr, len), row.noRoom);
        EXPECT_EQ(len, row.size);
        EXPECT_EQ(key->GetSecret(row.format, nullptr, len = 200), row.plenty);
        EXPECT_EQ(len, row.sizeOfPlenty);
        Bytes out(row.size, 7);
        // One byte too few changes nothing in the buffer but corrects len, so the next call
        // succeeds with it.
        EXPECT_EQ(key->GetSecret(row.format, out.data(), len = row.size - 1), ErrBadLength);
        EXPECT_EQ(len, row.size);
        EXPECT_EQ(out, Bytes(row.size, 7));
        EXPECT_EQ(key->GetSecret(row.format, out.data(), len), Ok);
        EXPECT_EQ(out[0], 0) << "no secret yet";
    }
}

TEST(Agreement, ClonesShareTheKeyAndTheBasePoint) {
    TestGenerator rng;
    const Private key = createKey(alg::ECKAS_DH1, curves::FIPS186_F2M, 163, &rng);
    ASSERT_EQ(key->Generate(), Ok);
    const Bytes Q = save(*publicKey(*key));
    // This setting changes the public key that is made, which shows below whether a clone has
    // taken it over.
    ASSERT_EQ(set(*key, 2, 1), Ok);
    EXPECT_NE(save(*publicKey(*key)), Q);
    Private clone;
    ASSERT_EQ(key->Clone(clone.out()), Ok);
    EXPECT_EQ(save(*publicKey(*clone)), Q) << "flags start anew";
    // Two coordinates of 163 bits.
    ASSERT_EQ(publicKey(*clone)->GetBitSize(), 326u);

    const auto basePoint = [](IKASPrivateKey& from) {
        Bytes G(42);
        std::size_t len = G.size();
        EXPECT_EQ(from.GetSpecParam(1, G.data(), len, 0), Ok);
        return G;
    };
    const Bytes G = basePoint(*key);
    // Generated through the clone but read through both: the two share one base point. The public
    // key of the clone stays the one it had.
    ASSERT_EQ(clone->GenerateSpecParam(1), Ok);
    EXPECT_NE(basePoint(*key), G);
    EXPECT_EQ(basePoint(*key), basePoint(*clone));
    EXPECT_EQ(save(*publicKey(*clone)), Q);
    // It is kept as it was given, compressed or not.
    Bytes compressed(G.begin(), G.begin() + 21);
    // The byte in front marks the compressed form. Read back without compression, the point is x
    // followed by zeros: it is stored as it came in and not computed in full.
    compressed.insert(compressed.begin(), 2);
    ASSERT_EQ(key->SetSpecParam(1, compressed.data(), compressed.size(), 1), Ok);
    Bytes x(G.begin(), G.begin() + 21);
    x.resize(42);
    EXPECT_EQ(basePoint(*clone), x);
    EXPECT_EQ(key->SetSpecParam(1, G.data(), 0, 1), ErrBadLength);
}

TEST(Agreement, FactoriesRefuseWhatTheyDoNotOffer) {
    TestGenerator rng;
    constexpr unsigned dh1 = alg::ECKAS_DH1;
    const struct {
        unsigned scheme, family;
        std::size_t bits;
        unsigned parallelType;
        int code;
    } cases[] = {
        {dh1, 23, 257, 0, ErrUnsupportedMode},
        {dh1, curves::DSTU4145_CUSTOM, 257, 0, ErrUnsupportedMode},
        {dh1, curves::DSTU4145, 256, 0, ErrBadKeySize},
        {63, curves::DSTU4145, 256, 0, ErrBadKeySize},
        {63, curves::DSTU4145, 257, 2, ErrUnsupportedMode},
        {alg::XDH, curves::FIPS186_FP, 256, 0, ErrUnknownAlgorithm},
        {dh1, curves::SEC2_KOBLITZ, 160, 0, ErrBadKeySize},
        {alg::XDH, curves::RFC7748, 256, 0, ErrBadKeySize},
        {alg::XDH, curves::RFC7748, 448, 1, ErrUnsupportedMode},
        {dh1, curves::RFC7748, 448, 0, ErrUnknownAlgorithm},
    };
    for (const auto& c : cases) {
        // Starts as something other than null, so the check after the call proves that the factory
        // has cleared it. The pointer is never followed.
        IKASPrivateKey* key = reinterpret_cast<IKASPrivateKey*>(1);
        EXPECT_EQ(createKASCtx(agreementId(c.scheme, c.family), &rng, c.bits, false, c.parallelType, &key),
                  c.code)
            << c.scheme << " " << c.family;
        EXPECT_EQ(key, nullptr);
    }
    IKASPrivateKey* key = nullptr;
    // An identifier for signatures is refused whatever scheme and curve it carries.
    EXPECT_EQ(createKASCtx(signatureId(dh1, 17), &rng, 257, false, 0, &key), ErrNotOffered);
    EXPECT_EQ(createKASCtxEx(signatureId(dh1, 17), &rng, describe(0x110040, 257).get(), &key), ErrNotOffered);

    // The factory of a family has codes of its own for the number of another one and for sizes.
    const struct {
        decltype(createKASCtxSEC2)* make;
        decltype(createKASCtxExSEC2)* makeEx;
        unsigned family;
        std::size_t bits;
        int otherFamily, otherFamilyEx, sizeEx;
    } factories[] = {
        {createKASCtxDSTU4145, createKASCtxExDSTU4145, curves::DSTU4145, 163, -4, -4, -9},
        {createKASCtxFIPS186_F2m, createKASCtxExFIPS186_F2m, curves::FIPS186_F2M, 163, -4, -4, -9},
        {createKASCtxFIPS186_Fp, createKASCtxExFIPS186_Fp, curves::FIPS186_FP, 192, -4, -4, -9},
        {createKASCtxRFC5639_R, createKASCtxExRFC5639_R, curves::RFC5639_R1, 192, -13, -12, -2},
        {createKASCtxRFC5639_T, createKASCtxExRFC5639_T, curves::RFC5639_T1, 192, -13, -12, -2},
        {createKASCtxSEC2, createKASCtxExSEC2, curves::SEC2_KOBLITZ, 192, -13, -12, -2},
    };
    // A family that none of the factories in the table serves.
    const unsigned other = agreementId(dh1, curves::RFC7748);
    for (const auto& [make, makeEx, family, bits, otherFamily, otherFamilyEx, sizeEx] : factories) {
        SCOPED_TRACE(family);
        const unsigned own = agreementId(dh1, family);
        const auto params = describe(own, bits);
        Handle<ICommonSystemParams> odd;
        // Valid parameters to create, but of 100 bits, a size for which none of these factories
        // has a curve.
        ASSERT_EQ(createCommonSystemParams(own, 100, odd.out()), Ok);
        Private named, custom;
        EXPECT_EQ(make(own, &rng, bits, false, 0, named.out()), Ok);
        EXPECT_EQ(makeEx(own, &rng, params.get(), custom.out()), Ok);
        EXPECT_EQ(make(other, &rng, bits, false, 0, &key), otherFamily);
        EXPECT_EQ(makeEx(other, &rng, params.get(), &key), otherFamilyEx);
        EXPECT_EQ(makeEx(own, &rng, odd.get(), &key), sizeEx);
    }
    const unsigned custom = agreementId(dh1, curves::DSTU4145_CUSTOM);
    const auto binary = describe(agreementId(dh1, curves::DSTU4145), 257);
    // The general factory refuses the custom family, while the one for DSTU 4145 takes it with the
    // same parameters and keeps its identifier.
    EXPECT_EQ(createKASCtxEx(custom, &rng, binary.get(), &key), ErrUnsupportedMode);
    Private direct;
    ASSERT_EQ(createKASCtxExDSTU4145(custom, &rng, binary.get(), direct.out()), Ok);
    EXPECT_EQ(direct->GetAlgId(), custom);
    EXPECT_TRUE(binary->IsPrecompute());
}

// The order of secp224k1 is a bit longer than its prime, and so is the highest key.
TEST(Agreement, LongKeysAreSavedWhole) {
    TestGenerator rng;
    const Private key = createKey(alg::ECKAS_MQV1, curves::SEC2_KOBLITZ, 224, &rng);
    EXPECT_EQ(key->GetBitSize(), 224u);
    // The two ways to make the key count differently: the named curve tells the size of its prime,
    // the described one the size of its order.
    EXPECT_EQ(createKey(alg::ECKAS_MQV1, curves::SEC2_KOBLITZ, 224, &rng, true)->GetBitSize(), 225u);
    const auto& row = rowOf(g_aSEC2SystemParams, 224);
    // The order minus one is the highest valid key. An order is odd, so its lowest byte is not
    // zero and can be lowered without a borrow.
    Bytes highest(row.pBasePointOrder, row.pBasePointOrder + 29), out(29);
    --highest[0];
    ASSERT_EQ(key->Load(highest.data(), highest.size()), Ok);
    // Room for the 28 bytes of a coordinate is one too few; the call has to say so and ask for 29,
    // not drop the top bit.
    std::size_t len = 28;
    EXPECT_EQ(key->Save(out.data(), len), ErrBadLength);
    EXPECT_EQ(len, 29u);
    ASSERT_EQ(key->Save(out.data(), len), Ok);
    EXPECT_EQ(out, highest);
}
