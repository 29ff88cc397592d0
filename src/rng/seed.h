#pragma once

#include <algorithm>

#include "common/memory.h"
#include "hash/pieces.h"

namespace velkor {

/// What a generator over a hash is seeded with, and the caller's own inputs to it.
template <class H>
class HashSeed {
public:
    static constexpr std::size_t entropySize = std::max<std::size_t>(H::digestSize, 32);

    SecureBuffer additionalInput, personalization;

    /// 3: additional input, 4: personalization string.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned) {
        if (nParam != 3 && nParam != 4)
            return ErrBadParamValue;
        if (len > std::size_t(1) << 32)
            return ErrBadLength;
        (nParam == 3 ? additionalInput : personalization) = SecureBuffer(pParam, len);
        return Ok;
    }

protected:
    /// Draws entropy and hands it to use(entropy).
    template <class Seeder, class Use>
    int withEntropy(Seeder& seeder, Use use) {
        unsigned char entropy[entropySize];
        const int code = seeder.Randomize(entropy, sizeof entropy);
        if (code == Ok)
            use(Piece(entropy));
        return code;
    }

    /// As much of the caller's nonce as counts.
    static Piece nonce(const void* data, std::size_t len) {
        return {data, data ? std::min(len, entropySize / 2) : 0};
    }
};

} // namespace velkor
