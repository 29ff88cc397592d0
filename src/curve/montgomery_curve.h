#pragma once

#include <type_traits>

#include <velkor/params.h>

#include "bignum/random.h"
#include "bignum/register.h"
#include "curve/montgomery_ladder.h"
#include "field/field25519.h"
#include "field/field448.h"
#include "field/square_root.h"

namespace velkor {

/// curve25519 (N = 255) or curve448 (N = 448), v^2 = u^3 + A u^2 + u, by the coordinate u alone.
template <std::size_t N>
class MontgomeryCurve {
public:
    using Reg = TBigReg<N>;

    static const SMCRFC7748CommonSystemParams& params() { return g_aRFC7748MCSystemParams[N == 448]; }

    /// r = the u of kP for any k of N bits; 0 for the point at infinity.
    static void mul(const Reg& u, const Reg& k, Reg& r) {
        Element product = load(u);
        ladder(Field(), product, k.limb, N, Limb(params().nA24 - 1), product);
        r = {};
        Field::store(r.limb, product);
        wipe(product);
    }
    /// u = that of the Edwards point (x, y) in the group of RFC 8032 (RFC 7748, 4.1 and 4.2).
    static void fromEdwards(const Reg& x, const Reg& y, Reg& u) {
        Element above, below;
        if constexpr (N == 255) {
            Field::add(above, Field::one(), load(y));
            Field::sub(below, Field::one(), load(y));
        } else {
            Field::sqr(above, load(y));
            Field::sqr(below, load(x));
        }
        Field::invert(below, below);
        Field::mul(above, above, below);
        u = {};
        Field::store(u.limb, above);
    }
    /// Whether u belongs to the curve and not to its twist. Variable time.
    static bool contains(const Reg& u) {
        Element v;
        return squareRoot(Field(), v, rightSide(u));
    }
    static bool contains(const Reg& u, const Reg& v) {
        Element square;
        Field::sqr(square, load(v));
        Field::sub(square, square, rightSide(u));
        return Field::isZero(square);
    }
    /// u = a random multiple of the base point.
    static int randomPoint(IRNG* rng, Reg& u) {
        for (int i = 0; i < maxDraws; ++i) {
            Reg drawn = {};
            if (const int code = drawBelow(rng, drawn.limb, Field::p.data(), Field::limbs))
                return code;
            if (!contains(drawn))
                continue;
            drawBit(rng); // the sign of v
            Reg cofactor = {{params().nCoFactor}};
            mul(drawn, cofactor, drawn);
            if (isZero(drawn.limb, Reg::value))
                continue;
            u = drawn;
            return Ok;
        }
        return ErrNotInitialised;
    }

private:
    using Field = std::conditional_t<N == 255, Field25519, Field448>;
    using Element = typename Field::Element;

    static Element load(const Reg& x) {
        Element r;
        Field::load(r, x.limb);
        return r;
    }
    /// (u + A) u^2 + u.
    static Element rightSide(const Reg& x) {
        const Element u = load(x);
        Element square, r;
        Field::sqr(square, u);
        Field::load(r, Reg{{Limb(params().nA)}}.limb);
        Field::add(r, r, u);
        Field::mul(r, r, square);
        Field::add(r, r, u);
        return r;
    }
};

} // namespace velkor
