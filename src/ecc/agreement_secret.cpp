/*
 * Derives the shared secret of a key agreement scheme and writes it out in the format a caller
 * picks. The two DeriveSecret overloads serve schemes without and with session keys. They clear
 * m_secret, read the other party's points through readPoint, and multiply them by private scalars
 * in derivePoint or, for MQV, combine them in deriveMQV. The results stay in m_secret, where
 * GetSecret finds them, so derivation has to come first. A derivation that returns an error leaves
 * no earlier secret behind.
 */
#include <algorithm>
#include <cctype>
#include <span>
#include <string_view>
#include <typeinfo>

#include "common/check.h"
#include "common/stack.h"
#include "ecc/agreement.h"

using namespace velkor;

// How the schemes make and show their secrets.
namespace {

using Point = IECSystemParams::Point;

bool isNeutral(const Point& P) { return P.x.isZero() && P.y.isZero(); }

bool sameCurve(const IECSystemParams& a, const IECSystemParams& b) {
    const Point G = a.getBasePoint(), H = b.getBasePoint();
    return a.bits == b.bits && a.order.modulus() == b.order.modulus() && G.x == H.x && G.y == H.y;
}

/// What GetSecret writes, format by format: the coordinates x and y of the first point and t, the byte before
/// a compressed one; X, Y and T of the second.
std::span<const std::string_view> formatsOf(const AgreementScheme& scheme) {
    static constexpr std::string_view dh1[] = {"x", "xy", "xy", "x", "tx"};
    static constexpr std::string_view onePoint[] = {"x", "xy", "x", "tx"};
    // The second five mirror the first with the points swapped, so format % 5 is the layout in
    // both halves; GetSecret relies on that.
    static constexpr std::string_view twoPoints[] = {"xX", "xyXY", "xX", "txTX", "xXyY",
                                                     "Xx", "XYxy", "Xx", "TXtx", "XxYy"};
    if (scheme.secret == AgreementScheme::TwoPoints)
        return twoPoints;
    return scheme.usesSessionKeys() ? std::span<const std::string_view>(onePoint) : dh1;
}

} // namespace

const CKASPrivateKey& CKASPrivateKey::sessionKey(IKASPrivateKey& key) const {
    const auto& session = dynamic_cast<const CKASPrivateKey&>(key);
    // Schemes are compared by address, so both keys must refer to the same scheme object. A
    // mismatch throws what the cast throws for a foreign key class.
    if (&session.m_scheme != &m_scheme || !sameCurve(*session.m_spCurve, *m_spCurve))
        throw std::bad_cast();
    return session;
}

int CKASPrivateKey::readPoint(const IKASPublicKey& key, PublicPoint& P) const {
    unsigned char bytes[256];
    std::size_t len = sizeof bytes;
    if (const int code = outside([&] { return key.Save(bytes, len, 0); }))
        return code;
    // Format 0 has to yield x and y with no prefix: with a byteSize of 32, exactly 64 bytes.
    if (len != 2 * byteSize())
        return ErrBadLength;
    if (const int code = m_spCurve->loadPoint(P, bytes, len, PointCheck::Off, false))
        return code;
    // The key may be for another curve or come from an unchecked Load. Multiples of points that lie elsewhere
    // give the private key away, piece by piece.
    return isNeutral(P) || m_spCurve->contains(P) ? Ok : ErrNoSuchPoint;
}

// P and R may be the same object, as in deriveMQV. On failure R holds the neutral point, not its
// old value.
int CKASPrivateKey::multiply(const Number& k, const Point& P, Point& R) const {
    m_spCurve->mul(k, P, R);
    return isNeutral(R) ? ErrPointAtInfinity : Ok;
}

// The product is taken modulo the order: with order 13, cofactor 4 and k = 5 it is 20 - 13 = 7.
void CKASPrivateKey::mulCofactor(Number& k, Param noCofactor) const {
    if (!m_bFlags[noCofactor])
        m_spCurve->order.mul(k, k, Number{{m_spCurve->cofactor}});
}

