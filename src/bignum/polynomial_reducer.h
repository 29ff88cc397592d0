#pragma once

#include <algorithm>
#include <iterator>

#include "bignum/register.h"
#include "common/check.h"
#include "common/unroll.h"

/// Residues of polynomials over GF(2), held in limbs: bit i is the coefficient of x^i.
namespace velkor {

/// x^degree + x^lower[0] + x^lower[1] + ... + 1, the highest first. Unused places of lower are 0.
struct SparsePolynomial {
    unsigned short degree, lower[3];

    /// How many terms stand between the first and the last.
    constexpr std::size_t middleTerms() const {
        return std::size_t(std::find(std::begin(lower), std::end(lower), 0) - lower);
    }
    /// Its limb i.
    constexpr Limb limb(std::size_t i) const {
        Limb sum = i == 0;
        for (std::size_t e : {degree, lower[0], lower[1], lower[2]})
            if (e > 0 && e / limbBits == i)
                sum |= Limb(1) << e % limbBits;
        return sum;
    }
};

/// Residues modulo a polynomial that is known at compile time.
template <SparsePolynomial f>
class FixedPolynomial {
public:
    static constexpr bool isFixed = true;
    /// Whether the last limb holds one coefficient.
    static constexpr bool hasLoneTop = f.degree % limbBits == 1;
    static constexpr std::size_t limbs = limbsFor(f.degree), words = (f.degree + 31) / 32;
    static constexpr std::size_t degree() { return f.degree; }

    /// Stands in for AnyPolynomial where the caller's polynomial is f.
    explicit FixedPolynomial(const Limb*) {}

    /// Leaves t mod f in the low limbs of t, a polynomial of so many coefficients. Word is a limb, or a
    /// vector of limbs of as many polynomials.
    template <std::size_t size = 2 * f.degree - 1, class Word>
    [[gnu::always_inline]] static void reduce(Word* t) {
        if constexpr (size > f.degree) {
            // t = x^degree h + rest = (f - x^degree) h + rest.
            constexpr std::size_t top = f.degree / limbBits, rest = f.degree % limbBits,
                                  high = size - f.degree;
            Word h[limbsFor(high)];
            unroll<limbsFor(high)>([ t, &h ](auto i) __attribute__((always_inline)) {
                h[i] = t[top + i] >> rest;
                if constexpr (rest != 0 && top + i + 1 < limbsFor(size))
                    h[i] |= t[top + i + 1] << (limbBits - rest);
                t[top + i] = i == 0 ? t[top] & ((Limb(1) << rest) - 1) : Word{};
            });
            unroll<f.middleTerms() + 1>([ t, &h ](auto j) __attribute__((always_inline)) {
                constexpr std::size_t e = j < f.middleTerms() ? f.lower[j % 3] : 0, shift = e % limbBits;
                unroll<limbsFor(high)>([ t, &h ](auto i) __attribute__((always_inline)) {
                    t[e / limbBits + i] ^= h[i] << shift;
                    if constexpr (shift + high > (i + 1) * limbBits && shift != 0)
                        t[e / limbBits + i + 1] ^= h[i] >> (limbBits - shift);
                });
            });
            reduce<high + f.lower[0]>(t);
        }
    }
};

/// Residues modulo any polynomial of n limbs, given at run time.
template <std::size_t n>
class AnyPolynomial {
public:
    static constexpr bool isFixed = false, hasLoneTop = false;
    static constexpr std::size_t limbs = n, words = 2 * n;
    std::size_t degree() const { return exponents_[0]; }

    /// f has a constant term and a degree above 1.
    explicit AnyPolynomial(const Limb* f) {
        for (std::size_t i = n; i-- > 0;)
            for (Limb left = f[i]; left != 0;) {
                const std::size_t top = bitLength(&left, 1) - 1;
                exponents_[terms_++] = static_cast<unsigned short>(i * limbBits + top);
                left ^= Limb(1) << top;
            }
        check(terms_ > 1 && degree() > 1, "terms_ > 1 && degree() > 1");
        step_ = std::min<std::size_t>(limbBits, degree() - exponents_[1]);
    }

