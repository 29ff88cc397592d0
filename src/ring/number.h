/*
 * Fixed-size big-number arithmetic behind IBigNum, on limbs that a derived class supplies. Short
 * operations are written here as calls to the limb functions over n_ + 1 limbs, so that a carry
 * has room; same first makes sure that both numbers have one size. Of all the operations only Mod
 * reads the upper half, so a product has to be reduced before it is compared, tested, shifted or
 * turned into text.
 */
#pragma once

#include <algorithm>
#include <typeinfo>
#include <utility>

#include <velkor/bignum.h>

#include "bignum/encoding.h"
#include "bignum/limbs.h"
#include "common/object.h"

namespace velkor {

/// Numbers of every size, on a register of the derived class: n value limbs, the carry limb and, after a
/// multiplication or a long load or draw, the upper half of a double-width value. Whatever else writes a
/// number clears that half.
class Number : public Object<IBigNum> {
public:
    // Keeps the pointer without owning or clearing the limbs, which must outlive the number. Mod
    // needs a size of at least 2 n + 1.
    Number(Limb* limbs, std::size_t n, std::size_t size) : x_(limbs), n_(n), size_(size) {}

    void Zero() override { setWord(0); }
    bool IsZero() const override { return isZero(x_, n_ + 1); }
    void One() override { setWord(1); }
    bool IsOne() const override { return x_[0] == 1 && isZero(x_ + 1, n_); }
    bool IsEven() const override { return x_[0] % 2 == 0; }
    // Zero has a bit length of 0 and so gives -1.
    int MSB() const override { return int(bitLength(x_, n_ + 1)) - 1; }
    int LSB() const override;
    int GetBit(std::size_t bit) const override {
        // The last readable bit is the lowest of the carry limb: with n_ = 4, bit 256 is read and
        // 257 gives -1.
        return bit > 64 * n_ ? -1 : int(x_[bit / 64] >> bit % 64 & 1);
    }
    void SetBit(std::size_t bit) override {
        // A bit beyond the carry limb is ignored, but the upper half is cleared all the same.
        if (bit / 64 <= n_)
            x_[bit / 64] |= Limb(1) << bit % 64;
        clearUpper();
    }
    void ClearBit(std::size_t bit) override {
        if (bit / 64 <= n_)
            x_[bit / 64] &= ~(Limb(1) << bit % 64);
        clearUpper();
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
    // Mul recognises its own object by address and takes the squaring path.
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
        // The cast to a reference throws std::bad_cast for another implementation, the same
        // exception as for another size below.
        const auto& number = dynamic_cast<const Number&>(other);
        if (number.n_ != n_)
            throw std::bad_cast();
        return number;
    }
    // Casting const away is sound here because the argument came in as non-const.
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
        // The reversal covers all n_ limbs, not just the digits given, so a short text read this
        // way lands in the top bytes.
        if (!bigEndian)
            reverseBytes(x_, n_);
        // Text fills the value limbs alone. The rest is cleared even when the reading fails, so
        // the old value is lost either way.
        std::fill(x_ + n_, x_ + size_, 0);
        return whole;
    }

    Limb* x_;
    std::size_t n_, size_; ///< value limbs, all limbs
};

} // namespace velkor
