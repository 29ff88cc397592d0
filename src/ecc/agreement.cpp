/*
 * Holds the table of key agreement schemes and the life of their keys: loading, saving,
 * generating, cloning and the spec parameters. One pair of key classes serves all schemes; a
 * private key refers to its table row, which decides about short keys, session keys and error
 * codes. Its flags are read when a key is loaded, generated or turned into a public key, so they
 * have to be set before those calls. Failed loads mostly keep the former key, and a private key is
 * replaced by a generated one only on success.
 */
#include "ecc/agreement.h"

#include <algorithm>

#include "common/bytes.h"
#include "common/check.h"
#include "common/draw.h"
#include "curve/point.h"
#include "ecc/schemes.h"

using namespace velkor;

const AgreementScheme* AgreementScheme::find(unsigned number) {
    constexpr int format = ErrBadFormat, value = ErrZeroValue;
    // Static because private keys keep a reference to their row. Both MQV1 and the MQV1U initiator
    // accept short keys but start without NegatedKey, so there the tighter bound applies only once
    // that parameter is set.
    static constexpr AgreementScheme schemes[] = {
        {alg::ECKAS_DH1, OnePoint, Static, Static, true, true, true, format, {format, value}},
        {alg::ECKAS_DH2, TwoPoints, Static, Static, false, false, true, format, {value, value}},
        {alg::ECKAS_DH2U, TwoPoints, Session, Static, false, false, false, value, {value, value}},
        {alg::ECKAS_EGU_INITIATOR, OnePoint, Session, Static, false, false, false, format, {value, value}},
        {alg::ECKAS_EGU_RESPONDER, OnePoint, Static, Session, false, false, false, format, {value, value}},
        {alg::ECKAS_MQV1, MQV1, Session, Session, false, true, false, value, {format, format}},
        {alg::ECKAS_MQV1U_INITIATOR, MQV, Session, Static, false, true, false, value, {value, value}},
        {alg::ECKAS_MQV1U_RESPONDER, MQV, Static, Session, false, false, false, value, {value, value}},
        {alg::ECKAS_MQV2U, MQV, Session, Session, false, false, false, value, {format, format}},
    };
    for (const AgreementScheme& scheme : schemes)
        if (scheme.number == number)
            return &scheme;
    return nullptr;
}

int CKASPublicKey::Load(const void* data, std::size_t len, bool check, bool prefixed) {
    if (!data)
        return ErrNullPointer;
    IECSystemParams::PublicPoint W;
    const int code = m_spCurve->loadPoint(W, data, len, PointCheck(check), prefixed);
    if (code == Ok)
        m_W = W;
    // A point outside the group takes away the former key as well; any other error leaves it
    // usable.
    if (code == Ok || code == ErrNotInGroup)
        m_bHasKey = code == Ok;
    return code;
}

int CKASPublicKey::Save(void* out, std::size_t& len, unsigned format) const {
    if (format > 3)
        return ErrBadFormat;
    return m_bHasKey ? m_spCurve->savePoint(m_W, out, len, format) : ErrNoKey;
}

int CKASPublicKey::Clone(IKASPublicKey** ppPublicKey) const {
    if (!ppPublicKey)
        return ErrNullPointer;
    return m_bHasKey ? create<CKASPublicKey>(ppPublicKey, GetAlgId(), m_spCurve, m_W)
                     : create<CKASPublicKey>(ppPublicKey, GetAlgId(), m_spCurve);
}

int CKASPrivateKey::Load(const void* data, std::size_t len, bool check) {
    // The flag counts at the time of loading: setting NegatedKey later does not test a key already
    // held.
    const auto isKey = m_scheme.loadsShortKeys && m_bFlags[NegatedKey] ? DSTU4145::isKey : ECDSA::isKey;
    // Without the check, keys may be a limb longer than a coordinate: Save writes them whole.
    const std::size_t limbs = std::min(limbsFor(m_spCurve->bits) + 1, Number::size);
    // With 64-bit limbs and a 256-bit curve this allows 5 limbs, or 320 bits, unless Number holds
    // fewer.
    const int code = loadKey(m_d, data, len, limbs * limbBits, *m_spCurve, check ? isKey : nullptr);
    if (code == Ok || code == ErrBadPrivateKey)
        m_bHasKey = code == Ok;
    return code;
}

