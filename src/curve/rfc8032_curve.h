/*
 * Fits the generic Edwards curve to the fields of edwards25519 and edwards448 and gives it their
 * compressed form, which is y with the parity of x in a spare high bit. Compressing sets that bit;
 * restoring takes it out again, checks y and solves the equation for x. Random points are made the
 * same way round, with x found from y.
 */
#pragma once

#include <type_traits>

#include <velkor/params.h>

#include "curve/edwards_params.h"
#include "curve/edwards_point.h"
#include "field/field25519.h"
#include "field/field448.h"

namespace velkor {

using Edwards25519 = EdwardsCore<Field25519, -1>;
using Edwards448 = EdwardsCore<Field448, 1>;

} // namespace velkor

/// edwards25519 (N = 255) or edwards448 (N = 448).
template <std::size_t N>
class TFpRFC8032EdwardsCurveEquation final
    : public velkor::EdwardsCurve<ICurveEquation<N, TRFC8032AffineEdCFpPoint<N>>,
                                  std::conditional_t<N == 255, velkor::Edwards25519, velkor::Edwards448>> {
public:
    using Core = std::conditional_t<N == 255, velkor::Edwards25519, velkor::Edwards448>;
    using Affine = TRFC8032AffineEdCFpPoint<N>;
    using Reg = TBigReg<N>;

    explicit TFpRFC8032EdwardsCurveEquation(const SEdCRFC8032CommonSystemParams& row)
        : TFpRFC8032EdwardsCurveEquation::EdwardsCurve(
              Core({}, velkor::tableNumber<N>(row.pD, row.nDSize).limb)) {}

    /// The encoding of RFC 8032, 5.1.2 and 5.2.2, with and without prefix.
    unsigned char compress(const Affine& P, Reg& out, bool) const override {
        out = P.y;
        // A reduced y leaves this bit free: it is bit 255 for N = 255, and bit 455, the top of the
        // 57th byte, for N = 448.
        out[signLimb] |= (P.x[0] & 1) << signShift;
        return 0;
    }
    int restore(const Reg& in, Affine& R, unsigned) const override {
        // Worked out in a local point, so that R stays as it was when there is no such point.
        Affine P;
        P.y = in;
        const velkor::Limb odd = in[signLimb] >> signShift & 1;
        // Clears the sign bit, which is odd itself. This must come before isReduced, for with the
        // bit set y would look too large.
        P.y[signLimb] ^= odd << signShift;
        if (!this->isReduced(P.y) || !this->complete(P.y, P.x, odd, &Core::findX))
            return velkor::ErrNoSuchPoint;
        R = P;
        return velkor::Ok;
    }
    int randPoint(IRNG* rng, Affine& R) const override {
        return this->drawPoint(rng, R, R.y, R.x, &Core::findX);
    }

private:
    static constexpr std::size_t signBit = N / 8 * 8 + 7;
    static constexpr std::size_t signLimb = signBit / velkor::limbBits,
                                 signShift = signBit % velkor::limbBits;
};

extern template class TFpRFC8032EdwardsCurveEquation<255>;
extern template class TFpRFC8032EdwardsCurveEquation<448>;

namespace velkor {

/// The curve with a table of multiples of the base point, made once for all its users.
template <std::size_t N>
std::shared_ptr<const EdwardsGroup<TFpRFC8032EdwardsCurveEquation<N>>> rfc8032Group();

} // namespace velkor