int CKASPrivateKey::derivePoint(const Number& d, Param noCofactor, const IKASPublicKey& key, Point& R) const {
    PublicPoint P;
    if (const int code = readPoint(key, P))
        return code;
    // The scalar is reduced in a copy because d can be the stored private key, which must stay as
    // it is. The guard stands before the copy is filled, so each way out wipes it.
    Number k;
    WipeAtExit guard(k);
    m_spCurve->order.reduce(k, d);
    mulCofactor(k, noCofactor);
    return multiply(k, P, R);
}

int CKASPrivateKey::deriveMQV(const Number& a, const IKASPublicKey& ownPublic, const IKASPublicKey& other,
                              const IKASPublicKey& otherStatic) {
    PublicPoint V, P, W;
    for (auto [key, point] : {std::pair(&ownPublic, &V), {&other, &P}, {&otherStatic, &W}})
        if (const int code = readPoint(*key, *point))
            return code;
    const OrderField& order = m_spCurve->order;
    // t(V) = the lower half of x, in the standard with a bit on top.
    const auto half = [&](Number x) {
        // An order of 5 bits gives 3: x = 22 is cut to 6, and MQV1 then sets bit 3, which makes
        // 14.
        const std::size_t bits = (order.bits() + 1) / 2;
        x.truncate(bits);
        if (m_scheme.secret == Scheme::MQV1)
            x.limb[bits / limbBits] |= Limb(1) << bits % limbBits;
        return x;
    };
    struct {
        Number e, d;
    } secret;
    WipeAtExit guard(secret);
    // e becomes (a + d * half(V.x)) times the cofactor, modulo the order. With order 13, a = 5, d
    // = 3, a half of 4 and cofactor 2: 12, then 17 - 13 = 4, then 8.
    order.reduce(secret.e, a);
    order.reduce(secret.d, m_d);
    order.mul(secret.d, secret.d, half(V.x));
    order.add(secret.e, secret.e, secret.d);
    mulCofactor(secret.e, NoCofactor);

    Point& S = m_secret[0];
    if (isNeutral(P) || isNeutral(W))
        return ErrPointAtInfinity;
    // This sum is public: the other party's points and a number that comes from them.
    m_spCurve->mulAddPublic(Number{}, W, half(P.x), S);
    // For the responder a neutral sum is no error: the next addition then gives P alone.
    if (isNeutral(S) && !m_scheme.isResponder())
        return ErrPointAtInfinity;
    m_spCurve->add(S, P, S);
    return multiply(secret.e, S, S);
}

int CKASPrivateKey::DeriveSecret(IKASPublicKey* otherPublicKey) {
    wipe(m_secret); // whatever happens, not that of another peer
    if (m_scheme.usesSessionKeys())
        return ErrNotOffered;
    check(otherPublicKey != nullptr, "otherPublicKey != nullptr");
    return m_bHasKey ? derivePoint(m_d, NoCofactor, *otherPublicKey, m_secret[0]) : ErrNoKey;
}

