#include <type_traits>

#include "bignum/random.h"
#include "common/fork_lock.h"
#include "curve/curve.h"
#include "curve/edwards_core.h"
#include "curve/edwards_group.h"
#include "field/field25519.h"
#include "field/field448.h"
#include "field/folding_field.h"

using namespace velkor;

namespace {

ForkLock& groupLock = *new ForkLock;

/// What the two families of Edwards curves do alike. The core's x and y may be the point's y and x.
template <class Interface, class Core>
class EdwardsCurve : public Curve<Interface, Core> {
public:
    using typename Interface::Affine;
    using typename Interface::Reg;
    using Element = typename Core::Element;

    int check(const Affine& P) const override {
        typename Core::Flat flat;
        if (!isReduced(P.x) || !isReduced(P.y))
            return ErrNoSuchPoint;
        this->core_.load(flat, P.x.limb, P.y.limb);
        return this->core_.contains(flat) ? Ok : ErrNoSuchPoint;
    }

protected:
    using Find = bool (Core::*)(Element&, const Element&) const;

    explicit EdwardsCurve(const Core& core) : Curve<Interface, Core>(core) {}

    bool isReduced(const Reg& a) const {
        const auto& p = this->core_.field().modulus();
        return isLess(a.limb, p.data(), p.size()) && isZero(a.limb + p.size(), Reg::width - p.size());
    }

    /// to = a coordinate that makes a point with from, a reduced one. False if there is none.
    bool solve(const Reg& from, Reg& to, Find find) const {
        const auto& field = this->core_.field();
        Element known, root;
        field.load(known, from.limb);
        if (!(this->core_.*find)(root, known))
            return false;
        to = {};
        field.store(to.limb, root);
        return true;
    }

    /// The same for the coordinate with the given lowest bit.
    bool complete(const Reg& from, Reg& to, Limb odd, Find find) const {
        const auto& p = this->core_.field().modulus();
        if (!solve(from, to, find) || (isZero(to.limb, p.size()) && odd))
            return false;
        if ((to[0] & 1) != odd)
            sub(to.limb, p.data(), to.limb, p.size());
        return true;
    }

    /// Draws y until there is an x to it, and the sign last. Whoever replays random bytes expects the root as
    /// it is found, and another draw for 0 and for the y of the neutral point.
    int drawPoint(IRNG* rng, Affine& P, Find find) const {
        const auto& p = this->core_.field().modulus();
        for (int i = 0; i < maxDraws; ++i) {
            P.y = {};
            if (const int code = drawBelow(rng, P.y.limb, p.data(), p.size()); code != Ok) {
                P.Infinity();
                return code;
            }
            const bool skipped = P.y[0] <= Affine::neutralY && isZero(P.y.limb + 1, p.size() - 1);
            if (skipped || !solve(P.y, P.x, find))
                continue;
            P.SetRestored();
            if (drawBit(rng))
                this->neg(P);
            return Ok;
        }
        P.Infinity();
        return ErrNotInitialised;
    }
};

template <std::size_t N>
using Rfc8032Core = std::conditional_t<N == 255, EdwardsCore<Field25519, -1>, EdwardsCore<Field448, 1>>;

/// edwards25519 (N = 255) or edwards448 (N = 448).
template <std::size_t N>
class TFpRFC8032EdwardsCurveEquation final
    : public EdwardsCurve<ICurveEquation<N, Rfc8032Point<N>>, Rfc8032Core<N>> {
public:
    using Core = Rfc8032Core<N>;
    using Affine = Rfc8032Point<N>;
    using Reg = TBigReg<N>;

    explicit TFpRFC8032EdwardsCurveEquation(const SEdCRFC8032CommonSystemParams& row)
        : TFpRFC8032EdwardsCurveEquation::EdwardsCurve(Core({}, tableNumber<N>(row.pD, row.nDSize).limb)) {}

    /// The encoding of RFC 8032, 5.1.2 and 5.2.2, with and without prefix.
    unsigned char compress(const Affine& P, Reg& out, bool) const override {
        out = P.y;
        out[signLimb] |= (P.x[0] & 1) << signShift;
        return 0;
    }
    int restore(const Reg& in, Affine& R, unsigned) const override {
        Affine P;
        P.y = in;
        const Limb odd = in[signLimb] >> signShift & 1;
        P.y[signLimb] ^= odd << signShift;
        if (!this->isReduced(P.y) || !this->complete(P.y, P.x, odd, &Core::findX))
            return ErrNoSuchPoint;
        R = P;
        return Ok;
    }
    int randPoint(IRNG* rng, Affine& R) const override { return this->drawPoint(rng, R, &Core::findX); }

private:
    static constexpr std::size_t signBit = N / 8 * 8 + 7;
    static constexpr std::size_t signLimb = signBit / limbBits, signShift = signBit % limbBits;
};

/// The core of x^2 + 2 y^2 = 1 + d x^2 y^2: its x is the point's y.
template <std::size_t N>
class Dstu9041Core : public EdwardsCore<FoldingField<limbsFor(N)>, 2> {
    using Base = EdwardsCore<FoldingField<limbsFor(N)>, 2>;

public:
    using Base::Base;

