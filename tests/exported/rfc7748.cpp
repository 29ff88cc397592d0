/*
 * Tests key agreement on the curves of 255 and 448 bits through the library's private and public
 * key objects. The helpers make a key, save its public part, and load a peer's bytes to derive and
 * fetch a secret, handing back the first error so that a test can compare it. A private key has to
 * be loaded or generated before it can give a public key. The tests cover published examples,
 * unusual received points, the states a key passes through, and the forms in which a secret is
 * returned.
 */
#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "ecc/rfc7748.h"
#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

constexpr unsigned x25519 = 0x062A0049;

Handle<IKASPrivateKey> makeKey(std::size_t bits, IRNG* rng = nullptr) {
    Handle<IKASPrivateKey> key;
    // ASSERT_EQ can't be used in a function that returns a value, so a failure here is noted and
    // the handle is returned all the same.
    EXPECT_EQ(bits == 255 ? create<TEdCKASDH1Initiator<255>>(key.out(), x25519, rng)
                          : create<TEdCKASDH1Initiator<448>>(key.out(), x25519, rng),
              Ok);
    return key;
}

int load(IKASPrivateKey& key, const Bytes& secret) { return key.Load(secret.data(), secret.size()); }

Handle<IKASPublicKey> publicKey(IKASPrivateKey& key) {
    Handle<IKASPublicKey> made;
    EXPECT_EQ(key.GeneratePublicKey(made.out()), Ok);
    return made;
}

/// Loads a received key and agrees with its holder.
int agree(IKASPrivateKey& key, const Bytes& received, Bytes& secret) {
    Handle<IKASPublicKey> peer;
    EXPECT_EQ(key.GetPublicKey(peer.out()), Ok);
    // GetPublicKey gave an object without a point; the received bytes fill it. On a failure here
    // the caller's secret stays as it was.
    if (const int code = peer->Load(received.data(), received.size()))
        return code;
    if (const int code = key.DeriveSecret(peer.get()))
        return code;
    std::size_t len = 0;
    // A null buffer is refused, but len is set to the size needed, which the second call then
    // uses.
    EXPECT_EQ(key.GetSecret(0, nullptr, len), ErrNullPointer);
    secret.resize(len);
    return key.GetSecret(0, secret.data(), len);
}

Bytes save(IKASPublicKey& key) {
    std::size_t len = 0;
    EXPECT_EQ(key.Save(nullptr, len, 1), ErrNullPointer);
    Bytes out(len);
    EXPECT_EQ(key.Save(out.data(), len, 1), Ok);
    return out;
}

} // namespace

TEST(Rfc7748, Agreement) {
    // RFC 7748, 6.1 and 6.2.
    const struct {
        // The last two entries are the two sides of one exchange: the public keys change places
        // and the secret stays the same.
        std::size_t bits;
        const char *own, *ownPublic, *other, *secret;
    } cases[] = {
        {255, "5dab087e624a8a4b79e17f8b83800ee66f3bb1292618b6fd1c2f8b27ff88e0eb",
         "de9edb7d7b7dc1b4d35b61c2ece435373f8343c85b78674dadfc7e146f882b4f",
         "8520f0098930a754748b7ddcb43ef75a0dbf3a0d26381af4eba4a98eaa9b4e6a",
         "4a5d9d5ba4ce2de1728e3bf480350f25e07e21c947d19e3376f09b3c1e161742"},
        {448,
         "9a8f4925d1519f5775cf46b04b5800d4ee9ee8bae8bc5565d498c28dd9c9baf574a9419744897391006382a6f127ab1d9ac"
         "2d8c0a598726b",
         "9b08f7cc31b7e3e67d22d5aea121074a273bd2b83de09c63faa73d2c22c5d9bbc836647241d953d40c5b12da88120d53177"
         "f80e532c41fa0",
         "3eb7a829b0cd20f5bcfc0b599b6feccf6da4627107bdb0d4f345b43027d8b972fc3e34fb4232a13ca706dcb57aec3dae07b"
         "dc1c67bf33609",
         "07fff4181ac6cc95ec1c16a94a0f74d12da232ce40a77552281d282bb60c0b56fd2464c335543936521c24403085d59a449"
         "a5037514a879d"},
        {448,
         "1c306a7ac2a0e2e0990b294470cba339e6453772b075811d8fad0d1d6927c120bb5ee8972b0d3e21374c9c921b09d1b0366"
         "f10b65173992d",
         "3eb7a829b0cd20f5bcfc0b599b6feccf6da4627107bdb0d4f345b43027d8b972fc3e34fb4232a13ca706dcb57aec3dae07b"
         "dc1c67bf33609",
         "9b08f7cc31b7e3e67d22d5aea121074a273bd2b83de09c63faa73d2c22c5d9bbc836647241d953d40c5b12da88120d53177"
         "f80e532c41fa0",
         "07fff4181ac6cc95ec1c16a94a0f74d12da232ce40a77552281d282bb60c0b56fd2464c335543936521c24403085d59a449"
         "a5037514a879d"},
    };
    for (const auto& test : cases) {
        const auto key = makeKey(test.bits);
        ASSERT_EQ(load(*key, fromHex(test.own)), Ok);
        EXPECT_EQ(toHex(save(*publicKey(*key))), test.ownPublic);
        Bytes secret;
        ASSERT_EQ(agree(*key, fromHex(test.other), secret), Ok);
        EXPECT_EQ(toHex(secret), test.secret);
    }
}

