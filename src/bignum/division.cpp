#include "bignum/division.h"

#include <algorithm>

#include "common/memory.h"
#include "common/stack.h"

namespace velkor {
namespace {

/// Quotient digits by multiplication: Moeller and Granlund, "Improved division by invariant integers" (2011),
/// algorithms 6 and 5. The divisor's two top limbs (d1, d0) have their top bit set.
class TopLimbs {
public:
    TopLimbs(Limb d1, Limb d0) : d1_(d1), d0_(d0) {
        // floor((2^192 - 1) / (d1, d0)) - 2^64, first for d1 alone.
        Limb rest = ~d1;
        v_ = ~Limb(0);
        asm("divq %[d1]" : "+a"(v_), "+d"(rest) : [d1] "r"(d1) : "cc");
        // Each mask takes one off.
        Limb p = d1 * v_ + d0;
        Limb over = maskOf(p < d0), twice = over & ~maskOf(p < d1);
        v_ += over + twice;
        p -= (over & d1) + (twice & d1);
        const DoubleLimb t = DoubleLimb(v_) * d0;
        p += Limb(t >> limbBits);
        over = maskOf(p < Limb(t >> limbBits));
        twice = over & ~maskOf(pair(p, Limb(t)) < pair(d1, d0));
        v_ += over + twice;
    }

    /// floor((u2, u1, u0) / (d1, d0)), or 2^64 - 1 if that is less. (u2, u1) is at most (d1, d0).
    Limb quotient(Limb u2, Limb u1, Limb u0) const {
        const DoubleLimb divisor = pair(d1_, d0_);
        if (declassify(pair(u2, u1) >= divisor)) [[unlikely]]
            return ~Limb(0);
        const DoubleLimb estimate = DoubleLimb(v_) * u2 + pair(u2, u1);
        Limb q = Limb(estimate >> limbBits);
        DoubleLimb rest = pair(u1 - q * d1_, u0) - DoubleLimb(d0_) * q - divisor;
        const Limb fits = maskOf(Limb(rest >> limbBits) < Limb(estimate));
        q -= fits;
        rest += pair(d1_ & ~fits, d0_ & ~fits);
        if (declassify(rest >= divisor)) [[unlikely]]
            ++q;
        return q;
    }

private:
    static DoubleLimb pair(Limb high, Limb low) { return DoubleLimb(high) << limbBits | low; }

    Limb d1_, d0_, v_;
};

} // namespace

bool divide(Limb* q, Limb* r, const Limb* a, std::size_t na, const Limb* b, std::size_t nb) {
    std::size_t n = nb;
    while (n > 0 && declassify(b[n - 1] == 0))
        --n;
    if (n == 0) {
        if (q)
            std::fill_n(q, na, 0);
        if (r)
            std::fill_n(r, nb, 0);
        return false;
    }

    // Knuth's algorithm D (The Art of Computer Programming 2, 4.3.1) on copies shifted up until the divisor's
    // top bit is set. A divisor of one limb gets a zero limb below, as then has the dividend.
    const std::size_t below = n == 1, shift = std::size_t(declassify(__builtin_clzl(b[n - 1])));
    const std::size_t length = below + std::max(na, n) + 1;
    Limb divisor[n + below], rest[length];
    markStack();
    divisor[0] = rest[0] = 0;
    shiftLeft(divisor + below, b, shift, n);
    std::copy_n(a, na, rest + below);
    std::fill(rest + below + na, rest + length, 0);
    shiftLeft(rest + below, rest + below, shift, length - below);
    n += below;

    // The dividend is held as its complement, 2^64 - 1 - x for each limb x: subtracting then is adding.
    for (std::size_t i = 0; i < length; ++i)
        rest[i] = ~rest[i];
    if (q)
        std::fill_n(q, na, 0);
    const TopLimbs top(divisor[n - 1], divisor[n - 2]);
    for (std::size_t j = length; j-- > n;) {
        Limb* const part = rest + j - n;
        Limb digit = top.quotient(~part[n], ~part[n - 1], ~part[n - 2]);
        // The digit is right or one too large.
        if (declassify(~part[n] < addMul(part, divisor, digit, n))) [[unlikely]] {
            --digit;
            sub(part, part, divisor, n);
        }
        if (q)
            q[j - n] = digit;
    }
    if (r) {
        n -= below;
        for (std::size_t i = 0; i <= n; ++i)
            rest[i] = ~rest[i];
        shiftRight(r, rest + below, shift, n);
        std::fill_n(r + n, nb - n, 0);
    }
    wipe(divisor, sizeof divisor);
    wipe(rest, sizeof rest);
    return true;
}

} // namespace velkor
