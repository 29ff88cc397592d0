#pragma once

#include <cstddef>

#include <velkor/export.h>

/// A random generator. One object may serve several threads (one for each is faster), and a forked process
/// draws other numbers than its parent. FIXED_DATA_RNG and SIMPLE_RNG, which are for tests, promise neither.
class VELKOR_API IRNG {
public:
    /// Seeds the generator from the operating system; data adds a nonce or seed of the caller. HASH_DRBG and
    /// HMAC_DRBG read its first 16 bytes (24 over a hash of 384 bits, 32 over one of 512), HASH_CHAIN_RNG
    /// takes none (-16). DSTU4145_RNG reads one block; over DSTU 8845 neither that nor the date counts.
    virtual int Init(const void* data = nullptr, std::size_t len = 0) = 0;
    /// 0 when the generator can be drawn from, else -16.
    virtual int IsInit() = 0;
    virtual int Destroy() = 0;
    /// GetBit and GetByte cannot report a failure and then give 0: never build a secret from them.
    virtual bool GetBit() = 0;
    virtual unsigned char GetByte() = 0;
    virtual int GetBuf(void* out, std::size_t len) = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetBlockSize() const = 0;
    virtual std::size_t GetKeySize() const = 0; ///< in bits
    virtual std::size_t GetSpecParamCount() const = 0;
    /// All are optional, and HASH_DRBG takes none: 3 = additional input, 4 = personalization string, for
    /// DSTU4145_RNG the date (set either before Init), 5 = requests until it seeds itself anew, 8 bytes.
    /// DSTU4145_RNG has 0 = S-boxes and 2 = matrix of its cipher; HMAC_DRBG begins with the parameters of its
    /// national hash (IHash), which for GOST 34.311-95 replace 3 and 4.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;

protected:
    virtual ~IRNG() {}
};

extern "C" {
/// Makes the generator that rngId(...) names. For keys take HASH_DRBG or HMAC_DRBG, over any hash but
/// SHA512_224 and SHA512_256.
VELKOR_API int createPRNGCtx(unsigned algId, IRNG** ppRNG);
}

class COSRandomize;
class CRdSeedRandomize;

/// The parts of createPRNGCtx for SHA-1, SHA-224 and SHA-256. Seeder is one of the two classes above:
/// entropy of the kernel, or of the random device of the C++ library.
template <class Seeder>
VELKOR_API int parseRngHashDrbgSha(unsigned algId, IRNG** ppRNG);
template <class Seeder>
VELKOR_API int parseRngHmacDrbgSha(unsigned algId, IRNG** ppRNG);
