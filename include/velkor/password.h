#pragma once

#include <cstddef>

#include <velkor/export.h>

/// To encrypt a file under a password, take PBKDF2 and AES-256-GCM, as examples/password.cpp does. The
/// objects below are for data that are encrypted or authenticated by them already.

/// Encryption under a password: PBES2 (PKCS #5) with a block cipher in CFB. It hides the data and does not
/// protect them from change. Set the parameters and the password, Init, then Process the data in pieces of
/// one byte or more.
class VELKOR_API IPBES {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// Required: 4 salt (8 to 32 bytes), 5 iteration count (1000 to 10000), 6 key length in bytes, which the
    /// cipher prescribes (both 4 bytes). Of GOST 28147-89: 0 S-box of the cipher, 1 S-box of the hash.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) = 0;
    virtual int SetPassword(const void* password, std::size_t len, bool encryption) = 0;
    virtual bool IsEncryption() const = 0;
    /// Derives the key and starts with an IV of one block. If it refuses, Process goes on under the last key.
    virtual int Init(const void* iv, std::size_t len) = 0;
    /// out may be in.
    virtual int Process(void* out, const void* in, std::size_t len) = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetBlockSize() const = 0;

protected:
    virtual ~IPBES() {}
};

/// Authentication under a password: PBMAC1 (PKCS #5). Set the parameters and the password; then as
/// IKeyedDigest.
class VELKOR_API IPBKeyedDigest {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// Required: 4 salt (8 to 64 bytes), 5 iteration count (1000 to 10000), 6 key length in bytes, which the
    /// MAC prescribes (both 4 bytes). Tables: 0 and 1 S-boxes of the MAC and of the derivation, 2 and 3 their
    /// matrices.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) = 0;
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) = 0;
    virtual std::size_t GetBlockSize() const = 0;
    virtual std::size_t GetDigestSize() const = 0;
    virtual int Init(const void* iv = nullptr, std::size_t len = 0) = 0;
    virtual int Update(const void* data, std::size_t len) = 0;
    virtual int Finish() = 0;
    /// len must be the digest size.
    virtual int GetDigest(void* out, std::size_t len) const = 0;
    /// Not offered: -1. Compare what GetDigest gives, in constant time.
    virtual int Verify(const void* expected, std::size_t len) const = 0;
    virtual int SetPassword(const void* password, std::size_t len) = 0;

protected:
    virtual ~IPBKeyedDigest() {}
};

extern "C" {
/// Makes the object that pbesId(...) names: a cipher of AES with a hash of SHA-1 to SHA-512, or GOST
/// 28147-89, which works with GOST 34.311-95 whatever hash is named.
VELKOR_API int createPBESCtx(unsigned algId, IPBES** ppPBES);
/// Makes the object that pbmacId(...) names: alg::PBKDF2 with GOST 28147-89, DSTU 7624 or a national hash, or
/// alg::PBKDF_UA_PFX, which goes with HMAC over GOST 34.311-95. For SHA-2 use createKDFCtx and HMAC.
VELKOR_API int createPBKeyedDigestCtx(unsigned algId, IPBKeyedDigest** ppPBKeyedDigest);
}
