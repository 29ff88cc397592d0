/*
 * Signs and verifies with Ed25519 and Ed448 and manages their keys and parameters. A seed is
 * loaded or generated and goes through derive, which yields the scalar and the prefix that Sign
 * works with. Sign also needs a public key, from GeneratePublicKey or from spec parameter 3, and
 * compares it with the private key before the first signature. Signer and verifier hash through
 * the same base class, so variant and context must be set alike on both.
 */
#include "ecc/eddsa.h"

#include <string_view>
#include <type_traits>

#include "bignum/division.h"
#include "bignum/random.h"
#include "common/bytes.h"
#include "common/check.h"
#include "ecc/clamp.h"
#include "hash/sha.h"
#include "hash/sha3.h"

using namespace velkor;

namespace velkor {

template <std::size_t N>
void EdDSAKey<N>::digest(Digest& out, std::initializer_list<Bytes> head, std::initializer_list<Bytes> tail) {
    // Gives 64 bytes of SHA-512 for N = 255 and 2 * 57 = 114 bytes of SHAKE256 for N = 448. The
    // parts are hashed with nothing between them, so their order matters.
    std::conditional_t<N == 255, CSHA512, CSHAKE_256> hash;
    hash.Reset();
    for (const auto& parts : {head, tail})
        for (const Bytes& part : parts)
            hash.Update(part.data(), part.size());
    hash.FinishBits(0, 0);
    hash.digest(out.bytes, sizeof out.bytes);
}

template <std::size_t N>
void EdDSAKey<N>::hash(Reg& r, std::initializer_list<Bytes> parts) const {
    static constexpr std::string_view name = N == 255 ? "SigEd25519 no Ed25519 collisions" : "SigEd448";
    // The flag is 1 only for variant 1, where the message is already a digest. The length fits in
    // a byte because setCommonParam admits no more than 32 bytes of context.
    const unsigned char flagAndLength[] = {m_nVariant == 1, static_cast<unsigned char>(m_nContextLen)};
    // Cleared in full because divide takes whole limbs: for N = 448 the 114 bytes lie in 15 limbs
    // of 8 bytes, and the 6 bytes left over must be zero.
    Digest h = {};
    WipeAtExit guard(h);
    if (N == 255 && m_nVariant == 2)
        digest(h, {}, parts);
    else
        digest(h, {bytesOf(name.data(), name.size()), flagAndLength, {m_abContext, m_nContextLen}}, parts);
    // Sign adds r over 2 * Reg::value limbs, so those above the remainder have to be zero.
    r = {};
    divide(nullptr, r.limb, h.limb, std::size(h.limb), order().limb, Reg::value);
}

template <std::size_t N>
int EdDSAKey<N>::setCommonParam(unsigned nParam, const void* value, std::size_t len, unsigned flags,
                                int tooLong) {
    switch (nParam) {
    case 0:
        if (flags > 1)
            return ErrZeroValue;
        return m_basePoint.replace(
            [&](Point& G) { return G.Load(static_cast<const unsigned char*>(value), len, flags == 1); });
    case 1:
        if (len > sizeof m_nVariant)
            return tooLong;
        // A shorter value fills the low bytes: a single byte 2 gives variant 2. Whether the
        // variant exists is decided later, by checkVariant.
        m_nVariant = 0;
        memcpy(&m_nVariant, value, len);
        return Ok;
    default:
        if (len > sizeof m_abContext)
            return tooLong;
        memcpy(m_abContext, value, len);
        m_nContextLen = len;
        return Ok;
    }
}

template <std::size_t N>
int EdDSAKey<N>::checkVariant(std::size_t messageLength) const {
    constexpr std::size_t digestLength = 64;
    // Ed25519 has variants 0 to 2, Ed448 has 0 and 1. Variant 0 of Ed25519 is the one that needs a
    // context, so an empty context is refused there.
    if (m_nVariant > (N == 255 ? 2 : 1) || (N == 255 && m_nVariant == 0 && m_nContextLen == 0))
        return ErrBadParamValue;
    return m_nVariant == 1 && messageLength != digestLength ? ErrBadLength : Ok;
}

} // namespace velkor

template <std::size_t N>
void TEdDSAVerifier<N>::set(const Point& A) {
    m_A = A;
    // Verify hashes the encoded key for each signature, so it is compressed once here.
    this->curve().compress(A, m_encodedA, false);
    m_bPublicKey = true;
}

