/*
 * Multiplies, squares and scales elements held as five limbs of 51 bits. The products are summed
 * by columns, Carry cuts the columns to limbs from the lowest up, and fold brings what runs over
 * 2^255 back in at the bottom. LazyField supplies the rest and calls mul in turn when it stores an
 * element.
 */
#pragma once

#include "field/lazy_field.h"

namespace velkor {

/// GF(2^255 - 19).
class Field25519 : public LazyField<Field25519, 5, 51> {
public:
    // This is packed in 64-bit limbs, unlike an Element; LazyField::sub converts it to 51-bit
    // limbs first.
    static constexpr std::array<Limb, limbs> p = {~Limb(18), ~Limb(0), ~Limb(0), ~Limb(0) >> 1};

    static void mul(Element& r, const Element& a, const Element& b) {
        const auto [a0, a1, a2, a3, a4] = a;
        const auto [b0, b1, b2, b3, b4] = b;
        // A product a[i] b[j] with i + j >= 5 has a factor 2^255 and moves down five columns: a1
        // b4 lands in column 0 as 19 a1 b4. With operands below 2^54 these multiples stay below
        // 2^59.
        const Limb c1 = 19 * b1, c2 = 19 * b2, c3 = 19 * b3, c4 = 19 * b4; // 2^255 = 19
        Carry carry;
        const Limb r0 = carry(wide(a0, b0) + wide(a1, c4) + wide(a2, c3) + wide(a3, c2) + wide(a4, c1));
        const Limb r1 = carry(wide(a0, b1) + wide(a1, b0) + wide(a2, c4) + wide(a3, c3) + wide(a4, c2));
        const Limb r2 = carry(wide(a0, b2) + wide(a1, b1) + wide(a2, b0) + wide(a3, c4) + wide(a4, c3));
        const Limb r3 = carry(wide(a0, b3) + wide(a1, b2) + wide(a2, b1) + wide(a3, b0) + wide(a4, c4));
        const Limb r4 = carry(wide(a0, b4) + wide(a1, b3) + wide(a2, b2) + wide(a3, b1) + wide(a4, b0));
        fold(r, r0, r1, r2, r3, r4, carry);
    }
    static void sqr(Element& r, const Element& a) {
        const auto [a0, a1, a2, a3, a4] = a;
        // Mixed products occur twice, so one factor is doubled: a1 a4 and a4 a1 together give e4
        // a1 = 38 a1 a4.
        const Limb d0 = 2 * a0, d1 = 2 * a1, d2 = 2 * a2, c3 = 19 * a3, c4 = 19 * a4, e4 = 2 * c4;
        Carry carry;
        const Limb r0 = carry(wide(a0, a0) + wide(e4, a1) + wide(d2, c3));
        const Limb r1 = carry(wide(d0, a1) + wide(e4, a2) + wide(a3, c3));
        const Limb r2 = carry(wide(d0, a2) + wide(a1, a1) + wide(e4, a3));
        const Limb r3 = carry(wide(d0, a3) + wide(d1, a2) + wide(a4, c4));
        const Limb r4 = carry(wide(d0, a4) + wide(d1, a3) + wide(a2, a2));
        fold(r, r0, r1, r2, r3, r4, carry);
    }
    /// r = aw for a number w of at most 32 bits.
    static void mulWord(Element& r, const Element& a, Limb w) {
        Carry carry;
        // Carry hands its rest from limb to limb, so the order matters; declarators are evaluated
        // from left to right.
        const Limb r0 = carry(wide(a[0], w)), r1 = carry(wide(a[1], w)), r2 = carry(wide(a[2], w)),
                   r3 = carry(wide(a[3], w)), r4 = carry(wide(a[4], w));
        fold(r, r0, r1, r2, r3, r4, carry);
    }

private:
    static void fold(Element& r, Limb r0, Limb r1, Limb r2, Limb r3, Limb r4, const Carry& carry) {
        // The top column sums five products below about 2^108, so the rest is near 5 * 2^57 at
        // most, and 19 times that still fits in 64 bits.
        r0 += 19 * Limb(carry.rest);
        // The carry out of r0 stops at r1, which may therefore slightly exceed 51 bits.
        r = {r0 & mask, r1 + (r0 >> 51), r2, r3, r4};
    }
};

} // namespace velkor
