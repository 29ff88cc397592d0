#pragma once

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "bignum/barrett.h"
#include "bignum/modular.h"
#include "bignum/montgomery.h"
#include "bignum/random.h"
#include "common/memory.h"
#include "exported/field.h"

/// What prime fields and rings compute alike. Their classes have the operations as members of their own
/// (modular_members.inc), for programs link to these by the name of the class.
namespace velkor {

template <std::size_t N>
TBigReg<N> wordRegister(unsigned long w) {
    TBigReg<N> r{};
    r[0] = w;
    return r;
}

/// r = a^e, which is 1 for e = 0. Writes the single width of r. Time depends on the exponent.
template <std::size_t N>
void modularPower(IResidues<N>& residues, const TBigReg<N>& a, const TBigReg<N>& e, TBigReg<N>& r) {
    using Reg = TBigReg<N>;
    const Limb* const modulus = residues.getModule().limb;
    const std::size_t bits = bitLength(e.limb, Reg::width);
    Reg x = bits == 0 ? wordRegister<N>(1) : a;
    WipeAtExit wipeX(x);
    if (bits > 1) {
        std::fill(x.limb + Reg::value, std::end(x.limb), 0);
        residues.modReduce(x, x);
        if (modulus[0] % 2 == 1)
            power(x.limb, x.limb, e.limb, limbsFor(bits), modulus, Reg::value);
        else
            barrettPower(x.limb, x.limb, e.limb, bits, modulus, limbsFor(residues.getModuleBitSize()));
    }
    std::copy_n(x.limb, Reg::width, r.limb);
}

/// One draw of all value limbs, cut to the length of the modulus, which is subtracted once if needed.
template <std::size_t N>
int drawResidue(IRNG* rng, const TBigReg<N>& modulus, TBigReg<N>& r) {
    TBigReg<N> x{};
    WipeAtExit wipeX(x);
    const int code = draw(rng, x.limb, (N + 7) / 8);
    cutBelow(x.limb, modulus.limb, x.width);
    std::copy_n(x.limb, x.width, r.limb);
    return code;
}

/// From the C library's rand(): for public choices alone.
template <std::size_t N>
void publicResidue(const TBigReg<N>& modulus, TBigReg<N>& r) {
    for (std::size_t i = 0; i < r.value; ++i) {
        r[i] = 0;
        for (int part = 0; part < 4; ++part)
            r[i] = r[i] << 16 | Limb(std::rand());
    }
    cutBelow(r.limb, modulus.limb, r.width);
}

} // namespace velkor
