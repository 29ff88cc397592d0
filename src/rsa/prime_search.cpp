#include "rsa/prime_search.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <list>
#include <mutex>
#include <numeric>
#include <vector>

#include "bignum/montgomery.h"
#include "common/draw.h"
#include "common/threads.h"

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

    /// The greater the numbers, the more primes pay: each number that they strike out saves a power.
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

/// The Miller-Rabin test of odd numbers with their top bit set, in Montgomery form throughout.
class MillerRabin {
public:
    explicit MillerRabin(std::size_t n) : n_(n), one_(n), minusOne_(n), square_(n), odd_(n) {}

    void start(const Limb* c) {
        c_ = c;
        k_ = montgomeryFactor(c[0]);
        // c - 1 = 2^twos odd. R - c is R mod c, as c is above R / 2.
        subWord(odd_, c, 1, n_);
        twos_ = trailingZeros(odd_);
        shiftRight(odd_, odd_, twos_, n_);
        std::fill_n(minusOne_.data(), n_, 0);
        sub(one_, minusOne_, c, n_);
        sub(minusOne_, c, one_, n_);
        montgomerySquare(square_, c, n_);
    }

    /// One round, which destroys the base.
    bool passes(Limb* base) const {
        montgomeryMul(base, base, square_, c_, k_, n_);
        montgomeryPower(base, base, odd_, n_, one_, c_, k_, n_);
        bool passed = compare(base, one_, n_) == 0 || compare(base, minusOne_, n_) == 0;
        for (std::size_t i = 1; i < twos_ && !passed; ++i) {
            montgomerySqr(base, base, c_, k_, n_);
            passed = compare(base, minusOne_, n_) == 0;
        }
        return passed;
    }

private:
    const std::size_t n_;
    const Limb* c_ = nullptr;
    Limb k_ = 0;
    std::size_t twos_ = 0;
    SecretNumber one_, minusOne_, square_, odd_;
};

/// The caller's generator, which draws for one thread at a time and no more once it has failed.
struct Draws {
    IRNG* const rng;
    std::mutex mutex{};
    int code = Ok;

    bool operator()(Limb* out, std::size_t n) {
        if (code == Ok) {
            code = ErrNotInitialised; // for the other threads, if the generator throws
            code = draw(rng, out, n * sizeof(Limb));
        }
        return code == Ok;
    }
};

/// A walk from a random number to the next prime. Threads share its rounds: the first ones of many
/// candidates, then all others of the one that passed.
class Search {
public:
    Search(Draws& draws, Limb e, std::size_t n)
        : draws_(draws), e_(e), n_(n), start_(n), block_(n), sieve_(n) {}

    /// Does rounds until none is left to begin. If the last one fails, the thread that did it searches on.
    void work() {
        SecretNumber base(n_);
        MillerRabin test(n_);
        const Candidate* last = nullptr;
        while (Candidate* const candidate = next(base)) {
            if (candidate != last)
                test.start(candidate->number);
            last = candidate;
            if (test.passes(base))
                ++candidate->passed;
            else
                candidate->isComposite = true;
        }
    }

    /// After the work, if no draw failed.
    const SecretNumber& result() { return first()->number; }

private:
    struct Candidate {
        explicit Candidate(std::size_t n) : number(n) {}

        SecretNumber number;
        int begun = 1; ///< rounds
        std::atomic<int> passed = 0;
        std::atomic<bool> isComposite = false;
    };

    /// The first candidate of the walk that has passed a round and failed none.
    std::list<Candidate>::iterator first() {
        return std::find_if(candidates_.begin(), candidates_.end(),
                            [](const Candidate& c) { return c.passed > 0 && !c.isComposite; });
    }

    /// The next round and its base; or null.
    Candidate* next(Limb* base) {
        const std::lock_guard lock(draws_.mutex);
        if (block_[0] == 0 && !start())
            return nullptr;
        if (const auto found = first(); found != candidates_.end()) {
            if (found->begun == rounds || !drawBase(base))
                return nullptr;
            ++found->begun;
            return &*found;
        }
        Candidate& candidate = candidates_.emplace_back(n_);
        // A number in the state Composite would fail its first round, so that only its base is drawn.
        for (Sieve::State state = Sieve::Composite; state == Sieve::Composite;) {
            state = step(candidate.number);
            if (!drawBase(base))
                return nullptr;
        }
        return &candidate;
    }

    /// Draws the number that the walk starts from.
    bool start() {
        for (int i = 0; i < maxDraws && draws_(start_, n_); ++i)
            if (start_[n_ - 1] >> 63) {
                block_ = start_;
                block_[0] |= 1;
                startBlock();
                return true;
            }
        if (draws_.code == Ok)
            draws_.code = ErrNotInitialised;
        return false;
    }

    /// False if the generator fails. One that delivers 0, 1 or the start value again is stuck.
    bool drawBase(Limb* base) {
        if (draws_(base, n_) && (bitLength(base, n_) < 2 || compare(base, start_, n_) == 0))
            draws_.code = ErrNotInitialised;
        return draws_.code == Ok;
    }

    /// c = the next number that neither e nor the first primes rule out.
    Sieve::State step(Limb* c) {
        for (;; ++place_) {
            if (place_ == Sieve::length || addWord(c, block_, 2 * place_, n_)) {
                // Above the greatest number of this length comes the least.
                if (addWord(block_, block_, 2 * place_, n_)) {
                    std::fill_n(block_.data(), n_, 0);
                    block_[0] = 1;
                    block_[n_ - 1] = Limb(1) << 63;
                }
                startBlock();
                std::copy_n(block_.data(), n_, c);
            }
            const Limb order = Limb((DoubleLimb(rest_) + 2 * place_ + e_ - 1) % e_); // c - 1 mod e
            if (sieve_[place_] != Sieve::RuledOut && std::gcd(order, e_) == 1)
                return sieve_[place_++];
        }
    }

    void startBlock() {
        sieve_.start(block_, n_);
        rest_ = remainder(block_, n_, e_);
        place_ = 0;
    }

    Draws& draws_;
    const Limb e_;
    const std::size_t n_;
    SecretNumber start_, block_; ///< where the walk and the sieve begin; the latter is odd
    Sieve sieve_;
    Limb rest_ = 0; ///< of the block modulo e
    std::size_t place_ = 0;
    std::list<Candidate> candidates_;
};

} // namespace

int searchPrimes(IRNG* rng, Limb e, std::size_t threads, std::initializer_list<SecretNumber*> primes) {
    Draws draws{rng};
    std::list<Search> searches;
    for (const SecretNumber* p : primes)
        searches.emplace_back(draws, e, p->size());
    const auto work = [&](std::size_t, std::size_t) {
        for (Search& search : searches)
            search.work();
    };
    runTeam(threads, work);
    if (draws.code == Ok)
        for (SecretNumber* p : primes) {
            *p = searches.front().result();
            searches.pop_front();
        }
    return draws.code;
}

} // namespace velkor
