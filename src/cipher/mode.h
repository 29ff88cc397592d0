#pragma once

#include <cstddef>
#include <cstdint>

#include <velkor/status.h>

#include "cipher/block_cipher.h"
#include "common/bytes.h"
#include "common/memory.h"
#include "common/stack.h"

namespace velkor {

/// What becomes of the last bytes of a message when they fill no block.
enum class Ending {
    block, ///< they are padded and encrypted as a block; without padding, and in decryption, they are refused
    keystream, ///< they are encrypted as they are, or padded on request
    stream,    ///< the same, but no padding type adds a block to a message of whole blocks
    tagged,    ///< they are encrypted as they are, and there is never padding to remove
};

struct ModeFacts {
    std::size_t blockSize, ivSize;
    Ending ending;
    bool needsPadding = false;    ///< what IsPaddingRequired answers, no more
    bool wholeBlocksOnly = false; ///< what IsBlockProcess answers, no more
    bool writesAtEnd = false;     ///< blocks are only gathered; finish writes the whole message
    bool keepsIv = false;         ///< a message without an IV takes the last one again
};

/// One cipher in one mode of operation, as the cipher object drives it:
/// setKey, init, process any number of times, checkEnd and finish. The caller has checked the pointers.
///
/// A mode derives from ModeOver<Core, Registers>, passes its facts up and supplies init and encrypt, and
/// decrypt where it differs. The end of a message follows from the facts; a mode whose messages end otherwise
/// overrides checkEnd and finish, so that all about its last block stands there.
class CipherMode {
public:
    virtual ~CipherMode() = default;

    const ModeFacts facts;

    bool encrypts() const { return m_encrypts; }
    virtual int setKey(const void* key, std::size_t bits, bool encrypts) = 0;
    /// Starts a message; -6 for an IV of a length that the mode does not take, with nothing changed.
    virtual int init(const void* iv, std::size_t len) = 0;

    /// n whole blocks in the direction of the key; out may be in. Returns the number of bytes written.
    std::size_t process(void* out, const void* in, std::size_t n) {
        const auto crypt = [&] { m_encrypts ? encrypt(out, in, n) : decrypt(out, in, n); };
        // What rounds leave on the stack gives keys away. It is cleared here, so modes and cores need not.
        facts.writesAtEnd ? crypt() : sealed<leafRoom>(crypt);
        return facts.writesAtEnd ? 0 : n * facts.blockSize;
    }

    /// Authenticated modes: the length of the tag, and the tag of the message that finish has ended. The
    /// object writes it, or compares it with the one it was given.
    virtual std::size_t tagSize() const { return 0; }
    virtual const unsigned char* tag() const { return nullptr; }
    /// How many bytes more a message may have before its counter comes to keystream with another use.
    virtual std::uint64_t room() const { return ~std::uint64_t(0); }
    /// Whether the message can go on for len bytes: asked before any of them is processed. What was encrypted
    /// beyond its room can still be decrypted.
    bool hasRoom(std::size_t len) const { return !m_encrypts || len <= room(); }
    /// Whether a message can end with len bytes more: asked before any of them is processed.
    virtual int checkEnd(std::size_t len, unsigned padType) const;
    /// Ends the message with its last len < blockSize bytes. out does not overlap in. In decryption padType
    /// is NONE, but for modes whose ending is tagged. Returns the number of bytes written.
    virtual std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len,
                               std::size_t lastBits, unsigned padType);
    virtual int removePadding(std::size_t& outLen, std::size_t& lastBits, unsigned char* buf, std::size_t len,
                              unsigned padType) const;

    /// Forgets the key and the message.
    virtual void clear() = 0;

    // Of the core.
    virtual std::size_t keySize() const = 0;
    virtual KeyBits keyBits() const = 0;
    virtual unsigned specParamCount() const = 0;
    virtual int setSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) = 0;
    virtual int getSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) const = 0;

protected:
    explicit CipherMode(const ModeFacts& modeFacts) : facts(modeFacts) {}

    virtual void encrypt(void* out, const void* in, std::size_t n) = 0;
    virtual void decrypt(void* out, const void* in, std::size_t n) { encrypt(out, in, n); }

    /// An IV of the usual length, or none.
    bool takesIv(const void* iv, std::size_t len) const { return len == (iv ? facts.ivSize : 0); }

    bool m_encrypts = true;
};

/// A mode over a core. Registers is the mode's state between blocks, all of it plain data: zero at first,
/// wiped with the key.
template <CipherCore Core, class Registers>
class ModeOver : public CipherMode {
public:
    ~ModeOver() override { wipe(m); }

    int setKey(const void* key, std::size_t bits, bool encrypts) override {
        const int code = m_core.setKey(key, bits);
        if (code == Ok)
            m_encrypts = encrypts;
        return code;
    }
    void clear() override {
        m_core.clear();
        wipe(m);
    }
    std::size_t keySize() const override { return m_core.keySize(); }
    KeyBits keyBits() const override { return Core::keyBits; }
    unsigned specParamCount() const override { return Core::specParamCount; }
    int setSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override {
        return m_core.SetSpecParam(nParam, pParam, size, flags);
    }
    int getSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) const override {
        return m_core.GetSpecParam(nParam, pParam, size, flags);
    }

protected:
    using CipherMode::CipherMode;

    Core m_core;
    Registers m{};
};

/// A mode with a tag, which Registers holds.
template <CipherCore Core, class Registers>
class TaggedMode : public ModeOver<Core, Registers> {
    using Base = ModeOver<Core, Registers>;

public:
    std::size_t tagSize() const override { return this->m_core.authParams().tagSize; }
    const unsigned char* tag() const override { return this->m.tag; }
    /// -8 for a length that no tag can have. The MACs over the same cipher take any.
    int setSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override {
        if (nParam == Core::tagSizeParam && pParam && size == 4 &&
            load<std::uint32_t>(pParam) - 1 >= Core::blockSize)
            return ErrBadParamValue;
        return Base::setSpecParam(nParam, pParam, size, flags);
    }

protected:
    using Base::Base;
};

} // namespace velkor