int CKASPrivateKey::Save(void* out, std::size_t& len) const {
    const std::size_t fixed = byteSize();
    // A call without a buffer asks for the size, which is answered even when there is no key.
    if (out && !m_bHasKey)
        return ErrNoKey;
    if (!out || len < fixed) {
        len = fixed;
        return out ? ErrBadLength : ErrNullPointer;
    }
    // A zero key, which can get in through an unchecked Load, would have a length of 0 bytes; the
    // caller gets a zeroed buffer and an error instead, with len unchanged.
    if (m_scheme.savesShortKeys && m_d.isZero()) {
        memset(out, 0, len);
        return ErrZeroValue;
    }
    // A key loaded without the check can be longer than the fixed size, hence the larger of the
    // two. On a 163-bit curve the fixed size is 21, so a 20-byte key is written as 21 bytes, and
    // len becomes 20 if the scheme saves short keys.
    const std::size_t bytes = (bitLength(m_d.limb, Number::size) + 7) / 8;
    const int code = deliver(m_d.limb, std::max(bytes, fixed), out, len);
    if (code == Ok && m_scheme.savesShortKeys)
        len = bytes; // the zeros after it are written, too, for callers who take the fixed length
    return code;
}

int CKASPrivateKey::Generate() {
    if (!isReady(m_pRNG))
        return ErrNotInitialised;
    const bool shortKey = m_bFlags[NegatedKey] && m_scheme.number != alg::ECKAS_EGU_RESPONDER;
    Number d;
    WipeAtExit guard(d);
    for (int i = 0; i < maxDraws; ++i) {
        if (const int code = ECDSA::drawKey(m_pRNG, *m_spCurve, d))
            return code;
        // Keeps d one bit shorter than the order: with an order of 163 bits, d stays below 2^162.
        // The cut can leave zero, so the test for zero has to follow it.
        if (shortKey)
            d.truncate(m_spCurve->order.bits() - 1);
        if (d.isZero())
            continue;
        m_d = d;
        m_bHasKey = true;
        return Ok;
    }
    return ErrNotInitialised;
}

int CKASPrivateKey::GetPublicKey(IKASPublicKey** ppPublicKey) {
    // Gives an empty public key of the same scheme and curve, to be filled by Load;
    // GeneratePublicKey computes the matching one.
    return ppPublicKey ? create<CKASPublicKey>(ppPublicKey, GetAlgId(), m_spCurve) : ErrNullPointer;
}

int CKASPrivateKey::GeneratePublicKey(IKASPublicKey** ppPublicKey) {
    if (!ppPublicKey)
        return ErrNullPointer;
    if (!m_bHasKey)
        return ErrNoKey;
    const OrderField& order = m_spCurve->order;
    Number k;
    WipeAtExit guard(k);
    // An unchecked key may exceed the order, so it is reduced before the arithmetic modulo the
    // order. With order 13 and d = 4, InverseKey gives 10, and NegatedKey then turns that into 3.
    order.reduce(k, m_d);
    if (m_bFlags[InverseKey])
        order.invert(k, k);
    if (m_bFlags[NegatedKey])
        order.sub(k, Number{}, k);
    Point W;
    m_spCurve->mul(k, W);
    return create<CKASPublicKey>(ppPublicKey, GetAlgId(), m_spCurve, W);
}

int CKASPrivateKey::CreateSessionPrivateKey(IKASPrivateKey** ppPrivateKey) {
    // A responder uses session keys but makes none, so it gets ErrNullPointer here and
    // ErrNotOffered for a valid pointer.
    if (!ppPrivateKey)
        return m_scheme.usesSessionKeys() ? ErrNullPointer : ErrNotOffered;
    *ppPrivateKey = nullptr;
    if (!m_scheme.makesSessionKeys())
        return ErrNotOffered;
    // The new object holds no key yet and starts with the scheme's own flags, not with those set
    // on this one.
    return create<CKASPrivateKey>(ppPrivateKey, GetAlgId(), m_scheme, m_pRNG, m_spCurve, m_basePoint);
}

