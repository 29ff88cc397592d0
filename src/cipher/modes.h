/*
 * Turns process calls on whole blocks into calls of the core, and keeps what one call must pass to
 * the next in the registers m, which are empty for ECB. init sets them from the IV, and encrypt
 * and decrypt leave them ready for the following block, so a message may be cut between any two
 * blocks. Where blocks need not wait for one another's result, inRuns hands the core several at
 * once. Output may overwrite input, which fixes the order of the copies.
 */
#pragma once

#include <algorithm>
#include <string.h>

#include "cipher/block_cipher.h"
#include "cipher/counter.h"
#include "cipher/mode.h"
#include "common/bytes.h"

/// The modes that every block cipher offers: ECB, CBC, CFB (whole blocks fed back), OFB and CTR, after SP
/// 800-38A. Without an IV they start from zeros.
namespace velkor {

template <std::size_t size>
struct Block {
    unsigned char bytes[size];
};

// ModeOver holds and wipes registers for whatever mode it serves, so a mode without state passes
// this empty type.
struct NoRegisters {};

/// Bytes that a mode lets the core work on at a time.
constexpr std::size_t runSize = 512;

/// Calls step(out, in, k) for runs of at most runSize / blockSize blocks.
template <std::size_t blockSize, class Step>
void inRuns(void* out, const void* in, std::size_t n, Step step) {
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    while (n > 0) {
        // With blocks of 16 bytes a run has at most 32 blocks, so 40 blocks go as 32 and then 8. k
        // is at least 1, which lets the steps address block k - 1.
        const std::size_t k = std::min(n, runSize / blockSize);
        step(to, from, k);
        n -= k;
        to += k * blockSize;
        from += k * blockSize;
    }
}

/// out = in xor the encryptions of the next n counter blocks. last keeps the last block of that keystream.
template <BlockCipher Core, class Counter>
void xorKeystream(const Core& core, Counter& counter, unsigned char* last, void* out, const void* in,
                  std::size_t n) {
    constexpr std::size_t size = Core::blockSize;
    unsigned char keystream[runSize];
    inRuns<size>(out, in, n, [&](unsigned char* to, const unsigned char* from, std::size_t k) {
        for (std::size_t i = 0; i < k; ++i)
            counter.next(keystream + i * size);
        std::size_t run = k;
        // A core may want a minimum number of blocks in a call. Zero blocks fill the run up to it;
        // they take no value from the counter, and their encryptions are never used.
        if constexpr (shortestRun<Core>() > 1)
            for (; run < shortestRun<Core>(); ++run)
                memset(keystream + run * size, 0, size);
        core.encrypt(keystream, keystream, run);
        xorBytes(to, from, keystream, k * size);
        // Taken at k - 1, not run - 1, so that it is the last block used and not one of the
        // fillers.
        memcpy(last, keystream + (k - 1) * size, size);
    });
}

template <BlockCipher Core>
class T_ECB final : public ModeOver<Core, NoRegisters> {
    using Base = ModeOver<Core, NoRegisters>;
    using Base::m_core;

public:
    T_ECB() : Base({Core::blockSize, Core::blockSize, Ending::block}) {}

    // The IV has no effect in this mode, but one of a wrong length is still refused.
    int init(const void* iv, std::size_t len) override { return this->takesIv(iv, len) ? Ok : ErrBadLength; }

protected:
    void encrypt(void* out, const void* in, std::size_t n) override { m_core.encrypt(out, in, n); }
    // CipherMode::decrypt would call encrypt, which suits modes that xor a keystream. Here the
    // inverse cipher is needed.
    void decrypt(void* out, const void* in, std::size_t n) override { m_core.decrypt(out, in, n); }
};

/// The modes whose one register starts as the IV.
template <BlockCipher Core>
class FeedbackMode : public ModeOver<Core, Block<Core::blockSize>> {
    using Base = ModeOver<Core, Block<Core::blockSize>>;

public:
    int init(const void* iv, std::size_t len) override {
        if (!this->takesIv(iv, len))
            return ErrBadLength;
        // takesIv has tied the two arguments together: a null iv came with len 0, any other with
        // exactly size bytes.
        iv ? memcpy(m.bytes, iv, size) : memset(m.bytes, 0, size);
        return Ok;
    }

protected:
    using Base::m;
    using Base::m_core;
    static constexpr std::size_t size = Core::blockSize;

    explicit FeedbackMode(Ending ending, bool needsPadding = false)
        : Base({size, size, ending, needsPadding}) {}
};

template <BlockCipher Core>
class T_CBC final : public FeedbackMode<Core> {
    using Base = FeedbackMode<Core>;
    using Base::m;
    using Base::m_core;
    using Base::size;

public:
    T_CBC() : Base(Ending::block, true) {}

protected:
    // The input of each block contains the ciphertext of the one before, so blocks go through the
    // core singly. m ends as the last ciphertext block, which the next call chains on.
    void encrypt(void* out, const void* in, std::size_t n) override {
        auto to = static_cast<unsigned char*>(out);
        auto from = static_cast<const unsigned char*>(in);
        for (; n > 0; --n, to += size, from += size) {
            xorBytes(m.bytes, m.bytes, from, size);
            m_core.encrypt(m.bytes, m.bytes, 1);
            memcpy(to, m.bytes, size);
        }
    }

