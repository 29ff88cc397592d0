#pragma once

#include <cstddef>

#include <velkor/random.h>

/// Signatures. examples/quickstart.cpp signs with DSTU 4145 and verifies, examples/rsa.cpp with RSA.

class ICommonSystemParams;
class IDSPublicKey;

/// The value of a signature: for the elliptic-curve schemes the pair of numbers (r, s). A key makes it
/// (CreateSignature), Sign or Load fills it, Save and Verify read it. It belongs to the caller and outlives
/// the key.
class VELKOR_API ISignature {
public:
    virtual int Destroy() = 0;
    /// Reads r and s from the two halves of the bytes. sFirst: s is the first half. bigEndian: the byte order
    /// of each.
    virtual int Load(const void* data, std::size_t len, bool sFirst, bool bigEndian) = 0;
    /// The same by a format code:
    ///
    ///     code           halves   byte order      bytes of each half
    ///     0, 7           r, s     little-endian   fixed
    ///     1, 8           s, r     little-endian   as many as the larger number needs
    ///     2, 9           r, s     big-endian      fixed
    ///     3, 10          s, r     big-endian      fixed
    ///     4, 13          r, s     big-endian      as many as the larger number needs
    ///     11, 12, 14     as 0, 1 and 3            as many as the larger number needs
    ///
    /// Load splits any even length in the middle: what Save wrote with 11 to 14 is loaded with 0 to 3. It
    /// takes zeros in front of r and s, so one signature has many forms: to tell signatures apart, compare
    /// what Save writes, not what came in. In ECDSA and RSA2S not even that helps: n - s does as well as s.
    /// Signatures on the 448-bit curve know the codes 7 to 10 alone, with halves of 57 bytes.
    ///
    /// The value of an RSA signature is one number: format 5 is big-endian, as in PKCS #1, and 6
    /// little-endian; sFirst says nothing. It has as many bytes as the key's size. Other tools want as many
    /// as the modulus has: if that is shorter, send the last ones alone, in format 6 the first.
    virtual int Load(const void* data, std::size_t len, unsigned format) = 0;
    /// Writes the two halves. The length is fixed, except for DSTU 4145 signatures (identifier 0x04110020),
    /// whose halves have as many bytes as the larger number needs. len: size of the buffer, then bytes
    /// written; the buffer must hold GetByteSize() bytes in any case.
    virtual int Save(void* out, std::size_t& len, bool sFirst, bool bigEndian) const = 0;
    virtual int Save(void* out, std::size_t& len, unsigned format) const = 0;
    virtual std::size_t GetByteSize() const = 0;

protected:
    virtual ~ISignature() {}
};

/// Reserved: no scheme has precomputed signatures.
class IPreSignature;

