/*
 * Compares Ring with slow arithmetic built on long division. Operands from Hostile are reduced, go
 * through Ring, and must match mulMod and powerMod. The power split in two parts is then compared
 * with the plain power: with one thread or two, and with a signal that stalls the calling thread.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <signal.h>
#include <thread>
#include <unistd.h>

#include "bignum/division.h"
#include "common/threads.h"
#include "hostile.h"
#include "ring/ring.h"

using namespace velkor;

namespace {

/// a b mod m by long division.
Limbs mulMod(const Limbs& a, const Limbs& b, const Limbs& m) {
    // The double-width product needs 2n limbs; with no place for a quotient, divide delivers the
    // remainder alone.
    Limbs t(2 * m.size()), r(m.size());
    mul(t.data(), a.data(), b.data(), m.size());
    divide(nullptr, r.data(), t.data(), t.size(), m.data(), m.size());
    return r;
}

/// a^e mod m, one bit at a time from the lowest.
Limbs powerMod(Limbs a, const Limbs& e, const Limbs& m) {
    // Before step i, a holds the base to the power 2^i and r the product for the bits below i. For
    // e = 5 = 101b, r takes in a, skips a^2 and takes in a^4.
    Limbs r(m.size());
    r[0] = 1;
    for (std::size_t i = 0; i < bitLength(e.data(), e.size()); ++i) {
        if (e[i / limbBits] >> i % limbBits & 1)
            r = mulMod(r, a, m);
        a = mulMod(a, a, m);
    }
    return r;
}

} // namespace

TEST(Ring, ProductsPowersAndResidues) {
    Hostile hostile;
    for (std::size_t n : {1, 2, 3, 4, 5, 8, 9, 12, 16, 31, 32, 60, 65, 128})
        for (int i = 0; i < (n < 20 ? 40 : 3); ++i) {
            Limbs m = hostile(n);
            m[0] |= 1;
            // Modulo 1 the expected a^0 = 1 would not be a residue, and powerMod starts from an
            // unreduced 1, so 3 takes its place.
            if (bitLength(m.data(), n) == 1)
                m[0] = 3;
            const Ring ring(m.data(), n);
            const Limbs wide = hostile(1 + hostile.below(3 * n)), other = hostile(n);
            Limbs a(n), b(n), r(n);
            divide(nullptr, a.data(), wide.data(), wide.size(), m.data(), n);
            divide(nullptr, b.data(), other.data(), n, m.data(), n);

            ring.reduce(r.data(), wide.data(), wide.size());
            ASSERT_EQ(r, a) << n;
            ring.mul(r.data(), a.data(), b.data());
            ASSERT_EQ(r, mulMod(a, b, m)) << n;
            const Limbs e = hostile(1 + hostile.below(3));
            const Limbs expected = powerMod(a, e, m);
            ring.power(r.data(), a.data(), e.data(), e.size());
            ASSERT_EQ(r, expected) << n;
            ring.powerPublic(r.data(), a.data(), e.data(), e.size());
            ASSERT_EQ(r, expected) << n;
            // An exponent of no limbs gives 1; the result also overwrites its own base here.
            ring.power(a.data(), a.data(), e.data(), 0);
            EXPECT_EQ(bitLength(a.data(), n), 1) << "a^0 = 1";
        }
}

// A thread that finds no other goes on alone, whichever part it has.
TEST(Ring, PowersByTwoThreads) {
    Hostile hostile;
    for (const std::size_t n : {16, 20, 24, 28, 32, 56, 60, 64, 120, 128, 240, 256})
        for (int i = 0; i < (n < 100 ? 30 : 3); ++i) {
            Limbs m = hostile(n), a(n), expected(n), r(n);
            m[0] |= 1;
            m[n - 1] |= 1ul << 63;
            const Ring ring(m.data(), n);
            const Limbs wide = hostile(n), e = hostile(2);
            ring.reduce(a.data(), wide.data(), n);
            ring.power(expected.data(), a.data(), e.data(), 2);
            for (const std::size_t first : {0, 1}) {
                const auto pair = ring.pairPower(a.data());
                // For even i one thread is asked for and runs part `first` alone; for odd i two
                // are, and `first` swaps their parts. finish must give the same power each time.
                runTeam(1 + i % 2, [&](std::size_t thread, std::size_t) {
                    pair->run((first + thread) % 2, e.data(), 2);
                });
                pair->finish(r.data());
                ASSERT_EQ(r, expected) << n;
            }
        }
}

// A signal handler takes the core from one of them, among the first products and later.
TEST(Ring, PowersGoOnWithoutTheThreadThatIsLost) {
    constexpr std::size_t n = 64;
    Hostile hostile;
    Limbs m = hostile(n), a = hostile(n), e(n), expected(n), r(n);
    m[0] |= 1;
    m[n - 1] |= 1ul << 63;
    std::generate(e.begin(), e.end(), [&] { return hostile.next(); }); // reads the whole table
    const Ring ring(m.data(), n);
    ring.reduce(a.data(), a.data(), n);
    ring.power(expected.data(), a.data(), e.data(), n);
    signal(SIGUSR1, [](int) { usleep(10000); });
    for (unsigned i = 0; i < 40; ++i) {
        const auto pair = ring.pairPower(a.data());
        std::thread thief([i, self = pthread_self()] {
            // The delay grows from 0 to 39 * 39 = 1521 microseconds, so the signal falls at
            // different stages of the power. The handler then holds the thread for 10 ms.
            usleep(i * i);
            pthread_kill(self, SIGUSR1);
        });
        runTeam(2, [&](std::size_t thread, std::size_t) { pair->run((thread + i) % 2, e.data(), n); });
        // The signal has to be sent before the default action returns below, since an unhandled
        // SIGUSR1 ends the process.
        thief.join();
        pair->finish(r.data());
        ASSERT_EQ(r, expected) << i;
    }
    signal(SIGUSR1, SIG_DFL);
}
