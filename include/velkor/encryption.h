#pragma once

#include <cstddef>

#include <velkor/random.h>

/// Encryption to a public key. examples/rsa.cpp encrypts with RSA-OAEP.

class IEPublicKey;

/// A private decryption key. A factory makes it empty; Generate or Load gives it its secret. Numbers are
/// little-endian byte strings.
class VELKOR_API IEPrivateKey {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    /// Bytes that a DSTU 9041 key lacks at its end count as zeros, but an empty input is refused with -26.
    /// check: refuse a number outside the range of private keys, too.
    virtual int Load(const void* data, std::size_t len, bool check = true, unsigned format = 0) = 0;
    virtual int Save(void* out, std::size_t& len, unsigned format = 0) const = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual int Generate() = 0;
    /// An empty public key for the same parameters, to Load a received key into.
    virtual int GetPublicKey(IEPublicKey** ppPublicKey) = 0;
    /// The public key that belongs to this private key.
    virtual int GeneratePublicKey(IEPublicKey** ppPublicKey) = 0;
    /// Of a coordinate of the curve; or the size of an RSA key, whose modulus may be shorter.
    virtual std::size_t GetBitSize() const = 0;
    /// len: size of out, then length of the message. A null out asks for that length, with -14.
    ///
    /// DSTU 9041: out must hold the ciphertext without its first GetBitSize() / 8 bytes, for the padding is
    /// unwrapped too. -20 and -15 tell a changed ciphertext, but not up to 31 more bytes at its end, or 63
    /// from 512 bits on.
    virtual int Decrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) = 0;
    /// Spec parameter 0 of DSTU 9041 is the base point: x and y, after a byte 4 if flags is 1. It is shared
    /// by all keys of one origin and for information: it does not change what the keys compute.
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual int GenerateSpecParam(unsigned nParam) = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    virtual int Clone(IEPrivateKey** ppPrivateKey) const = 0;

protected:
    virtual ~IEPrivateKey() {}
};

/// A public encryption key; made by a private key, which it may outlive.
class VELKOR_API IEPublicKey {
public:
    virtual int Destroy() = 0;
    /// check: refuse a point that is not on the curve (-23) or not in the group of the base point (-22).
    /// Never leave it out for a key from elsewhere, as Load(data, len, 0) does: the third argument is the
    /// check, for private keys, too, while that of Save is the format.
    ///
    /// prefixed: true for what Save wrote in the formats 1 and 3, false for 0 and 2. With the wrong one a few
    /// keys in a thousand load as others, with code 0.
    virtual int Load(const void* data, std::size_t len, bool check = true, bool prefixed = false) = 0;
    /// DSTU 9041: 0 = x, y; 1 = 4, x, y; 2 = 2x + the lowest bit of y, one byte longer than x; 3 = 2 or 3 for
    /// that bit, x.
    virtual int Save(void* out, std::size_t& len, unsigned format = 0) const = 0;
    virtual unsigned GetAlgId() const = 0;
    /// DSTU 9041: of both coordinates together, twice that of the private key.
    virtual std::size_t GetBitSize() const = 0;
    /// len: size of out, then length of the ciphertext. A null out asks for that length, with -14.
    ///
    /// DSTU 9041 encrypts a message of as many bits as the curve has, such as a key or the output of its
    /// message encoding; what follows these is not read.
    virtual int Encrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) = 0;
    virtual int Clone(IEPublicKey** ppPublicKey) const = 0;

protected:
    virtual ~IEPublicKey() {}
};

/// Makes an empty private key for the scheme of encryptionId(...); the functions below tell the rest.
extern "C" VELKOR_API int createAimedEncryptionCtx(unsigned algId, IRNG* rng, std::size_t bits,
                                                   bool precompute, unsigned parallelType,
                                                   IEPrivateKey** ppPrivateKey);

/// Makes an empty private key for DSTU 9041:2020: the first function for parameter set 1, _1 to _4 for the
/// sets 2 to 5.
///
/// algId: encryptionId(alg::DSTU9041_SET1, alg::DSTU7624_256_256) for 256 and 384 bits, with
/// alg::DSTU7624_512_512 for 512 and 768 bits, and the set of the function. rng: draws keys and the secret
/// number of each encryption; never null, outlives keys. precompute: build a table of multiples of the base
/// point, which makes the public key's Encrypt faster and this call slower. parallelType: 0 for one thread,
/// 1 or 4 for two where they pay: they share Decrypt at 512 and 768 bits.
VELKOR_API int createAimedEncryptionCtxDSTU9041(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                                unsigned parallelType, IEPrivateKey** ppPrivateKey);
VELKOR_API int createAimedEncryptionCtxDSTU9041_1(unsigned algId, IRNG* rng, std::size_t bits,
                                                  bool precompute, unsigned parallelType,
                                                  IEPrivateKey** ppPrivateKey);
VELKOR_API int createAimedEncryptionCtxDSTU9041_2(unsigned algId, IRNG* rng, std::size_t bits,
                                                  bool precompute, unsigned parallelType,
                                                  IEPrivateKey** ppPrivateKey);
VELKOR_API int createAimedEncryptionCtxDSTU9041_3(unsigned algId, IRNG* rng, std::size_t bits,
                                                  bool precompute, unsigned parallelType,
                                                  IEPrivateKey** ppPrivateKey);
VELKOR_API int createAimedEncryptionCtxDSTU9041_4(unsigned algId, IRNG* rng, std::size_t bits,
                                                  bool precompute, unsigned parallelType,
                                                  IEPrivateKey** ppPrivateKey);

/// RSA with encryptionId(alg::RSAE, 0). Sizes, parallel types, spec parameter and key formats are those of
/// createDigitalSignatureCtxRSA1S (velkor/signature.h); rng is never null, even for encryption alone.
///
/// Encrypt and Decrypt take a number below the modulus, least significant byte first, and give one of
/// GetBitSize() / 8 bytes: -6 for a larger one. Other tools take a ciphertext most significant byte first and
/// as long as the modulus. Messages need OAEP before (velkor/encoding.h): without it they can be guessed.
VELKOR_API int createAimedEncryptionCtxRSA(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                           unsigned parallelType, IEPrivateKey** ppPrivateKey);
