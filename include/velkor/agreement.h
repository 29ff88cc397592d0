#pragma once

#include <cstddef>

#include <velkor/random.h>

class ICommonSystemParams;
class IKASPublicKey;

/// Key agreement: two parties who exchange public keys reach the same secret, which nobody else learns. Make
/// keys from it with a key derivation (velkor/kdf.h), one for each direction. examples/agreement.cpp does it
/// with X25519, which is the choice for new programs.
///
/// Every party has a static key pair. In XDH and ECKAS_DH1 generate a new one for each agreement, or the
/// secret is the same again. In the other schemes it lasts, and all but the responders of EGU and MQV1U add a
/// session key pair each time: CreateSessionPrivateKey, then Generate. All keys are of one scheme and curve.
///
/// These responders must refuse a session key for which Save writes an x that they had before, in whatever
/// form it came: it brings back the old secret, and whoever recorded that agreement can replay it. In
/// ECKAS_DH2 make keys from the whole secret: the first of its two values comes from the static keys alone.
///
///     scheme (velkor::alg)      sent by each party             DeriveSecret
///     XDH (X25519 and X448)     static public key              (other)
///     ECKAS_DH1                 static public key              (other)
///     ECKAS_DH2, ECKAS_DH2U     static and session public key  (session, null, other, otherSession)
///     ECKAS_MQV1, ECKAS_MQV2U   static and session public key  (session, sessionPublic, other, otherSession)
///     ECKAS_EGU_INITIATOR       session public key             (session, null, other, null)
///     ECKAS_EGU_RESPONDER       static public key              (null, null, null, otherSession)
///     ECKAS_MQV1U_INITIATOR     static and session public key  (session, sessionPublic, other, null)
///     ECKAS_MQV1U_RESPONDER     static public key              (null, ownPublic, other, otherSession)
///
/// An initiator agrees with a responder, in the other schemes both parties do the same. The initiator of EGU
/// needs a static key, too, but keeps it to itself. DH2U gives both parties the same two values in opposite
/// orders: one of them reads the secret in a format from 5 on. MQV1U and MQV2U agree with this library alone.
///
/// Who sent the public keys is for the caller to make sure: DH1, DH2 and the rest agree with anybody.
///
/// X25519 and X448 have spec parameter 0 alone, the base point. They refuse the few public keys that give
/// every party the same secret in DeriveSecret (-27), not in Load (-22), and may take a public key that was
/// cut or is of another curve.
class VELKOR_API IKASPrivateKey {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    /// Numbers are little-endian byte strings. Bytes missing at the end count as zeros, but an empty input
    /// (-26) and a number that is too long (-26 or -6) are refused. check: refuse a number outside the range
    /// of private keys, too, zero among them; spec parameter 3 halves the range for ECKAS_DH1, ECKAS_MQV1 and
    /// ECKAS_MQV1U_INITIATOR. X25519 and X448 take any number of up to 32 or 56 bytes.
    virtual int Load(const void* data, std::size_t len, bool check = true) = 0;
    /// A null out asks for the size, with -14. ECKAS_DH1 and ECKAS_DH2 do not count zeros at the end.
    virtual int Save(void* out, std::size_t& len) const = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual int Generate() = 0;
    /// An empty public key for the same curve, to Load the other party's key into.
    virtual int GetPublicKey(IKASPublicKey** ppPublicKey) = 0;
    /// The public key that belongs to this private key.
    virtual int GeneratePublicKey(IKASPublicKey** ppPublicKey) = 0;
    /// Of a coordinate of the curve.
    virtual std::size_t GetBitSize() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// All but the base point are 0 or 1, in 4 bytes. Setting one that the scheme lacks stops the process.
    ///
    ///     DH1, EGU, MQV  DH2, DH2U
    ///     0              1, 2    leave out the cofactor, as ECDH of other tools does: of the first value, of
    ///                            the second one (DH2U: set both)
    ///     1              3       the base point: x and y, after a byte 4 if flags is 1
    ///     2              4       the public key comes from the inverse of the private one
    ///     3 or 4         5 or 6  keys in the form of DSTU 4145: the public key is negative, and private keys
    ///                            are one bit shorter. DH1 starts with 1: for ECDH keys of other tools set 0.
    ///     -              0       compute the first value alone. In DH2 it never changes, in DH2U each party
    ///                            has another one
    ///
    /// Both parties must set the cofactor and the DSTU 4145 form alike, the latter on session keys as well:
    /// these and clones start as new keys do. Keys from inverses do not reach a common secret. The base point
    /// is for information and does not change what the keys compute.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    /// Agrees on a secret with the holder of the other key; GetSecret then reads it. -27 if there is none,
    /// -23 if the other key is not on this curve. The few points that give every party the same secret are
    /// refused, on binary curves for certain by the check of Load alone. Schemes with session keys answer -1.
    virtual int DeriveSecret(IKASPublicKey* otherPublicKey) = 0;
    /// The same for schemes with session keys; the others answer -1. A session key of another scheme or curve
    /// raises std::bad_cast.
    virtual int DeriveSecret(IKASPrivateKey* ownSessionPrivateKey, IKASPublicKey* ownSessionPublicKey,
                             IKASPublicKey* otherPublicKey, IKASPublicKey* otherSessionPublicKey) = 0;
    /// Format 0 is the number to derive keys from: the secret of RFC 7748, as all have it, or x of the shared
    /// point, little-endian: turn it around for a peer with other software. All zeros, with code 0, in clones
    /// and until DeriveSecret has succeeded: look at the return code of that first.
    ///
    ///     ECKAS_DH1               0, 3 = x; 1, 2 = x, y; 4 = 2 or 3 for the compression bit, x
    ///     ECKAS_DH2, ECKAS_DH2U   two points: 0, 2 = x, x'; 1 = x, y, x', y'; 3 = format 4 of DH1 for each;
    ///                             4 = x, x', y, y'; 5 to 9 = the same with the points exchanged
    ///     others on curves        0, 2 = x; 1 = x, y; 3 = format 4 of DH1
    ///     XDH                     0; X448 has 1 to 3, too, which tell no more
    virtual int GetSecret(unsigned format, void* out, std::size_t& len) const = 0;
    /// An empty session key. -1 for schemes and parties without one.
    virtual int CreateSessionPrivateKey(IKASPrivateKey** ppPrivateKey) = 0;
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) = 0;
    virtual int GenerateSpecParam(unsigned nParam) = 0;
    /// A copy that another thread can use; one object serves one thread at a time.
    virtual int Clone(IKASPrivateKey** ppPrivateKey) const = 0;

