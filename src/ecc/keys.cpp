/*
 * Signs and verifies digests on Weierstrass curves, taking the steps that differ between ECDSA,
 * ECGDSA and DSTU4145 from the Scheme parameter. A signer gets its number from Load or Generate.
 * GeneratePublicKey turns that number into a verifier holding the matching point, while
 * GetPublicKey gives an empty verifier that still needs Load. Both classes keep a flag beside the
 * key, and Sign and Verify test it before any arithmetic. Secret temporaries sit under a
 * WipeAtExit guard, so an early return clears them too.
 */
#include "ecc/keys.h"

#include "common/bytes.h"
#include "common/check.h"
#include "common/draw.h"
#include "ecc/signature.h"

using namespace velkor;

template <class Scheme>
int TECVerifier<Scheme>::Load(const void* data, std::size_t len, bool check, bool prefixed) {
    if (!data)
        return ErrNullPointer;
    const int code = m_spCurve->loadPoint(m_Q, data, len, PointCheck(check), prefixed);
    // Other failures clear the flag, so Save and Verify refuse until a later Load succeeds.
    if (code != ErrBadLength) // which leaves the old key
        m_bHasKey = code == Ok;
    return code;
}

template <class Scheme>
int TECVerifier<Scheme>::Save(void* out, std::size_t& len, unsigned format) const {
    if (format > 3)
        return ErrBadFormat;
    return m_bHasKey ? m_spCurve->savePoint(m_Q, out, len, format) : ErrNoKey;
}

template <class Scheme>
int TECVerifier<Scheme>::CreateSignature(ISignature** ppSignature) {
    return ppSignature ? create<CECSignature>(ppSignature, m_spCurve->bits, GetAlgId()) : ErrNullPointer;
}

template <class Scheme>
int TECVerifier<Scheme>::Verify(const void* digest, std::size_t len, ISignature& signature) {
    if (!digest)
        return ErrNullPointer;
    if (!m_bHasKey)
        return ErrNoKey;
    const IECSystemParams& params = *m_spCurve;
    CurveNumber r, s;
    const bool fit = CECSignature::of(signature, params.bits).get(r, s);
    // Both numbers must lie between 1 and n - 1. Anything else is answered with ErrBadLength,
    // before the digest is read.
    if (!fit || r.isZero() || s.isZero() || !params.order.contains(r) || !params.order.contains(s))
        return ErrBadLength;
    CurveNumber e, u, v, expected;
    if (const int code = Scheme::readDigest(params, digest, len, e))
        return code;
    Scheme::factors(params.order, e, r, s, u, v);
    IECSystemParams::Point R;
    params.mulAddPublic(u, m_Q, v, R);
    Scheme::firstNumber(params, e, R.x, expected);
    // Anybody can sign for a key of order one or two; Load without the check admits them.
    return r == expected && !params.isOwnNegative(m_Q) ? Ok : ErrVerification;
}

template <class Scheme>
int TECVerifier<Scheme>::Clone(IDSPublicKey** ppPublicKey) const {
    if (!ppPublicKey)
        return ErrNullPointer;
    return m_bHasKey ? create<TECVerifier>(ppPublicKey, GetAlgId(), m_spCurve, m_Q)
                     : create<TECVerifier>(ppPublicKey, GetAlgId(), m_spCurve);
}

template <class Scheme>
int TECSigner<Scheme>::Load(const void* data, std::size_t len, bool check, unsigned) {
    // The limit is in whole bytes: a 521-bit curve takes up to 528 bits, so m_d may exceed the
    // order. Sign and GeneratePublicKey therefore reduce it before use.
    const int code = loadKey(m_d, data, len, 8 * byteSize(), *m_spCurve, check ? Scheme::isKey : nullptr);
    // loadKey gives its other codes before it touches m_d, so the old key stays; with
    // ErrBadPrivateKey it has already wiped m_d.
    if (code == Ok || code == ErrBadPrivateKey)
        m_bHasKey = code == Ok;
    return code;
}

template <class Scheme>
int TECSigner<Scheme>::Save(void* out, std::size_t& len, unsigned) const {
    // A null out needs no key, as the length depends on the curve alone.
    if (out && !m_bHasKey)
        return ErrNoKey;
    return deliver(m_d.limb, byteSize(), out, len);
}

template <class Scheme>
int TECSigner<Scheme>::Generate() {
    if (!m_pRNG)
        return ErrNotInitialised;
    CurveNumber d;
    WipeAtExit guard(d);
    // Only a complete, nonzero draw reaches m_d, so a failing generator leaves the old key in
    // place.
    for (int i = 0; i < maxDraws; ++i) {
        if (const int code = Scheme::drawKey(m_pRNG, *m_spCurve, d))
            return code;
        if (d.isZero())
            continue;
        m_d = d;
        m_bHasKey = true;
        return Ok;
    }
    return ErrNotInitialised;
}

template <class Scheme>
int TECSigner<Scheme>::GetPublicKey(IDSPublicKey** ppPublicKey) {
    return ppPublicKey ? create<TECVerifier<Scheme>>(ppPublicKey, GetAlgId(), m_spCurve) : ErrNullPointer;
}