/// A private signature key. A factory makes it empty; Generate or Load gives it its secret.
///
/// One object serves one thread at a time, except that any number of threads may Sign with one key, as long
/// as nobody changes it; its generator must allow it, as those of createPRNGCtx do. Clones are independent.
///
/// DSTU 4145 takes digests as the national hashes deliver them, but signs only as many bits as the field has:
/// what stands after them can be changed.
///
/// Numbers are little-endian byte strings here, digests included: ECDSA and EC-GDSA read the digest as a
/// number whose first byte is the least significant. For a signature that other tools accept, hand in the
/// digest with its bytes reversed. For EC-GDSA cut it before that to as many leading bits as the order has,
/// and shift these right to whole bytes. EC-GDSA refuses more than 48 bytes on curves of up to 192 bits (-6).
class VELKOR_API IDSPrivateKey {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    /// Bytes that a key on a curve lacks at its end count as zeros, but an empty input is refused with -26.
    /// check: refuse a number outside the range of private keys, too, zero among them. Keys of DSTU 4145 have
    /// one bit less than the order here: half of those that other tools make on the curves of 167, 179, 307
    /// and 431 bits get -26. Loaded without the check they sign correctly.
    ///
    /// EdDSA takes any bytes, but only the first 32 or 57 count: hand in the bare key, not a DER file, whose
    /// header would be part of it. The format is not used by the elliptic-curve schemes.
    virtual int Load(const void* data, std::size_t len, bool check = true, unsigned format = 0) = 0;
    /// len: size of out, then bytes written. A null out asks for the size, with -14.
    virtual int Save(void* out, std::size_t& len, unsigned format = 0) const = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual int Generate() = 0;
    /// An empty public key for the same curve, to Load a received key into.
    virtual int GetPublicKey(IDSPublicKey** ppPublicKey) = 0;
    /// The public key that belongs to this private key.
    virtual int GeneratePublicKey(IDSPublicKey** ppPublicKey) = 0;
    /// Of a coordinate of the curve; or the size of an RSA key, whose modulus may be shorter, and twice that
    /// size for RSA1S.
    virtual std::size_t GetBitSize() const = 0;
    virtual int CreateSignature(ISignature** ppSignature) = 0;
    virtual int CreatePreSignature(IPreSignature** ppPreSignature) = 0;
    virtual int Prepare(IPreSignature* preSignature) = 0;
    virtual IPreSignature* GetPreSignature() = 0;
    /// Signs a digest that the caller computed (EdDSA: the message itself). The signature must come from a
    /// key of the same size; another one raises std::bad_cast.
    virtual int Sign(const void* digest, std::size_t len, ISignature& signature) = 0;
    /// Spec parameter 0 of the elliptic-curve schemes is the base point: x and y, after a byte 4 if flags
    /// is 1. It is shared by all keys of one origin and for information: it does not change what Sign and
    /// Verify compute.
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual int GenerateSpecParam(unsigned nParam) = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    virtual int Clone(IDSPrivateKey** ppPrivateKey) const = 0;

protected:
    virtual ~IDSPrivateKey() {}
};

/// A public signature key; made by a private key, which it may outlive. Any number of threads may Verify with
/// one key that nobody changes. This is how to load a key that was received:
///
///     IDSPrivateKey* maker = nullptr; // stays without a private key
///     createDigitalSignatureCtx(algId, nullptr, bits, false, 0, &maker);
///     maker->GetPublicKey(&key);
///     int code = key->Load(data, len); // and maker->Destroy()
class VELKOR_API IDSPublicKey {
public:
    virtual int Destroy() = 0;
    /// check: refuse a point that is not on the curve (-23) or not in the group of the base point (-22).
    /// Never leave it out for a key from elsewhere, as Load(data, len, 0) does: the third argument is the
    /// check, for private keys, too, while that of Save is the format.
    ///
    /// prefixed: true for what Save wrote in the formats 1 and 3, false for 0 and 2. With the wrong one a few
    /// keys in a thousand load as others, with code 0.
    virtual int Load(const void* data, std::size_t len, bool check = true, bool prefixed = false) = 0;
    /// Formats of the elliptic-curve schemes, coordinates little-endian:
    /// 0 = x, y; 1 = 4, x, y; 2 = x with the compression bit packed in, for DSTU 4145 as in the standard but
    /// with a byte 0 after it; 3 = 2 or 3 for the compression bit, x. A null out asks for the size: -6 for
    /// the formats 0 and 1, -14 for the others.
    virtual int Save(void* out, std::size_t& len, unsigned format = 0) const = 0;
    virtual unsigned GetAlgId() const = 0;
    /// Of both coordinates together, so twice that of the private key; or the size of an RSA key.
    virtual std::size_t GetBitSize() const = 0;
    virtual int CreateSignature(ISignature** ppSignature) = 0;
    virtual int Prepare() = 0;
    /// 0 if the signature belongs to the digest and this key, -15 if not (in EdDSA also -23), -6 if r or s is
    /// out of range.
    virtual int Verify(const void* digest, std::size_t len, ISignature& signature) = 0;
    virtual int Clone(IDSPublicKey** ppPublicKey) const = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;

protected:
    virtual ~IDSPublicKey() {}
};

