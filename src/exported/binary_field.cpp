#include "exported/binary_field.h"

#include <stdlib.h>

#include "common/draw.h"

using namespace velkor;

template <std::size_t m, class Reducer, class Number>
void TF2mField<m, Reducer, Number>::modPow(const Reg& a, const Reg& e, Reg& r) {
    const Field field = this->field();
    const Element base = load(a);
    Element power = Field::one();
    for (std::size_t i = bitLength(e.limb, Reg::width); i-- > 0;) {
        field.sqr(power, power);
        if (e[i / limbBits] >> i % limbBits & 1)
            field.mul(power, power, base);
    }
    store(r, power);
}

template <std::size_t m, class Reducer, class Number>
int TF2mField<m, Reducer, Number>::rand(IRNG* rng, Reg& r) {
    std::fill_n(r.limb, Reg::width, 0);
    const int code = draw(rng, r.limb, (m + 7) / 8);
    cut(r);
    return code;
}

template <std::size_t m, class Reducer, class Number>
int TF2mField<m, Reducer, Number>::rand(Reg& r) {
    for (std::size_t i = 0; i < Reg::value; ++i)
        for (int j = 0; j < 4; ++j)
            r[i] = r[i] << 16 | (Limb(::rand()) & 0xffff);
    cut(r);
    return Ok;
}

#define VELKOR_BINARY_FIELD(m, source)                                                                       \
    template class TPolynomialReducer<m, from##source>;                                                      \
    template class TF2mField<m, TPolynomialReducer<m, from##source>, TBigPoly<m>>;
VELKOR_BINARY_FIELDS(VELKOR_BINARY_FIELD)
