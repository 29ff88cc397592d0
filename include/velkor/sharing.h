#pragma once

#include <cstddef>

#include <velkor/random.h>

/// Secret sharing after Shamir: a secret is split into n shares, any k of which restore it while fewer tell
/// nothing about it, as in examples/share_secret.cpp.
///
/// A share is a record of 8 + 2L bytes, all numbers little-endian, with L = bits / 8 + 1 for the field's size
/// in bits:
///
///     x   4 bytes   number of the share, from 1
///     n   4 bytes   how many shares there are
///     y   L bytes   the share itself
///     p   L bytes   the prime that the scheme computes with

/// One share.
class VELKOR_API IChunk {
public:
    virtual int Load(const void* record, std::size_t len) = 0;
    /// len: size of the buffer, then of the record.
    virtual int Save(void* record, std::size_t& len) const = 0;
    virtual std::size_t GetByteSize() const = 0;
    virtual int Destroy() = 0;

protected:
    virtual ~IChunk() {}
};

/// A set of places for shares, all zeros at first.
class VELKOR_API IChunks {
public:
    virtual std::size_t Count() const = 0;
    /// Copies a record out. len: size of the buffer, then of the record.
    virtual int Get(std::size_t index, void* record, std::size_t& len) const = 0;
    virtual int Set(std::size_t index, const void* record, std::size_t len) = 0;
    virtual std::size_t GetChunkByteSize() const = 0;
    virtual int Destroy() = 0;

protected:
    virtual ~IChunks() {}
};

/// Restores secrets over the prime that ISecretSharding had when it made this object: set the prime of a
/// foreign share there first, for SetSpecParam does nothing here. Init takes the numbers that the secret was
/// split with; a smaller nK gives a wrong one, and 0 answers -20.
class VELKOR_API ISecretRecovery {
public:
    virtual int Destroy() = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) = 0;
    virtual int Init(std::size_t nN, std::size_t nK) = 0;
    /// Restores the secret from the first nK places of the set: any nK shares, in any order. -20: two are the
    /// same, one belongs to another prime, or a place was never filled. Nothing tells a changed share.
    ///
    /// len: size of the buffer, at most L; then of the secret, without counting the zeros at its end. The
    /// rest of the buffer is cleared. A secret of nothing but zeros answers -24 and clears it all.
    virtual int Recover(const IChunks* chunks, void* secret, std::size_t& len) = 0;
    /// An empty set of nN places.
    virtual int CreateSecretChunks(IChunks** ppChunks) = 0;

protected:
    virtual ~ISecretRecovery() {}
};

/// Splits secrets.
class VELKOR_API ISecretSharding {
public:
    /// Wipes and frees the object.
    virtual int Destroy() = 0;
    virtual unsigned GetAlgId() const = 0;
    virtual std::size_t GetSpecParamCount() const = 0;
    /// Spec parameter 0 is the prime: little-endian if flags is 1, big-endian if 0. Another one than before
    /// asks for a new Init.
    virtual int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) = 0;
    /// The prime's L bytes, little-endian. A longer buffer is refused, too.
    virtual int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) = 0;
    /// Prepares nN shares, any nK < nN of which restore a secret, and draws the random numbers that hide it.
    /// With nK = 1 each share shows the secret; nK = 0 answers -20, and nK = nN stops the process.
    ///
    /// Call Init before each new secret. Two secrets split after one Init are hidden by the same numbers:
    /// whoever has a share of both knows their difference, and with one secret the other.
    virtual int Init(std::size_t nN, std::size_t nK) = 0;
    /// Splits a secret, a little-endian number below the prime, into the nN places of the set.
    virtual int Split(const void* secret, std::size_t len, IChunks* chunks) = 0;
    /// An object that restores secrets over the same prime.
    virtual int GetSecretRecovery(ISecretRecovery** ppSecretRecovery) = 0;
    /// An empty set of nN places.
    virtual int CreateSecretChunks(IChunks** ppChunks) = 0;

protected:
    virtual ~ISecretSharding() {}
};

extern "C" {
/// Makes the object for sharingId(alg::SHAMIR). rng draws in Init; it must outlive the object, and null will
/// do for restoring. bits: the length of the longest secret, up to 8192. For exactly 129, 257, 513, 1025 bits
/// and so on ask for one more, or Split refuses secrets above the prime.
VELKOR_API int createSecretShardingCtx(unsigned algId, IRNG* rng, std::size_t bits,
                                       ISecretSharding** ppSecretSharding);
}

/// The size of the field that the factory takes for secrets of so many bits: 129, 257, 513, 1025, 2049 and so
/// on up to 8193; 0 beyond.
VELKOR_API std::size_t selectSSSBitLength(std::size_t bits);

/// The primes of these eleven sizes in decimal, and a null pointer. Those from 2049 bits on are this
/// library's own choice: other implementations need them set as spec parameter 0 to restore its shares, as it
/// needs theirs.
extern VELKOR_API const char* const g_sLargeModules[12];
