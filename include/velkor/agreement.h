#pragma once

#include <cstddef>

#include <velkor/random.h>

class IKASPublicKey;

/// A private key for key agreement. A factory makes it empty; Generate or Load gives it its secret. Numbers
/// are little-endian byte strings.
class VELKOR_API IKASPrivateKey {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    /// check: refuse a number outside the range of private keys with -26. X25519 and X448 keys have no such
    /// range: they are clamped as RFC 7748 asks.
    virtual int Load(const void* data, std::size_t len, bool check = true) = 0;
    virtual int Save(void* out, std::size_t& len) const = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual int Generate() = 0;
    /// An empty public key for the same curve, to Load the other party's key into.
    virtual int GetPublicKey(IKASPublicKey** ppPublicKey) = 0;
    /// The public key that belongs to this private key.
    virtual int GeneratePublicKey(IKASPublicKey** ppPublicKey) = 0;
    virtual std::size_t GetBitSize() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    /// Agrees on a secret with the holder of the other key; GetSecret then reads it. -27 if there is none, as
    /// for the few points that would give every party the same one.
    virtual int DeriveSecret(IKASPublicKey* otherPublicKey) = 0;
    /// For schemes with session keys; X25519 and X448 answer -1.
    virtual int DeriveSecret(IKASPrivateKey* ownSessionPrivateKey, IKASPublicKey* ownSessionPublicKey,
                             IKASPublicKey* otherPublicKey, IKASPublicKey* otherSessionPublicKey) = 0;
    /// Format 0 is the number to derive keys from: the secret of RFC 7748, or x of the shared point. All
    /// zeros until DeriveSecret has succeeded: look at its return code first.
    virtual int GetSecret(unsigned format, void* out, std::size_t& len) const = 0;
    virtual int CreateSessionPrivateKey(IKASPrivateKey** ppPrivateKey) = 0;
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) = 0;
    virtual int GenerateSpecParam(unsigned nParam) = 0;
    virtual int Clone(IKASPrivateKey** ppPrivateKey) const = 0;

protected:
    virtual ~IKASPrivateKey() {}
};

/// A public key for key agreement; made by a private key, which it may outlive.
class VELKOR_API IKASPublicKey {
public:
    virtual int Destroy() = 0;
    /// check: refuse a point that is not on the curve (-23) or not in the group of the base point (-22).
    /// Never leave check out for a key from elsewhere.
    virtual int Load(const void* data, std::size_t len, bool check = true, bool prefixed = false) = 0;
    /// X25519 and X448: format 0 is the public key of RFC 7748.
    virtual int Save(void* out, std::size_t& len, unsigned format = 0) const = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetBitSize() const = 0;
    virtual int Clone(IKASPublicKey** ppPublicKey) const = 0;

protected:
    virtual ~IKASPublicKey() {}
};