template <std::size_t N>
int TEdDSAVerifier<N>::Load(const void* data, std::size_t len, bool check, bool prefixed) {
    Point A;
    const int code = this->m_edwards.loadPoint(A, data, len, PointCheck(check), prefixed);
    m_bPublicKey = false;
    if (code == Ok)
        set(A);
    return code;
}

template <std::size_t N>
int TEdDSAVerifier<N>::Save(void* out, std::size_t& len, unsigned format) const {
    if (format > 3)
        return ErrBadFormat;
    return m_bPublicKey ? m_A.Store(out, len, &this->curve(), format) : ErrNoKey;
}

template <std::size_t N>
int TEdDSAVerifier<N>::CreateSignature(ISignature** ppSignature) {
    return ppSignature ? create<CECSignature>(ppSignature, N, this->GetAlgId()) : ErrNullPointer;
}

template <std::size_t N>
int TEdDSAVerifier<N>::Verify(const void* message, std::size_t len, ISignature& signature) {
    if (!m_bPublicKey)
        return ErrNoKey;
    if (!message && len > 0)
        return ErrNullPointer;
    Reg R, S;
    CECSignature::of(signature, N).get(R, S);
    // S must lie between 1 and the order minus 1. Without the upper limit, S and S plus the order
    // would both pass for the same message.
    if (isZero(S.limb, Reg::size) || !isLess(S.limb, this->order().limb, Reg::size))
        return ErrBadLength;
    Point P;
    // A bad variant is not returned at once, because an R that is no point takes precedence: the
    // restore at the end then gives ErrNoSuchPoint in place of code.
    int code = this->checkVariant(len);
    if (code == Ok) {
        // R = SB - kA, compared in the encoded form.
        Reg k, encoded;
        this->hash(k, {this->encoded(R), this->encoded(m_encodedA), this->bytesOf(message, len)});
        P = m_A;
        this->curve().neg(P);
        this->group().mulAddPublic(S, P, k, P);
        this->curve().compress(P, encoded, false);
        if (compare(encoded.limb, R.limb, Reg::size) == 0)
            return Ok;
        code = ErrVerification;
    }
    return this->curve().restore(R, P, 0) == Ok ? code : ErrNoSuchPoint;
}

template <std::size_t N>
int TEdDSAVerifier<N>::Clone(IDSPublicKey** ppPublicKey) const {
    if (!ppPublicKey)
        return ErrNullPointer;
    TEdDSAVerifier* copy;
    const int code = create<TEdDSAVerifier>(&copy, this->GetAlgId(), this->m_basePoint);
    if (copy && m_bPublicKey)
        copy->set(m_A);
    *ppPublicKey = copy;
    return code;
}

template <std::size_t N>
int TEdDSAVerifier<N>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
    velkor::check(nParam < this->SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
    pParam = velkor::checkBuffer(pParam, len, "pParam != nullptr");
    // Number 3, the signer's public key, is accepted and ignored: the verifier gets its key from
    // Load or set.
    return nParam == 3 ? Ok : this->setCommonParam(nParam, pParam, len, flags, ErrBadParamValue);
}

/// RFC 8032, 5.1.5 and 5.2.5.
template <std::size_t N>
void TEdDSASigner<N>::derive() {
    typename Base::Digest h = {};
    WipeAtExit guard(h);
    // Only the seed is hashed, without variant or context, so these may change without a new
    // derivation.
    this->digest(h, {}, {m_secret.seed});
    memcpy(m_secret.prefix, h.bytes + this->half, this->half);
    Reg& s = m_secret.scalar;
    loadParamBytes(s, h.bytes, this->half);
    clamp(s);
    // The base point has this order, so its multiple stays the same, and the product in Sign fits
    // in twice Reg::value limbs.
    divide(nullptr, s.limb, s.limb, Reg::value, this->order().limb, Reg::value);
    m_bPrivateKey = true;
    // A public key set earlier may belong to another seed, so Sign has to compare again.
    m_bFits = false;
}

template <std::size_t N>
int TEdDSASigner<N>::Load(const void* data, std::size_t len, bool, unsigned) {
    if (!data)
        return ErrNullPointer;
    if (len > longestKey)
        return ErrBadLength;
    // An empty key erases the present one, whereas a null or overlong input leaves it as it was.
    if (len == 0) {
        wipe(m_secret);
        m_bPrivateKey = false;
        return ErrBadPrivateKey;
    }
    memset(m_secret.seed, 0, this->half);
    // Short input is completed with zeros; of 64 bytes for Ed25519 only the first 32 are used.
    memcpy(m_secret.seed, data, std::min(len, this->half));
    derive();
    return Ok;
}

