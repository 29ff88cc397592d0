#pragma once

#include "bignum/random.h"
#include "curve/curve.h"
#include "curve/edwards_core.h"

namespace velkor {

/// A number of the library's curve tables.
template <std::size_t N>
TBigReg<N> tableNumber(const unsigned char* bytes, std::size_t size) {
    TBigReg<N> r;
    loadParamBytes(r, bytes, size);
    return r;
}

/// What the two families of Edwards curves do alike. The core's x and y may be the point's y and x.
template <class Interface, class Core>
class EdwardsCurve : public Curve<Interface, Core> {
public:
    using typename Interface::Affine;
    using typename Interface::Reg;
    using Element = typename Core::Element;

    int check(const Affine& P) const override {
        typename Core::Flat flat;
        if (!isReduced(P))
            return ErrNoSuchPoint;
        this->core_.load(flat, P.x.limb, P.y.limb);
        return this->core_.contains(flat) ? Ok : ErrNoSuchPoint;
    }

    bool isReduced(const Affine& P) const { return isReduced(P.x) && isReduced(P.y); }

protected:
    using Find = bool (Core::*)(Element&, const Element&) const;

    explicit EdwardsCurve(const Core& core) : Curve<Interface, Core>(core) {}

    bool isReduced(const Reg& a) const {
        const auto& p = this->core_.field().modulus();
        return isLess(a.limb, p.data(), p.size()) && isZero(a.limb + p.size(), Reg::width - p.size());
    }

    /// to = the coordinate with the given lowest bit that makes a point with from, a reduced one. False if
    /// there is none.
    bool complete(const Reg& from, Reg& to, Limb odd, Find find) const {
        const auto& field = this->core_.field();
        const auto& p = field.modulus();
        Element known, root;
        field.load(known, from.limb);
        if (!(this->core_.*find)(root, known))
            return false;
        Reg r{};
        field.store(r.limb, root);
        if (isZero(r.limb, p.size()) && odd)
            return false;
        if ((r[0] & 1) != odd)
            sub(r.limb, p.data(), r.limb, p.size());
        to = r;
        return true;
    }

    /// Draws one coordinate until there is another to it, whose sign is drawn last.
    int drawPoint(IRNG* rng, Affine& P, Reg& drawn, Reg& other, Find find) const {
        const auto& p = this->core_.field().modulus();
        for (int i = 0; i < 256; ++i) {
            drawn = {};
            if (const int code = drawBelow(rng, drawn.limb, p.data(), p.size()); code != Ok) {
                P.Infinity();
                return code;
            }
            if (!complete(drawn, other, 0, find))
                continue;
            P.SetRestored();
            if (rng->GetBit())
                this->neg(P);
            return Ok;
        }
        P.Infinity();
        return ErrNotInitialised;
    }
};

} // namespace velkor
