#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <new>
#include <string.h>

#include <velkor/cipher.h>

#include "cipher/dstu7624.h"
#include "cipher/modes.h"
#include "cipher/padding.h"
#include "common/bytes.h"

/// The key wrap of DSTU 7624:2014, after which no bit of the result depends on less than the whole message.
/// T_DSTU7624_KW with padding type 6 ends the message with a block of zeros, T_DSTU7624_KW_P with its length
/// in bits, a 1 bit and a block of zeros; RemovePadding checks what came back.
namespace velkor {

/// The message of n blocks is a ring of 2n half-blocks. Each step encrypts the first two, puts its number t
/// into the second and makes that one the first; the others keep their places.
template <BlockCipher Core>
void wrapBlocks(const Core& core, unsigned char* data, std::size_t n) {
    constexpr std::size_t half = Core::blockSize / 2;
    const std::size_t count = 2 * n, steps = 6 * (count - 1);
    unsigned char block[2 * half];
    WipeAtExit wiped(block);
    for (std::uint64_t t = 1; t <= steps; ++t) {
        unsigned char* const first = data + (t - 1) % count * half;
        unsigned char* const second = data + t % count * half;
        memcpy(block, first, half);
        memcpy(block + half, second, half);
        core.encrypt(block, block, 1);
        store(block + half, load<std::uint64_t>(block + half) ^ t);
        memcpy(first, block, half);
        memcpy(second, block + half, half);
    }
    std::rotate(data, data + steps % count * half, data + count * half);
}

/// Undoes wrapBlocks.
template <BlockCipher Core>
void unwrapBlocks(const Core& core, unsigned char* data, std::size_t n) {
    constexpr std::size_t half = Core::blockSize / 2;
    const std::size_t count = 2 * n, steps = 6 * (count - 1);
    unsigned char block[2 * half];
    WipeAtExit wiped(block);
    std::rotate(data, data + (count - steps % count) * half, data + count * half);
    for (std::uint64_t t = steps; t > 0; --t) {
        unsigned char* const first = data + (t - 1) % count * half;
        unsigned char* const second = data + t % count * half;
        memcpy(block, first, half);
        memcpy(block + half, second, half);
        store(block + half, load<std::uint64_t>(block + half) ^ t);
        core.decrypt(block, block, 1);
        memcpy(first, block, half);
        memcpy(second, block + half, half);
    }
}

/// What a key wrap has been given so far.
class GatheredMessage {
public:
    unsigned char* data() { return m_data.data(); }
    std::size_t size() const { return m_size; }

    void append(const void* bytes, std::size_t n) {
        if (n > 0)
            memcpy(extend(n), bytes, n);
    }
    void appendZeros(std::size_t n) { memset(extend(n), 0, n); }
    void clear() {
        if (m_size > 0)
            wipe(m_data.data(), m_size);
        m_size = 0;
    }

private:
    unsigned char* extend(std::size_t n) {
        if (n > m_data.size() - m_size) {
            SecureBuffer larger(2 * (m_size + n));
            if (m_size > 0)
                memcpy(larger.data(), m_data.data(), m_size);
            m_data.swap(larger);
        }
        m_size += n;
        return m_data.data() + m_size - n;
    }

    SecureBuffer m_data;
    std::size_t m_size = 0;
};

template <BlockCipher Core>
class KeyWrapMode : public ModeOver<Core, NoRegisters> {
    using Base = ModeOver<Core, NoRegisters>;

public:
    int setKey(const void* key, std::size_t bits, bool encrypts) override {
        const int code = Base::setKey(key, bits, encrypts);
        if (code == Ok)
            m_message.clear();
        return code;
    }
    int init(const void* iv, std::size_t len) override {
        if (!this->takesIv(iv, len))
            return ErrBadLength;
        m_message.clear();
        return Ok;
    }
    void clear() override {
        Base::clear();
        m_message.clear();
    }
    int checkEnd(std::size_t len, unsigned padType) const override {
        if (this->encrypts())
            return checkPadding(len % size, padType);
        return len % size > 0 || m_message.size() + len == 0 ? ErrBadLength : Ok;
    }
    std::size_t finish(unsigned char* out, const unsigned char* in, std::size_t len, std::size_t lastBits,
                       unsigned padType) override {
        if (this->encrypts())
            complete(in, len, lastBits, padType);
        const std::size_t outLen = m_message.size(), blocks = outLen / size;
        if (blocks > 0) {
            (this->encrypts() ? wrapBlocks<Core> : unwrapBlocks<Core>)(this->m_core, m_message.data(),
                                                                       blocks);
            memcpy(out, m_message.data(), outLen);
        }
        m_message.clear();
        return outLen;
    }

protected:
    static constexpr std::size_t size = Core::blockSize;

