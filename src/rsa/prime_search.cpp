#include "rsa/prime_search.h"

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <vector>

#include "bignum/montgomery.h"
#include "common/memory.h"

namespace velkor {
namespace {

constexpr int rounds = 50;

/// Odd primes below the bound.
std::vector<std::uint32_t> oddPrimes(std::uint32_t bound) {
    std::vector<bool> composite(bound / 2); // of 2i + 1
    std::vector<std::uint32_t> primes;
    for (std::uint32_t i = 1; i < bound / 2; ++i)
        if (!composite[i]) {
            const std::uint64_t prime = 2 * i + 1;
            primes.push_back(std::uint32_t(prime));
            for (std::uint64_t j = prime * prime / 2; j < bound / 2; j += prime)
                composite[j] = true;
        }
    return primes;
}

/// a mod w.
Limb remainder(const Limb* a, std::size_t n, Limb w) {
    Limb rest = 0;
    while (n-- > 0) {
        Limb quotient = a[n];
        asm("divq %[w]" : "+a"(quotient), "+d"(rest) : [w] "rm"(w) : "cc");
    }
    return rest;
}

/// The numbers c, c + 2, c + 4, ... without those that have small factors.
class Sieve {
public:
    enum State : unsigned char { Candidate, Composite, RuledOut };
    static constexpr std::size_t length = 4096;

    /// The greater the numbers, the more primes pay: a division less is a power saved.
    explicit Sieve(std::size_t n) : primes_(oddPrimes(std::min<std::uint32_t>(256 * n * n, 1 << 20))) {}

    void start(const Limb* c, std::size_t n) {
        std::fill_n(state_, length, Candidate);
        for (std::size_t i = 0; i < primes_.size();) {
            // One long division serves as many primes as have their product in a limb.
            Limb product = primes_[i];
            std::size_t end = i + 1;
            while (end < primes_.size() && product <= ~Limb(0) / primes_[end])
                product *= primes_[end++];
            const Limb rest = remainder(c, n, product);
            for (; i < end; ++i)
                strike(primes_[i], rest % primes_[i], i < 255 ? RuledOut : Composite);
        }
    }
    ~Sieve() { wipe(state_, sizeof state_); }
    State operator[](std::size_t i) const { return state_[i]; }

private:
    /// Marks the multiples of the prime, given the first number's residue.
    void strike(std::size_t prime, std::size_t residue, State state) {
        // 2i = -residue (mod prime)
        const std::size_t distance = residue == 0 ? 0 : prime - residue;
        for (std::size_t i = (distance % 2 ? distance + prime : distance) / 2; i < length; i += prime)
            state_[i] = std::max(state_[i], state);
    }

    std::vector<std::uint32_t> primes_;
    State state_[length];
};

/// A base for a Miller-Rabin round. A generator that delivers the start value of the search again is stuck.
int drawBase(SharedDraws& draws, const Limb* start, Limb* base, std::size_t n) {
    const int code = draws(base, n * sizeof(Limb));
    return code == Ok && compare(base, start, n) == 0 ? ErrNotInitialised : code;
}

/// The Miller-Rabin test of an odd c with its top bit set, in Montgomery form throughout.
int testPrime(SharedDraws& draws, const Limb* start, const Limb* c, std::size_t n, bool& prime) {
    const Limb k = montgomeryFactor(c[0]);
    Limb one[n], minusOne[n], square[n], odd[n], base[n];
    // c - 1 = 2^twos odd. R - c is R mod c, as c is above R / 2.
    subWord(odd, c, 1, n);
    const std::size_t twos = trailingZeros(odd);
    shiftRight(odd, odd, twos, n);
    std::fill_n(minusOne, n, 0);
    sub(one, minusOne, c, n);
    sub(minusOne, c, one, n);
    montgomerySquare(square, c, n);

    int code = Ok;
    prime = true;
    for (int round = 0; round < rounds && prime; ++round) {
        code = drawBase(draws, start, base, n);
        montgomeryMul(base, base, square, c, k, n);
        // No prime passes with a base of 0, and every number does with 1 or -1.
        if (code == Ok && (isZero(base, n) || compare(base, one, n) == 0 || compare(base, minusOne, n) == 0))
            code = ErrNotInitialised;
        if (code != Ok)
            break;
        montgomeryPower(base, base, odd, n, one, c, k, n);
        prime = compare(base, one, n) == 0 || compare(base, minusOne, n) == 0;
        for (std::size_t i = 1; i < twos && !prime; ++i) {
            montgomerySqr(base, base, c, k, n);
            prime = compare(base, minusOne, n) == 0;
        }
    }
    for (Limb* secret : {one, minusOne, square, odd, base})
        wipe(secret, n * sizeof(Limb));
    return code;
}

} // namespace

int searchPrime(SharedDraws& draws, Limb e, Limb* p, std::size_t n) {
    for (int i = 0; i < maxDraws; ++i) {
        const int code = draws(p, n * sizeof(Limb));
        if (code != Ok)
            return code;
        if (p[n - 1] >> 63)
            break;
    }
    if (p[n - 1] >> 63 == 0)
        return ErrNotInitialised;

    Sieve sieve(n);
    Limb c[n], start[n];
    std::copy_n(p, n, start);
    p[0] |= 1;
    int code = Ok;
    for (bool found = false; !found && code == Ok;) {
        sieve.start(p, n);
        const Limb rest = remainder(p, n, e);
        std::size_t i = 0;
        for (; i < Sieve::length && !addWord(c, p, 2 * i, n); ++i) {
            if (sieve[i] == Sieve::RuledOut || std::gcd(Limb((DoubleLimb(rest) + 2 * i + e - 1) % e), e) != 1)
                continue;
            // A number that the greater primes of the sieve divide fails its first round, whatever the base.
            if (sieve[i] == Sieve::Composite)
                code = drawBase(draws, start, c, n);
            else
                code = testPrime(draws, start, c, n, found);
            if (found || code != Ok)
                break;
        }
        // Above the greatest number of this length comes the least.
        if (addWord(p, p, 2 * i, n)) {
            std::fill_n(p, n, 0);
            p[0] = 1;
            p[n - 1] = Limb(1) << 63;
        }
    }
    wipe(c, sizeof c);
    wipe(start, sizeof start);
    return code;
}

} // namespace velkor
