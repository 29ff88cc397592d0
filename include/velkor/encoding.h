#pragma once

#include <cstddef>

#include <velkor/export.h>

/// Message encodings stand between a message and an RSA or DSTU 9041 operation. An encoding makes the number
/// that a key signs or encrypts, and judges or reads what a key has opened or decrypted.
///
/// To sign: Encode, Sign with an RSA1S key. To verify: IEPublicKey::Encrypt opens the signature, then Verify.
/// (IDSPublicKey::Verify compares with an encoded message, which for PSS nobody but the signer has: a new one
/// has another salt.) To encrypt: Encode, IEPublicKey::Encrypt; to decrypt: IEPrivateKey::Decrypt, Decode.
/// examples/rsa.cpp does all of it.
///
/// RSA2S keys are for X9.31 alone, and verify it by Encode and IDSPublicKey::Verify: half of their signatures
/// open to the modulus less the encoded message.
///
///                for                           offers           spec parameters from 0
///     EMSA1      IEEE 1363: the digest alone   pieces, Verify   start, tables
///     EMSA2      ANSI X9.31                    pieces, Verify   start, S-box
///     EMSA3      PKCS #1 v1.5, signatures      pieces, Verify
///     EMSA4      PSS                           pieces, Verify   start, salt, tables
///     EMSR1      the message in the signature  Decode, Verify   start, parts, lengths, extra, tables
///     EMSR3      PSS with part of the message  pieces and both  start, salt, parts, tables
///     EME1       PKCS #1 v1.5, encryption      Decode, Verify   padding
///     OAEP       PKCS #1 v2.2, encryption      Decode, Verify   start, seed, label, tables
///     DSTU 9041  its encryption                Decode, Verify   start, tables
///
/// For RSA signatures take EMSA4. Verify refuses a salt that is not as long as the digest (-15), and openssl
/// takes the longest unless told: rsa_pss_saltlen:digest. EMSA1 and EMSR1 leave the digest bare: from some
/// signatures others can be computed, the sooner the shorter the digest. EMSR1 and EMSR3 work with this
/// library alone. The mask of OAEP is MGF1 over the same hash; Java takes SHA-1 there unless told.
///
/// Nothing here is random: set a new salt, seed or padding from a generator before each message.
///
///     start        of GOST 34.311-95; the other hashes take one and ignore it
///     salt, seed   as long as the digest; only Encode needs them
///     padding      random bytes, none of them zero, as many as fill the modulus: bits / 8 - 3 - message
///                  length, at least 8. With fewer, and the exponent 3, anybody can read a short message
///     parts        two: what Encode puts into the signature; and for Decode, the rest of the message
///     lengths      two: how many bytes of the digest to use, as 4-byte numbers. The first holds for Encode
///                  with a part inside, for Decode without a rest and for Verify. With 0 nothing verifies.
///     extra        hashed with the message
///     tables       two: S-boxes and matrix of the national hashes, as IHash takes them
///
/// bits is the length of the RSA modulus, for EME1 rounded up to whole bytes, or of the DSTU 9041 curve; all
/// other lengths are in bytes. (With 8k + 1 bits EMSA4 differs from RFC 8017.) Encoded messages are
/// little-endian like the numbers of RSA keys; that of DSTU 9041 is for its keys as it is.
///
/// A modulus may be shorter than GetBitSize() of its key, as 2688 bits are in a key for 3072. bits is the
/// length of the modulus all the same, or other tools refuse the signature. Of the bytes that a key gives,
/// hand Decode and Verify only the first: as many as the modulus has, for EMSR1 as many as Encode made.
class VELKOR_API IMEM {
public:
    /// Writes the encoded message and its length. pDst must hold bits / 8 bytes, rounded up, for DSTU 9041
    /// those of the curve in the identifier, whatever bits says. dstLen is no limit: only EMSA2 answers -6 if
    /// it is too small, and writes everything if it is 0.
    ///
    /// -9: bits are too few for hash and message. -10: salt, seed or padding was never set. -14: EMSA1 to
    /// EMSA4, and pieces, want an address even of an empty message.
    virtual int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
                       std::size_t& dstLen) = 0;
    /// The same for a message in pieces. Encode, Decode and Verify end one that is under way.
    virtual int EncodeInit(const void* pSrc, std::size_t srcLen) = 0;
    virtual int EncodeUpdate(const void* pSrc, std::size_t srcLen) = 0;
    virtual int EncodeFinish(std::size_t bits, void* pDst, std::size_t& dstLen) = 0;
    /// Writes the message that the encoded one carries, and its length. pDst must hold srcLen bytes; EMSR3
    /// reads its size from dstLen. EMSR1 and EMSR3 write the message even if they answer -15.
    ///
    /// OAEP answers -15 after the same time whatever is wrong. EME1 cannot: who may send ciphertexts and
    /// learns from a code, or from the time taken, whether their padding is right can decrypt any message.
    /// Use it with old peers alone and let them see no difference. It also loses zeros at the start of a
    /// message: put them back in front of a key, or one in 256 is too short.
    ///
    /// -20: an empty message (EME1, OAEP).
    virtual int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
                       std::size_t& dstLen) = 0;
    /// 0 if the encoded message belongs to the message. Any other code is a refusal: PSS answers -17 to
    /// most forgeries, not -15. EMSR1 and EMSR3 compare the rest of the message alone: the part inside may be
    /// any, so take it from Decode.
    virtual int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                       std::size_t bits) = 0;
    virtual unsigned GetAlgId() const = 0;
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) = 0;

protected:
    virtual ~IMEM() {}
};

extern "C" {
/// Makes the encoding that encodingId(...) names, over SHA-1, SHA-2, GOST 34.311-95 or DSTU 7564. EMSA2 has
/// no DSTU 7564, EMSA3 no national hash, EME1 no hash, and the DSTU 9041 encoding has DSTU 7564 of 256 and
/// 512 bits.
VELKOR_API int createMEMCtx(unsigned algId, IMEM** ppMEM);
}
