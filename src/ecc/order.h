#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// A number modulo the order of a base point, or a coordinate, on any Weierstrass curve of the library.
/// Whether one is zero or too long is no secret: such numbers are refused or drawn again.
struct CurveNumber {
    static constexpr std::size_t size = 9;

    Limb limb[size];

    bool isZero() const { return declassify(velkor::isZero(limb, size)); }
    bool exceeds(std::size_t bits) const { return velkor::exceeds(limb, size, bits); }
    void truncate(std::size_t bits) { velkor::truncate(limb, size, bits); }
    friend bool operator==(const CurveNumber&, const CurveNumber&) = default;
};

/// The integers modulo the order n of a base point, n odd. Operands are reduced, results may be operands, and
/// time does not depend on the values.
class OrderField {
public:
    explicit OrderField(const CurveNumber& n);

    const CurveNumber& modulus() const { return n_; }
    std::size_t bits() const { return bits_; }
    bool contains(const CurveNumber& a) const {
        return declassify(isLess(a.limb, n_.limb, CurveNumber::size));
    }

    /// r = x mod n for any x of count <= 2 size limbs.
    void reduce(CurveNumber& r, const Limb* x, std::size_t count) const;
    void reduce(CurveNumber& r, const CurveNumber& x) const { reduce(r, x.limb, CurveNumber::size); }
    void mul(CurveNumber& r, const CurveNumber& a, const CurveNumber& b) const;
    void add(CurveNumber& r, const CurveNumber& a, const CurveNumber& b) const;
    void sub(CurveNumber& r, const CurveNumber& a, const CurveNumber& b) const;
    /// r = 1/a; 0 for a = 0.
    void invert(CurveNumber& r, const CurveNumber& a) const;

private:
    CurveNumber n_;
    std::size_t bits_, limbs_;
    Limb mu_[CurveNumber::size + 2]; ///< Barrett's constant
};

} // namespace velkor