extern "C" {
/// Makes an empty private key for the scheme and curve family of signatureId(...).
///
/// rng: draws keys and the secret number of each signature; it must outlive the key. Null will do for
/// verification. bits: chooses the curve.
///
///     curves::DSTU4145       163 167 173 179 191 233 257 307 367 431     DSTU4145
///     curves::FIPS186_FP     192 224 256 384 521                         ECDSA, ECGDSA
///     curves::FIPS186_F2M    163 233 283 409 571                         ECDSA
///     curves::RFC5639_R1     160 192 224 256 320 384 512                 ECDSA, ECGDSA
///     curves::RFC5639_T1     160 192 224 256 320 384 512                 ECDSA, ECGDSA
///     curves::SEC2_KOBLITZ   192 224 256                                 ECDSA
///     curves::RFC8032        255 448                                     EDDSA
///     0                      to 16384                                    RSA1S, RSA2S
///
/// Coordinates of the 224-bit Koblitz curve have 29 bytes here and 28 in createKASCtx.
///
/// precompute: hold a large table of multiples of the base point, which makes Generate, Sign and Verify
/// faster and the first such call slower. parallelType: 0 for one thread, best where all cores are busy; 1 or
/// 4 for two where they pay. They share Sign, Verify and Generate on curves of more than 400 bits other than
/// P-521, which then take two thirds of the time, and the making of a large table. Results are the same.
VELKOR_API int createDigitalSignatureCtx(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                         unsigned parallelType, IDSPrivateKey** ppPrivateKey);
/// The same for the caller's own curve (see velkor/params.h), which also takes the _CUSTOM curve families and
/// EC-GDSA on binary curves.
VELKOR_API int createDigitalSignatureCtxEx(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                           IDSPrivateKey** ppPrivateKey);
}

