#pragma once

#include <algorithm>
#include <vector>

#include "common/threads.h"
#include "curve/equation.h"
#include "curve/multiply.h"

namespace velkor {

/// Multiplies one point G with a comb (Lim and Lee) of 8 teeth in 4 blocks, or 5 in 2 if it is small: bit
/// i*bc + j*c + p of the scalar belongs to tooth i of block j at column p < c, where c columns cover a scalar
/// of N + 1 bits in b blocks. Entry v of block j is the sum of 2^(i*bc + j*c) G over the bits i that v has.
///
/// Tooth 0 is read in signs as in mulSecret, and the other teeth of a column take its sign too
/// (Faz-Hernandez, Longa and Sanchez): then every v is odd, which halves the table and leaves no column
/// empty.
template <CurveCore Core>
class Comb {
public:
    using Flat = typename Core::Flat;
    using Point = typename Core::Point;

    /// stored, if not null, holds the large table: x and y in N/8 bytes each (rounded up) for v = 1 to 255
    /// and the four blocks of each v. core has to outlive the comb. team: two threads share work
    /// that is long enough.
    Comb(const Core& core, std::size_t N, const Point& G, TableSize size,
         const unsigned char* stored = nullptr, bool team = false)
        : core_(core), team_(team && N > 400), teeth_(size == TableSize::Large ? 8 : 5),
          blocks_(size == TableSize::Large ? 4 : 2), columns_(N / (teeth_ * blocks_) + 1),
          half_(std::size_t(1) << (teeth_ - 1)), table_(blocks_ * half_) {
        if (stored)
            load(stored, (N + 7) / 8);
        else if (!compute(G, team && size == TableSize::Large))
            table_.clear();
    }

    /// False if a multiple in the table would be neutral, as it can be for points of small order alone. The
    /// comb is of no use then.
    bool isComplete() const { return !table_.empty(); }

    /// R = kG for every k of n limbs. For all k that are not longer than an order of the curve the schedule
    /// is the same.
    void mul(const Limb* k, std::size_t n, Point& R) const {
        if (exceeds(k, n, reach()))
            return mulPublic(core_, base(), k, n, R);
        Digits digits(*this, k);
        WipeAtExit wipeDigits(digits);
        Point sum;
        WipeAtExit wipeSum(sum);
        if (!team_ || !shareBlocks(digits, sum)) [[likely]]
            sumBlocks(digits, 0, blocks_, sum);
        R = sum;
        takeOff(core_, sum);
        choose(R, sum, maskOf(1 ^ (k[0] & 1)));
    }

    /// R = uG + vQ for scalars of n limbs. Variable time: public values only.
    void mulAddPublic(const Limb* u, const Point& Q, const Limb* v, std::size_t n, Point& R) const {
        if (exceeds(u, n, reach()))
            return velkor::mulAddPublic(core_, base(), u, Q, v, n, R);
        const auto& core = forPublicValues(core_);
        addTerms(core, R, Term(*this, u), PublicTerm(core, Q, v, n));
    }
    /// The same for the Q of another comb.
    void mulAddPublic(const Limb* u, const Comb& Q, const Limb* v, std::size_t n, Point& R) const {
        if (exceeds(u, n, reach()) || exceeds(v, n, Q.reach()))
            return velkor::mulAddPublic(core_, base(), u, Q.base(), v, n, R);
        const auto& core = forPublicValues(core_);
        const Term first(*this, u), second(Q, v);
        Point S;
        const auto add = [&](std::size_t thread, std::size_t threads) {
            if (threads == 2)
                thread == 0 ? addTerms(core, R, first) : addTerms(core, S, second);
        };
        if (team_ && runTeam(2, add) == 2)
            core.add(R, R, S);
        else
            addTerms(core, R, first, second);
    }

private:
    static constexpr std::size_t longest = 12, minus = 128;

    /// For every column of every block the upper teeth and, in the top bit, the sign.
    struct Digits {
        unsigned char at[longest * limbBits / 5 + 4];

        Digits(const Comb& comb, const Limb* k) {
            const std::size_t spacing = comb.blocks_ * comb.columns_;
            for (std::size_t p = 0; p < spacing; ++p)
                at[p] = p + 1 == spacing ? 0 : static_cast<unsigned char>((1 ^ bitsAt(k, p + 1, 1)) * minus);
            // A bit that is set under a minus counts -1 = 1 - 2 and so carries one.
            Limb carry = 0;
            for (std::size_t i = 1; i < comb.teeth_; ++i)
                for (std::size_t p = 0; p < spacing; ++p) {
                    const Limb sum = bitsAt(k, i * spacing + p, 1) + carry;
                    carry = sum / 2 | (sum & at[p] / minus);
                    at[p] |= static_cast<unsigned char>(sum % 2 << (i - 1));
                }
        }
    };

    /// See PublicTerm. k is within reach.
    class Term {
    public:
        Term(const Comb& comb, const Limb* k) : comb_(comb), digits_(comb, k), even_(k[0] % 2 == 0) {}