    /// See FixedPolynomial.
    template <std::size_t size = limbBits * 2 * n, class Word>
    void reduce(Word* t) const {
        for (std::size_t top = size; top > degree();) {
            // As many of the topmost coefficients as f clears at once.
            const std::size_t bits = std::min(step_, top - degree());
            top -= bits;
            const std::size_t from = top / limbBits, shift = top % limbBits;
            Word v = t[from] >> shift;
            if (shift + bits > limbBits)
                v |= t[from + 1] << (limbBits - shift);
            v &= ~Limb(0) >> (limbBits - bits);
            for (std::size_t i = 0; i < terms_; ++i)
                add(t, top - degree() + exponents_[i], v, bits);
        }
    }

private:
    /// t += v x^place for a v of so many bits.
    template <class Word>
    static void add(Word* t, std::size_t place, Word v, std::size_t bits) {
        const std::size_t shift = place % limbBits;
        t += place / limbBits;
        t[0] ^= v << shift;
        if (shift + bits > limbBits)
            t[1] ^= v >> (limbBits - shift);
    }

    std::size_t terms_ = 0, step_;
    unsigned short exponents_[n * limbBits]; ///< highest first
};

/// Where a field polynomial comes from.
enum PolynomialSource : unsigned {
    fromDSTU4145 = 0,
    fromFIPS186 = 1,
    fromDSTU7624 = 4, ///< of degree m - 1, for the cipher's modes
    fromCaller = 255
};

/// The standard's polynomial for registers of m bits; of degree 0 if it has none.
constexpr SparsePolynomial standardPolynomial(PolynomialSource source, std::size_t m) {
    constexpr SparsePolynomial dstu4145[] = {
        {163, {7, 6, 3}}, {167, {6}},  {173, {10, 2, 1}}, {179, {4, 2, 1}}, {191, {9}},
        {233, {9, 4, 1}}, {257, {12}}, {307, {8, 4, 2}},  {367, {21}},      {431, {5, 3, 1}}};
    constexpr SparsePolynomial fips186[] = {
        {163, {7, 6, 3}}, {233, {74}}, {283, {12, 7, 5}}, {409, {87}}, {571, {10, 5, 2}}};
    constexpr SparsePolynomial dstu7624[] = {{128, {7, 2, 1}}, {256, {10, 5, 2}}, {512, {8, 5, 2}}};
    const auto find = [](const auto& polynomials, std::size_t degree) {
        for (const SparsePolynomial& f : polynomials)
            if (f.degree == degree)
                return f;
        return SparsePolynomial{};
    };
    return source == fromDSTU4145   ? find(dstu4145, m)
           : source == fromFIPS186  ? find(fips186, m)
           : source == fromDSTU7624 ? find(dstu7624, m - 1)
                                    : SparsePolynomial{};
}

/// Calls make with the source of f, a constant: the first of these standards that has f for registers of m
/// bits, or fromCaller.
template <PolynomialSource standard, PolynomialSource... others, std::size_t m, class Make>
auto withSourceOf(const TBigReg<m>& f, Make make) {
    if constexpr (constexpr SparsePolynomial known = standardPolynomial(standard, m); known.degree != 0) {
        Limb difference = 0;
        for (std::size_t i = 0; i < TBigReg<m>::width; ++i)
            difference |= f[i] ^ known.limb(i);
        if (difference == 0)
            return make(std::integral_constant<PolynomialSource, standard>());
    }
    if constexpr (sizeof...(others) != 0)
        return withSourceOf<others...>(f, make);
    else
        return make(std::integral_constant<PolynomialSource, fromCaller>());
}

} // namespace velkor
