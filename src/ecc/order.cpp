/*
 * Arithmetic modulo the order of a base point, with Barrett reduction behind every product.
 * Results are built in temporaries and copied out last, which is what lets a result share storage
 * with an operand.
 */
#include "ecc/order.h"

#include "bignum/barrett.h"
#include "bignum/inverse.h"
#include "common/memory.h"

namespace velkor {

// Each member is computed from the one before, so their order of declaration matters.
OrderField::OrderField(const CurveNumber& n)
    : n_(n), bits_(bitLength(n.limb, CurveNumber::size)), limbs_(limbsFor(bits_)) {
    barrettConstant(mu_, n_.limb, limbs_);
}

void OrderField::reduce(CurveNumber& r, const Limb* x, std::size_t count) const {
    // Cleared first, as contains, add and sub read all limbs, not just the limbs_ in use.
    CurveNumber rest{};
    WipeAtExit guard(rest);
    barrettReduce(rest.limb, x, count, n_.limb, mu_, limbs_);
    r = rest;
}

void OrderField::mul(CurveNumber& r, const CurveNumber& a, const CurveNumber& b) const {
    Limb product[2 * CurveNumber::size];
    WipeAtExit guard(product);
    velkor::mul(product, a.limb, b.limb, limbs_);
    reduce(r, product, 2 * limbs_);
}

void OrderField::add(CurveNumber& r, const CurveNumber& a, const CurveNumber& b) const {
    CurveNumber sum, reduced;
    WipeAtExit guardSum(sum), guardReduced(reduced);
    // The numbers have a spare bit: none is longer than 572 bits.
    velkor::add(sum.limb, a.limb, b.limb, CurveNumber::size);
    // A borrow means the sum was already below n. Modulo 7, 5 + 4 = 9 becomes 2, while 2 + 3 = 5
    // borrows and stays.
    const Limb borrow = velkor::sub(reduced.limb, sum.limb, n_.limb, CurveNumber::size);
    select(r.limb, sum.limb, reduced.limb, maskOf(borrow), CurveNumber::size);
}

void OrderField::sub(CurveNumber& r, const CurveNumber& a, const CurveNumber& b) const {
    CurveNumber difference, raised;
    WipeAtExit guardDifference(difference), guardRaised(raised);
    // A borrow means a < b, so n is added back: modulo 7, 2 - 5 gives 4. Both candidates are
    // computed either way.
    const Limb borrow = velkor::sub(difference.limb, a.limb, b.limb, CurveNumber::size);
    velkor::add(raised.limb, difference.limb, n_.limb, CurveNumber::size);
    select(r.limb, raised.limb, difference.limb, maskOf(borrow), CurveNumber::size);
}

void OrderField::invert(CurveNumber& r, const CurveNumber& a) const {
    CurveNumber inverted{};
    inverse(inverted.limb, a.limb, n_.limb, limbs_);
    r = inverted;
}

} // namespace velkor
