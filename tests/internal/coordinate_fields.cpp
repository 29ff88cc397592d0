/*
 * Checks the field classes for curve coordinates against schoolbook arithmetic: products, squares
 * and sums are formed on plain limbs and reduced with divide. compareWithDivision loads operands
 * into a field, runs its operations and stores the results for comparison, which hides the inner
 * representation of an element. modulus builds the primes for the fields that take theirs at run
 * time.
 */
#include <gtest/gtest.h>

#include "bignum/division.h"
#include "field/fips_fields.h"
#include "field/folding_field.h"
#include "field/montgomery_field.h"
#include "hostile.h"

using namespace velkor;

namespace {

/// 2^bits plus or minus the powers 2^(i - 1) for the terms i.
Limbs modulus(std::size_t bits, std::vector<long> terms) {
    // The extra limb holds 2^bits where bits is a multiple of the limb size, as for 192; after the
    // terms are applied it is dropped again. The terms {-65, -1} with 192 bits give 2^192 - 2^64 -
    // 1.
    const std::size_t n = limbsFor(bits);
    Limbs p(n + 1);
    p[bits / limbBits] = Limb(1) << bits % limbBits;
    for (long term : terms) {
        Limbs power(n + 1);
        const std::size_t i = std::size_t(std::abs(term)) - 1;
        power[i / limbBits] = Limb(1) << i % limbBits;
        if (term < 0)
            sub(p.data(), p.data(), power.data(), n + 1);
        else
            add(p.data(), p.data(), power.data(), n + 1);
    }
    p.resize(n);
    return p;
}

template <class Field>
void compareWithDivision(const Field& field) {
    using Element = typename Field::Element;
    constexpr std::size_t n = Field::limbs;
    const Limbs p(field.modulus().begin(), field.modulus().end());
    auto mod = [&](const Limbs& x) {
        Limbs r(n);
        divide(nullptr, r.data(), x.data(), x.size(), p.data(), n);
        return r;
    };
    auto loaded = [&](const Limbs& x) {
        Element e;
        field.load(e, x.data());
        return e;
    };
    auto plain = [&](const Element& e) {
        Limbs x(n);
        field.store(x.data(), e);
        return x;
    };
    // 2c - 1 for p = 2^(64n) - c: a product that leaves this rest has the topmost carry of a reduction.
    // Chance never meets it, but who chooses a factor can.
    Limbs rest(n);
    // 0 - p wraps to c modulo 2^(64n). The final mod is needed where p is much shorter than its
    // limbs: with 521 bits in 576, c exceeds p.
    sub(rest.data(), rest.data(), p.data(), n);
    add(rest.data(), rest.data(), rest.data(), n);
    subWord(rest.data(), rest.data(), 1, n);
    rest = mod(rest);
    Hostile hostile;
    for (int i = 0; i < 300; ++i) {
        Limbs a = mod(hostile(n)), b = mod(hostile(n)), wide(2 * n);
        if (i < 4) // p - 1 and p - 2
            for (Limbs* x : {&a, &b}) {
                *x = p;
                (*x)[0] -= x == &a ? 1 : 1 + Limb(i % 2);
            }
        const Element x = loaded(a), y = loaded(b);
        Element r = x;
        EXPECT_EQ(plain(x), a);
        mul(wide.data(), a.data(), b.data(), n);
        // r holds x on entry, so the product overwrites one of its own factors.
        field.mul(r, r, y);
        EXPECT_EQ(plain(r), mod(wide));
        sqr(wide.data(), b.data(), n);
        field.sqr(r, y);
        EXPECT_EQ(plain(r), mod(wide));

        // xy - yy and xy - xx
        Element product, square;
        field.mul(product, x, y);
        // r still holds y squared from above. The combined operations must equal a product, a
        // square and a subtraction done separately.
        field.sub(square, product, r);
        field.mulSub(r, x, y, y, y);
        EXPECT_EQ(plain(r), plain(square));
        field.sqr(square, x);
        field.sub(product, product, square);
        field.mulSubSquare(r, x, y, x);
        EXPECT_EQ(plain(r), plain(product));

        Limbs sum(n + 1);
        // The carry goes into limb n, since a + b may need one limb more than p.
        sum[n] = add(sum.data(), a.data(), b.data(), n);
        field.add(r, x, y);
        EXPECT_EQ(plain(r), mod(sum));
        field.sub(r, r, y);
        EXPECT_EQ(plain(r), a);
        field.half(r, x);
        field.add(r, r, r);
        EXPECT_EQ(plain(r), a);
        // The second argument is a mask: 0 keeps the value, all ones negate it, and x plus its
        // negative must be zero.
        field.negate(r, 0);
        EXPECT_EQ(plain(r), a);
        field.negate(r, ~Limb(0));
        field.add(r, r, x);
        EXPECT_TRUE(field.isZero(r));

        // (1/x) * rest * x steers the last product onto exactly that rest. For x = 0 the result
        // must be zero, so inverting zero has to return without harm to the caller.
        field.invert(r, x);
        field.mul(r, r, loaded(rest));
        field.mul(r, r, x);
        EXPECT_EQ(plain(r), field.isZero(x) ? Limbs(n) : rest);
    }
}

} // namespace

TEST(CoordinateFields, AgreeWithDivision) {
    compareWithDivision(FieldP224());
    compareWithDivision(FieldP256());
    compareWithDivision(FieldP384());
    compareWithDivision(FieldP521());
    // The temporary Limbs live until the end of the statement, so the pointer stays valid while
    // the field is built and tested. The template argument must equal limbsFor(bits): 224 bits
    // take 4 limbs, 521 take 9.
    compareWithDivision(MontgomeryField<3>(modulus(192, {-65, -1}).data()));
    compareWithDivision(MontgomeryField<4>(modulus(224, {-97, 1}).data()));
    compareWithDivision(MontgomeryField<4>(modulus(256, {-33, -10, -9, -8, -7, -5, -1}).data()));
    compareWithDivision(MontgomeryField<5>(modulus(320, {-202, -1}).data()));
    compareWithDivision(MontgomeryField<6>(modulus(384, {-129, -97, 33, -1}).data()));
    compareWithDivision(MontgomeryField<8>(modulus(512, {-10, -9, -7, -6, -4, -2, -1}).data()));
    compareWithDivision(MontgomeryField<9>(modulus(521, {-254, -1}).data()));
    compareWithDivision(FoldingField<12>(modulus(768, {-14, -11, -9, -8, -6, -5, -4, -2, -1}).data()));
}
