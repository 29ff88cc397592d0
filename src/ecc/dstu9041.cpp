/*
 * Encrypts a message of fixed length to a point on an Edwards curve and decrypts it again. The
 * encryptor multiplies its point Q by a secret k and sends the x of kG; the decryptor restores a
 * point R from that x and multiplies it by d, which leads to the same shared x because Q = dG.
 * Both sides key Wrap with this x, and Wrap pads, encrypts and later verifies the message. The
 * flag m_bHasKey has to be raised by loading, generating or setting a key first.
 */
#include "ecc/dstu9041.h"

#include <algorithm>
#include <type_traits>

#include "bignum/division.h"
#include "bignum/inverse.h"
#include "bignum/random.h"
#include "cipher/dstu7624.h"
#include "cipher/dstu7624_key_wrap.h"
#include "common/bytes.h"
#include "common/check.h"
#include "common/threads.h"

using namespace velkor;

namespace {

/// The key wrap of a message of N bits.
template <std::size_t N>
class Wrap {
public:
    using Cipher = std::conditional_t<(N < 512), TDSTU76242014<256, 256, 14>, TDSTU76242014<512, 512, 18>>;
    static constexpr std::size_t message = N / 8, block = Cipher::blockSize;
    // Whole blocks for the message, its padding and a block of zeros: N = 256 gives 2 * 32 = 64
    // bytes, N = 384 gives 4 * 32 = 128, of which the message takes 48.
    static constexpr std::size_t size = message == block ? 2 * block : 4 * block;

    /// The key is the low end of x, most significant byte first.
    explicit Wrap(const TBigReg<N>& x) {
        unsigned char key[block];
        WipeAtExit guard(key);
        // The limbs are read as bytes from the least significant end, so this relies on a
        // little-endian platform. For N = 384 only 32 of the 48 bytes of x go into the key.
        auto bytes = reinterpret_cast<const unsigned char*>(x.limb);
        std::reverse_copy(bytes, bytes + block, key);
        m_cipher.setKey(key, 8 * block);
    }

    void wrap(unsigned char (&data)[size]) const {
        complete(data + message);
        wrapBlocks(m_cipher, data, size / block);
    }
    // The tail is the integrity check: it is rebuilt and compared in constant time with what was
    // decrypted. On false, data holds unverified bytes that must not be passed on.
    bool unwrap(unsigned char (&data)[size]) const {
        unsigned char end[size - message];
        complete(end);
        unwrapBlocks(m_cipher, data, size / block);
        return equalConstantTime(data + message, end, sizeof end);
    }

private:
    /// What follows the message: if that ends within a block, its length in half a block and a 1 bit; a block
    /// of zeros in any case.
    static void complete(unsigned char* end) {
        memset(end, 0, size - message);
        if (message % block != 0) {
            // For N = 384 the tail has 80 bytes: the length 384 at its start, 0x80 at offset 16,
            // where the third block begins, and zeros up to the end.
            store<std::uint64_t>(end, N);
            end[block / 2] = 0x80;
        }
    }

    Cipher m_cipher;
};

} // namespace

template <std::size_t N>
int TDSTU9041Encryptor<N>::Load(const void* data, std::size_t len, bool check, bool prefixed) {
    Point Q;
    const int code = m_spGroup->loadPoint(Q, data, len, PointCheck(check), prefixed);
    // The old key is dropped even if the new one fails to load; set raises the flag again.
    m_bHasKey = false;
    if (code == Ok)
        set(Q);
    return code;
}

template <std::size_t N>
int TDSTU9041Encryptor<N>::Save(void* out, std::size_t& len, unsigned format) const {
    if (format > 3)
        return ErrBadFormat;
    return m_bHasKey ? m_Q.Store(out, len, m_spGroup->curve.get(), format) : ErrNoKey;
}

