#pragma once

#include "curve/equation.h"
#include "curve/multiply.h"

namespace velkor {

/// Multiplies one point G with a comb (Lim and Lee) of 8 teeth in 4 blocks: bit i*4c + j*c + p of the scalar
/// belongs to tooth i of block j at column p < c, where c columns cover a scalar of N + 1 bits. Entry v of
/// block j is the sum of 2^(i*4c + j*c) G over the bits i that v has.
///
/// Tooth 0 is read in signs as in mulSecret, and the other teeth of a column take its sign too
/// (Faz-Hernandez, Longa and Sanchez): then every v is odd, which halves the table and leaves no column
/// empty.
template <CurveCore Core>
class Comb {
public:
    using Flat = typename Core::Flat;
    using Point = typename Core::Point;

    /// stored, if not null, holds the table: x and y in N/8 bytes each (rounded up) for v = 1 to 255 and the
    /// four blocks of each v. core has to outlive the comb.
    Comb(const Core& core, std::size_t N, const Point& G, const unsigned char* stored)
        : core_(core), columns_(N / 32 + 1) {
        if (stored)
            load(stored, (N + 7) / 8);
        else
            compute(G);
    }

    /// R = kG for every k of n limbs. For all k that are not longer than an order of the curve the schedule
    /// is the same.
    void mul(const Limb* k, std::size_t n, Point& R) const {
        if (exceeds(k, n, reach()))
            return mulPublic(core_, base(), k, n, R);
        Digits digits(k, blocks * columns_);
        WipeAtExit wipeDigits(digits);
        Point sum;
        Flat term;
        WipeAtExit wipeSum(sum), wipeTerm(term);
        for (std::size_t p = columns_; p-- > 0;) {
            if (p + 1 != columns_)
                core_.dbl(sum, sum);
            for (std::size_t j = blocks; j-- > 0;) {
                const unsigned char digit = digits.at[j * columns_ + p];
                pick(term, table_[j], half, digit % half);
                core_.negate(term, maskOf(digit / half));
                if (p + 1 == columns_ && j + 1 == blocks)
                    core_.lift(sum, term);
                else
                    core_.addFlat(sum, sum, term);
            }
        }
        R = sum;
        takeOff(sum);
        choose(R, sum, maskOf(1 ^ (k[0] & 1)));
    }

    /// R = uG + vQ for scalars of n limbs. Variable time: public values only.
    void mulAddPublic(const Limb* u, const Point& Q, const Limb* v, std::size_t n, Point& R) const {
        if (exceeds(u, n, reach()))
            return velkor::mulAddPublic(core_, base(), u, Q, v, n, R);
        const Digits digits(u, blocks * columns_);
        const auto& core = forPublicValues(core_);
        const PublicTerm other(core, Q, v, n);
        core.neutral(R);
        for (std::size_t p = std::max(columns_, other.length()); p-- > 0;) {
            core.dbl(R, R);
            other.add(R, p);
            for (std::size_t j = 0; p < columns_ && j < blocks; ++j) {
                const unsigned char digit = digits.at[j * columns_ + p];
                Flat term = table_[j][digit % half];
                core.negate(term, maskOf(digit / half));
                core.addFlat(R, R, term);
            }
        }
        if (u[0] % 2 == 0)
            takeOff(R);
    }

private:
    static constexpr std::size_t teeth = 8, blocks = 4, half = 128, longest = 12, mostColumns = 32;

    /// For every column of every block the upper teeth and, in the top bit, the sign.
    struct Digits {
        unsigned char at[blocks * mostColumns];

        Digits(const Limb* k, std::size_t spacing) {
            for (std::size_t p = 0; p < spacing; ++p)
                at[p] = p + 1 == spacing ? 0 : static_cast<unsigned char>((1 ^ bitsAt(k, p + 1, 1)) * half);
            // A bit that is set under a minus counts -1 = 1 - 2 and so carries one.
            Limb carry = 0;
            for (std::size_t i = 1; i < teeth; ++i)
                for (std::size_t p = 0; p < spacing; ++p) {
                    const Limb sum = bitsAt(k, i * spacing + p, 1) + carry;
                    carry = sum / 2 | (sum & at[p] / half);
                    at[p] |= static_cast<unsigned char>(sum % 2 << (i - 1));
                }
        }
    };

    void load(const unsigned char* stored, std::size_t bytes) {
        const auto& core = forPublicValues(core_);
        for (std::size_t j = 0; j < blocks; ++j) {
            Point points[half];
            for (std::size_t v = 0; v < half; ++v) {
                const unsigned char* entry = stored + (2 * v * blocks + j) * 2 * bytes;
                Limb x[longest] = {}, y[longest] = {};
                memcpy(x, entry, bytes);
                memcpy(y, entry + bytes, bytes);
                if constexpr (LoadsPoints<Core>)
                    core.load(points[v], x, y);
                else
                    core.load(table_[j][v], x, y);
            }
            if constexpr (LoadsPoints<Core>)
                core.flatten(table_[j], points, half);
        }
    }

    void compute(const Point& G) {
        const auto& core = forPublicValues(core_);
        Point power[teeth][blocks], next = G;
        Flat flat[teeth][blocks];
        for (auto& tooth : power)
            for (Point& point : tooth) {
                point = next;
                for (std::size_t p = 0; p < columns_; ++p)
                    core.dbl(next, next);
            }
        core.flatten(flat[0], power[0], teeth * blocks);
        for (std::size_t j = 0; j < blocks; ++j) {
            Point sum[half];
            sum[0] = power[0][j];
            for (std::size_t i = 1, count = 1; i < teeth; ++i, count *= 2)
                for (std::size_t v = 0; v < count; ++v)
                    core.addFlat(sum[count + v], sum[v], flat[i][j]);
            core.flatten(table_[j], sum, half);
        }
    }

    /// All scalars below 2^reach have digits.
    std::size_t reach() const { return teeth * blocks * columns_ - 1; }

    Point base() const {
        Point G;
        core_.lift(G, table_[0][0]);
        return G;
    }

    /// The digits of an even scalar spell k + 1.
    void takeOff(Point& sum) const {
        Flat G = table_[0][0];
        core_.negate(G, ~Limb(0));
        core_.addFlat(sum, sum, G);
    }

    const Core& core_;
    std::size_t columns_;
    Flat table_[blocks][half];
};

} // namespace velkor
