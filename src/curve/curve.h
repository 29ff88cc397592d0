/*
 * Turns the point formulas of a core into the virtual operations of a curve. Sums and products
 * lift their affine arguments into the core's projective form, compute there and flatten the
 * result last, so R may be one of the arguments. CombTable wraps a comb for one fixed point in the
 * same steps. It keeps a reference to the curve that made it, so that curve must outlive the
 * table.
 */
#pragma once

#include "curve/comb.h"
#include "curve/equation.h"
#include "curve/multiply.h"

namespace velkor {

/// What all curves do alike, once they have a core. Interface is the equation that a family offers.
template <class Interface, CurveCore Core>
class Curve : public Interface, public TMemAligner<16> {
public:
    using typename Interface::Affine;
    using typename Interface::Reg;
    using typename Interface::Table;
    using Point = typename Core::Point;
    using Flat = typename Core::Flat;

    void add(const Affine& P, const Affine& Q, Affine& R) const override {
        Point sum;
        core_.add(sum, lift(P), lift(Q));
        flatten(sum, R);
    }
    void neg(Affine& P) const override {
        // The neutral element is its own negative, so it stays as it is.
        if (P.IsInfinity())
            return;
        Flat flat;
        core_.load(flat, P.x.limb, P.y.limb);
        // A mask of all ones makes the negation unconditional.
        core_.negate(flat, ~Limb(0));
        core_.store(P.x.limb, P.y.limb, flat);
    }
    void mul(const Affine& P, const Reg& k, Affine& R) const override {
        Point product;
        // The product depends on the secret k. Declared after product, the guard is destroyed
        // first and clears it once flatten has read it.
        WipeAtExit wipeProduct(product);
        // If bits is 256, the order can lie just above 2^256, so orderBits is 257.
        mulSecret(core_, lift(P), k.limb, Reg::width, orderBits, product);
        flatten(product, R);
    }
    void mulAddPublic(const Affine& P, const Reg& u, const Affine& Q, const Reg& v,
                      Affine& R) const override {
        Point sum;
        // Without the qualifier, lookup would stop at the member of the same name.
        velkor::mulAddPublic(core_, lift(P), u.limb, lift(Q), v.limb, Reg::width, sum);
        flatten(sum, R);
    }
    std::unique_ptr<Table> makeTable(const Affine& P, TableSize size,
                                     const unsigned char* stored) const override {
        auto table = std::make_unique<CombTable>(*this, P, size, stored);
        // A table that could not be completed is dropped, so callers must check for null.
        return table->isComplete() ? std::move(table) : nullptr;
    }

protected:
    /// team: see Comb.
    explicit Curve(const Core& core, bool team = false) : core_(core), team_(team) {}

    Point lift(const Affine& P) const {
        Point point;
        if (P.IsInfinity()) {
            core_.neutral(point);
        } else if constexpr (LoadsPoints<Core>) {
            core_.load(point, P.x.limb, P.y.limb);
        } else {
            Flat flat;
            core_.load(flat, P.x.limb, P.y.limb);
            core_.lift(point, flat);
        }
        return point;
    }
    void flatten(const Point& point, Affine& R) const {
        // R is neutral from the start, so the early return leaves a finished result. That return
        // is needed because the core flattens finite points only.
        R.Infinity();
        R.SetRestored();
        if (core_.isNeutral(point))
            return;
        Flat flat;
        WipeAtExit wipeFlat(flat);
        core_.flatten(&flat, &point, 1);
        core_.store(R.x.limb, R.y.limb, flat);
    }

    /// Of the longest order, by Hasse's theorem.
    static constexpr std::size_t orderBits = Interface::bits + 1;
    const Core core_;

private:
    const bool team_;

    class CombTable : public Table {
    public:
        CombTable(const Curve& curve, const Affine& P, TableSize size, const unsigned char* stored)
            : curve_(curve), comb_(curve.core_, Interface::bits, curve.lift(P), size, stored, curve.team_) {}

        bool isComplete() const { return comb_.isComplete(); }

        void mul(const Reg& k, Affine& R) const override {
            Point product;
            WipeAtExit wipeProduct(product);
            comb_.mul(k.limb, Reg::width, product);
            curve_.flatten(product, R);
        }
        void mulAddPublic(const Reg& u, const Affine& Q, const Reg& v, Affine& R) const override {
            Point sum;
            comb_.mulAddPublic(u.limb, curve_.lift(Q), v.limb, Reg::width, sum);
            curve_.flatten(sum, R);
        }
        void mulAddPublic(const Reg& u, const Table& Q, const Reg& v, Affine& R) const override {
            Point sum;
            // The cast is unchecked: Q must come from makeTable of the same class, and of a curve
            // with the same parameters.
            comb_.mulAddPublic(u.limb, static_cast<const CombTable&>(Q).comb_, v.limb, Reg::width, sum);
            curve_.flatten(sum, R);
        }

    private:
        const Curve& curve_;
        const Comb<Core> comb_;
    };
};

} // namespace velkor
