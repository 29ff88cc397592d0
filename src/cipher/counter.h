#pragma once

#include <cstddef>
#include <string.h>

#include "common/bytes.h"

namespace velkor {

/// A counter block in which one word, at byte at, counts with its most significant byte first; the others
/// stay.
template <std::size_t size, std::size_t at, class Word = unsigned long>
struct BigEndianCounter {
    unsigned char block[size];

    template <class Core>
    void start(const Core&, const unsigned char* iv, unsigned char*) {
        iv ? memcpy(block, iv, size) : memset(block, 0, size);
    }
    void next(unsigned char* out) {
        memcpy(out, block, size);
        storeBig(block + at, loadBig<Word>(block + at) + 1);
    }
};

} // namespace velkor
