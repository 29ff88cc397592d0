#pragma once

#include <algorithm>
#include <cstddef>

#include "common/bytes.h"

namespace velkor {

/// Keystream for the first blocks of a message, made together with the key of its tag: several blocks side by
/// side take hardly longer than one, and a short message needs no other call of the cipher.
template <std::size_t blockSize, std::size_t count>
struct FirstKeystream {
    unsigned char bytes[blockSize * count];
    std::size_t used; ///< blocks

    /// Encrypts what it can of n blocks and returns how many that were.
    std::size_t crypt(void* out, const void* in, std::size_t n) {
        const std::size_t k = std::min(n, count - used);
        xorBytes(out, in, bytes + blockSize * used, blockSize * k);
        used += k;
        return k;
    }
};

} // namespace velkor