template <std::size_t N>
int TDSTU9041Encryptor<N>::Encrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) {
    constexpr std::size_t bytes = Wrap<N>::message, total = bytes + Wrap<N>::size;
    if (!data)
        return ErrNullPointer;
    if (dataLen < bytes)
        return ErrBadLength;
    // A caller can ask for the size with a null out, even before a key is loaded: 32 + 64 = 96
    // bytes for N = 256, 48 + 128 = 176 for N = 384.
    if (!out || len < total) {
        len = total;
        return out ? ErrBadLength : ErrNullPointer;
    }
    if (!m_bHasKey)
        return ErrNoKey;
    struct {
        Reg k;
        Point shared;
        unsigned char text[Wrap<N>::size];
    } secret = {};
    WipeAtExit guard(secret);
    if (const int code =
            drawInverse(m_pRNG, secret.k.limb, m_spGroup->group.getGroupOrder().limb, Reg::value))
        return code;
    m_spGroup->curve->mul(m_Q, secret.k, secret.shared);
    // The neutral point would make the wrapping key independent of k. Only this yes or no is
    // declassified, not the point.
    if (declassify(secret.shared.IsInfinity()))
        return ErrPointAtInfinity;
    Point R;
    m_spGroup->group.mul(secret.k, R);
    memcpy(secret.text, data, bytes);
    Wrap<N>(secret.shared.x).wrap(secret.text);
    auto to = static_cast<unsigned char*>(out);
    auto x = reinterpret_cast<const unsigned char*>(R.x.limb);
    std::reverse_copy(x, x + bytes, to);
    memcpy(to + bytes, secret.text, sizeof secret.text);
    len = total;
    return Ok;
}