protected:
    virtual ~IKASPrivateKey() {}
};

/// A public key for key agreement; made by a private key, which it may outlive.
class VELKOR_API IKASPublicKey {
public:
    virtual int Destroy() = 0;
    /// check: refuse a point that is not on the curve (-23) or not in the group of the base point (-22).
    /// Never leave it out for a key from elsewhere, as Load(data, len, 0) does: the third argument is the
    /// check, while that of Save is the format. Whoever chooses a wrong point learns something of the private
    /// key from what is done with the secret. A key that was loaded before stays after every refusal but -22.
    /// X25519 and X448 answer -23 to half of all byte strings, with and without check. No honest key is among
    /// them, but test vectors are, such as the second of RFC 7748, 5.2.
    ///
    /// prefixed: true for what Save wrote in the formats 1 and 3, false for 0 and 2. With the wrong one a few
    /// keys in a thousand load as others, with code 0.
    virtual int Load(const void* data, std::size_t len, bool check = true, bool prefixed = false) = 0;
    /// Formats of the keys on elliptic curves, coordinates little-endian:
    /// 0 = x, y; 1 = 4, x, y; 2 = x with the compression bit packed in; 3 = 2 or 3 for the compression bit,
    /// x. X25519 and X448: format 0 is the public key of RFC 7748.
    virtual int Save(void* out, std::size_t& len, unsigned format = 0) const = 0;
    virtual unsigned GetAlgId() const = 0;
    /// Of both coordinates together: twice that of the private key.
    virtual std::size_t GetBitSize() const = 0;
    virtual int Clone(IKASPublicKey** ppPublicKey) const = 0;

protected:
    virtual ~IKASPublicKey() {}
};

extern "C" {
/// Makes an empty private key for the scheme and curve family of agreementId(...).
///
/// rng: draws keys; never null, and it must outlive the key. bits: chooses the curve, among those of
/// createDigitalSignatureCtx (velkor/signature.h), or 255 and 448 for curves::RFC7748, which has alg::XDH
/// alone. precompute: hold a large table of multiples of the base point, which makes Generate and
/// GeneratePublicKey faster and the first such call slower. parallelType: 0, 1 or 4 as in that function;
/// curves::RFC7748 takes 0 alone.
VELKOR_API int createKASCtx(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                            unsigned parallelType, IKASPrivateKey** ppPrivateKey);
/// The same for the caller's own curve (see velkor/params.h). Secrets on secp224k1 have 29 bytes here and 28
/// in createKASCtx.
VELKOR_API int createKASCtxEx(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                              IKASPrivateKey** ppPrivateKey);
}

/// One curve family each; the functions above call these.
VELKOR_API int createKASCtxDSTU4145(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                    unsigned parallelType, IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxFIPS186_F2m(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                       unsigned parallelType, IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxFIPS186_Fp(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                      unsigned parallelType, IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxRFC5639_R(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                     unsigned parallelType, IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxRFC5639_T(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                     unsigned parallelType, IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxSEC2(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                unsigned parallelType, IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxRFC7748(unsigned algId, IRNG* rng, std::size_t bits, bool precompute,
                                   unsigned parallelType, IKASPrivateKey** ppPrivateKey);
/// The first of these takes curves::DSTU4145_CUSTOM, too.
VELKOR_API int createKASCtxExDSTU4145(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                      IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxExFIPS186_F2m(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                         IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxExFIPS186_Fp(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                        IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxExRFC5639_R(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                       IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxExRFC5639_T(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                       IKASPrivateKey** ppPrivateKey);
VELKOR_API int createKASCtxExSEC2(unsigned algId, IRNG* rng, ICommonSystemParams* pCSysParams,
                                  IKASPrivateKey** ppPrivateKey);