        std::size_t length() const { return comb_.columns_; }
        template <class AnyCore>
        void add(const AnyCore& core, Point& sum, std::size_t i) const {
            for (std::size_t j = 0; i < length() && j < comb_.blocks_; ++j) {
                const unsigned char digit = digits_.at[j * length() + i];
                Flat term = comb_.table_[j * comb_.half_ + digit % minus];
                core.negate(term, maskOf(digit / minus));
                core.addFlat(sum, sum, term);
            }
            if (i == 0 && even_)
                comb_.takeOff(core, sum);
        }

    private:
        const Comb& comb_;
        const Digits digits_;
        const bool even_;
    };

    /// sum = what the digits of the blocks from first to last stand for.
    [[gnu::always_inline]] void sumBlocks(const Digits& digits, std::size_t first, std::size_t last,
                                          Point& sum) const {
        Flat term;
        WipeAtExit wipeTerm(term);
        markStack();
        for (std::size_t p = columns_; p-- > 0;) {
            if (p + 1 != columns_)
                core_.dbl(sum, sum);
            for (std::size_t j = last; j-- > first;) {
                const unsigned char digit = digits.at[j * columns_ + p];
                pick(term, &table_[j * half_], half_, digit % minus);
                core_.negate(term, maskOf(digit / minus));
                if (p + 1 == columns_ && j + 1 == last)
                    core_.lift(sum, term);
                else
                    core_.addFlat(sum, sum, term);
            }
        }
    }
    /// The same for all blocks, by two threads. False if there is but one: it would double twice as often.
    [[gnu::noinline]] bool shareBlocks(const Digits& digits, Point& sum) const {
        Point part[2];
        WipeAtExit wipeParts(part);
        const auto add = [&](std::size_t i, std::size_t threads) {
            if (threads == 2)
                sumBlocks(digits, i * blocks_ / 2, (i + 1) * blocks_ / 2, part[i]);
        };
        if (runTeam(2, add) < 2)
            return false;
        core_.add(sum, part[0], part[1]);
        return true;
    }

    void load(const unsigned char* stored, std::size_t bytes) {
        const auto& core = forPublicValues(core_);
        std::vector<Point> points(half_);
        for (std::size_t j = 0; j < blocks_; ++j) {
            for (std::size_t v = 0; v < half_; ++v) {
                const unsigned char* entry = stored + (2 * v * blocks_ + j) * 2 * bytes;
                Limb x[longest] = {}, y[longest] = {};
                memcpy(x, entry, bytes);
                memcpy(y, entry + bytes, bytes);
                if constexpr (LoadsPoints<Core>)
                    core.load(points[v], x, y);
                else
                    core.load(table_[j * half_ + v], x, y);
            }
            if constexpr (LoadsPoints<Core>)
                core.flatten(&table_[j * half_], points.data(), half_);
        }
    }

    bool compute(const Point& G, bool team) {
        const auto& core = forPublicValues(core_);
        const auto flatten = [&core](const Point* from, Flat* to, std::size_t count) {
            if (std::any_of(from, from + count, [&core](const Point& P) { return core.isNeutral(P); }))
                return false;
            core.flatten(to, from, count);
            return true;
        };
        std::vector<Point> powers(teeth_ * blocks_), sums(blocks_ * half_);
        Point next = G;
        for (Point& power : powers) {
            power = next;
            for (std::size_t p = 0; p < columns_; ++p)
                core.dbl(next, next);
        }
        std::vector<Flat> flat(powers.size());
        if (!flatten(powers.data(), flat.data(), flat.size()))
            return false;
        const auto fill = [&](std::size_t first, std::size_t last) {
            for (std::size_t j = first; j < last; ++j) {
                Point* sum = &sums[j * half_];
                sum[0] = powers[j];
                for (std::size_t i = 1, count = 1; i < teeth_; ++i, count *= 2)
                    for (std::size_t v = 0; v < count; ++v)
                        core.addFlat(sum[count + v], sum[v], flat[i * blocks_ + j]);
            }
            return flatten(&sums[first * half_], &table_[first * half_], (last - first) * half_);
        };
        bool complete[2];
        runBoth(
            team, [&] { complete[0] = fill(0, blocks_ / 2); },
            [&] { complete[1] = fill(blocks_ / 2, blocks_); });
        return complete[0] && complete[1];
    }

    /// All scalars below 2^reach have digits.
    std::size_t reach() const { return teeth_ * blocks_ * columns_ - 1; }

    Point base() const {
        Point G;
        core_.lift(G, table_[0]);
        return G;
    }

    /// The digits of an even scalar spell k + 1.
    template <class AnyCore>
    void takeOff(const AnyCore& core, Point& sum) const {
        Flat G = table_[0];
        core.negate(G, ~Limb(0));
        core.addFlat(sum, sum, G);
    }

    const Core& core_;
    const bool team_; ///< for products
    const std::size_t teeth_, blocks_, columns_, half_;
    std::vector<Flat> table_;
};

} // namespace velkor
