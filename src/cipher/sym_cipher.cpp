#include "cipher/sym_cipher.h"

#include <algorithm>
#include <string.h>
#include <utility>

#include <velkor/algorithm.h>

namespace velkor {

int SymCipher::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) {
    if (nParam >= m_mode.specParamCount())
        return ErrUnknownParam;
    return m_mode.setSpecParam(nParam, pParam, size, flags);
}

int SymCipher::GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) {
    if (nParam >= m_mode.specParamCount())
        return ErrUnknownParam;
    return m_mode.getSpecParam(nParam, pParam, size, flags);
}

void SymCipher::GetKeyBitLens(std::size_t* min, std::size_t* max, std::size_t* step) const {
    const KeyBits bits = m_mode.keyBits();
    if (min)
        *min = bits.min;
    if (max)
        *max = bits.max;
    if (step)
        *step = bits.step;
}

int SymCipher::SetKey(const void* key, std::size_t bits, bool encrypt) {
    if (!key)
        return ErrNullPointer;
    const int code = m_mode.setKey(key, bits, encrypt);
    if (code != Ok)
        return code;
    wipe(m_key);
    memcpy(m_key, key, (bits + 7) / 8);
    m_keyBits = bits;
    m_bKeyed = true;
    m_fresh = false;
    return Ok;
}

int SymCipher::GetKey(void* key, std::size_t* bits) {
    if (!key || !bits)
        return ErrNullPointer;
    memcpy(key, m_key, (m_keyBits + 7) / 8);
    *bits = m_keyBits;
    return Ok;
}

int SymCipher::Init(const void* iv, std::size_t len) {
    const int code = m_mode.init(iv, len);
    if (code != Ok)
        return code;
    if (!m_mode.facts.keepsIv)
        memset(m_iv, 0, m_mode.facts.ivSize);
    if (iv)
        memcpy(m_iv, iv, std::min(len, m_mode.facts.ivSize));
    wipePending();
    m_given = Given::nothing;
    m_initialised = m_fresh = true;
    return Ok;
}

int SymCipher::GetIV(void* iv, std::size_t* len) const {
    if (!iv)
        return ErrNullPointer;
    if (!len)
        return ErrBadLength;
    *len = m_mode.facts.ivSize;
    memcpy(iv, m_iv, *len);
    return Ok;
}

int SymCipher::Clear() {
    m_mode.clear();
    wipe(m_key);
    wipe(m_iv);
    wipePending();
    m_keyBits = 0;
    m_bKeyed = m_initialised = m_fresh = false;
    m_given = Given::nothing;
    return Ok;
}

/// Whether the message may go on for len bytes: not if it began in the other way of giving it. A message of
/// an authenticated mode that went on without its own Init would repeat the keystream of the one before.
int SymCipher::ready(Given other, std::size_t len) const {
    if (!m_bKeyed)
        return ErrNoKey;
    if (m_given == other)
        return ErrWrongState;
    if (m_mode.tagSize() > 0 && !m_fresh)
        return ErrNotInitialised;
    return m_mode.hasRoom(m_fill + len) ? Ok : ErrBadLength;
}

/// Length of the tag that ends the input: only what is not part of it may be decrypted.
std::size_t SymCipher::tagInInput() const {
    const bool counted = classOf(GetAlgId()) == Class::Aead || GetMode() == mode::CHACHA20_POLY1305;
    return counted && !m_mode.encrypts() ? m_mode.tagSize() : 0;
}

void SymCipher::hold(const unsigned char* in, std::size_t len) {
    if (len == 0)
        return;
    memcpy(m_pending + m_fill, in, len);
    m_held = true;
}

void SymCipher::wipePending() {
    if (std::exchange(m_held, false))
        wipe(m_pending);
    m_fill = m_longestTag = 0;
}

