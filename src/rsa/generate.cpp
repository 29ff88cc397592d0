#include "rsa/generate.h"

#include <algorithm>

#include "bignum/division.h"
#include "bignum/inverse.h"
#include "common/draw.h"
#include "rsa/prime_search.h"

namespace velkor {
namespace {

/// Searches for a second prime after which a generator counts as broken; a sound one needs another in two of
/// five cases.
constexpr int maxSearches = 64;

/// Threads for the search, of which the runtime gives as many as it has.
std::size_t searchThreads(unsigned parallelType, std::size_t bits) {
    constexpr std::size_t all = 1024;
    constexpr std::size_t threads[] = {1, 2, 4, all, all};
    // One for 512 bits, two for 1024, four for 1536, eight for 2048: on a busy machine more would wait longer
    // for cores than they save.
    return std::min(threads[parallelType], (std::size_t(1) << bits / 512) / 2);
}

/// A random odd number above 1.
int drawExponent(IRNG* rng, Limb& e) {
    for (int i = 0; i < maxDraws; ++i) {
        const int code = draw(rng, &e, sizeof e);
        e |= 1;
        if (e != 1 || code != Ok)
            return code;
    }
    return ErrNotInitialised;
}

/// Everything that follows from p, q and e.
void complete(RsaNumbers& key) {
    const std::size_t half = key.p.size(), n = key.n.size();
    Limb pMinus1[half], qMinus1[half], divisor[half], lambda[n], rest[half];
    subWord(pMinus1, key.p, 1, half);
    subWord(qMinus1, key.q, 1, half);
    mul(lambda, pMinus1, qMinus1, half);
    gcd(divisor, pMinus1, qMinus1, half);
    divide(lambda, nullptr, lambda, n, divisor, half);

    Limb e[n];
    setWord(e, key.e, n);
    inverseAny(key.d, e, lambda, n);

    divide(nullptr, key.dP, key.d, n, pMinus1, half);
    divide(nullptr, key.dQ, key.d, n, qMinus1, half);
    divide(nullptr, rest, key.q, half, key.p, half);
    inverse(key.qInv, rest, key.p, half);
    wipe(pMinus1, sizeof pMinus1);
    wipe(qMinus1, sizeof qMinus1);
    wipe(divisor, sizeof divisor);
    wipe(lambda, sizeof lambda);
    wipe(rest, sizeof rest);
}

} // namespace

int generateKey(IRNG* rng, unsigned parallelType, RsaNumbers& key) {
    if (!rng)
        return ErrNotInitialised;
    if (key.e == 1 || (key.e != 0 && key.e % 2 == 0))
        return ErrBadParamValue;
    RsaNumbers made(key.bits);
    made.e = key.e;
    int code = made.e == 0 ? drawExponent(rng, made.e) : Ok;
    if (code != Ok)
        return code;

    const std::size_t half = made.p.size(), threads = searchThreads(parallelType, key.bits);
    code = searchPrimes(rng, made.e, threads, {&made.p, &made.q});
    for (int i = 0; i < maxSearches && code == Ok; ++i) {
        mul(made.n, made.p, made.q, half);
        const int order = compare(made.p, made.q, half);
        if (made.n.data()[2 * half - 1] >> 63 && order != 0) {
            complete(made);
            key = std::move(made);
            return Ok;
        }
        // While the product is one bit short, the greater prime stays.
        if (order < 0)
            made.p.swap(made.q);
        code = searchPrimes(rng, made.e, threads, {&made.q});
    }
    return code == Ok ? ErrNotInitialised : code;
}

} // namespace velkor