    void load(typename Base::Flat& r, const Limb* x, const Limb* y) const { Base::load(r, y, x); }
    void store(Limb* x, Limb* y, const typename Base::Flat& q) const { Base::store(y, x, q); }
};

/// A curve of DSTU 9041:2020, N = 256, 384, 512 or 768.
template <std::size_t N>
class Dstu9041Curve final : public EdwardsCurve<ICurveEquation<N, Dstu9041Point<N>>, Dstu9041Core<N>> {
public:
    using Core = Dstu9041Core<N>;
    using Affine = Dstu9041Point<N>;
    using Reg = TBigReg<N>;

    Dstu9041Curve(const Reg& p, Limb d)
        : Dstu9041Curve::EdwardsCurve(Core(FoldingField<limbsFor(N)>(p.limb), Reg{{d}}.limb)) {}

    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override {
        out = {};
        if (isZero(P.y.limb, Reg::value)) // the neutral element and the point of order 2
            return 0;
        const Limb odd = P.y[0] & 1;
        if (prefixed) {
            out = P.x;
            return static_cast<unsigned char>(2 + odd);
        }
        shiftLeft(out.limb, P.x.limb, 1, Reg::width);
        out[0] |= odd;
        return 0;
    }
    int restore(const Reg& in, Affine& R, unsigned kind) const override {
        Affine P;
        P.x = in;
        if (kind == 0)
            shiftRight(P.x.limb, P.x.limb, 1, Reg::width);
        const Limb odd = (kind == 0 ? in[0] : kind) & 1;
        if (!this->isReduced(P.x) || !this->complete(P.x, P.y, odd, &Core::findX) || P.IsInfinity())
            return ErrNoSuchPoint;
        R = P;
        return Ok;
    }
    int randPoint(IRNG* rng, Affine& R) const override { return this->drawPoint(rng, R, &Core::findY); }
};

} // namespace

template <std::size_t N>
const EdwardsGroup<Rfc8032Point<N>>& velkor::rfc8032Group() {
    const auto& row = g_aRFC8032EdCSystemParams[N == 448];
    const std::lock_guard lock(groupLock); // fork waits for whoever makes the group
    // Never freed: threads and late destructors may use it while the process ends.
    static const auto& group = *new EdwardsGroup<Rfc8032Point<N>>(
        row, std::make_shared<const TFpRFC8032EdwardsCurveEquation<N>>(row), true);
    return group;
}

template <std::size_t N>
std::shared_ptr<const ICurveEquation<N, Dstu9041Point<N>>> velkor::makeDstu9041Curve(const TBigReg<N>& p,
                                                                                     Limb d) {
    return std::make_shared<const Dstu9041Curve<N>>(p, d);
}

template <std::size_t N>
std::shared_ptr<const EdwardsGroup<Dstu9041Point<N>>>
velkor::makeDstu9041Group(const SEdCDSTU9041CommonSystemParams& row, bool precompute) {
    const auto p = tableNumber<N>(row.pPrimeModule, row.nPrimeModuleSize);
    return std::make_shared<const EdwardsGroup<Dstu9041Point<N>>>(row, makeDstu9041Curve(p, Limb(row.nD)),
                                                                  precompute);
}

namespace velkor {

template const EdwardsGroup<Rfc8032Point<255>>& rfc8032Group<255>();
template const EdwardsGroup<Rfc8032Point<448>>& rfc8032Group<448>();
#define VELKOR_DSTU9041(N)                                                                                   \
    template std::shared_ptr<const ICurveEquation<N, Dstu9041Point<N>>> makeDstu9041Curve(const TBigReg<N>&, \
                                                                                          Limb);             \
    template std::shared_ptr<const EdwardsGroup<Dstu9041Point<N>>> makeDstu9041Group<N>(                     \
        const SEdCDSTU9041CommonSystemParams&, bool);
VELKOR_DSTU9041(256)
VELKOR_DSTU9041(384)
VELKOR_DSTU9041(512)
VELKOR_DSTU9041(768)

} // namespace velkor
