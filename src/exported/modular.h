#pragma once

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "bignum/barrett.h"
#include "bignum/modular.h"
#include "bignum/montgomery.h"
#include "bignum/random.h"
#include "common/memory.h"
#include "exported/number.h"

namespace velkor {

/// The arithmetic modulo getModule() that the interfaces of fields and rings have in common. Operations write
/// the single width of their result. Time depends on the exponent of a power.
template <std::size_t N, class Interface>
class ModularArithmetic : public Interface {
public:
    using Reg = TBigReg<N>;
    using Word = unsigned long;

    void modMul(const Reg& a, const Reg& b, Reg& r) override {
        Reg product;
        WipeAtExit wipeProduct(product);
        mul(product.limb, a.limb, b.limb, Reg::value, threads_);
        this->modReduce(product, r);
    }
    void modMul(const Reg& a, Word w, Reg& r) override { modMul(a, word(w), r); }
    void modSqr(const Reg& a, Reg& r) override {
        Reg square;
        WipeAtExit wipeSquare(square);
        mul(square.limb, a.limb, a.limb, Reg::value, threads_);
        this->modReduce(square, r);
    }

    void modShl(const Reg& a, Word n, Reg& r) override {
        Reg factor;
        modPow(word(2), n, factor);
        modMul(a, factor, r);
    }
    void modShr(const Reg& a, Word n, Reg& r) override { shiftRight(r.limb, a.limb, n, Reg::width); }
    void modShl(const Reg& a, Reg& r) override { modAdd(a, a, r); }
    void modShr(const Reg& a, Reg& r) override { modShr(a, 1, r); }

    void modAdd(const Reg& a, const Reg& b, Reg& r) override {
        addMod(r.limb, a.limb, b.limb, modulus(), Reg::width);
    }
    void modAdd(const Reg& a, Word w, Reg& r) override { modAdd(a, word(w), r); }
    void modSelfAdd(const Reg& a, Reg& r) override { modAdd(r, a, r); }
    void modSelfAdd(Word w, Reg& r) override { modAdd(r, word(w), r); }
    void modSub(const Reg& a, const Reg& b, Reg& r) override {
        subMod(r.limb, a.limb, b.limb, modulus(), Reg::width);
    }
    void modSub(const Reg& a, Word w, Reg& r) override { modSub(a, word(w), r); }
    void modSelfSub(const Reg& a, Reg& r) override { modSub(r, a, r); }
    void modSelfSub(Word w, Reg& r) override { modSub(r, word(w), r); }

    void modPow(const Reg& a, const Reg& e, Reg& r) override {
        const std::size_t bits = bitLength(e.limb, Reg::width);
        Reg x = bits == 0 ? word(1) : a;
        WipeAtExit wipeX(x);
        if (bits > 1) {
            std::fill(x.limb + Reg::value, std::end(x.limb), 0);
            this->modReduce(x, x);
            if (modulus()[0] % 2 == 1)
                power(x.limb, x.limb, e.limb, limbsFor(bits), modulus(), Reg::value);
            else
                barrettPower(x.limb, x.limb, e.limb, bits, modulus(), limbsFor(this->getModuleBitSize()));
        }
        std::copy_n(x.limb, Reg::width, r.limb);
    }
    void modPow(const Reg& a, Word e, Reg& r) override { modPow(a, word(e), r); }

protected:
    /// Up to so many threads share a product, where that pays.
    explicit ModularArithmetic(std::size_t threads = 1) : threads_(threads) {}

    const Limb* modulus() { return this->getModule().limb; }
    static Reg word(Word w) {
        Reg x{};
        x[0] = w;
        return x;
    }
    /// One draw of all value limbs, cut to the length of the modulus, which is subtracted once if needed.
    int random(IRNG* rng, Reg& r) {
        Reg x{};
        WipeAtExit wipeX(x);
        const int code = draw(rng, x.limb, (N + 7) / 8);
        cutBelow(x.limb, modulus(), Reg::width);
        std::copy_n(x.limb, Reg::width, r.limb);
        return code;
    }
    void randomPublic(Reg& r) {
        for (std::size_t i = 0; i < Reg::value; ++i) {
            r[i] = 0;
            for (int part = 0; part < 4; ++part)
                r[i] = r[i] << 16 | Word(std::rand());
        }
        cutBelow(r.limb, modulus(), Reg::width);
    }

private:
    const std::size_t threads_;
};

} // namespace velkor
