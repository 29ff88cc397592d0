/*
 * Provides shifts, powers and random elements for GF(2^m), and picks the class that fits a given
 * polynomial. Both random draws fill a register first and leave it to cut to clear what lies at or
 * above the degree. makeBinaryField checks the polynomial, has withSourceOf settle its source and
 * returns the class for that source behind the common IField interface.
 */
#include "field/f2m_field.h"

#include <velkor/export.h>

using velkor::Limb, velkor::limbBits, velkor::PolynomialSource;

template <std::size_t m, PolynomialSource source>
void TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>>::modShr(const Reg& a, Word n, Reg& r) {
    // A shift by 70 is one limb and 6 bits. The cap keeps i + limbs from overflowing for a huge n,
    // whose result is 0.
    const std::size_t limbs = std::min(n / limbBits, Reg::width), shift = n % limbBits;
    const auto limb = [&](std::size_t i) { return i < Reg::width ? a[i] : 0; };
    // Upwards, so that r may be a: limb i needs only limbs from i on, not yet overwritten. Without
    // the case for shift 0 the upper limb would be shifted by its full width, which is undefined.
    for (std::size_t i = 0; i < Reg::width; ++i)
        r[i] = shift == 0 ? limb(i + limbs)
                          : limb(i + limbs) >> shift | limb(i + limbs + 1) << (limbBits - shift);
}

template <std::size_t m, PolynomialSource source>
void TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>>::pow(Element& r, const Element& a,
                                                                   const Limb* e, std::size_t n) const {
    // Starting from one makes a^0 = 1, for a = 0 too. The bits of e go from the top down: for e =
    // 5 power becomes a, a^2, then a^4 a = a^5. r is written last, so it may be a.
    Element power = Field::one();
    for (std::size_t i = velkor::bitLength(e, n); i-- > 0;) {
        field_.sqr(power, power);
        if (e[i / limbBits] >> i % limbBits & 1)
            field_.mul(power, power, a);
    }
    r = power;
}

template <std::size_t m, PolynomialSource source>
void TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>>::cut(Reg& r) const {
    // For m = 163 this is limb 2, which keeps its low 35 bits, those of x^128 to x^162.
    const std::size_t top = field_.degree() / limbBits;
    r[top] &= (Limb(1) << field_.degree() % limbBits) - 1;
    std::fill(r.limb + top + 1, r.limb + Reg::width, 0);
}

template <std::size_t m, PolynomialSource source>
int TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>>::rand(IRNG* rng, Reg& r) {
    std::fill(r.limb, r.limb + Reg::width, 0);
    // For m = 163 these are 21 bytes, or 168 bits, of which cut drops five. Nothing has to be
    // drawn again, since any bits below the degree are an element. The limbs beyond the draw are
    // zero from the fill above, and the generator's code goes back to the caller after the cut.
    const int code = velkor::draw(rng, r.limb, (m + 7) / 8);
    cut(r);
    return code;
}

template <std::size_t m, PolynomialSource source>
int TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>>::rand(Reg& r) {
    // Four draws of 16 bits push all 64 old bits out of a limb.
    for (std::size_t i = 0; i < Reg::value; ++i)
        for (int j = 0; j < 4; ++j)
            r[i] = r[i] << 16 | (Limb(::rand()) & 0xffff);
    cut(r);
    return velkor::Ok;
}

namespace velkor {

template <std::size_t m>
std::shared_ptr<IField<m>> makeBinaryField(const TBigReg<m>& f) {
    // Degree exactly m means m + 1 bits, 164 for m = 163. Without the constant term f would be
    // divisible by x and no field would come of it. Passing both tests does not prove f
    // irreducible.
    if (bitLength(f.limb, TBigReg<m>::width) != m + 1 || f[0] % 2 == 0)
        return nullptr;
    // The source comes as an object whose type carries the constant, so it can serve as a template
    // argument. The return type is spelled out because each source makes a different class.
    return withSourceOf<fromDSTU4145, fromFIPS186>(f, [&f](auto source) -> std::shared_ptr<IField<m>> {
        return std::make_shared<TF2mField<m, TPolynomialReducer<m, source>, TBigPoly<m>>>(f);
    });
}

template std::shared_ptr<IField<163>> makeBinaryField<163>(const TBigReg<163>&);
template std::shared_ptr<IField<167>> makeBinaryField<167>(const TBigReg<167>&);
template std::shared_ptr<IField<173>> makeBinaryField<173>(const TBigReg<173>&);
template std::shared_ptr<IField<179>> makeBinaryField<179>(const TBigReg<179>&);
template std::shared_ptr<IField<191>> makeBinaryField<191>(const TBigReg<191>&);
template std::shared_ptr<IField<233>> makeBinaryField<233>(const TBigReg<233>&);
template std::shared_ptr<IField<257>> makeBinaryField<257>(const TBigReg<257>&);
template std::shared_ptr<IField<283>> makeBinaryField<283>(const TBigReg<283>&);
template std::shared_ptr<IField<307>> makeBinaryField<307>(const TBigReg<307>&);
template std::shared_ptr<IField<367>> makeBinaryField<367>(const TBigReg<367>&);
template std::shared_ptr<IField<409>> makeBinaryField<409>(const TBigReg<409>&);
template std::shared_ptr<IField<431>> makeBinaryField<431>(const TBigReg<431>&);
template std::shared_ptr<IField<571>> makeBinaryField<571>(const TBigReg<571>&);

} // namespace velkor

