#include "exported/binary_field.h"

#include <stdlib.h>

#include "common/draw.h"

namespace velkor {

template <std::size_t m>
void PolynomialField<m>::cut(Reg& r) const {
    const std::size_t top = field_.degree() / limbBits;
    r[top] &= (Limb(1) << field_.degree() % limbBits) - 1;
    std::fill(r.limb + top + 1, r.limb + Reg::width, 0);
}

template <std::size_t m>
int PolynomialField<m>::rand(IRNG* rng, Reg& r) {
    std::fill(r.limb, r.limb + Reg::width, 0);
    const int code = draw(rng, r.limb, (m + 7) / 8);
    cut(r);
    return code;
}

template <std::size_t m>
int PolynomialField<m>::rand(Reg& r) {
    for (std::size_t i = 0; i < Reg::value; ++i)
        for (int j = 0; j < 4; ++j)
            r[i] = r[i] << 16 | (Limb(::rand()) & 0xffff);
    cut(r);
    return Ok;
}

} // namespace velkor

#define VELKOR_BINARY_FIELD(m, source)                                                                       \
    template class TF2mField<m, TPolynomialReducer<m, velkor::from##source>, TBigPoly<m>>;
VELKOR_BINARY_FIELDS(VELKOR_BINARY_FIELD)
