/*
 * Implements X25519 and X448 key agreement, working with the coordinate u alone. The initiator
 * loads or draws a number and clamps it, GeneratePublicKey multiplies the base point by it, and
 * DeriveSecret multiplies the peer's u and stores the result for GetSecret. Points may arrive as u
 * or as u followed by v, and one helper tells the two apart by length. Coordinates pass through
 * readCoordinate and writeCoordinate, which settle lengths and error codes.
 */
#include "ecc/rfc7748.h"

#include "common/bytes.h"
#include "common/check.h"
#include "common/stack.h"
#include "curve/edwards_group.h"
#include "curve/montgomery_curve.h"
#include "ecc/clamp.h"

using namespace velkor;

namespace {

template <std::size_t N>
constexpr std::size_t coordinateBytes = (N + 7) / 8;

/// A coordinate of len bytes; -6 if it takes more than those of the curve. The spare bit of a received X25519
/// key is not read (RFC 7748, section 5).
template <std::size_t N>
int readCoordinate(TBigReg<N>& r, const void* data, std::size_t len) {
    TBigReg<N> x;
    if (const int code = loadParamBytes(x, data, len))
        return code;
    // Surplus bytes are accepted as long as they are zero. The value is not compared with p, so a
    // u of p or more passes.
    if (!isZero(x.limb + x.value, x.size - x.value))
        return ErrBadLength;
    // Clears one bit for N = 255; 448 is a whole number of limbs, so X448 loses nothing.
    if (N % limbBits != 0)
        x[x.value - 1] &= (Limb(1) << N % limbBits) - 1;
    r = x;
    return Ok;
}

/// Whether len bytes hold both coordinates of a point, one in each half.
template <std::size_t N>
bool isPair(std::size_t len) {
    // From 64 bytes on for X25519 and 112 for X448.
    return len >= 2 * coordinateBytes<N>;
}

// Callers differ in the code they report for a null buffer, so that one is replaced and the others
// pass through.
template <std::size_t N>
int writeCoordinate(const TBigReg<N>& x, void* out, std::size_t& len, int codeForNull) {
    const int code = deliver(x.limb, coordinateBytes<N>, out, len);
    return code == ErrNullPointer ? codeForNull : code;
}

template <std::size_t N>
TBigReg<N> basePoint() {
    const auto& row = MontgomeryCurve<N>::params();
    TBigReg<N> u;
    readCoordinate(u, row.pBasePointU, row.nBasePointUSize);
    return u;
}

} // namespace

template <std::size_t N>
int TEdCKASDH1PublicKey<N>::Destroy() {
    // The object must come from new and may not be touched after this call.
    delete this;
    return Ok;
}

template <std::size_t N>
int TEdCKASDH1PublicKey<N>::Load(const void* data, std::size_t len, bool check, bool) {
    using Curve = MontgomeryCurve<N>;
    const std::size_t size = isPair<N>(len) ? len / 2 : len;
    Reg u, v;
    if (const int code = readCoordinate(u, data, size))
        return code;
    // A lone u is tested even when check is false. A pair is tested only on request, and otherwise
    // its v is not read at all. A refusal returns before set, so the old key stays.
    if (!isPair<N>(len)) {
        if (!Curve::contains(u))
            return ErrNoSuchPoint;
    } else if (check) {
        if (const int code = readCoordinate(v, static_cast<const char*>(data) + size, size))
            return code;
        if (!Curve::contains(u, v))
            return ErrNoSuchPoint;
    }
    set(u);
    return Ok;
}

template <std::size_t N>
int TEdCKASDH1PublicKey<N>::Save(void* out, std::size_t& len, unsigned format) const {
    if (format > (N == 255 ? 1 : 3))
        return ErrBadFormat;
    if (!m_bKeyPresent)
        return ErrNoKey;
    // X448 gets here with formats 2 and 3 as well, so without a key they answer ErrNoKey and with
    // one ErrBadFormat.
    return format > 1 ? ErrBadFormat
                      : writeCoordinate(m_u, out, len, format == 0 ? ErrBadLength : ErrNullPointer);
}

template <std::size_t N>
int TEdCKASDH1PublicKey<N>::Clone(IKASPublicKey** ppPublicKey) const {
    if (!ppPublicKey)
        return ErrNullPointer;
    // set belongs to the concrete class, so the copy is filled through this pointer before it is
    // handed out as the interface.
    TEdCKASDH1PublicKey* copy;
    const int code = create<TEdCKASDH1PublicKey>(&copy, m_nAlgId);
    if (copy && m_bKeyPresent)
        copy->set(m_u);
    *ppPublicKey = copy;
    return code;
}

