#pragma once

#include <cstddef>

/// Entropy from the kernel's generator. Seeds every generator, unless a program names the class below.
class COSRandomize {
public:
    /// Fills out completely or returns -16: never a byte that the kernel did not deliver.
    int Randomize(void* out, std::size_t len);
};

/// Entropy from the random device of the C++ library, opened anew for every eight bytes. Seeds the generators
/// for which a program names it, whatever the processor queries report.
class CRdSeedRandomize {
public:
    /// Fills out completely or returns -16, as long as the device reports no entropy. Throws what the device
    /// throws.
    int Randomize(void* out, std::size_t len);
};