TEST(Rfc7748, ReceivedKeys) {
    // Each u is written lowest byte first, in 64 digits for 32 bytes. p = 2^255 - 19 therefore
    // starts with ed and ends with 7f, and p + 9 starts with f6.
    const std::string zeros(62, '0'), ones(60, 'f');
    const struct {
        const char* what;
        std::string u;
        int code;
    } cases[] = {
        {"0", "00" + zeros, ErrPointAtInfinity},
        {"1, of order 4", "01" + zeros, ErrPointAtInfinity},
        {"order 8", "e0eb7a7c3b41b8ae1656e3faf19fc46ada098deb9c32b1fd866205165f49b800", ErrPointAtInfinity},
        {"p - 1, of the twist", "ec" + ones + "7f", ErrNoSuchPoint},
        {"p", "ed" + ones + "7f", ErrPointAtInfinity},
        {"p + 9, which is 9", "f6" + ones + "7f", Ok},
        {"2, of the twist", "02" + zeros, ErrNoSuchPoint},
        {"9 with the spare bit", "09" + zeros.substr(2) + "80", Ok},
    };
    const auto key = makeKey(255);
    ASSERT_EQ(load(*key, Bytes(32, 5)), Ok);
    // The base point has u = 9, so agreeing with a received 9 has to give the public key itself.
    Bytes own = save(*publicKey(*key)), secret;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        // Clamping makes the private number a multiple of 8, so points whose order divides 8 end
        // at infinity. A p is taken modulo p and fares like 0.
        EXPECT_EQ(agree(*key, fromHex(test.u), secret), test.code);
        if (test.code == Ok) {
            EXPECT_EQ(secret, own);
        }
    }
    EXPECT_EQ(agree(*key, Bytes(130), secret), ErrBadLength);
    EXPECT_EQ(agree(*key, Bytes(33, 1), secret), ErrBadLength);
}

