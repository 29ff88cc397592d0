#pragma once

#include <cstdint>

#include <velkor/status.h>

#include "common/bytes.h"
#include "common/memory.h"

namespace velkor {

/// The settings of authenticated modes and MACs. The cipher core keeps them for whatever object is built on
/// it.
struct AuthParams {
    SecureBuffer associatedData;
    std::uint64_t messageLength = 0; ///< bytes, for CCM
    std::uint64_t lengthField = 0;   ///< width of the CCM length field, in the unit of the cipher
    std::uint32_t tagSize = 0;       ///< bytes
    bool flag = false;               ///< how the MACs of DSTU 7624 end a message
};

/// Reads a setting of exactly sizeof(T) bytes: else -6, with value unchanged.
template <class T>
int readNumber(T& value, const void* p, std::size_t size) {
    if (size != sizeof(T))
        return ErrBadLength;
    value = load<T>(p);
    return Ok;
}

/// Reads a 4-byte truth value.
inline int readFlag(bool& flag, const void* p, std::size_t size) {
    std::uint32_t value = 0;
    const int code = readNumber(value, p, size);
    if (code == Ok)
        flag = value != 0;
    return code;
}

} // namespace velkor