// These stand below the member definitions because an explicit instantiation covers only members
// defined by then.
template class VELKOR_API TF2mField<163, TPolynomialReducer<163, velkor::fromDSTU4145>, TBigPoly<163>>;
template class VELKOR_API TF2mField<167, TPolynomialReducer<167, velkor::fromDSTU4145>, TBigPoly<167>>;
template class VELKOR_API TF2mField<173, TPolynomialReducer<173, velkor::fromDSTU4145>, TBigPoly<173>>;
template class VELKOR_API TF2mField<179, TPolynomialReducer<179, velkor::fromDSTU4145>, TBigPoly<179>>;
template class VELKOR_API TF2mField<191, TPolynomialReducer<191, velkor::fromDSTU4145>, TBigPoly<191>>;
template class VELKOR_API TF2mField<233, TPolynomialReducer<233, velkor::fromDSTU4145>, TBigPoly<233>>;
template class VELKOR_API TF2mField<257, TPolynomialReducer<257, velkor::fromDSTU4145>, TBigPoly<257>>;
template class VELKOR_API TF2mField<307, TPolynomialReducer<307, velkor::fromDSTU4145>, TBigPoly<307>>;
template class VELKOR_API TF2mField<367, TPolynomialReducer<367, velkor::fromDSTU4145>, TBigPoly<367>>;
template class VELKOR_API TF2mField<431, TPolynomialReducer<431, velkor::fromDSTU4145>, TBigPoly<431>>;

template class VELKOR_API TF2mField<163, TPolynomialReducer<163, velkor::fromFIPS186>, TBigPoly<163>>;
template class VELKOR_API TF2mField<233, TPolynomialReducer<233, velkor::fromFIPS186>, TBigPoly<233>>;
template class VELKOR_API TF2mField<283, TPolynomialReducer<283, velkor::fromFIPS186>, TBigPoly<283>>;
template class VELKOR_API TF2mField<409, TPolynomialReducer<409, velkor::fromFIPS186>, TBigPoly<409>>;
template class VELKOR_API TF2mField<571, TPolynomialReducer<571, velkor::fromFIPS186>, TBigPoly<571>>;

// Degrees 129 and 513 have this source alone and no makeBinaryField above.
template class VELKOR_API TF2mField<129, TPolynomialReducer<129, velkor::fromDSTU7624>, TBigPoly<129>>;
template class VELKOR_API TF2mField<257, TPolynomialReducer<257, velkor::fromDSTU7624>, TBigPoly<257>>;
template class VELKOR_API TF2mField<513, TPolynomialReducer<513, velkor::fromDSTU7624>, TBigPoly<513>>;

// The same degrees as those of makeBinaryField.
template class VELKOR_API TF2mField<163, TPolynomialReducer<163, velkor::fromCaller>, TBigPoly<163>>;
template class VELKOR_API TF2mField<167, TPolynomialReducer<167, velkor::fromCaller>, TBigPoly<167>>;
template class VELKOR_API TF2mField<173, TPolynomialReducer<173, velkor::fromCaller>, TBigPoly<173>>;
template class VELKOR_API TF2mField<179, TPolynomialReducer<179, velkor::fromCaller>, TBigPoly<179>>;
template class VELKOR_API TF2mField<191, TPolynomialReducer<191, velkor::fromCaller>, TBigPoly<191>>;
template class VELKOR_API TF2mField<233, TPolynomialReducer<233, velkor::fromCaller>, TBigPoly<233>>;
template class VELKOR_API TF2mField<257, TPolynomialReducer<257, velkor::fromCaller>, TBigPoly<257>>;
template class VELKOR_API TF2mField<283, TPolynomialReducer<283, velkor::fromCaller>, TBigPoly<283>>;
template class VELKOR_API TF2mField<307, TPolynomialReducer<307, velkor::fromCaller>, TBigPoly<307>>;
template class VELKOR_API TF2mField<367, TPolynomialReducer<367, velkor::fromCaller>, TBigPoly<367>>;
template class VELKOR_API TF2mField<409, TPolynomialReducer<409, velkor::fromCaller>, TBigPoly<409>>;
template class VELKOR_API TF2mField<431, TPolynomialReducer<431, velkor::fromCaller>, TBigPoly<431>>;
template class VELKOR_API TF2mField<571, TPolynomialReducer<571, velkor::fromCaller>, TBigPoly<571>>;