template <std::size_t N>
int TDSTU9041Encryptor<N>::Clone(IEPublicKey** ppPublicKey) const {
    if (!ppPublicKey)
        return ErrNullPointer;
    TDSTU9041Encryptor* copy;
    const int code = create<TDSTU9041Encryptor>(&copy, this->GetAlgId(), m_pRNG, m_spGroup);
    if (copy && m_bHasKey)
        copy->set(m_Q);
    *ppPublicKey = copy;
    return code;
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::Load(const void* data, std::size_t len, bool check, unsigned) {
    if (const int code = loadParamBytes(m_d, data, len))
        return code;
    // With check, d must be nonzero and at least one bit shorter than the order; without it, even
    // zero passes. A refused value stays in m_d, but the lowered flag keeps it from being used.
    m_bHasKey =
        len > 0 && !exceeds(m_d.limb, Reg::size, N) &&
        (!check || (!declassify(isZero(m_d.limb, Reg::size)) && !exceeds(m_d.limb, Reg::size, keyBits())));
    return m_bHasKey ? Ok : ErrBadPrivateKey;
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::Save(void* out, std::size_t& len, unsigned) const {
    if (out && !m_bHasKey)
        return ErrNoKey;
    return deliver(m_d.limb, N / 8, out, len);
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::Generate() {
    Reg d = {};
    WipeAtExit guard(d);
    for (int i = 0; i < maxDraws; ++i) {
        if (const int code = draw(m_pRNG, d.limb, N / 8))
            return code;
        divide(nullptr, d.limb, d.limb, Reg::value, order().limb, Reg::value);
        inverse(d.limb, d.limb, order().limb, Reg::value);
        // The inverse lies below the order, so bit keyBits() is the only one to clear. If
        // keyBits() is 253 and a limb has 64 bits, limb 3 keeps its low 61. The value 2^253 would
        // become zero and be drawn again.
        d[keyBits() / limbBits] &= (Limb(1) << keyBits() % limbBits) - 1;
        if (declassify(isZero(d.limb, Reg::value)))
            continue;
        // The key is replaced only here, so a failed draw leaves the former one in place.
        m_d = d;
        m_bHasKey = true;
        return Ok;
    }
    return ErrNotInitialised;
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::GetPublicKey(IEPublicKey** ppPublicKey) {
    return ppPublicKey ? create<PublicKey>(ppPublicKey, this->GetAlgId(), m_pRNG, m_spGroup) : ErrNullPointer;
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::GeneratePublicKey(IEPublicKey** ppPublicKey) {
    if (!ppPublicKey)
        return ErrNullPointer;
    if (!m_bHasKey)
        return ErrNoKey;
    PublicKey* key;
    const int code = create<PublicKey>(&key, this->GetAlgId(), m_pRNG, m_spGroup);
    if (key) {
        Point Q;
        m_spGroup->group.mul(m_d, Q);
        key->set(Q);
    }
    *ppPublicKey = key;
    return code;
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::Decrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) {
    constexpr std::size_t bytes = Wrap<N>::message, block = Wrap<N>::block;
    if (!data || !out) {
        len = bytes;
        return ErrNullPointer;
    }
    if (!m_bHasKey)
        return ErrNoKey;
    if (dataLen < bytes + (bytes + block - 1) / block * block)
        return ErrBadLength;
    // The buffer must hold all of the wrapped data, though only the message is written.
    const std::size_t wrapped = (dataLen - bytes) / block * block;
    if (len < wrapped) {
        len = wrapped;
        return ErrBadLength;
    }
    auto from = static_cast<const unsigned char*>(data);
    Point R;
    R.x = {};
    std::reverse_copy(from, from + bytes, reinterpret_cast<unsigned char*>(R.x.limb));
    // x belongs to two opposite points, whose multiples have the same x again: either will do.
    if (m_spGroup->curve->restore(R.x, R, 2) != Ok)
        return ErrOutOfRange;
    struct {
        Point shared;
        unsigned char text[Wrap<N>::size];
    } secret;
    WipeAtExit guard(secret);
    bool inGroup;
    // The group test and the secret multiplication do not depend on each other, so they may
    // overlap. Their results may be read only once runBoth has returned, and the product is
    // discarded if R is outside the group.
    runBoth(
        m_bThreads, [&] { inGroup = m_spGroup->group.isGroupElement(R); },
        [&] { m_spGroup->curve->mul(R, m_d, secret.shared); });
    if (!inGroup)
        return ErrOutOfRange;
    // A length that does not fit gets the same code as a failed unwrap. The test also keeps the
    // memcpy below within data.
    if (wrapped != Wrap<N>::size)
        return ErrVerification;
    memcpy(secret.text, from + bytes, sizeof secret.text);
    if (!Wrap<N>(secret.shared.x).unwrap(secret.text))
        return ErrVerification;
    // Written only after the tail has matched, so a failed decryption leaves out untouched.
    memcpy(out, secret.text, bytes);
    len = bytes;
    return Ok;
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) {
    if (nParam >= SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    if (flags > 1)
        return ErrBadFormat;
    return m_basePoint.get().Save(static_cast<unsigned char*>(pParam), len, flags == 1);
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::GenerateSpecParam(unsigned nParam) {
    if (nParam >= SPEC_PARAMS_COUNT)
        return ErrUnknownParam;
    return m_basePoint.replace(
        [&](Point& G) { return m_spGroup->group.generateElementLargeOrder(m_pRNG, order(), G); });
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len,
                                        unsigned flags) {
    velkor::check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
    pParam = velkor::checkBuffer(pParam, len, "pParam != nullptr");
    if (flags > 1)
        return ErrZeroValue;
    return m_basePoint.replace(
        [&](Point& G) { return G.Load(static_cast<const unsigned char*>(pParam), len, flags == 1); });
}

template <std::size_t N>
int TDSTU9041Decryptor<N>::Clone(IEPrivateKey** ppPrivateKey) const {
    if (!ppPrivateKey)
        return ErrNullPointer;
    return create<TDSTU9041Decryptor>(ppPrivateKey, *this);
}

// The header declares these instantiations extern, so a new N needs its lines in both files.
template class TDSTU9041Encryptor<256>;
template class TDSTU9041Encryptor<384>;
template class TDSTU9041Encryptor<512>;
template class TDSTU9041Encryptor<768>;
template class TDSTU9041Decryptor<256>;
template class TDSTU9041Decryptor<384>;
template class TDSTU9041Decryptor<512>;
template class TDSTU9041Decryptor<768>;
