#pragma once

#include "field/lazy_field.h"

namespace velkor {

/// GF(2^448 - 2^224 - 1).
class Field448 : public LazyField<Field448, 8, 56> {
public:
    static constexpr std::array<Limb, limbs> p = {~Limb(0), ~Limb(0), ~Limb(0), ~(Limb(1) << 32),
                                                  ~Limb(0), ~Limb(0), ~Limb(0)};

    static void mul(Element& r, const Element& x, const Element& y) {
        const Half s = halves(x), t = halves(y);
        combine(r, Product{x.data(), y.data()}, Product{x.data() + 4, y.data() + 4},
                Product{s.data(), t.data()});
    }
    static void sqr(Element& r, const Element& x) {
        const Half s = halves(x);
        combine(r, Square(x.data()), Square(x.data() + 4), Square(s.data()));
    }
    /// r = xw for a number w of at most 32 bits.
    static void mulWord(Element& r, const Element& x, Limb w) {
        Carry low, high;
#pragma GCC unroll 4
        for (std::size_t k = 0; k < 4; ++k) {
            r[k] = low(wide(x[k], w));
            r[k + 4] = high(wide(x[k + 4], w));
        }
        fold(r, low, high);
    }

private:
    using Half = std::array<Limb, 4>;

    static Half halves(const Element& x) { return {x[0] + x[4], x[1] + x[5], x[2] + x[6], x[3] + x[7]}; }

    /// The columns 0 to 7 of a product of two halves.
    struct Product {
        const Limb *x, *y;

        DoubleLimb operator()(std::size_t k) const {
            DoubleLimb sum = 0;
#pragma GCC unroll 4
            for (std::size_t i = 0; i < 4; ++i)
                if (i <= k && k < i + 4)
                    sum += wide(x[i], y[k - i]);
            return sum;
        }
    };
    struct Square {
        explicit Square(const Limb* half) : x(half), twice{2 * x[0], 2 * x[1], 2 * x[2]} {}
        const Limb* x;
        Limb twice[3];

        DoubleLimb operator()(std::size_t k) const {
            DoubleLimb sum = k % 2 == 0 && k < 8 ? wide(x[k / 2], x[k / 2]) : 0;
#pragma GCC unroll 3
            for (std::size_t i = 0; i < 3; ++i)
                if (2 * i < k && k < i + 4)
                    sum += wide(twice[i], x[k - i]);
            return sum;
        }
    };

    /// With w = 2^224, w^2 = w + 1, x = a + bw and y = c + dw (Karatsuba's way):
    /// xy = ac + bd + ((a + b)(c + d) - ac) w.
    /// The upper four columns of each product count w more and so fold once again.
    template <class Columns>
    [[gnu::always_inline]] static void combine(Element& r, const Columns& ac, const Columns& bd,
                                               const Columns& sum) {
        Carry low, high;
        Limb t[8];
#pragma GCC unroll 4
        for (std::size_t k = 0; k < 4; ++k) {
            const DoubleLimb first = ac(k), upper = sum(k + 4);
            t[k] = low(first + bd(k) + upper - ac(k + 4));
            t[k + 4] = high(sum(k) - first + bd(k + 4) + upper);
        }
        r = {t[0], t[1], t[2], t[3], t[4], t[5], t[6], t[7]};
        fold(r, low, high);
    }

    static void fold(Element& r, Carry& low, Carry& high) {
        low.rest += high.rest;
        r[0] = high(r[0]);
        r[4] = low(r[4]);
        r[1] += Limb(high.rest);
        r[5] += Limb(low.rest);
    }
};

} // namespace velkor