template <class Scheme>
int TECSigner<Scheme>::GeneratePublicKey(IDSPublicKey** ppPublicKey) {
    if (!ppPublicKey)
        return ErrNullPointer;
    if (!m_bHasKey)
        return ErrNoKey;
    CurveNumber t;
    WipeAtExit guard(t);
    m_spCurve->order.reduce(t, m_d);
    // For ECGDSA the point has to belong to 1/d: s = (kr - e)d solves to k = e/r + (s/r)/d, the
    // sum that Verify forms.
    Scheme::toPublic(m_spCurve->order, t);
    IECSystemParams::PublicPoint Q;
    m_spCurve->mul(t, Q);
    Q.multiples = m_spCurve->prepareMultiples();
    return create<TECVerifier<Scheme>>(ppPublicKey, GetAlgId(), m_spCurve, Q);
}

template <class Scheme>
int TECSigner<Scheme>::CreateSignature(ISignature** ppSignature) {
    return ppSignature ? create<CECSignature>(ppSignature, m_spCurve->bits, GetAlgId()) : ErrNullPointer;
}

template <class Scheme>
int TECSigner<Scheme>::Sign(const void* digest, std::size_t len, ISignature& signature) {
    if (!digest)
        return ErrNullPointer;
    if (!m_bHasKey)
        return ErrNoKey;
    if (!m_pRNG)
        return ErrNotInitialised;
    const IECSystemParams& params = *m_spCurve;
    const OrderField& order = params.order;
    CECSignature& value = CECSignature::of(signature, params.bits);
    CurveNumber e, r, s;
    if (const int code = Scheme::readDigest(params, digest, len, e))
        return code;
    struct {
        CurveNumber d, k;
        IECSystemParams::Point R;
    } secret;
    WipeAtExit guard(secret);
    order.reduce(secret.d, m_d);
    // A key loaded as n itself is nonzero in m_d but zero after the reduction, so the test has to
    // come here.
    if (!Scheme::zeroKeySigns && secret.d.isZero())
        return ErrBadPrivateKey;
    for (int i = 0; i < maxDraws; ++i) {
        // With a curve and order of 521 bits, 66 bytes are drawn and the top 7 bits cut off. As n
        // has its top bit set, at least half of the possible numbers pass the range test.
        if (const int code = drawNumber(m_pRNG, secret.k, byteSize(), order.bits()))
            return code;
        // Drawn again, not reduced: reduced numbers would be small too often, which gives the key away in
        // time.
        if (!order.contains(secret.k))
            continue;
        params.mul(secret.k, secret.R);
        // Unlike a zero r or s below, a zero x draws again whatever the scheme.
        if (secret.R.x.isZero())
            continue;
        Scheme::firstNumber(params, e, secret.R.x, r);
        if (!r.isZero()) {
            Scheme::secondNumber(order, secret.k, e, secret.d, r, s);
            if (!s.isZero()) {
                value.set(declassify(r), declassify(s));
                return Ok;
            }
        }
        // A scheme without drawsAgain gives up at the first zero r or s; the others try a new k,
        // up to maxDraws times.
        if (!Scheme::drawsAgain)
            return ErrZeroSignature;
    }
    return ErrNotInitialised;
}

template <class Scheme>
int TECSigner<Scheme>::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) {
    if (nParam >= SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    return flags > 1 ? ErrBadFormat : m_spCurve->savePoint(m_basePoint.get(), pParam, len, flags);
}

template <class Scheme>
int TECSigner<Scheme>::GenerateSpecParam(unsigned nParam) {
    if (nParam >= SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    if (!m_pRNG)
        return ErrNotInitialised;
    return m_basePoint.replace([&](Point& G) { return m_spCurve->randomPoint(m_pRNG, G); });
}

template <class Scheme>
int TECSigner<Scheme>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
    if (Scheme::basePointCanBeSet) {
        check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
        pParam = checkBuffer(pParam, len, "pParam != nullptr");
    } else if (nParam >= SPEC_PARAMS_COUNT) {
        return ErrUnknownParam;
    }
    // Index and flags are judged before support, so a scheme with a fixed base point still answers
    // ErrUnknownParam or ErrZeroValue for bad arguments.
    if (flags > 1)
        return ErrZeroValue;
    if (!Scheme::basePointCanBeSet)
        return ErrNotSupported;
    return m_basePoint.replace([&](Point& G) {
        IECSystemParams::PublicPoint P{};
        const int code = m_spCurve->loadPoint(P, pParam, len, PointCheck::Off, flags == 1);
        G = P;
        return code;
    });
}

template <class Scheme>
int TECSigner<Scheme>::Clone(IDSPrivateKey** ppPrivateKey) const {
    if (!ppPrivateKey)
        return ErrNullPointer;
    // The copy has the key and the base point too, and shares the generator and the curve with
    // this signer.
    return create<TECSigner>(ppPrivateKey, *this);
}

// The method bodies are visible only here, so a new scheme needs its two lines here and in the
// header.
template class TECVerifier<ECDSA>;
template class TECVerifier<ECGDSA>;
template class TECVerifier<DSTU4145>;
template class TECSigner<ECDSA>;
template class TECSigner<ECGDSA>;
template class TECSigner<DSTU4145>;
