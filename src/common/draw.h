#pragma once

#include <string.h>

#include <velkor/random.h>
#include <velkor/status.h>

#include "common/stack.h"

namespace velkor {

/// Draws after which a generator counts as broken, where a sound one needs a second draw in every other case
/// at most.
constexpr int maxDraws = 256;

/// Whether there is a generator to draw from.
inline bool isReady(IRNG* rng) {
    return rng && outside([&] { return rng->IsInit(); }) == Ok;
}

/// Fills out from the caller's generator. On failure out holds zeros and the code says why: nobody goes on
/// with bytes that the generator never delivered.
inline int draw(IRNG* rng, void* out, std::size_t len) {
    memset(out, 0, len);
    if (!rng)
        return ErrNotInitialised;
    const int code = outside([&] { return rng->GetBuf(out, len); });
    if (code != Ok)
        memset(out, 0, len);
    return code;
}

/// One bit, for choices that may be known.
inline bool drawBit(IRNG* rng) {
    return outside([&] { return rng->GetBit(); });
}

} // namespace velkor
