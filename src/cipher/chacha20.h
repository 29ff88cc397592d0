#pragma once

#include <cstddef>
#include <cstdint>

#include "cipher/first_keystream.h"
#include "cipher/mode.h"
#include "cipher/poly1305.h"

/// ChaCha20 (RFC 8439).
class CChaCha20 {
public:
    static constexpr std::size_t blockSize = 64;
    static constexpr velkor::KeyBits keyBits{256, 256, 0};
    static constexpr unsigned specParamCount = 2;

    ~CChaCha20() { velkor::wipe(m_key); }

    std::size_t keySize() const { return sizeof m_key; }
    int setKey(const void* key, std::size_t bits);
    void clear();

    /// Counter and nonce of the block function's input.
    struct Position {
        std::uint32_t counter;
        unsigned char nonce[12];
    };
    /// out = in xor the keystream from the position on, which moves n blocks further.
    void crypt(void* out, const void* in, std::size_t n, Position& position) const;

    /// 0: associated data; 1: the counter of the first block, up to 4 bytes.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags);
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrNotSupported; }
    const velkor::SecureBuffer& associatedData() const { return m_associatedData; }
    /// -1 where none was set.
    std::int64_t firstCounter() const { return m_firstCounter; }

private:
    std::uint32_t m_key[8]{};
    velkor::SecureBuffer m_associatedData;
    std::int64_t m_firstCounter = -1;
};

namespace velkor {

/// The plain keystream. Without an IV the nonce stays.
class T_ChaCha20_CTR final : public ModeOver<CChaCha20, CChaCha20::Position> {
public:
    T_ChaCha20_CTR()
        : ModeOver(
              {.blockSize = CChaCha20::blockSize, .ivSize = 12, .ending = Ending::stream, .keepsIv = true}) {}
    int init(const void* iv, std::size_t len) override;

protected:
    void encrypt(void* out, const void* in, std::size_t n) override { m_core.crypt(out, in, n, m); }
};

struct ChaCha20Poly1305Registers {
    CChaCha20::Position position;
    FirstKeystream<CChaCha20::blockSize, 3> keystream;
    std::uint64_t associatedSize, textSize;
    std::uint64_t longestText; ///< that the counter encrypts before it comes to block 0
    unsigned char tag[CPoly1305::digestSize];
};

/// Authenticated encryption (RFC 8439, 2.8). Without an IV the nonce stays.
class T_AEAD_ChaCha20_Poly1305 final : public ModeOver<CChaCha20, ChaCha20Poly1305Registers> {
public:
    T_AEAD_ChaCha20_Poly1305()
        : ModeOver({.blockSize = CChaCha20::blockSize,
                    .ivSize = 12,
                    .ending = Ending::tagged,
                    .needsPadding = true,
                    .wholeBlocksOnly = true,
                    .keepsIv = true}) {}
    /// -8 when the first counter was set to 0: block 0 gives the key of the tag.
    int init(const void* iv, std::size_t len) override;
    void clear() override;
    std::uint64_t room() const override { return m.longestText - m.textSize; }
    std::size_t tagSize() const override { return CPoly1305::digestSize; }
    const unsigned char* tag() const override { return m.tag; }
    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t lastBits,
                       unsigned padType) override;

protected:
    void encrypt(void* out, const void* in, std::size_t n) override;
    void decrypt(void* out, const void* in, std::size_t n) override;

private:
    void crypt(void* out, const void* in, std::size_t n);
    void completeBlock(std::uint64_t len);

    CPoly1305 m_poly1305;
};

} // namespace velkor
