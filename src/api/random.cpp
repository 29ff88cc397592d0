#include <velkor/algorithm.h>
#include <velkor/random.h>

#include "common/check.h"
#include "common/memory.h"
#include "rng/fixed_data.h"

using namespace velkor;

int createPRNGCtx(unsigned algId, IRNG** ppRNG) {
    check(ppRNG != nullptr, "ppRNG != nullptr");
    if (algId >> 24 != 7)
        return ErrNotOffered;
    *ppRNG = nullptr;
    switch (algId & 0xff) {
    case alg::FIXED_DATA_RNG:
        return create<CTestRand>(ppRNG, algId);
    default:
        return ErrUnknownAlgorithm;
    }
}