/// Processes the whole blocks of the pending bytes and in, except for the last heldBack bytes, and keeps the
/// rest. Returns the number of bytes written.
std::size_t SymCipher::advance(unsigned char* out, const unsigned char* in, std::size_t len,
                               std::size_t heldBack) {
    const std::size_t size = m_mode.facts.blockSize;
    const std::size_t total = m_fill + len;
    std::size_t blocks = total > heldBack ? (total - heldBack) / size : 0;
    std::size_t written = 0;
    for (; blocks > 0 && m_fill > 0; --blocks) {
        const std::size_t missing = m_fill < size ? size - m_fill : 0;
        hold(in, missing);
        written += m_mode.process(out + written, m_pending, 1);
        in += missing;
        len -= missing;
        m_fill += missing - size;
        memmove(m_pending, m_pending + size, m_fill);
    }
    if (blocks > 0) {
        written += m_mode.process(out + written, in, blocks);
        in += blocks * size;
        len -= blocks * size;
    }
    hold(in, len);
    m_fill += len;
    return written;
}

int SymCipher::ProcessBlocks(void* out, const void* in, std::size_t nBlocks) {
    if (!out || !in)
        return ErrNullPointer;
    if (const int code = ready(Given::bytes, nBlocks * m_mode.facts.blockSize); code != Ok)
        return code;
    m_given = Given::blocks;
    m_mode.process(out, in, nBlocks);
    return Ok;
}

int SymCipher::ProcessBytes(void* out, std::size_t& outLen, const void* in, std::size_t len) {
    if (!out || !in)
        return ErrNullPointer;
    if (const int code = ready(Given::blocks, len); code != Ok)
        return code;
    m_given = Given::bytes;
    // A tag length made shorter on the way would set free more blocks than the caller has room for.
    m_longestTag = std::max(m_longestTag, tagInInput());
    outLen =
        advance(static_cast<unsigned char*>(out), static_cast<const unsigned char*>(in), len, m_longestTag);
    return Ok;
}

int SymCipher::FinalBytes(void* out, std::size_t& outLen, const void* in, std::size_t len,
                          std::size_t lastBits, unsigned padType) {
    if (!out)
        return ErrNullPointer;
    if (!m_bKeyed)
        return ErrNoKey;
    if (!in && len > 0)
        return ErrNullPointer;
    if (m_mode.tagSize() > 0 && !m_fresh)
        return ErrNotInitialised;
    const std::size_t tag = m_mode.encrypts() ? 0 : m_mode.tagSize();
    if (tag > tagInInput()) {
        // The tag follows the len bytes. Pieces of any length leave it no place.
        if (m_given == Given::bytes)
            return ErrBadLength;
        if (!in)
            return ErrNullPointer;
        len += tag;
    }
    const std::size_t total = m_fill + len;
    if (total < tag)
        return ErrBadLength;
    if (const int code = m_mode.checkEnd(total - tag, padType); code != Ok)
        return code;
    // Decryption ends where the ciphertext does: only a tag may depend on the padding.
    if (!m_mode.encrypts() && m_mode.facts.ending != Ending::tagged)
        padType = padding::NONE;

    const bool inPieces = m_given == Given::bytes;
    auto to = static_cast<unsigned char*>(out);
    const std::size_t written = advance(to, static_cast<const unsigned char*>(in), len, tag);
    if (!inPieces && total - tag >= m_mode.facts.blockSize)
        m_given = Given::blocks;
    const auto finish = [&] {
        return m_mode.finish(to + written, m_pending, m_fill - tag, lastBits, padType);
    };
    // After whole blocks there is nothing to compute but a tag and what a mode has gathered.
    const bool isDone =
        m_fill == 0 && padType == padding::NONE && m_mode.tagSize() == 0 && !m_mode.facts.writesAtEnd;
    outLen = written + (isDone ? finish() : sealed<leafRoom>(finish));
    int code = Ok;
    if (m_mode.encrypts()) {
        if (m_mode.tagSize() > 0)
            memcpy(to + outLen, m_mode.tag(), m_mode.tagSize());
        outLen += m_mode.tagSize();
    } else if (!equalConstantTime(m_mode.tag(), m_pending + m_fill - tag, tag)) {
        memset(out, 0, outLen);
        code = ErrVerification;
    }
    wipePending();
    m_fresh = false;
    return code;
}

int SymCipher::RemovePadding(std::size_t& outLen, std::size_t& lastBits, void* buf, std::size_t len,
                             unsigned padType) {
    if (!buf && len > 0)
        return ErrNullPointer;
    return m_mode.removePadding(outLen, lastBits, static_cast<unsigned char*>(buf), len, padType);
}

} // namespace velkor
