#include "bignum/pair.h"

#include <algorithm>

#include "bignum/panel.h"
#include "bignum/window_power.h"
#include "common/threads.h"

namespace velkor {
namespace {

/// r[0..na+nb) = a * b for an nb that 4 divides.
void mulRows(Limb* r, const Limb* a, std::size_t na, const Limb* b, std::size_t nb) {
    std::fill_n(r, na, 0);
    for (std::size_t i = 0; i < nb; i += 4) {
        Window window;
        window.addRows(r + i, a, na, b + i);
        window.store(r + i + na);
    }
}

/// r[0..nr) += 2 a b.
void addTwice(Limb* r, std::size_t nr, const Limb* a, std::size_t na, const Limb* b, std::size_t nb) {
    Limb product[na + nb];
    mulRows(product, a, na, b, nb);
    for (int i = 0; i < 2; ++i)
        addWord(r + na + nb, r + na + nb, add(r, r, product, na + nb), nr - na - nb);
    wipe(product, sizeof product);
}

/// r = a - m if mask is all ones, a if it is zero; returns the borrow.
Limb subMasked(Limb* r, const Limb* a, const Limb* m, Limb mask, std::size_t n) {
    Limb masked[n];
    for (std::size_t i = 0; i < n; ++i)
        masked[i] = m[i] & mask;
    return sub(r, a, masked, n);
}

} // namespace

// With these shares both parts take the same time: a limb costs a third more to take off the top.
PairPower::PairPower(const Limb* a, const Limb* m, const Limb* square, std::size_t n)
    : m_(m), n_(n), half_(n / 8 * 4), below_((5 * n / 8 + 3) / 4 * 4), cross_(n / 16 * 4), fold_(n),
      toMontgomery_(n), one_(n), base_(n), result_(n) {
    const Limb k = factor();
    fold_.data()[4] = 1;
    montgomeryMul(fold_.data(), fold_.data(), square, m, k, n);
    toMontgomery_.data()[n - below_] = 1;
    montgomeryMul(toMontgomery_.data(), toMontgomery_.data(), square, m, k, n);
    one_.data()[below_] = 1;
    montgomeryMul(base_.data(), a, square, m, k, n);
    montgomeryMul(base_.data(), base_.data(), one_.data(), m, k, n);
    for (auto& thread : told_)
        for (SecureArray<Line>& lines : thread)
            lines = SecureArray<Line>(n / 8 + 1);
}

/// r = the lower part of a b, divided by 2^(64 below) modulo m. Like all numbers here r only stays below R.
void PairPower::lowerPart(Limb* r, const Limb* a, const Limb* b) const {
    Limb t[below_ + n_];
    if (a == b) {
        sqr(t, a, half_);
        std::fill(t + 2 * half_, t + below_ + n_, 0);
        addTwice(t + half_, below_ + n_ - half_, a, half_, a + half_, cross_);
    } else {
        mulRows(t, a, n_, b, below_);
    }
    const Limb k = factor();
    Limb top = 0;
    for (std::size_t i = 0; i < below_; i += 4)
        clearFour(t + i, m_, k, top, n_);
    subMasked(r, t + below_, m_, maskOf(top), n_);
    wipe(t, sizeof t);
}

/// r = the rest of a b / 2^(64 below) modulo m.
void PairPower::upperPart(Limb* r, const Limb* a, const Limb* b) const {
    // The product begins at t[4]: taking four limbs off the top reaches four limbs below it.
    const std::size_t above = n_ - below_;
    Limb t[4 + n_ + above];
    std::fill_n(t, 4 + n_ + above, 0);
    if (a == b) {
        const std::size_t rest = n_ - half_, at = 4 + half_ + cross_ - below_;
        sqr(t + 4 + 2 * half_ - below_, a + half_, rest);
        addTwice(t + at, 4 + n_ + above - at, a, half_, a + half_ + cross_, rest - cross_);
    } else {
        mulRows(t + 4, a, n_, b + below_, above);
    }
    for (std::size_t i = above; i > 0; i -= 4) {
        Limb* const to = t + i - 4;
        Limb carry = 0;
        Window window;
        window.addRows(to, fold_.data(), n_, t + n_ + i);
        window.add(to + n_, ~Limb(0), carry);
        window.store(to + n_);
        // A carry is worth the same number once more, and leaves so small a sum that no other follows.
        Limb masked[n_];
        for (std::size_t j = 0; j < n_; ++j)
            masked[j] = fold_.data()[j] & maskOf(carry);
        addWord(to + n_, to + n_, add(to, to, masked, n_), 4);
    }
    Limb top = 0;
    clearFour(t, m_, factor(), top, n_);
    subMasked(r, t + 4, m_, maskOf(top), n_);
    wipe(t, sizeof t);
}

void PairPower::run(std::size_t part, const Limb* e, std::size_t eLimbs) {
    Mode mode = Together;
    Limb count = 0;
    Limb x[n_], table[windowEntries * n_ + 1];
    const auto convert = [&](Limb* r, const Limb* a) {
        montgomeryMul(r, a, toMontgomery_.data(), m_, factor(), n_);
    };
    const auto product = [&](Limb* r, const Limb* a, const Limb* b) {
        if (mode == Dismissed)
            return;
        if (mode == Alone)
            return a == b ? montgomerySqr(r, a, m_, factor(), n_) : montgomeryMul(r, a, b, m_, factor(), n_);
        Limb *const mine = told_[part][++count % 2].data()->limbs,
                    *const others = told_[1 - part][count % 2].data()->limbs;
        part == 0 ? lowerPart(mine, a, b) : upperPart(mine, a, b);
        std::atomic_ref(mine[n_]).store(count, std::memory_order_release);
        const std::atomic_ref told(others[n_]);
        if (waitFor([&] { return told.load(std::memory_order_acquire) == count; })) {
            // 2m is at least R.
            Limb top = add(r, mine, others, n_);
            for (int i = 0; i < 2; ++i)
                top -= subMasked(r, r, m_, maskOf(top), n_);
            return;
        }
        mode = isAlone_.exchange(true) ? Dismissed : Alone;
        if (mode == Dismissed)
            return;
        // Both parts take one thread a fifth longer than Montgomery's form does.
        Limb left[n_], right[n_];
        convert(left, a);
        convert(right, b);
        for (std::size_t i = 0; i < std::min(count + 1, windowEntries); ++i)
            convert(table + i * n_, table + i * n_);
        montgomeryMul(r, left, right, m_, factor(), n_);
        wipe(left, sizeof left);
        wipe(right, sizeof right);
    };
    windowPower(x, base_.data(), e, eLimbs, one_.data(), n_, table, product);
    if (mode == Alone)
        montgomeryMul(x, x, one_.data(), m_, factor(), n_);
    if (mode != Dismissed && !isFinished_.exchange(true))
        std::copy_n(x, n_, result_.data());
    wipe(x, sizeof x);
}

void PairPower::finish(Limb* r) const {
    Limb rest[n_];
    setWord(rest, 0, n_);
    rest[n_ - below_] = 1;
    montgomeryMul(r, result_.data(), rest, m_, factor(), n_);
}

} // namespace velkor
