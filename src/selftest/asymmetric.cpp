#include <velkor/algorithm.h>
#include <velkor/params.h>
#include <velkor/random.h>
#include <velkor/signature.h>

#include "selftest/run.h"

namespace velkor {
namespace {

/// A generator that hands out the random bytes of a case, so that the library draws what its source drew.
Owned<IRNG> fixedRandom(const Case& c) {
    auto rng = make<IRNG>(createPRNGCtx, 0x070f0000 + alg::FIXED_DATA_RNG);
    must(rng->Init(c["random"].data(), c["random"].size()));
    return rng;
}

template <class... Format>
std::vector<unsigned char> saved(const auto& object, Format... format) {
    std::vector<unsigned char> out(2048);
    std::size_t len = out.size();
    must(object.Save(out.data(), len, format...));
    out.resize(len);
    return out;
}

void load(auto& key, Bytes bytes) { must(key.Load(bytes.data(), bytes.size())); }

/// Signs, compares, and verifies what it loads back.
void sign(IDSPrivateKey& key, IDSPublicKey& publicKey, const Case& c, Bytes message) {
    const auto signature = make<ISignature>(&IDSPrivateKey::CreateSignature, &key);
    must(key.Prepare(nullptr));
    must(key.Sign(message.data(), message.size(), *signature));
    equal(saved(*signature, false, false), c["signature"]);
    must(signature->Load(c["signature"].data(), c["signature"].size(), false, false));
    must(publicKey.Verify(message.data(), message.size(), *signature));
}

/// The public key in its short form, and back.
void compress(IDSPublicKey& key, Bytes expected) {
    const auto packed = saved(key, 2u);
    equal(packed, expected);
    load(key, packed);
}

} // namespace

void runSignature(const Case& c) {
    const auto curve = make<ICommonSystemParams>(createCommonSystemParams, c.algId(), c.number("bits"));
    setParams(*curve, c);
    const auto rng = fixedRandom(c);
    const auto key = make<IDSPrivateKey>(createDigitalSignatureCtxEx, c.algId(), rng.get(), curve.get());
    must(key->Generate());
    equal(saved(*key), c["private"]);
    const auto publicKey = make<IDSPublicKey>(&IDSPrivateKey::GeneratePublicKey, key.get());
    equal(saved(*publicKey), c["public"]);
    sign(*key, *publicKey, c, c["digest"]);
    compress(*publicKey, c["packed"]);
    equal(saved(*publicKey), c["public"]);
}

void runEdDsa(const Case& c) {
    const auto rng = fixedRandom(c);
    const auto key =
        make<IDSPrivateKey>(createDigitalSignatureCtx, c.algId(), rng.get(), c.number("bits"), false, 0);
    load(*key, c["private"]);
    const auto publicKey = make<IDSPublicKey>(&IDSPrivateKey::GeneratePublicKey, key.get());
    setParams(*key, c);
    setParams(*publicKey, c);
    compress(*publicKey, c["public"]);
    sign(*key, *publicKey, c, c["text"]);
}

} // namespace velkor
