#pragma once

#include <cstddef>

#include <velkor/export.h>

/// A message authentication code. SetKey, then for each message Init, any number of Update, Finish, and
/// GetDigest or Verify.
///
/// GMAC of DSTU 7624 fills up a last block that is not full, and the filled message has the same tag: whoever
/// sees one can send the other. CBC-MAC of DSTU 7624 does so only if parameter 4 is set. Make and accept such
/// tags for whole blocks alone, and none of this CBC-MAC for a message of more than one block whose first is
/// 00 00 ... 00 or 01 00 ... 00: it follows from the tags of others, and theirs from it. In both modes an
/// empty message has the tag of a block of zeros.
///
/// CBC-MAC over other ciphers than DSTU 7624 protects messages of one length only: from the tags of some,
/// others follow that are longer. The tag of an empty message is its IV, or zeros. Take no IV for it from
/// whoever sends the message: with another one he can change the first block.
class VELKOR_API IKeyedDigest {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// The parameters are those of the cipher or hash underneath (ISymCipher, IHash). Set tables and rounds
    /// before SetKey, or tags are wrong and nothing tells. Of interest here:
    ///
    ///   AES GMAC        1 the data to authenticate, before Init: the tag does not cover later ones. The mode
    ///                     takes no message, Update refuses it with -1
    ///   AES CCM         1 associated data
    ///                   2 length of the message, 8 bytes: set it before each Init, for nothing checks it
    ///                   3 tag length, 4 bytes. The tag itself comes with 16 bytes and before its
    ///                     encryption, for which see ISymCipher
    ///                   4 bytes that the length field takes, 4 bytes, default 2. With n the nonce has 15 - n
    ///                     and a message less than 2^(8n), by default 64 KB: no other tool accepts more. The
    ///                     cipher object encrypts up to 16 times as much, then answers -6
    ///   DSTU 7624 GMAC  4 what fills up the last block, 4 bytes: 0 for zeros, else a 1 bit and zeros
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) = 0;
    virtual std::size_t GetBlockSize() const = 0;
    virtual std::size_t GetDigestSize() const = 0;
    virtual std::size_t GetMaxIVSize() const = 0;
    /// GMAC and CCM of AES need an IV, a new one for each message. CBC-MAC and HMAC over GOST 34.311-95 take
    /// one; the others, and all of DSTU 7624, ignore it.
    virtual int Init(const void* iv = nullptr, std::size_t len = 0) = 0;
    virtual int Update(const void* data, std::size_t len) = 0;
    virtual int Finish() = 0;
    /// Ends a message with nBits (0 to 7) further bits of lastByte: the low ones for HMAC over SHA-3, SHAKE
    /// and GOST 34.311-95, else the top ones. GMAC of DSTU 7624 reads one bit more: clear what follows.
    virtual int FinishBits(unsigned char lastByte, std::size_t nBits) = 0;
    /// Writes the tag or, if len is shorter, its first bytes (over DSTU 7564: its last). -16 before Finish.
    virtual int GetDigest(void* out, std::size_t len) const = 0;
    /// Compares in constant time what GetDigest would write: 0 or -15. A short tag is easy to guess: fix len,
    /// never take it from the sender.
    virtual int Verify(const void* expected, std::size_t len) const = 0;
    /// The key lengths in bits; any pointer may be null. HMAC takes others, too: any multiple of 8.
    virtual void GetKeyBitLens(std::size_t* min, std::size_t* max, std::size_t* step) const = 0;
    /// bits is 8 * sizeof key: given sizeof key, HMAC, KMAC and the MACs of RC2 and RC5 may use an eighth of
    /// the key and return 0. Call Init next: a message under way is spoiled.
    virtual int SetKey(const void* key, std::size_t bits) = 0;
    /// Copies the object with its key and its running computation. *ppOut is null or an object, which is
    /// destroyed.
    virtual int Clone(IKeyedDigest** ppOut) const = 0;

protected:
    virtual ~IKeyedDigest() {}
};

extern "C" {
/// Makes the MAC object that macId(...) names:
///
///     mode::HMAC      any hash; alg::POLY1305, which needs a new key for each message
///     mode::KMAC      DSTU 7564
///     mode::CBC_MAC   AES, DSTU 7624, DES, triple DES, RC2, RC5, GOST 28147-89 (other tools may fill up
///                     a message of 8 bytes or less to 16 with zeros)
///     mode::GMAC      AES, DSTU 7624
///     mode::CCM       AES
VELKOR_API int createKeyedDigestCtx(unsigned algId, IKeyedDigest** ppOut);
}

/// The HMAC over SHA-1 and SHA-2, and the AES part of createKeyedDigestCtx; they do not read the class byte.
VELKOR_API int parseKeyedDigestShaModes(unsigned algId, IKeyedDigest** ppOut);
VELKOR_API int parseKeyedDigestAesModes(unsigned algId, IKeyedDigest** ppOut);
