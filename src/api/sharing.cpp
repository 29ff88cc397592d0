/*
 * Creates secret sharing contexts over a field chosen by size. The requested bits are rounded up
 * to a size in fieldSizes, whose position also picks the decimal modulus.
 */
#include <velkor/sharing.h>

#include <algorithm>

#include <velkor/algorithm.h>

#include "bignum/encoding.h"
#include "common/check.h"
#include "common/identifier.h"
#include "sss/scheme.h"

using namespace velkor;

static constexpr std::size_t fieldSizes[] = {129, 257, 513, 1025, 2049, 3073, 4097, 5121, 6145, 7169, 8193};

// The sizes must ascend for the first fit to be the smallest: 129 gives 129, 130 gives 257, and
// 8194 gives 0, which the factory turns into ErrBadKeySize.
std::size_t selectSSSBitLength(std::size_t bits) {
    for (const std::size_t size : fieldSizes)
        if (bits <= size)
            return size;
    return 0;
}

int createSecretShardingCtx(unsigned algId, IRNG* rng, std::size_t bits, ISecretSharding** ppSecretSharding) {
    check(ppSecretSharding != nullptr, "ppSecretSharding != nullptr");
    if (classOf(algId) != Class::Sharing)
        return ErrNotOffered;
    *ppSecretSharding = nullptr;
    if (algorithmOf(algId) != alg::SHAMIR)
        return ErrUnknownAlgorithm;
    const ShareLayout layout{selectSSSBitLength(bits)};
    if (layout.bits == 0)
        return ErrBadKeySize;
    // fieldSizes and g_sLargeModules run in parallel, so both must change together.
    const auto i = std::find(std::begin(fieldSizes), std::end(fieldSizes), layout.bits) - fieldSizes;
    Limb prime[2 * limbsFor(8193)] = {};
    fromText(prime, layout.limbs(), g_sLargeModules[i], 10);
    return create<CSecretSharding>(ppSecretSharding, algId, rng, layout, prime);
}