TEST(Rfc7748, KeyLife) {
    for (const std::size_t bits : {255, 448}) {
        SCOPED_TRACE(bits);
        const std::size_t bytes = (bits + 7) / 8;
        TestGenerator rng;
        // Both keys use this one generator, which is declared before them and so outlives them.
        const auto key = makeKey(bits, &rng), other = makeKey(bits, &rng);
        std::size_t len = 0;
        Bytes saved(bytes), secrets[2];
        Handle<IKASPublicKey> made;
        EXPECT_EQ(key->Save(nullptr, len), ErrNullPointer);
        EXPECT_EQ(len, bytes);
        EXPECT_EQ(key->Save(saved.data(), len), ErrNoKey);
        EXPECT_EQ(key->GeneratePublicKey(made.out()), ErrNoKey);
        rng.failure = -77;
        // The generator's own code is passed on, and the key stays empty.
        EXPECT_EQ(key->Generate(), -77);
        EXPECT_EQ(key->Save(saved.data(), len), ErrNoKey);
        rng.failure = 0;
        ASSERT_EQ(key->Generate(), Ok);
        ASSERT_EQ(other->Generate(), Ok);
        ASSERT_EQ(key->Save(saved.data(), len), Ok);
        // Clamping sets the highest bit used: bit 254 is 0x40 in byte 31, and bit 447 is 0x80 in
        // byte 55.
        EXPECT_TRUE(saved[bytes - 1] & (bits == 255 ? 0x40 : 0x80)) << "clamped";
        ASSERT_EQ(agree(*key, save(*publicKey(*other)), secrets[0]), Ok);
        Handle<IKASPrivateKey> copy;
        ASSERT_EQ(other->Clone(copy.out()), Ok);
        ASSERT_EQ(agree(*copy, save(*publicKey(*key)), secrets[1]), Ok);
        EXPECT_EQ(secrets[0], secrets[1]);

        ASSERT_EQ(key->GetPublicKey(made.out()), Ok);
        EXPECT_EQ(key->DeriveSecret(made.get()), ErrNoKey) << "an empty key has nothing to agree on";
        // The buffer still holds the private key, so the zeros come from this call: the failed
        // DeriveSecret has cleared the earlier secret, yet GetSecret returns Ok.
        ASSERT_EQ(key->GetSecret(0, saved.data(), len), Ok);
        EXPECT_EQ(saved, Bytes(bytes)) << "the secret of the last agreement";

        // A short key is a number with zeros on top, and is clamped.
        ASSERT_EQ(load(*key, Bytes(20, 0xFF)), Ok);
        ASSERT_EQ(key->Save(saved.data(), len), Ok);
        // Clamping clears the three lowest bits for 255 and the two lowest for 448, so 0xFF
        // becomes 0xF8 or 0xFC.
        EXPECT_EQ(saved[0], bits == 255 ? 0xF8 : 0xFC);
        EXPECT_EQ(saved[bytes - 1], bits == 255 ? 0x40 : 0x80);
        // One within something longer is none.
        EXPECT_EQ(load(*key, Bytes(bytes, 5) + Bytes(bytes)), Ok);
        // Extra bytes on top are accepted while they are zero. A failed load also drops the key
        // held before, as the next line shows.
        EXPECT_EQ(load(*key, Bytes(bytes, 5) + Bytes{1}), ErrBadPrivateKey);
        EXPECT_EQ(key->Save(saved.data(), len), ErrNoKey);
        EXPECT_EQ(load(*key, Bytes(2 * bytes + 1)), ErrBadLength);

        // The base point can be replaced, but nothing is computed with it.
        const Bytes before = save(*publicKey(*other));
        ASSERT_EQ(other->GenerateSpecParam(0), Ok);
        Bytes point(bytes), same(bytes);
        ASSERT_EQ(other->GetSpecParam(0, point.data(), len, 0), Ok);
        ASSERT_EQ(copy->GetSpecParam(0, same.data(), len, 0), Ok);
        // copy was cloned before the point was replaced and still reports the new one, so the two
        // share this parameter.
        EXPECT_EQ(point, same);
        ASSERT_EQ(agree(*other, point, secrets[0]), Ok) << "a point of the curve";
        EXPECT_EQ(save(*publicKey(*other)), before);
    }
}

TEST(Rfc7748, SecretFormats) {
    const auto key = makeKey(448);
    Bytes out(112, 7);
    std::size_t len = 111;
    EXPECT_EQ(key->GetSecret(2, out.data(), len), ErrBadLength);
    EXPECT_EQ(len, 111u);
    len = 112;
    EXPECT_EQ(key->GetSecret(2, out.data(), len), Ok);
    // No agreement has taken place, and format 2 gives two numbers of 56 bytes, 0 and 1, lowest
    // byte first.
    Bytes expected(112);
    expected[56] = 1;
    EXPECT_EQ(out, expected);
    // Format 1 needs one number of 56 bytes. The call fails on the 112 left in len and corrects
    // it.
    EXPECT_EQ(key->GetSecret(1, nullptr, len), ErrBadLength);
    EXPECT_EQ(len, 56u);
    EXPECT_EQ(key->GetSecret(4, out.data(), len), ErrBadFormat);
    EXPECT_EQ(makeKey(255)->GetSecret(1, out.data(), len), ErrBadFormat);
}
