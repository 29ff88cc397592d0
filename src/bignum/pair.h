#pragma once

#include <atomic>

#include "bignum/limbs.h"
#include "bignum/montgomery.h"
#include "common/memory.h"

namespace velkor {

/// A secret power modulo m by two threads. One takes the lower limbs of each product off as Montgomery does,
/// the other the upper ones from the top (M. E. Kaihara, N. Takagi: Bipartite Modular Multiplication Method,
/// IEEE Trans. Computers 57, 2008), and they tell each other their parts.
///
/// Neither depends on the other: who waits too long, as the other has lost its core, goes on alone as
/// montgomeryPower does.
class PairPower {
public:
    /// For a < m. m is odd, of n limbs, its top bit set, and 4 divides n >= 16. square = R^2 mod m with
    /// R = 2^(64n).
    PairPower(const Limb* a, const Limb* m, const Limb* square, std::size_t n);

    /// For both threads: part is 0 for one, 1 for the other. Time depends on the lengths alone.
    void run(std::size_t part, const Limb* e, std::size_t eLimbs);

    /// r = a^e mod m, once both have returned.
    void finish(Limb* r) const;

private:
    enum Mode { Together, Alone, Dismissed };

    /// -1/m mod 2^64. Not kept: it tells the lowest limb of a secret m.
    Limb factor() const { return montgomeryFactor(m_[0]); }

    void lowerPart(Limb* r, const Limb* a, const Limb* b) const;
    void upperPart(Limb* r, const Limb* a, const Limb* b) const;

    /// What a thread tells the other: its part and after it the number of the product.
    struct alignas(64) Line {
        Limb limbs[8];
    };

    const Limb* const m_;
    const std::size_t n_, half_, below_, cross_;
    SecureArray<Limb> fold_;                ///< 2^(64(n + 4)) mod m
    SecureArray<Limb> toMontgomery_;        ///< 2^(64(2n - below)) mod m: a product with it changes the form
    SecureArray<Limb> one_, base_, result_; ///< times 2^(64 below)
    SecureArray<Line> told_[2][2];          ///< by each thread, in turns: the other has read the last but one
    std::atomic<bool> isAlone_ = false, isFinished_ = false;
};

} // namespace velkor