template <std::size_t N>
int TEdDSASigner<N>::Save(void* out, std::size_t& len, unsigned) const {
    if (out && !m_bPrivateKey)
        return ErrNoKey;
    return deliver(m_secret.seed, this->half, out, len);
}

template <std::size_t N>
int TEdDSASigner<N>::Generate() {
    for (int i = 0; i < maxDraws; ++i) {
        Reg seed = {};
        WipeAtExit guard(seed);
        // An Ed25519 seed is drawn like a scalar: below the order.
        const int code = N == 255 ? drawBelow(m_pRNG, seed.limb, this->order().limb, Reg::value)
                                  : draw(m_pRNG, seed.limb, this->half);
        if (code != Ok)
            return code;
        if (declassify(isZero(seed.limb, Reg::width)))
            continue;
        memcpy(m_secret.seed, seed.limb, this->half);
        derive();
        return Ok;
    }
    return ErrNotInitialised;
}

template <std::size_t N>
int TEdDSASigner<N>::GetPublicKey(IDSPublicKey** ppPublicKey) {
    return ppPublicKey ? create<TEdDSAVerifier<N>>(ppPublicKey, this->GetAlgId(), this->m_basePoint)
                       : ErrNullPointer;
}

template <std::size_t N>
int TEdDSASigner<N>::GeneratePublicKey(IDSPublicKey** ppPublicKey) {
    if (!ppPublicKey)
        return ErrNullPointer;
    if (!m_bPrivateKey)
        return ErrNoKey;
    Point A;
    this->group().mul(m_secret.scalar, A);
    this->curve().compress(A, m_encodedA, false);
    // The public key was computed from this very scalar, so Sign can skip its comparison. The
    // signer keeps it even if no verifier can be created below.
    m_bPublicKey = m_bFits = true;
    TEdDSAVerifier<N>* key;
    const int code = create<TEdDSAVerifier<N>>(&key, this->GetAlgId(), this->m_basePoint);
    if (key)
        key->set(A);
    *ppPublicKey = key;
    return code;
}

template <std::size_t N>
int TEdDSASigner<N>::CreateSignature(ISignature** ppSignature) {
    return ppSignature ? create<CECSignature>(ppSignature, N, this->GetAlgId()) : ErrNullPointer;
}

template <std::size_t N>
int TEdDSASigner<N>::Sign(const void* message, std::size_t len, ISignature& signature) {
    if (!m_bPrivateKey || !m_bPublicKey)
        return ErrNoKey;
    if (!message && len > 0)
        return ErrNullPointer;
    CECSignature& value = CECSignature::of(signature, N);
    if (const int code = this->checkVariant(len))
        return code;
    const auto& group = this->group();
    Point P;
    Reg encoded;
    if (!m_bFits) {
        // Two signatures of one message under different public keys would give the private key away.
        group.mul(m_secret.scalar, P);
        this->curve().compress(P, encoded, false);
        if (compare(encoded.limb, m_encodedA.limb, Reg::size) != 0)
            return ErrBadPrivateKey;
        m_bFits = true;
    }
    Reg r, k, s = {};
    WipeAtExit wipeR(r), wipeS(s);
    const auto text = this->bytesOf(message, len);
    // r follows from the prefix, the message, the variant and the context alone, so the same input
    // gives the same signature and no random numbers are drawn.
    this->hash(r, {m_secret.prefix, text});
    group.mul(r, P);
    this->curve().compress(P, encoded, false);
    this->hash(k, {this->encoded(encoded), this->encoded(m_encodedA), text});
    // s = r + k times the private scalar
    mul(s.limb, k.limb, m_secret.scalar.limb, Reg::value);
    // k, the scalar and r are below the order q, so the sum is at most (q - 1)^2 + (q - 1) = q(q -
    // 1) and fits the double width. With q = 13 that is 144 + 12 = 156, below 169.
    add(s.limb, s.limb, r.limb, 2 * Reg::value);
    Reg reduced = {};
    divide(nullptr, reduced.limb, s.limb, 2 * Reg::value, this->order().limb, Reg::value);
    value.set(declassify(encoded), declassify(reduced));
    return Ok;
}

