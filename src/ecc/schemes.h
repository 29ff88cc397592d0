#pragma once

#include <velkor/signature.h>

#include "ecc/system_params.h"

/// What the elliptic-curve signature schemes do each in its own way; the keys do the rest. G generates a
/// group of order n of L bits, k is the secret number of a signature, and x is what kG gives. All numbers are
/// below n, but for the digest of DSTU 4145, a field element.
namespace velkor {

/// r = one draw of so many bytes, little-endian, cut to so many bits.
int drawNumber(IRNG* rng, CurveNumber& r, std::size_t bytes, std::size_t bits);

/// d = a private key of any scheme on curves, little-endian. If it is empty, has more than so many bits or
/// fails the test, which may be null, d is 0 and the code -26. Other failures leave d as it was.
int loadKey(CurveNumber& d, const void* data, std::size_t len, std::size_t bits,
            const IECSystemParams& params, bool (*isKey)(const OrderField&, const CurveNumber&));

/// IEEE P1363-2000: Q = dG, r = x, s = (e + dr) / k.
struct ECDSA {
    using Number = CurveNumber;

    static constexpr bool drawsAgain = true;        ///< when r or s is zero
    static constexpr bool zeroKeySigns = true;      ///< whether a key of zero makes signatures
    static constexpr bool basePointCanBeSet = true; ///< by SetSpecParam, for information
    static constexpr int prepareVerifier = Ok;
    static int prepareSigner(IRNG* rng) { return rng ? Ok : ErrNotInitialised; }
    static int createPreSignature(IPreSignature**) { return Ok; }

    /// d for a new key; may be zero.
    static int drawKey(IRNG* rng, const IECSystemParams& params, Number& d);
    static bool isKey(const OrderField& order, const Number& d) { return !d.isZero() && order.contains(d); }
    /// Turns d into t with Q = tG.
    static void toPublic(const OrderField&, Number&) {}
    /// e = the top L bits of the digest.
    static int readDigest(const IECSystemParams& params, const void* digest, std::size_t len, Number& e);
    /// r from x. The curve's point is given by its first coordinate.
    static void firstNumber(const IECSystemParams& params, const Number& e, const Number& x, Number& r);
    static void secondNumber(const OrderField& order, const Number& k, const Number& e, const Number& d,
                             const Number& r, Number& s);
    /// u and v with kG = uG + vQ.
    static void factors(const OrderField& order, const Number& e, const Number& r, const Number& s, Number& u,
                        Number& v);
};

/// BSI TR-03111, 4.2.2: Q = (1/d)G, r = x, s = (kr - e)d.
struct ECGDSA : ECDSA {
    static constexpr bool zeroKeySigns = false;
    static constexpr bool basePointCanBeSet = false;
    static constexpr int prepareVerifier = ErrNotOffered;

    static void toPublic(const OrderField& order, Number& d) { order.invert(d, d); }
    /// e = the whole digest.
    static int readDigest(const IECSystemParams& params, const void* digest, std::size_t len, Number& e);
    static void secondNumber(const OrderField& order, const Number& k, const Number& e, const Number& d,
                             const Number& r, Number& s);
    static void factors(const OrderField& order, const Number& e, const Number& r, const Number& s, Number& u,
                        Number& v);
};

/// DSTU 4145-2002: Q = -dG, r = the low L - 1 bits of the field element ex, s = k + dr.
struct DSTU4145 : ECDSA {
    static constexpr bool drawsAgain = false;
    static int prepareSigner(IRNG*) { return Ok; }
    static int createPreSignature(IPreSignature** ppPreSignature);

    static int drawKey(IRNG* rng, const IECSystemParams& params, Number& d);
    static bool isKey(const OrderField& order, const Number& d) {
        return !d.isZero() && !d.exceeds(order.bits() - 1);
    }
    static void toPublic(const OrderField& order, Number& d) { order.sub(d, Number{}, d); }
    /// e = the low bits of the digest, as many as the field has, or 1.
    static int readDigest(const IECSystemParams& params, const void* digest, std::size_t len, Number& e);
    static void firstNumber(const IECSystemParams& params, const Number& e, const Number& x, Number& r);
    static void secondNumber(const OrderField& order, const Number& k, const Number& e, const Number& d,
                             const Number& r, Number& s);
    static void factors(const OrderField&, const Number&, const Number& r, const Number& s, Number& u,
                        Number& v) {
        u = s;
        v = r;
    }
};

} // namespace velkor