    void decrypt(void* out, const void* in, std::size_t n) override {
        // The run is decrypted to the side, because with out equal to in a direct write would
        // destroy ciphertext that the xors and the register still need.
        unsigned char plain[runSize];
        inRuns<size>(out, in, n, [&](unsigned char* to, const unsigned char* from, std::size_t k) {
            m_core.decrypt(plain, from, k);
            // The first block is chained to the register, the others to the ciphertext before
            // them. For k = 3: P0 = D(C0) ^ m, P1 = D(C1) ^ C0, P2 = D(C2) ^ C1. For k = 1 the
            // second xor has length 0.
            xorBytes(plain, plain, m.bytes, size);
            xorBytes(plain + size, plain + size, from, (k - 1) * size);
            // Must come before the copy to the output, which may overwrite this last ciphertext
            // block.
            memcpy(m.bytes, from + (k - 1) * size, size);
            memcpy(to, plain, k * size);
        });
    }
};

template <BlockCipher Core>
class T_CFB : public FeedbackMode<Core> {
    using Base = FeedbackMode<Core>;

public:
    T_CFB() : Base(Ending::keystream) {}

protected:
    using Base::m;
    using Base::m_core;
    using Base::size;

    // finish calls this in decryption too. The xor then gives the right plaintext, but m holds
    // that plaintext instead of ciphertext, so no further block can be decrypted before another
    // init.
    void encrypt(void* out, const void* in, std::size_t n) override {
        auto to = static_cast<unsigned char*>(out);
        auto from = static_cast<const unsigned char*>(in);
        for (; n > 0; --n, to += size, from += size) {
            m_core.encrypt(m.bytes, m.bytes, 1);
            xorBytes(m.bytes, m.bytes, from, size);
            memcpy(to, m.bytes, size);
        }
    }

    void decrypt(void* out, const void* in, std::size_t n) override {
        unsigned char keystream[runSize];
        inRuns<size>(out, in, n, [&](unsigned char* to, const unsigned char* from, std::size_t k) {
            // Unlike in encryption, the inputs of the cipher are all known beforehand: the
            // register, then the ciphertext blocks up to the last but one. For k = 3 the core
            // encrypts m, C0 and C1 in one call.
            memcpy(keystream, m.bytes, size);
            memcpy(keystream + size, from, (k - 1) * size);
            // Saved before the xor below, which overwrites the ciphertext when out is in.
            memcpy(m.bytes, from + (k - 1) * size, size);
            m_core.encrypt(keystream, keystream, k);
            xorBytes(to, from, keystream, k * size);
        });
    }
};

// The register is encrypted over and over and never mixed with the data, so encryption and
// decryption are the same operation and the inherited decrypt serves. Every block needs the one
// before, hence single calls of the core.
template <BlockCipher Core>
class T_OFB final : public FeedbackMode<Core> {
    using Base = FeedbackMode<Core>;
    using Base::m;
    using Base::m_core;
    using Base::size;

public:
    T_OFB() : Base(Ending::keystream) {}

protected:
    void encrypt(void* out, const void* in, std::size_t n) override {
        auto to = static_cast<unsigned char*>(out);
        auto from = static_cast<const unsigned char*>(in);
        for (; n > 0; --n, to += size, from += size) {
            m_core.encrypt(m.bytes, m.bytes, 1);
            xorBytes(to, from, m.bytes, size);
        }
    }
};

/// How a cipher counts stands in its core: Core::Counter.
template <BlockCipher Core>
struct CounterRegisters {
    typename Core::Counter counter;
    unsigned char last[Core::blockSize]; ///< of the keystream

    void start(const Core& core, const void* iv) {
        // The counter is given last as well as the IV, so what this buffer holds before the first
        // keystream block is up to Core::Counter.
        counter.start(core, static_cast<const unsigned char*>(iv), last);
    }
    void crypt(const Core& core, void* out, const void* in, std::size_t n) {
        xorKeystream(core, counter, last, out, in, n);
    }
};

template <BlockCipher Core>
class T_CTR : public ModeOver<Core, CounterRegisters<Core>> {
    using Base = ModeOver<Core, CounterRegisters<Core>>;
    using Base::m;
    using Base::m_core;

public:
    T_CTR() : Base({Core::blockSize, Core::blockSize, Ending::keystream}) {}

    int init(const void* iv, std::size_t len) override {
        if (!this->takesIv(iv, len))
            return ErrBadLength;
        // start is handed the core, so the key has to be set before init.
        m.start(m_core, iv);
        return Ok;
    }

protected:
    void encrypt(void* out, const void* in, std::size_t n) override { m.crypt(m_core, out, in, n); }
};

} // namespace velkor