template <std::size_t N>
int TEdDSASigner<N>::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) {
    switch (nParam) {
    case 0:
        if (flags > 1)
            return ErrBadFormat;
        return this->m_basePoint.get().Save(static_cast<unsigned char*>(pParam), len, flags == 1);
    case 1:
        if (len < sizeof this->m_nVariant)
            return ErrBadLength;
        return deliver(&this->m_nVariant, sizeof this->m_nVariant, pParam, len);
    case 2:
        if (len < this->m_nContextLen) {
            len = this->m_nContextLen;
            return ErrBadLength;
        }
        return deliver(this->m_abContext, this->m_nContextLen, pParam, len);
    case 3:
        return getPublicKey(pParam, len, flags);
    default:
        return ErrUnknownParam;
    }
}

/// All of it, but len does not count the zeros at its end.
template <std::size_t N>
int TEdDSASigner<N>::getPublicKey(void* out, std::size_t& len, unsigned flags) const {
    if (len < this->half)
        return ErrBadLength;
    if (flags != 2)
        return flags > 3 ? ErrBadFormat : ErrNotSupported;
    // Rounds up to whole bytes: 248 bits give 31, 249 give 32. If the last byte of an Ed25519 key
    // is zero, 32 bytes are delivered but len becomes 31.
    const std::size_t bytes = (bitLength(m_encodedA.limb, Reg::size) + 7) / 8;
    if (bytes == 0 && out) {
        memset(out, 0, len);
        return ErrZeroValue;
    }
    const int code = deliver(m_encodedA.limb, this->half, out, len);
    if (code == Ok)
        len = bytes;
    return code;
}

template <std::size_t N>
int TEdDSASigner<N>::GenerateSpecParam(unsigned nParam) {
    if (nParam != 0 && nParam != 2)
        return ErrUnknownParam;
    if (nParam == 0)
        return this->m_basePoint.replace(
            [&](Point& G) { return this->group().generateElementLargeOrder(m_pRNG, this->order(), G); });
    // Drawn aside so that a failed draw does not touch the context in use. The length stays as it
    // is, so it has to be set through SetSpecParam first.
    unsigned char context[sizeof this->m_abContext];
    const int code = draw(m_pRNG, context, this->m_nContextLen);
    if (code == Ok)
        memcpy(this->m_abContext, context, this->m_nContextLen);
    return code;
}

template <std::size_t N>
int TEdDSASigner<N>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
    if (nParam >= this->SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    if (!pParam)
        return ErrNullPointer;
    return nParam == 3 ? setPublicKey(pParam, len, flags)
                       : this->setCommonParam(nParam, pParam, len, flags, ErrBadLength);
}

template <std::size_t N>
int TEdDSASigner<N>::setPublicKey(const void* value, std::size_t len, unsigned flags) {
    if (flags == 0) {
        Point A;
        if (const int code = this->m_edwards.loadPoint(A, value, len, PointCheck::Off, false))
            return code;
        this->curve().compress(A, m_encodedA, false);
    } else if (flags == 2) {
        // This format is copied without a test that the bytes encode a point; a key that does not
        // match is found by the comparison in Sign. An overlong value leaves the signer without a
        // public key.
        m_bPublicKey = false;
        if (len > longestKey)
            return ErrBadLength;
        m_encodedA = {};
        memcpy(m_encodedA.limb, value, std::min(len, this->half));
    } else {
        return flags > 3 ? ErrZeroValue : ErrNotSupported;
    }
    m_bPublicKey = true;
    m_bFits = false;
    return Ok;
}

template <std::size_t N>
int TEdDSASigner<N>::Clone(IDSPrivateKey** ppPrivateKey) const {
    if (!ppPrivateKey)
        return ErrNullPointer;
    TEdDSASigner* copy;
    const int code = create<TEdDSASigner>(&copy, this->GetAlgId(), m_pRNG, this->m_basePoint);
    if (copy) {
        // Copied field by field, because the std::atomic member rules out an implicit copy
        // constructor.
        copy->m_secret = m_secret;
        copy->m_bPrivateKey = m_bPrivateKey;
        copy->m_encodedA = m_encodedA;
        copy->m_bPublicKey = m_bPublicKey;
        copy->m_bFits = m_bFits.load();
    }
    *ppPrivateKey = copy;
    return code;
}

// These match the extern declarations in the header. Hash, prefix and key lengths are chosen by
// comparing N with 255, so another N would be treated like Ed448.
template class TEdDSASigner<255>;
template class TEdDSASigner<448>;
template class TEdDSAVerifier<255>;
template class TEdDSAVerifier<448>;
