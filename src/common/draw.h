#pragma once

#include <string.h>

#include <velkor/random.h>
#include <velkor/status.h>

#include "common/stack.h"

namespace velkor {

/// Draws after which a generator counts as broken, where a sound one needs a second draw in every other case
/// at most.
constexpr int maxDraws = 256;

/// Fills out from the caller's generator. On failure out holds zeros and the code says why: nobody goes on
/// with bytes that the generator never delivered.
inline int draw(IRNG* rng, void* out, std::size_t len) {
    memset(out, 0, len);
    if (!rng)
        return ErrNotInitialised;
    markStack();
    char* const lowest = lowestFrame; // a generator that waits may let its thread work on other stacks
    const int code = rng->GetBuf(out, len);
    lowestFrame = lowest;
    if (code != Ok)
        memset(out, 0, len);
    return code;
}

} // namespace velkor
