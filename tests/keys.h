#pragma once

#include <algorithm>

#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

// What tests do with keys of every kind.

/// What a key makes: made(key, &IDSPrivateKey::GeneratePublicKey).
template <class Key, class Out>
Handle<Out> made(Key& key, int (Key::*make)(Out**)) {
    Handle<Out> out;
    EXPECT_EQ((key.*make)(out.out()), velkor::Ok);
    return out;
}

/// The public key that belongs to a private one, and an empty one for the key of a peer.
template <class PrivateKey>
auto publicKey(PrivateKey& key) {
    return made(key, &PrivateKey::GeneratePublicKey);
}
template <class PrivateKey>
auto emptyPublicKey(PrivateKey& key) {
    return made(key, &PrivateKey::GetPublicKey);
}

inline bool isRsa(unsigned algId) {
    const unsigned scheme = algId & 0xff;
    return scheme == velkor::alg::RSA1S || scheme == velkor::alg::RSA2S || scheme == velkor::alg::RSAE;
}

/// A key as Save writes it, once it has told the size.
template <class Key>
Bytes save(const Key& key, unsigned format = 0) {
    constexpr bool isPrivate = requires(Key& object) { object.Generate(); };
    const bool whole = !isPrivate && !isRsa(key.GetAlgId()) && format < 2; // a point with both coordinates
    std::size_t len = 0;
    EXPECT_EQ(key.Save(nullptr, len, format), whole ? velkor::ErrBadLength : velkor::ErrNullPointer);
    Bytes out(len, 0xEE);
    EXPECT_EQ(key.Save(out.data(), len, format), velkor::Ok);
    EXPECT_EQ(len, out.size());
    return out;
}

inline Bytes save(const ISignature& signature, unsigned format) {
    Bytes out(signature.GetByteSize());
    std::size_t len = out.size();
    EXPECT_EQ(signature.Save(out.data(), len, format), velkor::Ok);
    out.resize(len);
    return out;
}

/// Signatures in bytes: r and s of curves little-endian, the number of RSA big-endian.
inline unsigned signatureFormat(unsigned algId) { return isRsa(algId) ? 5 : 7; }

/// After a failure the signature still holds nothing: all zeros.
inline Bytes sign(IDSPrivateKey& key, const Bytes& message, int expected = velkor::Ok) {
    const auto signature = made(key, &IDSPrivateKey::CreateSignature);
    EXPECT_EQ(key.Sign(message.data(), message.size(), *signature), expected);
    Bytes out(signature->GetByteSize());
    std::size_t len = out.size();
    const int saved = signature->Save(out.data(), len, signatureFormat(key.GetAlgId()));
    EXPECT_TRUE(saved == velkor::Ok || expected != velkor::Ok) << saved;
    return out;
}

inline int verify(IDSPublicKey& key, const Bytes& message, const Bytes& bytes) {
    const auto signature = made(key, &IDSPublicKey::CreateSignature);
    EXPECT_EQ(signature->Load(bytes.data(), bytes.size(), signatureFormat(key.GetAlgId())), velkor::Ok);
    return key.Verify(message.data(), message.size(), *signature);
}

inline Bytes reversed(Bytes bytes) {
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

/// A number of a vector as the library takes it: little-endian, in n bytes.
inline Bytes little(const Vector& vector, const std::string& name, std::size_t n) {
    Bytes bytes = reversed(vector.bytes(name));
    EXPECT_LE(bytes.size(), n);
    bytes.resize(n);
    return bytes;
}