int CKASPrivateKey::DeriveSecret(IKASPrivateKey* ownSessionPrivateKey, IKASPublicKey* ownSessionPublicKey,
                                 IKASPublicKey* otherPublicKey, IKASPublicKey* otherSessionPublicKey) {
    wipe(m_secret);
    if (!m_scheme.usesSessionKeys())
        return ErrNotOffered;
    const bool mqv = m_scheme.isMQV();
    // FirstPointAlone drops the second point, and with it the need for keys that only that point
    // uses.
    const bool twoPoints = m_scheme.secret == Scheme::TwoPoints && !m_bFlags[FirstPointAlone];
    const bool hasSession = m_scheme.own == Scheme::Session || twoPoints;
    check(ownSessionPrivateKey || !hasSession, "ownSessionPrivateKey != nullptr");
    check(ownSessionPublicKey || !mqv, "ownSessionPublicKey != nullptr");
    check(otherPublicKey || (m_scheme.other == Scheme::Session && !mqv), "otherPublicKey != nullptr");
    check(otherSessionPublicKey || (m_scheme.other == Scheme::Static && !twoPoints),
          "otherSessionPublicKey != nullptr");
    // Without a key the responder of MQV1U goes on with zero.
    if (!m_bHasKey && !(mqv && m_scheme.isResponder()))
        return ErrNoKey;
    const CKASPrivateKey* const session = hasSession ? &sessionKey(*ownSessionPrivateKey) : nullptr;
    if (session && !session->m_bHasKey)
        return ErrNoKey;

    // Indexed by the scheme's Static and Session, so Static has to be 0 and Session 1;
    // !m_scheme.own then picks the opposite key. The session entry is null only when no step below
    // reads it.
    const Number* const own[] = {&m_d, session ? &session->m_d : nullptr};
    const IKASPublicKey* const other[] = {otherPublicKey, otherSessionPublicKey};
    const Number& a = *own[m_scheme.own];
    const IKASPublicKey& P = *other[m_scheme.other];
    if (mqv)
        return deriveMQV(a, *ownSessionPublicKey, P, *otherPublicKey);
    Point secret[2] = {}; // shown as a whole or, if the second one fails, not at all
    WipeAtExit guard(secret);
    int code = derivePoint(a, NoCofactor, P, secret[0]);
    if (code == Ok && twoPoints)
        code = derivePoint(*own[!m_scheme.own], NoSecondCofactor, *other[!m_scheme.other], secret[1]);
    if (code == Ok)
        std::copy_n(secret, 2, m_secret);
    return code;
}

int CKASPrivateKey::GetSecret(unsigned format, void* out, std::size_t& len) const {
    const auto formats = formatsOf(m_scheme);
    if (format >= formats.size())
        return ErrBadFormat;
    const std::string_view pieces = formats[format];
    const std::size_t bytes = byteSize();
    std::size_t size = 0;
    for (char piece : pieces)
        size += std::tolower(piece) == 't' ? 1 : bytes;

    // The schemes answer a null buffer or a short one each in its way.
    const bool twoPoints = m_scheme.secret == Scheme::TwoPoints;
    // Layout 2 of two points demands two bytes more than it fills: with 32-byte coordinates len
    // must be at least 66, and comes back as 64.
    const std::size_t needed = twoPoints && format % 5 == 2 ? size + 2 : size;
    const bool sizeFirst = twoPoints || (!m_scheme.usesSessionKeys() && format == 2);
    if (len < needed && (out || sizeFirst)) {
        len = needed;
        return ErrBadLength;
    }
    if (!out) {
        const bool wholePoints = format % 5 == 1 && m_scheme.number != alg::ECKAS_DH2;
        len = m_scheme.number != alg::ECKAS_DH2U ? needed : wholePoints ? 2 * bytes : bytes;
        return wholePoints ? ErrBadLength : ErrNullPointer;
    }

    auto to = static_cast<unsigned char*>(out);
    for (char piece : pieces) {
        const Point& P = m_secret[std::isupper(piece) ? 1 : 0];
        if (std::tolower(piece) == 't') {
            // Only the prefix byte is wanted, but savePoint also writes x, a part of the secret,
            // hence the full-size buffer and the wipe.
            unsigned char compressed[1 + sizeof(Number)];
            WipeAtExit guard(compressed);
            std::size_t room = sizeof compressed;
            m_spCurve->savePoint(P, compressed, room, 3);
            *to++ = compressed[0];
        } else {
            memcpy(to, std::tolower(piece) == 'x' ? &P.x : &P.y, bytes);
            to += bytes;
        }
    }
    len = size;
    return Ok;
}
