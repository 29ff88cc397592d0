/*
 * Holds shares as flat records and collections of them. ShareLayout alone knows where the parts of
 * a record lie; CChunk keeps one record of that size and CChunks a fixed number of them, reached
 * by an index from zero. Lengths are checked when a record comes in, its content is not.
 */
#pragma once

#include <vector>

#include <velkor/sharing.h>

#include "bignum/limbs.h"
#include "common/bytes.h"
#include "common/object.h"

namespace velkor {

/// The record of a share, laid out as velkor/sharing.h tells, for a field of so many bits.
struct ShareLayout {
    std::size_t bits;

    std::size_t limbs() const { return limbsFor(bits); }
    // One byte more than the whole bytes in bits: 33 for 256 bits, 66 for 521.
    std::size_t number() const { return bits / 8 + 1; }
    std::size_t y() const { return 8; }
    std::size_t p() const { return 8 + number(); }
    std::size_t size() const { return 8 + 2 * number(); }

    int check(std::size_t len) const {
        // The size is even, and shorter lengths are told apart by parity. For 256 bits it is 74:
        // 75 and 72 give ErrBadLength, 73 gives ErrZeroValue.
        return len > size() ? ErrBadLength : len % 2 ? ErrZeroValue : len < size() ? ErrBadLength : Ok;
    }
};

class CChunk final : public Object<IChunk> {
public:
    explicit CChunk(ShareLayout layout) : m_layout(layout), m_record(layout.size()) {}

    int Load(const void* record, std::size_t len) override {
        if (!record)
            return ErrNullPointer;
        if (const int code = m_layout.check(len))
            return code;
        // Only the exact size gets here, so the whole record is replaced; a refused one leaves the
        // old record as it was.
        memcpy(m_record.data(), record, len);
        return Ok;
    }
    int Save(void* record, std::size_t& len) const override {
        return deliver(m_record.data(), m_record.size(), record, len);
    }
    std::size_t GetByteSize() const override { return m_record.size(); }

private:
    ShareLayout m_layout;
    SecureBuffer m_record;
};

class CChunks final : public Object<IChunks> {
public:
    CChunks(ShareLayout layout, std::size_t count) : m_nSize(layout.size()), m_slots(count, CChunk(layout)) {}

    std::size_t Count() const override { return m_slots.size(); }
    int Get(std::size_t index, void* record, std::size_t& len) const override {
        if (index < m_slots.size())
            return m_slots[index].Save(record, len);
        // The caller still learns how large a record is.
        len = m_nSize;
        return ErrOutOfRange;
    }
    int Set(std::size_t index, const void* record, std::size_t len) override {
        return index < m_slots.size() ? m_slots[index].Load(record, len) : ErrOutOfRange;
    }
    std::size_t GetChunkByteSize() const override { return m_nSize; }

private:
    // Kept apart from the slots, so that a collection without any can tell it too.
    std::size_t m_nSize;
    std::vector<CChunk> m_slots;
};

} // namespace velkor
