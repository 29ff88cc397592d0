/*
 * Implements the longer operations of Number. Each checks its operands through same, works on the
 * limbs directly or in local arrays, and leaves the limbs above the result cleared. Mul fills the
 * double width, which Mod then brings back below the modulus.
 */
#include "ring/number.h"

#include <string.h>

#include "bignum/barrett.h"
#include "bignum/division.h"
#include "bignum/montgomery.h"
#include "bignum/register.h"
#include "common/draw.h"
#include "common/stack.h"

namespace velkor {

int Number::LSB() const {
    // Runs up to and including the carry limb. With limbs 0 and 8 the answer is 64 + 3 = 67.
    for (std::size_t i = 0; i <= n_; ++i)
        if (x_[i] != 0)
            return int(64 * i) + __builtin_ctzl(x_[i]);
    return -1;
}

int Number::Load(const unsigned char* bytes, std::size_t len) {
    if (!bytes)
        return ErrNullPointer;
    if (len > 16 * n_)
        return ErrBadLength;
    setWord(0);
    memcpy(x_, bytes, len);
    return Ok;
}

int Number::Save(unsigned char* bytes, std::size_t& len) const {
    const std::size_t room = len;
    // The length is set before the checks, so a call with null bytes asks for the size: 32 when n_
    // is 4.
    len = 8 * n_;
    if (!bytes)
        return ErrNullPointer;
    if (room < len)
        return ErrBadLength;
    memcpy(bytes, x_, len);
    return Ok;
}

void Number::Add(IBigNum& result, const IBigNum& b) const {
    Number& r = same(result);
    add(r.x_, x_, same(b).x_, n_ + 1);
    r.clearUpper();
}

void Number::Sub(IBigNum& result, const IBigNum& b) const {
    Number& r = same(result);
    sub(r.x_, x_, same(b).x_, n_ + 1);
    r.clearUpper();
}

void Number::Mul(IBigNum& result, const IBigNum& b) const {
    Number& r = same(result);
    const Number& factor = same(b);
    // A local product lets the result be either operand.
    Limb product[2 * n_];
    if (&factor == this)
        sqr(product, x_, n_);
    else
        mul(product, x_, factor.x_, n_);
    r.set(product, 2 * n_);
}

void Number::Mod(const IBigNum& m) {
    const Number& modulus = same(m);
    if (modulus.IsZero())
        return;
    // The dividend has 2 n_ + 1 limbs so that a whole product can be reduced in place.
    divide(nullptr, x_, x_, 2 * n_ + 1, modulus.x_, n_ + 1);
    clearUpper();
}

void Number::Pow(IBigNum& result, const IBigNum& e, const IBigNum& m) const {
    Number& r = same(result);
    const Number &exponent = same(e), &modulus = same(m);
    if (exponent.IsZero())
        return r.One();
    // Works on as many limbs as the modulus fills, not on the whole register. A zero modulus gives
    // 0 limbs and leaves the result as it was.
    const std::size_t k = limbsFor(std::size_t(modulus.MSB() + 1));
    if (k == 0)
        return;
    const std::size_t eBits = std::size_t(exponent.MSB() + 1);
    sealed([&] {
        Limb base[k], x[k];
        divide(nullptr, base, x_, n_, modulus.x_, k);
        // Montgomery arithmetic needs an odd modulus, so even ones go through Barrett reduction.
        if (modulus.IsEven())
            barrettPower(x, base, exponent.x_, eBits, modulus.x_, k);
        else
            power(x, base, exponent.x_, limbsFor(eBits), modulus.x_, k);
        r.set(x, k);
    });
}

int Number::Rand(IRNG* rng, std::size_t len) {
    if (!rng)
        return ErrNullPointer;
    if (!isReady(rng))
        return ErrNotInitialised;
    if (len > 8 * size_)
        return ErrBadLength;
    if (len == 0)
        return Ok;
    // Drawn aside, so that a failing generator leaves the number unchanged. The register must not
    // exceed registerLimbs(16384) limbs, or the longest draw would not fit.
    unsigned char bytes[8 * registerLimbs(16384)];
    const int code = draw(rng, bytes, len);
    if (code == Ok) {
        clearUpper();
        memcpy(x_, bytes, len);
    }
    wipe(bytes, len);
    return code;
}

int Number::Mov(IBigNum& to) {
    same(to).set(x_, n_ + 1);
    return Ok;
}

int Number::ClearUpperBits(std::size_t top) {
    if (top <= 64 * n_) {
        // Bit top itself stays. For top = 69 the shift is 58, which keeps the lowest six bits of
        // limb 1, bits 64 to 69.
        x_[top / 64] &= ~Limb(0) >> (63 - top % 64);
        std::fill(x_ + top / 64 + 1, x_ + size_, 0);
    }
    return Ok;
}

} // namespace velkor
