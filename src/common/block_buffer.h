#pragma once

#include <algorithm>
#include <cstddef>
#include <string.h>

#include "common/memory.h"

/// Cuts a message into blocks of N bytes and hands them, as many at a time as the caller's data holds, to
/// Core::ProcessBlocks(const unsigned char* blocks, std::size_t count). Base of every hash and MAC core.
template <class Core, std::size_t N, class... Base>
class THashingCache : public Base... {
public:
    static constexpr std::size_t blockSize = N;

    void Update(const void* data, std::size_t len) {
        auto bytes = static_cast<const unsigned char*>(data);
        if (m_nFill > 0) {
            const std::size_t n = std::min(len, N - m_nFill);
            append(bytes, n);
            if (m_nFill < N)
                return;
            core().ProcessBlocks(m_block, 1);
            m_nFill = 0;
            bytes += n;
            len -= n;
        }
        if (len >= N)
            core().ProcessBlocks(bytes, len / N);
        append(bytes + len / N * N, len % N);
    }

protected:
    THashingCache() = default;
    THashingCache(const THashingCache&) = default;
    /// Written out, as compilers copy the block byte by byte if the class has virtual functions.
    THashingCache& operator=(const THashingCache& other) {
        memcpy(m_block, other.m_block, N);
        m_nFill = other.m_nFill;
        return *this;
    }
    ~THashingCache() { velkor::wipe(m_block); }

    /// Ends the message with a marker byte and zeros. What is left is to write the last lengthSize bytes of
    /// m_block and to process it; a block without room for them is processed here.
    void pad(unsigned char marker, std::size_t lengthSize) {
        m_block[m_nFill++] = marker;
        memset(m_block + m_nFill, 0, N - m_nFill);
        if (m_nFill + lengthSize > N) {
            core().ProcessBlocks(m_block, 1);
            memset(m_block, 0, N);
        }
        m_nFill = 0;
    }

    /// The top nBits (0 to 7) bits of lastByte, then a one: how SHA-1, SHA-2, DSTU 7564 and the MAC of DSTU
    /// 7624 end a message.
    static constexpr unsigned char endMarker(unsigned char lastByte, std::size_t nBits) {
        return static_cast<unsigned char>((lastByte & 0xff00 >> nBits) | 0x80 >> nBits);
    }

    alignas(16) unsigned char m_block[N] = {};
    std::size_t m_nFill = 0; ///< below N between calls

private:
    Core& core() { return static_cast<Core&>(*this); }

    void append(const unsigned char* data, std::size_t len) {
        if (len > 0)
            memcpy(m_block + m_nFill, data, len);
        m_nFill += len;
    }
};

namespace velkor {

/// The first virtual functions of exported cores.
class BlockFunctions : public TMemAligner<16> {
public:
    virtual void ProcessBlocks(const unsigned char* blocks, std::size_t count) = 0;
    virtual ~BlockFunctions() {}
};

/// Their second base, through which programs may give a key to any core. Hashes take none.
class KeyFunction {
protected:
    ~KeyFunction() = default;

private:
    virtual int SetKey(const void*, std::size_t) { return -1; }
};

/// THashingCache for the cores that programs link to by name. These declare virtual functions, whose tables
/// stand before the block and after the fill count.
template <class Core, std::size_t N>
class ExportedCache : public THashingCache<Core, N, BlockFunctions>, public KeyFunction {};

} // namespace velkor
