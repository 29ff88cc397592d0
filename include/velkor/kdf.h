#pragma once

#include <cstddef>

#include <velkor/export.h>

/// Derives keys from a shared secret Z, with shared information S, or from a password. Set the parameters,
/// then derive all keys by one DeriveKey and cut them apart: another call gives the same bytes again.
///
///     KDF1, MGF1   H(Z, i, S) for i = 0, 1, ..., a number of 4 bytes, most significant first
///     KDF2         the same from i = 1 on, as in ANSI X9.63
///     KDF3         H(i, Z, S) from i = 0 on
///
///   parameter                  KDF1 KDF2 KDF3 MGF1   PBKDF1   PBKDF2   PKCS #12   national
///   S-box of the hash                   0              0        0                    0
///   start value of the hash             1              1        1
///   shared information                  2
///   salt                                               2        2         1          2
///   iteration count                                    3        3         2          3
///   diffusion matrix                    3              4        4
///   purpose                                                               3
///
/// Salt and iteration count (4 bytes) are required, except that PKCS #12 counts to 1024 by itself. It makes a
/// UTF-16 character of each byte of the password and adds the closing zero: passwords in Cyrillic, or
/// anything else beyond Latin-1, cannot be given. The purpose (4 bytes) is 1 for a key, 2 for an IV and 3 for
/// a MAC key, each from a DeriveKey of its own. S-boxes and matrix are for the national hashes. The start
/// value has GetMaxIVSize() bytes and changes GOST 34.311-95 alone: the other hashes accept and ignore it.
class VELKOR_API IKDF {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual std::size_t GetMaxIVSize() const = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) = 0;
    /// secret must not overlap the key. PBKDF1 and the national derivation give one digest at most, else -9.
    /// PBKDF2 refuses an empty password (-6): give a single byte 0, which has the same key.
    virtual int DeriveKey(const void* secret, std::size_t secretLen, void* key, std::size_t keyLen) = 0;
    virtual unsigned GetAlgId() const = 0;

protected:
    virtual ~IKDF() {}
};

extern "C" {
/// Makes the derivation that kdfId(...) names.
VELKOR_API int createKDFCtx(unsigned algId, IKDF** ppKDF);
}

/// The parts of createKDFCtx for SHA-1, SHA-2 and SHA-3 (PKCS #12: SHA-1 and SHA-2). They read only the
/// hash byte.
VELKOR_API int parseKDF1ShaModes(unsigned algId, IKDF** ppKDF);
VELKOR_API int parseKDF2ShaModes(unsigned algId, IKDF** ppKDF);
VELKOR_API int parseKDF3ShaModes(unsigned algId, IKDF** ppKDF);
VELKOR_API int parsePBKDF1ShaModes(unsigned algId, IKDF** ppKDF);
VELKOR_API int parsePBKDF2ShaModes(unsigned algId, IKDF** ppKDF);
VELKOR_API int parsePBKDF2PfxShaModes(unsigned algId, IKDF** ppKDF);
