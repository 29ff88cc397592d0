/*
 * Checks the lazily reduced arithmetic of Field25519 and Field448 against plain long division on
 * full limbs. Elements whose limbs overlap their neighbours are turned into ordinary numbers by
 * value, multiplied by product, and compared with what the field's own operations give after
 * store. The typed suite runs the same tests for both fields, taking the limb width from the
 * number of limbs in an Element.
 */
#include <gtest/gtest.h>

#include <random>

#include "bignum/division.h"
#include "field/field25519.h"
#include "field/field448.h"
#include "field/square_root.h"

using namespace velkor;

template <class Field>
class LazyFields : public testing::Test {
public:
    using Element = typename Field::Element;
    using Number = std::array<Limb, Field::limbs>;

    // store gives the reduced form, so two elements are compared through this and not limb by
    // limb: one residue has many lazy forms.
    static Number number(const Element& a) {
        Number x;
        Field::store(x.data(), a);
        return x;
    }
    /// The number that the limbs of a stand for, modulo p.
    static Number value(const Element& a) {
        // Horner's rule from the top limb down: sum = sum * 2^b + a[i], with the shift done as b
        // doublings. For b = 51 the limbs {1, 2, 0, 0, 0} give 2 * 2^51 + 1. The extra limb of sum
        // takes what oversized top limbs push past Field::limbs.
        constexpr std::size_t n = std::tuple_size_v<Element>, b = n == 5 ? 51 : 56;
        Limb sum[Field::limbs + 1] = {};
        for (std::size_t i = n; i-- > 0;) {
            for (std::size_t j = 0; j < b; ++j)
                add(sum, sum, sum, Field::limbs + 1);
            const Limb limb[Field::limbs + 1] = {a[i]};
            add(sum, sum, limb, Field::limbs + 1);
        }
        Number r;
        divide(nullptr, r.data(), sum, Field::limbs + 1, Field::p.data(), Field::limbs);
        return r;
    }
    static Number product(const Number& x, const Number& y) {
        Limb t[2 * Field::limbs];
        velkor::mul(t, x.data(), y.data(), Field::limbs);
        Number r;
        divide(nullptr, r.data(), t, 2 * Field::limbs, Field::p.data(), Field::limbs);
        return r;
    }
    /// Elements with limbs up to the largest that products may meet.
    static std::vector<Element> elements() {
        constexpr Limb unit = Limb(1) << (std::tuple_size_v<Element> == 5 ? 51 : 56);
        std::mt19937_64 random(1);
        std::vector<Element> all = {{}, Field::one()};
        // Limbs go up to 2^51 - 1 or 2^56 - 1 in the first round, and to eight times that range in
        // the second, three bits beyond the radix. The first element of each round has all limbs
        // at the maximum; every fourth one has about half of its limbs zero. With zero and one
        // that makes 42 elements.
        for (Limb bound : {unit, 8 * unit})
            for (int i = 0; i < 20; ++i) {
                Element a;
                for (Limb& limb : a)
                    limb = i == 0 ? bound - 1 : i % 4 == 0 && random() % 2 ? 0 : random() % bound;
                all.push_back(a);
            }
        return all;
    }
};
using Fields = testing::Types<Field25519, Field448>;
TYPED_TEST_SUITE(LazyFields, Fields);

TYPED_TEST(LazyFields, ProductsOfTheLargestLimbs) {
    using Field = TypeParam;
    const auto elements = this->elements();
    for (const auto& a : elements) {
        const auto x = this->value(a);
        EXPECT_EQ(this->number(a), x);
        typename Field::Element r;
        Field::sqr(r, a);
        EXPECT_EQ(this->number(r), this->product(x, x));
        Field::mulWord(r, a, 0xffffffff);
        EXPECT_EQ(this->number(r), this->product(x, {0xffffffff}));
        for (const auto& b : elements) {
            Field::mul(r, a, b);
            EXPECT_EQ(this->number(r), this->product(x, this->value(b)));
        }
    }
}

TYPED_TEST(LazyFields, SquareRootsAndInverses) {
    using Field = TypeParam;
    int squares = 0;
    for (const auto& a : this->elements()) {
        typename Field::Element square, root, inverse;
        Field::sqr(square, a);
        ASSERT_TRUE(squareRoot(Field(), root, square));
        // The root may be a or -a, so it is the squares that are compared.
        Field::sqr(root, root);
        EXPECT_EQ(this->number(root), this->number(square));
        squares += squareRoot(Field(), root, a);
        Field::invert(inverse, a);
        Field::mul(inverse, inverse, a);
        // For zero the product is zero whatever invert returns; for the rest it must be one.
        EXPECT_EQ(this->number(inverse),
                  this->number(Field::isZero(a) ? typename Field::Element{} : Field::one()));
    }
    // About half of the 42 elements should be squares; a squareRoot that accepted or refused
    // nearly everything would fall outside 11 to 31.
    EXPECT_GT(squares, 10);
    EXPECT_LT(squares, 32);
}