template <std::size_t N>
TEdCKASDH1Initiator<N>::TEdCKASDH1Initiator(unsigned algId, IRNG* rng)
    : TEdCKASDH1Initiator(algId, rng, BasePoint(basePoint<N>())) {}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::Destroy() {
    delete this;
    return Ok;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::Load(const void* data, std::size_t len, bool) {
    if (const int code = loadParamBytes(m_d, data, len)) {
        // Here X448 drops its key on a bad length, while X25519 leaves the flag as it was.
        if (N == 448 && code == ErrBadLength)
            m_bKeyPresent = false;
        return code;
    }
    // The limit is 256 bits for X25519, not 255, so a number with its top bit set is accepted and
    // left to clamp. Empty input is refused.
    m_bKeyPresent = len > 0 && !exceeds(m_d.limb, Reg::size, 8 * coordinateBytes<N>);
    if (!m_bKeyPresent) {
        wipe(m_d);
        return ErrBadPrivateKey;
    }
    // The clamped number is what is kept, so Save can return other bytes than were loaded.
    clamp(m_d);
    return Ok;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::Save(void* out, std::size_t& len) const {
    return out && !m_bKeyPresent ? ErrNoKey : writeCoordinate(m_d, out, len, ErrNullPointer);
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::Generate() {
    const auto& row = MontgomeryCurve<N>::params();
    Reg n, d = {};
    WipeAtExit guard(d);
    loadParamBytes(n, row.pNumModule, row.nNumModuleSize);
    // Drawn into a local, so a failing generator leaves the old key untouched.
    if (const int code = drawInverse(m_pRNG, d.limb, n.limb, Reg::value))
        return code;
    clamp(d);
    m_d = d;
    m_bKeyPresent = true;
    return Ok;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::GetPublicKey(IKASPublicKey** ppPublicKey) {
    return ppPublicKey ? create<PublicKey>(ppPublicKey, m_nAlgId) : ErrNullPointer;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::GeneratePublicKey(IKASPublicKey** ppPublicKey) {
    if (!ppPublicKey)
        return ErrNullPointer;
    if (!m_bKeyPresent)
        return ErrNoKey;
    PublicKey* key;
    const int code = create<PublicKey>(&key, m_nAlgId);
    if (key) {
        // The Edwards form of the curve has a table of multiples.
        Rfc8032Point<N> Q;
        // Uses the base point of the group, so a point given to SetSpecParam has no influence on
        // the public key.
        rfc8032Group<N>().group.mul(m_d, Q);
        Reg u;
        MontgomeryCurve<N>::fromEdwards(Q.x, Q.y, u);
        key->set(u);
    }
    *ppPublicKey = key;
    return code;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len,
                                         unsigned flags) {
    velkor::check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
    pParam = velkor::checkBuffer(pParam, len, "pParam != nullptr");
    if (flags != 0)
        return ErrBadFormat;
    // Of a pair only the first half is read: 64 bytes for X25519 give u from the first 32.
    return m_basePoint.replace(
        [&](Reg& u) { return readCoordinate(u, pParam, isPair<N>(len) ? len / 2 : len); });
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::DeriveSecret(IKASPublicKey* otherPublicKey) {
    velkor::check(otherPublicKey != nullptr, "otherPublicKey != nullptr");
    // GetSecret does not ask whether a secret was derived, so after a failure it delivers these
    // zeros. Callers must look at the code returned here.
    m_secret = {}; // whatever happens, not that of another peer
    if (!m_bKeyPresent)
        return ErrNoKey;
    unsigned char peer[256];
    std::size_t len = sizeof peer;
    // The peer is read through the interface alone, so it need not be of this library's class, and
    // it may answer with u or with a pair.
    if (const int code = outside([&] { return otherPublicKey->Save(peer, len, 0); }))
        return code;
    Reg u;
    if (const int code = readCoordinate(u, peer, isPair<N>(len) ? len / 2 : len))
        return code;
    MontgomeryCurve<N>::mul(u, m_d, m_secret);
    // A clamped number is a multiple of the cofactor, so a peer point of small order ends in zero
    // whatever the key.
    return declassify(isZero(m_secret.limb, Reg::value)) ? ErrPointAtInfinity : Ok;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::GetSecret(unsigned format, void* out, std::size_t& len) const {
    if (format > (N == 255 ? 0 : 3))
        return ErrBadFormat;
    // Formats 0, 1 and 3 all write u alone and differ only in the code for a null buffer.
    if (format != 2)
        return writeCoordinate(m_secret, out, len, format == 1 ? ErrBadLength : ErrNullPointer);
    // u and v, though nobody computes v: it is always 1.
    constexpr std::size_t bytes = coordinateBytes<N>;
    // Only X448 gets this far, so 112 bytes are needed. The length is tested before the pointer: a
    // size query with null must already pass at least 112 in len.
    if (len < 2 * bytes)
        return ErrBadLength;
    len = 2 * bytes;
    if (!out)
        return ErrNullPointer;
    auto to = static_cast<unsigned char*>(out);
    memcpy(to, m_secret.limb, bytes);
    memset(to + bytes, 0, bytes);
    // Little-endian 1: byte 56 is set and bytes 57 to 111 stay zero.
    to[bytes] = 1;
    return Ok;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::CreateSessionPrivateKey(IKASPrivateKey** ppPrivateKey) {
    if (ppPrivateKey)
        *ppPrivateKey = nullptr;
    return ErrNotOffered;
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) {
    if (nParam >= SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    return flags != 0 ? ErrZeroValue : writeCoordinate(m_basePoint.get(), pParam, len, ErrBadLength);
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::GenerateSpecParam(unsigned nParam) {
    if (nParam >= SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    return m_basePoint.replace([&](Reg& u) { return MontgomeryCurve<N>::randomPoint(m_pRNG, u); });
}

template <std::size_t N>
int TEdCKASDH1Initiator<N>::Clone(IKASPrivateKey** ppPrivateKey) const {
    if (!ppPrivateKey)
        return ErrNullPointer;
    TEdCKASDH1Initiator* copy;
    // The copy gets the key, the base point and the same generator, but not m_secret, so it has to
    // derive its own.
    const int code = create<TEdCKASDH1Initiator>(&copy, m_nAlgId, m_pRNG, m_basePoint);
    if (copy) {
        copy->m_d = m_d;
        copy->m_bKeyPresent = m_bKeyPresent;
    }
    *ppPrivateKey = copy;
    return code;
}

template class TEdCKASDH1PublicKey<255>;
template class TEdCKASDH1PublicKey<448>;
template class TEdCKASDH1Initiator<255>;
template class TEdCKASDH1Initiator<448>;
