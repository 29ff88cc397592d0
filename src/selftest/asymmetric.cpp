/*
 * Runs stored cases of signatures, encryption, encodings, key agreement and secret sharing through
 * the library's public interface. A run function builds its objects for the algorithm of the case,
 * sets parameters and keys, and compares what they write with the stored bytes. Where the library
 * draws random values, the generator replays those of the case, so the order of the draws matters.
 * Several runs also change an input and expect a refusal.
 */
#include <velkor/agreement.h>
#include <velkor/algorithm.h>
#include <velkor/encoding.h>
#include <velkor/encryption.h>
#include <velkor/params.h>
#include <velkor/random.h>
#include <velkor/sharing.h>
#include <velkor/signature.h>

#include "common/identifier.h"
#include "selftest/run.h"

namespace velkor {
namespace {

/// A generator that hands out the random bytes of a case, so that the library draws what its source drew.
Owned<IRNG> fixedRandom(const Case& c) {
    auto rng = make<IRNG>(createPRNGCtx, rngId(alg::FIXED_DATA_RNG, 0));
    must(rng->Init(c["random"].data(), c["random"].size()));
    return rng;
}

template <class... Format>
std::vector<unsigned char> saved(const auto& object, Format... format) {
    // Has to hold the longest output of any object saved here; Save sets len to what it wrote.
    std::vector<unsigned char> out(2048);
    std::size_t len = out.size();
    must(object.Save(out.data(), len, format...));
    out.resize(len);
    return out;
}

void load(auto& key, Bytes bytes) { must(key.Load(bytes.data(), bytes.size())); }

/// Signs, compares, and verifies what it loads back, and that another signature is refused.
void sign(IDSPrivateKey& key, IDSPublicKey& publicKey, const Case& c, Bytes message) {
    const auto signature = make<ISignature>(&IDSPrivateKey::CreateSignature, &key);
    must(key.Prepare(nullptr));
    must(key.Sign(message.data(), message.size(), *signature));
    equal(saved(*signature, false, false), c["signature"]);
    // One signature object serves for all: Load replaces the value that Sign left, so Verify
    // judges the given bytes. For the changed signature a refusal by either of the two will do.
    const auto verify = [&](Bytes bytes) {
        must(signature->Load(bytes.data(), bytes.size(), false, false));
        must(publicKey.Verify(message.data(), message.size(), *signature));
    };
    verify(c["signature"]);
    refuses([&] { verify(changed(c["signature"])); });
}

/// The public key in its short form, and back.
void compress(IDSPublicKey& key, Bytes expected) {
    const auto packed = saved(key, 2u);
    equal(packed, expected);
    // The key now holds what it read from the short form, so whatever uses it later tests the way
    // back as well.
    load(key, packed);
}

/// What an operation writes that takes a message, its length and perhaps more.
template <class Operation, class Object, class... More>
std::vector<unsigned char> output(Operation operation, Object& object, Bytes in, More... more) {
    std::vector<unsigned char> out(1024);
    std::size_t len = out.size();
    // more goes between the input and the output, as the bits do for Encode; Encrypt and Decrypt
    // are called without it.
    must((object.*operation)(in.data(), in.size(), more..., out.data(), len));
    out.resize(len);
    return out;
}

} // namespace

void runSignature(const Case& c) {
    const std::uint32_t bits = c.number("bits");
    const auto curve = make<ICommonSystemParams>(createCommonSystemParams, c.algId(), bits);
    setParams(*curve, c);
    // Generate takes no generator, so the key works with this one; declared first, it is destroyed
    // after the key. Generating and signing draw from the same bytes one after the other.
    const auto rng = fixedRandom(c);
    // A case without parameters is for a curve as the library knows it.
    const auto key =
        c["param3"].empty()
            ? make<IDSPrivateKey>(createDigitalSignatureCtx, c.algId(), rng.get(), bits, false, 0)
            : make<IDSPrivateKey>(createDigitalSignatureCtxEx, c.algId(), rng.get(), curve.get());
    must(key->Generate());
    equal(saved(*key), c["private"]);
    const auto publicKey = make<IDSPublicKey>(&IDSPrivateKey::GeneratePublicKey, key.get());
    equal(saved(*publicKey), c["public"]);
    sign(*key, *publicKey, c, c["digest"]);
    compress(*publicKey, c["packed"]);
    // Compares the full form again, now from the point that was rebuilt out of the packed one.
    equal(saved(*publicKey), c["public"]);
}

void runEdDsa(const Case& c) {
    const auto rng = fixedRandom(c);
    const auto key =
        make<IDSPrivateKey>(createDigitalSignatureCtx, c.algId(), rng.get(), c.number("bits"), false, 0);
    load(*key, c["private"]);
    const auto publicKey = make<IDSPublicKey>(&IDSPrivateKey::GeneratePublicKey, key.get());
    setParams(*key, c);
    // Set on both objects, as signer and verifier have to agree on the parameters.
    setParams(*publicKey, c);
    compress(*publicKey, c["public"]);
    // Takes the text itself, where runSignature passes a digest. The public key is by now the one
    // that compress has read back.
    sign(*key, *publicKey, c, c["text"]);
}

void runRsaSignature(const Case& c) {
    const auto rng = fixedRandom(c);
    const auto key =
        make<IDSPrivateKey>(createDigitalSignatureCtx, c.algId(), rng.get(), c.number("bits"), false, 0);
    // The key has no numbers yet, so this object gets its own from the case below.
    const auto publicKey = make<IDSPublicKey>(&IDSPrivateKey::GetPublicKey, key.get());
    const auto encoding = make<IMEM>(createMEMCtx, c.number("encoding"));
    load(*key, c["private"]);
    load(*publicKey, c["public"]);
    setParams(*encoding, c);
    // Sign takes a number no longer than the modulus, so the text is encoded for that many bits
    // first.
    sign(*key, *publicKey, c, output(&IMEM::Encode, *encoding, c["text"], c.number("bits")));
}

void runEncryption(const Case& c) {
    const auto rng = fixedRandom(c);
    const auto key =
        make<IEPrivateKey>(createAimedEncryptionCtx, c.algId(), rng.get(), c.number("bits"), false, 0);
    const auto publicKey = make<IEPublicKey>(&IEPrivateKey::GetPublicKey, key.get());
    const auto encoding = make<IMEM>(createMEMCtx, c.number("encoding"));
    load(*key, c["private"]);
    load(*publicKey, c["public"]);
    setParams(*encoding, c);

    const auto encoded = output(&IMEM::Encode, *encoding, c["text"], c.number("bits"));
    equal(output(&IEPublicKey::Encrypt, *publicKey, encoded), c["out"]);
    // Starts from the stored ciphertext, not from what Encrypt gave, so that each direction is
    // tested by itself.
    const auto decrypted = output(&IEPrivateKey::Decrypt, *key, c["out"]);
    equal(output(&IMEM::Decode, *encoding, decrypted, c.number("bits")), c["text"]);
}

void runEncoding(const Case& c) {
    const auto encoding = make<IMEM>(createMEMCtx, c.algId());
    prepare(*encoding, c);
    const Bytes text = c["text"], encoded = c["out"];
    const std::size_t bits = c.number("bits");
    equal(output(&IMEM::Encode, *encoding, text, bits), encoded);
    // rest names the parameter to set, and 0 skips the step. Decode and Verify below work with it,
    // so it has to come before them.
    if (const unsigned rest = c.number("rest")) // takes the part of the message that the encoded one lacks
        must(encoding->SetSpecParam(rest, text.data(), text.size(), 0));
    // A case without a recovered text leaves Decode out, both here and for the wrong encoding
    // below; Verify runs for every case.
    if (!c["recovered"].empty())
        equal(output(&IMEM::Decode, *encoding, encoded, bits), c["recovered"]);
    must(encoding->Verify(text.data(), text.size(), encoded.data(), encoded.size(), bits));
    const Bytes wrong = c["wrong"];
    refuses([&] { must(encoding->Verify(text.data(), text.size(), wrong.data(), wrong.size(), bits)); });
    if (!c["recovered"].empty())
        refuses([&] { output(&IMEM::Decode, *encoding, wrong, bits); });
}

void runAgreement(const Case& c) {
    const auto rng = fixedRandom(c);
    const auto key = make<IKASPrivateKey>(createKASCtx, c.algId(), rng.get(), c.number("bits"), false, 0);
    setParams(*key, c);
    load(*key, c["private"]);
    equal(saved(*make<IKASPublicKey>(&IKASPrivateKey::GeneratePublicKey, key.get())), c["public"]);
    const auto peer = make<IKASPublicKey>(&IKASPrivateKey::GetPublicKey, key.get());
    const auto derive = [&](Bytes point) {
        must(peer->Load(point.data(), point.size(), false));
        must(key->DeriveSecret(peer.get()));
    };
    // Comes before the right point, so the run also shows that the key still works after a
    // refusal.
    if (modeOf(c.algId()) != curves::RFC7748) // where every number belongs to a point
        refuses([&] { derive(changed(c["peer"])); });
    derive(c["peer"]);
    equal(saved(*peer), c["peer"]);
    std::vector<unsigned char> secret(c["secret"].size());
    std::size_t len = secret.size();
    must(key->GetSecret(0, secret.data(), len));
    equal(secret, c["secret"]);
}

void runSharing(const Case& c) {
    const auto rng = fixedRandom(c);
    const auto sharding =
        make<ISecretSharding>(createSecretShardingCtx, c.algId(), rng.get(), c.number("bits"));
    // Three shares, of which two are enough: the loop below hands only the first two to found,
    // while all three are compared.
    must(sharding->Init(3, 2));
    setParams(*sharding, c);
    const auto chunks = make<IChunks>(&ISecretSharding::CreateSecretChunks, sharding.get());
    must(sharding->Split(c["secret"].data(), c["secret"].size(), chunks.get()));

    const auto recovery = make<ISecretRecovery>(&ISecretSharding::GetSecretRecovery, sharding.get());
    must(recovery->Init(3, 2));
    const auto found = make<IChunks>(&ISecretRecovery::CreateSecretChunks, recovery.get());
    const std::size_t size = chunks->GetChunkByteSize();
    std::vector<unsigned char> shares(3 * size), secret(c["secret"].size());
    for (std::size_t i = 0; i < 3; ++i) {
        // Set anew in each round, since Get takes it by reference and may change it.
        std::size_t len = size;
        must(chunks->Get(i, &shares[i * size], len));
        if (i < 2)
            must(found->Set(i, &shares[i * size], size));
    }
    equal(shares, c["shares"]);
    std::size_t len = secret.size();
    must(recovery->Recover(found.get(), secret.data(), len));
    equal(secret, c["secret"]);
}

} // namespace velkor
