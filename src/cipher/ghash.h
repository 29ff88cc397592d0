#pragma once

#include <cstddef>
#include <cstdint>

#include "cipher/carryless.h"

namespace velkor {

/// GHASH (SP 800-38D, 6.4), in constant time. Plain data without secrets of its own beyond the hash key:
/// owners wipe it.
class Ghash {
public:
    /// Sets the hash key, one encrypted zero block, and starts anew.
    void start(const unsigned char* h);
    /// Takes in data and completes the last block with zeros.
    void update(const void* data, std::size_t len);
    /// The block that ends a message: the lengths in bytes of the two parts, written in bits.
    void updateLengths(std::uint64_t first, std::uint64_t second);
    void value(unsigned char* out) const;

private:
    void multiply();

    // Numbers read from a block most significant byte first, so that coefficient x^0 is the top bit.
    CarrylessFactor m_hLow, m_hHigh, m_hSum;
    std::uint64_t m_low = 0, m_high = 0;
};

} // namespace velkor
