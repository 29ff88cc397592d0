/*
 * Supplies the arithmetic in which the three signature schemes differ, along with the drawing and
 * loading of numbers they share. When signing, readDigest gives e, firstNumber makes r from the x
 * of a random point, and secondNumber joins them with the key to make s. When verifying, factors
 * turns r and s into the two multipliers that lead back to that point. Range tests and new draws
 * are left to the callers.
 */
#include "ecc/schemes.h"

#include <algorithm>
#include <iterator>

#include "common/draw.h"
#include "common/memory.h"

namespace velkor {
namespace {

std::size_t bytesFor(std::size_t bits) { return (bits + 7) / 8; }

} // namespace

int drawNumber(IRNG* rng, CurveNumber& r, std::size_t bytes, std::size_t bits) {
    // Limbs beyond the drawn bytes must be zero, or comparisons over the whole number would go
    // wrong.
    r = {};
    const int code = draw(rng, r.limb, bytes);
    r.truncate(bits);
    return code;
}

int loadKey(CurveNumber& d, const void* data, std::size_t len, std::size_t bits,
            const IECSystemParams& params, bool (*isKey)(const OrderField&, const CurveNumber&)) {
    if (!data)
        return ErrNullPointer;
    // Up to twice the curve's size is taken, 64 bytes on a 256-bit curve, so that zero padding
    // passes.
    if (len > 2 * sizeof(Limb) * limbsFor(params.bits))
        return ErrBadLength;
    Limb value[2 * CurveNumber::size] = {};
    WipeAtExit guard(value);
    memcpy(value, data, len);
    memcpy(&d, value, sizeof d);
    // Tests the full buffer, not just d, so nonzero bytes beyond d are refused, not dropped.
    if (len > 0 && !exceeds(value, std::size(value), bits) && (!isKey || isKey(params.order, d)))
        return Ok;
    wipe(d);
    return ErrBadPrivateKey;
}

int ECDSA::drawKey(IRNG* rng, const IECSystemParams& params, Number& d) {
    const OrderField& order = params.order;
    const int code = drawNumber(rng, d, bytesFor(params.bits), order.bits());
    // invert needs a reduced operand. Modulo 13, a drawn 15 becomes 2 and the key 7. Zero stays
    // zero, and Generate draws again.
    order.reduce(d, d);
    order.invert(d, d); // no safer, but whoever replays random bytes expects this key
    return code;
}

int ECDSA::readDigest(const IECSystemParams& params, const void* digest, std::size_t len, Number& e) {
    // The last bytes of the digest are its top ones.
    const std::size_t bits = params.order.bits();
    // A 64-byte digest with a 256-bit order keeps its last 32 bytes; 66 bytes with a 521-bit order
    // leave a surplus of 7 bits to shift out.
    const std::size_t bytes = std::min(len, bytesFor(bits));
    const std::size_t surplus = 8 * bytes > bits ? 8 * bytes - bits : 0;
    e = {};
    memcpy(e.limb, static_cast<const unsigned char*>(digest) + (len - bytes), bytes);
    // Without surplus the left shift would be by a full limb, which is undefined.
    if (surplus > 0)
        for (std::size_t i = 0; i < Number::size; ++i)
            e.limb[i] =
                e.limb[i] >> surplus | (i + 1 < Number::size ? e.limb[i + 1] << (limbBits - surplus) : 0);
    params.order.reduce(e, e);
    return Ok;
}

void ECDSA::firstNumber(const IECSystemParams& params, const Number&, const Number& x, Number& r) {
    params.order.reduce(r, x);
}

void ECDSA::secondNumber(const OrderField& order, const Number& k, const Number& e, const Number& d,
                         const Number& r, Number& s) {
    Number inverse;
    WipeAtExit guard(inverse);
    order.invert(inverse, k);
    order.mul(s, r, d);
    order.add(s, s, e);
    order.mul(s, s, inverse);
}

// Undoes s = (rd + e)/k. Modulo 13 with d = 3, k = 4, e = 5 and r = 2, s is 6; then w = 11, u = 3,
// v = 9, and u + vd = 30 gives back k = 4.
void ECDSA::factors(const OrderField& order, const Number& e, const Number& r, const Number& s, Number& u,
                    Number& v) {
    Number w;
    order.invert(w, s);
    order.mul(u, w, e);
    order.mul(v, w, r);
}

int ECGDSA::readDigest(const IECSystemParams& params, const void* digest, std::size_t len, Number& e) {
    Limb number[2 * Number::size] = {};
    if (len > 2 * sizeof(Limb) * limbsFor(params.bits))
        return ErrBadLength;
    memcpy(number, digest, len);
    // Unlike ECDSA, the whole digest counts as one number and is reduced, with no bits cut off.
    params.order.reduce(e, number, std::size(number));
    return Ok;
}

void ECGDSA::secondNumber(const OrderField& order, const Number& k, const Number& e, const Number& d,
                          const Number& r, Number& s) {
    order.mul(s, k, r);
    order.sub(s, s, e);
    order.mul(s, s, d);
}

void ECGDSA::factors(const OrderField& order, const Number& e, const Number& r, const Number& s, Number& u,
                     Number& v) {
    Number w;
    order.invert(w, r);
    order.mul(u, w, e);
    order.mul(v, w, s);
}

int DSTU4145::createPreSignature(IPreSignature** ppPreSignature) {
    if (!ppPreSignature)
        return ErrNullPointer;
    *ppPreSignature = nullptr;
    return Ok;
}

int DSTU4145::drawKey(IRNG* rng, const IECSystemParams& params, Number& d) {
    const OrderField& order = params.order;
    // One bit less than n has, so the number is below n and needs no reduction. The inverse may
    // have that bit again, hence the second truncation.
    const int code = drawNumber(rng, d, bytesFor(params.bits), order.bits() - 1);
    order.invert(d, d); // as above
    d.truncate(order.bits() - 1);
    return code;
}

int DSTU4145::readDigest(const IECSystemParams& params, const void* digest, std::size_t len, Number& e) {
    e = {};
    memcpy(e.limb, digest, std::min(len, bytesFor(params.bits)));
    e.truncate(params.bits);
    // A zero digest becomes 1, since a zero factor would make r zero for every k.
    e.limb[0] |= Limb(e.isZero());
    return Ok;
}

void DSTU4145::firstNumber(const IECSystemParams& params, const Number& e, const Number& x, Number& r) {
    params.mulCoordinates(r, e, x);
    // Cutting r to one bit less than n keeps it below n, as secondNumber requires of its operands.
    r.truncate(params.order.bits() - 1);
}

void DSTU4145::secondNumber(const OrderField& order, const Number& k, const Number&, const Number& d,
                            const Number& r, Number& s) {
    order.mul(s, r, d);
    order.add(s, s, k);
}

} // namespace velkor
