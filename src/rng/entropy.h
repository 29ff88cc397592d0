#pragma once

#include <cstddef>

/// Entropy from the kernel's generator. Seeds every generator of the library.
class COSRandomize {
public:
    /// Fills out completely or returns -16: never a byte that the kernel did not deliver.
    int Randomize(void* out, std::size_t len);
};
