#include <velkor/bignum.h>

#include <algorithm>
#include <string.h>
#include <typeinfo>
#include <utility>

#include "bignum/barrett.h"
#include "bignum/division.h"
#include "bignum/encoding.h"
#include "bignum/montgomery.h"
#include "bignum/register.h"
#include "common/draw.h"
#include "common/object.h"

using namespace velkor;

namespace velkor {

/// Numbers of every size, on a register of the derived class: n value limbs, the carry limb and, after a
/// multiplication or a long load, the upper half of a double-width value. Whatever else writes a number
/// clears that half.
class Number : public Object<IBigNum> {
public:
    Number(Limb* limbs, std::size_t n, std::size_t size) : x_(limbs), n_(n), size_(size) {}

    void Zero() override { setWord(0); }
    bool IsZero() const override { return isZero(x_, n_ + 1); }
    void One() override { setWord(1); }
    bool IsOne() const override { return x_[0] == 1 && isZero(x_ + 1, n_); }
    bool IsEven() const override { return x_[0] % 2 == 0; }
    int MSB() const override { return int(bitLength(x_, n_ + 1)) - 1; }
    int LSB() const override;
    int GetBit(std::size_t bit) const override {
        return bit > 64 * n_ ? -1 : int(x_[bit / 64] >> bit % 64 & 1);
    }
    void SetBit(std::size_t bit) override {
        if (bit / 64 < size_)
            x_[bit / 64] |= Limb(1) << bit % 64;
    }
    void ClearBit(std::size_t bit) override {
        if (bit / 64 < size_)
            x_[bit / 64] &= ~(Limb(1) << bit % 64);
    }

    bool FromString(const char* text, std::size_t radix, bool bigEndian) override {
        return read(text, radix, bigEndian);
    }
    bool ToString(char* text, std::size_t& len, std::size_t radix) const override {
        return toText(x_, n_ + 1, text, len, radix);
    }
    bool FromString(const wchar_t* text, std::size_t radix, bool bigEndian) override {
        return read(text, radix, bigEndian);
    }
    bool ToString(wchar_t* text, std::size_t& len, std::size_t radix) const override {
        return toText(x_, n_ + 1, text, len, radix);
    }
    int Load(const unsigned char* bytes, std::size_t len) override;
    int Save(unsigned char* bytes, std::size_t& len) const override;
    std::size_t GetBitSize() const override { return 64 * n_; }

    void Add(IBigNum& result, const IBigNum& b) const override;
    void Inc() override { addWord(x_, x_, 1, n_ + 1), clearUpper(); }
    void Sub(IBigNum& result, const IBigNum& b) const override;
    void Dec() override { subWord(x_, x_, 1, n_ + 1), clearUpper(); }
    void Mul(IBigNum& result, const IBigNum& b) const override;
    void Sqr(IBigNum& result) const override { Mul(result, *this); }
    void Shl(std::size_t count) override { shiftLeft(x_, x_, count, n_ + 1), clearUpper(); }
    void Shr(std::size_t count) override { shiftRight(x_, x_, count, n_ + 1), clearUpper(); }
    int Cmp(const IBigNum& b) const override { return compare(x_, same(b).x_, n_ + 1); }
    void Mod(const IBigNum& m) override;
    void Pow(IBigNum& result, const IBigNum& e, const IBigNum& m) const override;
    int Rand(IRNG* rng, std::size_t len) override;
    int Mov(IBigNum& to) override;
    int ClearUpperBits(std::size_t top) override;

private:
    /// The other number of an operation, which must be of the same size.
    const Number& same(const IBigNum& other) const {
        const auto& number = dynamic_cast<const Number&>(other);
        if (number.n_ != n_)
            throw std::bad_cast();
        return number;
    }
    Number& same(IBigNum& other) const { return const_cast<Number&>(same(std::as_const(other))); }

    /// Sets the lowest limbs and clears the others.
    void set(const Limb* limbs, std::size_t count) {
        std::copy_n(limbs, count, x_);
        std::fill(x_ + count, x_ + size_, 0);
    }
    void setWord(Limb word) { set(&word, 1); }
    void clearUpper() { std::fill(x_ + n_ + 1, x_ + size_, 0); }

    template <class C>
    bool read(const C* text, std::size_t radix, bool bigEndian) {
        const bool whole = fromText(x_, n_, text, radix);
        if (!bigEndian)
            reverseBytes(x_, n_);
        std::fill(x_ + n_, x_ + size_, 0);
        return whole;
    }

    Limb* x_;
    std::size_t n_, size_; ///< value limbs, all limbs
};

int Number::LSB() const {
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
    divide(nullptr, x_, x_, 2 * n_ + 1, modulus.x_, n_ + 1);
    clearUpper();
}

void Number::Pow(IBigNum& result, const IBigNum& e, const IBigNum& m) const {
    Number& r = same(result);
    const Number &exponent = same(e), &modulus = same(m);
    if (exponent.IsZero())
        return r.One();
    const std::size_t k = limbsFor(std::size_t(modulus.MSB() + 1));
    if (k == 0)
        return;
    const std::size_t eBits = std::size_t(exponent.MSB() + 1);
    Limb base[k], x[k];
    divide(nullptr, base, x_, n_, modulus.x_, k);
    if (modulus.IsEven())
        barrettPower(x, base, exponent.x_, eBits, modulus.x_, k);
    else
        power(x, base, exponent.x_, limbsFor(eBits), modulus.x_, k);
    r.set(x, k);
}

int Number::Rand(IRNG* rng, std::size_t len) {
    if (!rng)
        return ErrNullPointer;
    if (rng->IsInit() != Ok)
        return ErrNotInitialised;
    if (len > 8 * size_)
        return ErrBadLength;
    if (len == 0)
        return Ok;
    unsigned char bytes[8 * registerLimbs(16384)];
    const int code = draw(rng, bytes, len);
    if (code == Ok)
        memcpy(x_, bytes, len);
    wipe(bytes, len);
    return code;
}

int Number::Mov(IBigNum& to) {
    same(to).set(x_, n_ + 1);
    return Ok;
}

int Number::ClearUpperBits(std::size_t top) {
    if (top <= 64 * n_) {
        x_[top / 64] &= ~Limb(0) >> (63 - top % 64);
        std::fill(x_ + top / 64 + 1, x_ + size_, 0);
    }
    return Ok;
}

} // namespace velkor

template <std::size_t N>
class VELKOR_API CBigNum final : public Number {
public:
    CBigNum() : Number(m_reg.limb, m_reg.value, m_reg.size) {}

private:
    TBigReg<N> m_reg = {};
};

int createBigNum(std::size_t bits, IBigNum** ppNumber) {
    if (!ppNumber)
        return ErrNullPointer;
    *ppNumber = nullptr;
    int code = ErrBadKeySize;
    auto tryAll = [&]<std::size_t... N>(std::index_sequence<N...>) {
        (void)((limbsFor(bits) == N / 64 && (code = create<CBigNum<N>>(ppNumber), true)) || ...);
    };
    tryAll(std::index_sequence<64, 128, 192, 256, 320, 384, 448, 512, 1024, 1536, 2048, 3072, 3584, 3840,
                               4096, 7168, 8192, 15360, 16384>());
    return code;
}