/// One curve family each; the functions above call these.
VELKOR_API int createDigitalSignatureCtxDSTU4145(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                                 unsigned parallelType, IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxFIPS186_Fp(unsigned algId, IRNG* rng, std::size_t bits,
                                                   bool precompute, unsigned parallelType,
                                                   IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxFIPS186_F2m(unsigned algId, IRNG* rng, std::size_t bits,
                                                    bool precompute, unsigned parallelType,
                                                    IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxRFC5639_Fp_R(unsigned algId, IRNG* rng, std::size_t bits,
                                                     bool precompute, unsigned parallelType,
                                                     IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxRFC5639_Fp_T(unsigned algId, IRNG* rng, std::size_t bits,
                                                     bool precompute, unsigned parallelType,
                                                     IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxSEC2(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                             unsigned parallelType, IDSPrivateKey** ppPrivateKey);
/// EdDSA with signatureId(alg::EDDSA, curves::RFC8032): Ed448 for 448 bits, and for 255 bits Ed25519 once
/// variant 2 is set. The keys sign messages, not digests, and have these spec parameters:
///
///     1   variant, 4 bytes: for 255 bits 0 = Ed25519ctx, 1 = Ed25519ph, 2 = Ed25519;
///         for 448 bits 0 = Ed448, 1 = Ed448ph. The default is 0.
///         Hand Ed25519ph the message's SHA-512, Ed448ph 64 bytes of its SHAKE256: IHash gives only 32.
///     2   context, up to 32 bytes. Ed25519ctx needs one; what Ed25519 signs passes under any
///     3   of a private key: its public key, as RFC 8032 encodes it if flags is 2;
///         the length that comes back does not count zeros at its end.
///         Sign needs it: set it, or call GeneratePublicKey after Generate or Load, which keep the old one.
///
/// Set 1 and 2 alike on both keys, and again on clones. Private keys are those of RFC 8032. Public keys are
/// as it encodes them when saved in format 2 and loaded without prefixed.
VELKOR_API int createDigitalSignatureCtxRFC8032(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                                unsigned parallelType, IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExDSTU4145(unsigned algId, IRNG* rng,
                                                   ICommonSystemParams* pCSysParams,
                                                   IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExFIPS186_Fp(unsigned algId, IRNG* rng,
                                                     ICommonSystemParams* pCSysParams,
                                                     IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExFIPS186_F2m(unsigned algId, IRNG* rng,
                                                      ICommonSystemParams* pCSysParams,
                                                      IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExRFC5639_R(unsigned algId, IRNG* rng,
                                                    ICommonSystemParams* pCSysParams,
                                                    IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExRFC5639_T(unsigned algId, IRNG* rng,
                                                    ICommonSystemParams* pCSysParams,
                                                    IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExSEC2(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                               IDSPrivateKey** ppPrivateKey);

/// RSA with signatureId(alg::RSA1S, 0) or signatureId(alg::RSA2S, 0). bits: up to 16384, rounded up by
/// selectRSABitLength. precompute is not read. parallelType: 0 works on one thread and draws the same key
/// from the same random bytes; 1 searches for the primes of a new key on two threads, 2 on four, 3 and 4 on
/// all cores, but for keys below 2048 bits on fewer; 2 to 4 also sign on two threads from 4096 bits on, and
/// on four from 15360 bits on. The threads of a search call rng, one at a time: it must not wait for a lock
/// that the caller of Generate holds.
///
/// The keys sign and verify numbers, not digests: hand in what a message encoding makes (velkor/encoding.h),
/// at most GetBitSize() / 8 bytes of the public key, least significant byte first. A number that is not below
/// the modulus: -20. RSA2S is for X9.31 alone (alg::EMSA2): it takes numbers that are 12 modulo 16 and gives
/// the smaller of s and n - s. Other tools refuse about half of its signatures with PSS.
///
/// Spec parameter 0 of a private key is the public exponent, 4 bytes: 3, which is the default, 5, 17, 31, 47,
/// 257, 65537, or 0 for a random one of 8 bytes, which only the public key can save. Set it before Generate.
/// Loading format 0 makes it 0, so that GeneratePublicKey answers -27 and Generate draws one: set it to what
/// it was. With any other exponent a finished key makes wrong public keys, with code 0.
///
/// Formats of private keys, for a modulus of k bytes and with little-endian numbers:
///
///     0   n, d                             2k bytes
///     1   n, e, d, p, q, dP, dQ, qInv      7k + 4 bytes: e has 4, each other number k
///
/// Load takes shorter moduli in shorter fields, too, and with check refuses numbers of format 1 that do not
/// belong together (-26). Signing is about four times faster with format 1, and from 15360 bits on format 0
/// takes 100 KB of stack. Public keys have one format: n, e, each of k bytes. Load refuses an even modulus
/// with -20, and Verify a signature for an exponent that is even or 1. Limit e in a stranger's key: if it is
/// as long as n, Verify takes 4 ms at 2048 bits and a second at 16384.
VELKOR_API int createDigitalSignatureCtxRSA1S(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                              unsigned parallelType, IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxRSA2S(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                              unsigned parallelType, IDSPrivateKey** ppPrivateKey);
/// These read the key size and the parallel type of the parameters alone. Make them for a scheme on curves,
/// as signatureId(alg::ECDSA, curves::FIPS186_FP), for there are none for RSA, but with the size of the RSA
/// key: 256 bits make one of 512.
VELKOR_API int createDigitalSignatureCtxExRSA1S(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                                IDSPrivateKey** ppPrivateKey);
VELKOR_API int createDigitalSignatureCtxExRSA2S(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                                IDSPrivateKey** ppPrivateKey);
/// The next of the sizes 512, 1024, 1536, 2048, 3072, 4096, 7168, 7680, 8192, 15360 and 16384; 0 above.
VELKOR_API std::size_t selectRSABitLength(std::size_t bits);