int CKASPrivateKey::Clone(IKASPrivateKey** ppPrivateKey) const {
    if (!ppPrivateKey)
        return ErrNullPointer;
    CKASPrivateKey* copy;
    const int code = create<CKASPrivateKey>(&copy, GetAlgId(), m_scheme, m_pRNG, m_spCurve, m_basePoint);
    // copy has no initial value, so this test relies on create setting the pointer even when it
    // fails.
    if (copy) {
        copy->m_d = m_d;
        copy->m_bHasKey = m_bHasKey;
    }
    *ppPrivateKey = copy;
    return code;
}

CKASPrivateKey::Param CKASPrivateKey::paramOf(unsigned nParam) const {
    // nParam indexes these tables unchecked, so callers compare it with GetSpecParamCount first.
    // Number 1 is the base point for one-point and MQV schemes but NoCofactor for two-point ones,
    // and the last two numbers of either table share one flag.
    static constexpr Param onePoint[] = {NoCofactor, ShownPoint, InverseKey, NegatedKey, NegatedKey};
    static constexpr Param twoPoints[] = {FirstPointAlone, NoCofactor, NoSecondCofactor, ShownPoint,
                                          InverseKey,      NegatedKey, NegatedKey};
    return m_scheme.secret == Scheme::TwoPoints ? twoPoints[nParam] : onePoint[nParam];
}

int CKASPrivateKey::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
    velkor::check(nParam < GetSpecParamCount(), "nParam < SPEC_PARAMS_COUNT");
    pParam = velkor::checkBuffer(pParam, len, "pParam != nullptr");
    const Param param = paramOf(nParam);
    if (param != ShownPoint) {
        if (len != sizeof(unsigned))
            return ErrBadParamValue;
        m_bFlags[param] = load<unsigned>(pParam) != 0;
        return Ok;
    }
    if (flags > 1)
        return m_scheme.setFormat;
    // Taken as it comes, compressed or off the curve, for nobody computes with it.
    return m_basePoint.replace([&](Point& G) {
        // load demands a place for the form, but it is dropped: the shown point keeps only the
        // registers. The arrays start as zeros, so the copies below read defined limbs whatever
        // the input filled.
        unsigned char form;
        Limb x[2 * Number::size] = {}, y[2 * Number::size] = {};
        const int code =
            weierstrassFormat(m_spCurve->bits)
                .load({form, x, y, std::size(x)}, static_cast<const unsigned char*>(pParam), len, flags == 1);
        memcpy(&G.x, x, sizeof G.x);
        memcpy(&G.y, y, sizeof G.y);
        return code;
    });
}

int CKASPrivateKey::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) {
    if (nParam >= GetSpecParamCount())
        return ErrUnknownParam;
    const Param param = paramOf(nParam);
    if (param == ShownPoint)
        return flags > 1 ? m_scheme.getFormat[flags > 2]
                         : m_spCurve->savePoint(m_basePoint.get(), pParam, len, flags);
    if (!pParam)
        return ErrNullPointer;
    if (len < sizeof(unsigned))
        return ErrBadLength;
    store<unsigned>(pParam, m_bFlags[param]);
    len = sizeof(unsigned);
    return Ok;
}

int CKASPrivateKey::GenerateSpecParam(unsigned nParam) {
    if (nParam >= GetSpecParamCount())
        return ErrUnknownParam;
    // Only the base point can be drawn at random; for a flag the error depends on the role.
    if (paramOf(nParam) != ShownPoint)
        return m_scheme.isResponder() ? ErrBadParamValue : ErrUnknownParam;
    if (!isReady(m_pRNG))
        return ErrNotInitialised;
    return m_basePoint.replace([&](Point& G) { return m_spCurve->randomPoint(m_pRNG, G); });
}
