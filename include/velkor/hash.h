#pragma once

#include <cstddef>

#include <velkor/export.h>

/// A message digest. Init, any number of Update, Finish, then GetDigest or Verify; Init starts the next
/// message. Between Init and Finish the last two answer, too, but not with a digest.
class VELKOR_API IHash {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// DSTU 7564: 0 = S-boxes (1024 bytes), 1 = diffusion matrix (64 bytes), both in force from the next
    /// Init. GOST 34.311-95: 0 = S-box (format in flags, default DKE 1); 1 to 4 = pending bytes, length,
    /// control sum and hash value, which save and resume a running digest. Set them after Init, each with the
    /// length that GetSpecParam gave, or the digest is wrong. Other algorithms have none.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    /// Of GOST 34.311-95 alone. With len = 0 it becomes the length needed.
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) = 0;
    virtual std::size_t GetBlockSize() const = 0;
    virtual std::size_t GetDigestSize() const = 0;
    virtual std::size_t GetMaxIVSize() const = 0;
    /// GOST 34.311-95 takes a start vector of 32 bytes or none; every other algorithm ignores it.
    virtual int Init(const void* iv = nullptr, std::size_t len = 0) = 0;
    virtual int Update(const void* data, std::size_t len) = 0;
    virtual int Finish() = 0;
    /// Ends a message with nBits (0 to 7) further bits: the top bits of lastByte for SHA-1, SHA-2 and DSTU
    /// 7564, the low ones for SHA-3, SHAKE and GOST 34.311-95.
    virtual int FinishBits(unsigned char lastByte, std::size_t nBits) = 0;
    /// Writes the digest or, if len is shorter, its first bytes (DSTU 7564: its last). Never more than
    /// GetDigestSize() bytes: 16 with SHAKE128 and 32 with SHAKE256. The rest of out stays as it is.
    virtual int GetDigest(void* out, std::size_t len) const = 0;
    /// Compares in constant time what GetDigest would write.
    virtual int Verify(const void* expected, std::size_t len) const = 0;
    /// Copies the object with its running computation. *ppHash is null or an object, which is destroyed.
    virtual int Clone(IHash** ppHash) const = 0;

protected:
    virtual ~IHash() {}
};

extern "C" {
/// Makes the hash object that hashId(...) names.
VELKOR_API int createHashCtx(unsigned algId, IHash** ppHash);
}

/// The SHA-1 and SHA-2 part of createHashCtx; reads the algorithm byte alone.
VELKOR_API int parseHashShaModes(unsigned algId, IHash** ppHash);
