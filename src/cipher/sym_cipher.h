#pragma once

#include <velkor/cipher.h>

#include "cipher/mode.h"
#include "common/identifier.h"
#include "common/object.h"

namespace velkor {

/// The cipher object over any mode: order of calls, pieces of any length, the place of the tag.
class SymCipher : public IdentifiedObject<ISymCipher> {
public:
    SymCipher(const SymCipher&) = delete;
    SymCipher& operator=(const SymCipher&) = delete;

    std::size_t GetSpecParamCount() const override { return m_mode.specParamCount(); }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) override;
    unsigned GetMode() const override { return modeOf(GetAlgId()); }
    std::size_t GetBlockSize() const override { return m_mode.facts.blockSize; }
    std::size_t GetIVSize() const override { return m_mode.facts.ivSize; }
    std::size_t GetKeySize() const override { return m_mode.keySize(); }
    void GetKeyBitLens(std::size_t* min, std::size_t* max, std::size_t* step) const override;
    int SetKey(const void* key, std::size_t bits, bool encrypt) override;
    int GetKey(void* key, std::size_t* bits) override;
    bool IsEncryption() const override { return m_bKeyed && m_mode.encrypts(); }
    int Init(const void* iv, std::size_t len) override;
    int GetIV(void* iv, std::size_t* len) const override;
    bool IsInit() const override { return m_initialised; }
    int ProcessBlocks(void* out, const void* in, std::size_t nBlocks) override;
    int ProcessBytes(void* out, std::size_t& outLen, const void* in, std::size_t len) override;
    int FinalBytes(void* out, std::size_t& outLen, const void* in, std::size_t len, std::size_t lastBits,
                   unsigned padType) override;
    int RemovePadding(std::size_t& outLen, std::size_t& lastBits, void* buf, std::size_t len,
                      unsigned padType) override;
    bool IsByteProcess() const override { return m_given == Given::bytes; }
    bool IsBlockProcess() const override { return m_mode.facts.wholeBlocksOnly; }
    bool IsPaddingRequired() const override { return m_mode.facts.needsPadding; }
    int GoToStep(std::size_t) override { return Ok; }
    int Clear() override;

protected:
    /// mode belongs to the derived object and need not be built yet.
    SymCipher(unsigned algId, CipherMode& mode) : IdentifiedObject(algId), m_mode(mode) {}

private:
    enum class Given { nothing, blocks, bytes };

    int ready(Given other, std::size_t len) const;
    std::size_t tagInInput() const;
    std::size_t advance(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t heldBack);
    void hold(const unsigned char* in, std::size_t len);
    void wipePending();

    CipherMode& m_mode;
    bool m_bKeyed = false;
    bool m_initialised = false;
    bool m_fresh = false; ///< Init came after the last SetKey and after the last message
    Given m_given = Given::nothing;
    std::size_t m_keyBits = 0;
    std::size_t m_fill = 0;
    std::size_t m_longestTag = 0;      ///< that ProcessBytes has held back in this message
    bool m_held = false;               ///< m_pending has been written to since it was wiped
    unsigned char m_pending[256] = {}; ///< bytes that fill no block yet, and the tag that may be among them
    unsigned char m_key[256] = {};
    unsigned char m_iv[256] = {};
};

template <class Mode>
class TSymCipher : public SymCipher {
public:
    explicit TSymCipher(unsigned algId) : SymCipher(algId, m_chain) {}

private:
    Mode m_chain;
};

} // namespace velkor
