#pragma once

#include <cstddef>

/// Entropy from the kernel's generator. Seeds every generator of the library.
class COSRandomize {
public:
    /// Fills out completely or returns -16: never a byte that the kernel did not deliver.
    int Randomize(void* out, std::size_t len);
};

/// Entropy from the random device of the C++ library, opened anew for every eight bytes. Taken where the
/// processor queries report an instruction for seeds.
class CRdSeedRandomize {
public:
    /// Fills out completely or returns -16, as long as the device reports no entropy. Throws what it throws.
    int Randomize(void* out, std::size_t len);
};