    explicit KeyWrapMode(bool wholeBlocksOnly)
        : Base({size, size, Ending::block, true, wholeBlocksOnly, true}) {}

    void encrypt(void*, const void* in, std::size_t n) override {
        if (n > std::size_t(-1) / size / 4)
            throw std::bad_array_new_length();
        m_message.append(in, n * size);
    }

    virtual int checkPadding(std::size_t tail, unsigned padType) const = 0;
    /// Brings the gathered blocks and the tail after them to the form that is wrapped.
    virtual void complete(const unsigned char* tail, std::size_t len, std::size_t lastBits,
                          unsigned padType) = 0;

    static bool isZero(const unsigned char* block) {
        unsigned char bits = 0;
        for (std::size_t i = 0; i < size; ++i)
            bits |= block[i];
        return bits == 0;
    }

    GatheredMessage m_message;
};

template <BlockCipher Core>
class T_DSTU7624_KW final : public KeyWrapMode<Core> {
    using Base = KeyWrapMode<Core>;
    using Base::size;

public:
    T_DSTU7624_KW() : Base(true) {}

    int removePadding(std::size_t& outLen, std::size_t& lastBits, unsigned char* buf, std::size_t len,
                      unsigned padType) const override {
        lastBits = 8;
        if (!endsInZeros(padType))
            return Base::removePadding(outLen, lastBits, buf, len, padType);
        outLen = len < size ? 0 : len - size;
        return len >= size && Base::isZero(buf + outLen) ? Ok : ErrVerification;
    }

protected:
    int checkPadding(std::size_t tail, unsigned padType) const override {
        return CipherMode::checkEnd(tail, padType);
    }
    void complete(const unsigned char* tail, std::size_t len, std::size_t lastBits,
                  unsigned padType) override {
        unsigned char block[size];
        WipeAtExit wiped(block);
        this->m_message.append(block, pad(block, size, tail, len, lastBits, padType, false));
        if (endsInZeros(padType))
            this->m_message.appendZeros(size);
    }

private:
    static bool endsInZeros(unsigned padType) {
        return padType == padding::DSTU7624 || padType == padding::DSTU7624_FORCE;
    }
};

/// Takes messages of any length in bits; the padding type is not read.
template <BlockCipher Core>
class T_DSTU7624_KW_P final : public KeyWrapMode<Core> {
    using Base = KeyWrapMode<Core>;
    using Base::size;
    static constexpr std::size_t half = size / 2;

public:
    T_DSTU7624_KW_P() : Base(false) {}

    int removePadding(std::size_t& outLen, std::size_t& lastBits, unsigned char* buf, std::size_t len,
                      unsigned) const override {
        lastBits = 8;
        outLen = len < size ? 0 : len - size;
        if (len < size || !Base::isZero(buf + outLen))
            return ErrVerification;
        std::size_t end = outLen;
        while (end > 0 && buf[end - 1] == 0)
            --end;
        // A message of the plain key wrap has no length field and no marker after it.
        if (end <= half || !std::has_single_bit(buf[end - 1]))
            return ErrVerification;
        const int bits = std::countl_zero(buf[end - 1]);
        lastBits = std::size_t(bits);
        // The length field begins after the last bit of the message, so within a byte if that is a partial
        // one.
        unsigned char* const field = buf + end - 1 - half;
        std::uint64_t length = 0;
        for (int i = 7; i >= 0; --i)
            length = length << 8 | ((field[i] << 8 | field[i + 1]) >> (8 - bits) & 0xff);
        outLen = std::size_t(field - buf);
        const bool right = length == 8 * std::uint64_t(outLen) + lastBits;
        if (bits > 0) {
            *field = leadingBits(*field, lastBits);
            ++outLen;
        }
        return right ? Ok : ErrVerification;
    }

protected:
    int checkPadding(std::size_t, unsigned) const override { return Ok; }
    void complete(const unsigned char* tail, std::size_t len, std::size_t lastBits, unsigned) override {
        auto& message = this->m_message;
        message.append(tail, len);
        const std::size_t bits = message.size() > 0 ? lastBits % 8 : 0;
        const std::uint64_t length = 8 * std::uint64_t(message.size()) - (bits > 0 ? 8 - bits : 0);
        unsigned char end[half + 1] = {};
        store(end, length);
        end[half] = 0x80;
        if (bits > 0) {
            // The end moves right by so many bits and into the last byte of the message.
            unsigned char& last = message.data()[message.size() - 1];
            last = leadingBits(last, bits) | static_cast<unsigned char>(end[0] >> bits);
            for (std::size_t i = 0; i < half; ++i)
                end[i] = static_cast<unsigned char>((end[i] << 8 | end[i + 1]) >> bits);
        }
        message.append(end, bits > 0 ? half : half + 1);
        message.appendZeros((size - message.size() % size) % size + size);
    }
};

} // namespace velkor
