/*
 * Signs and verifies numbers by the plain RSA power. A signature object comes from
 * CreateSignature, gets its value from Sign or Load, and is judged by Verify; both Sign and Verify
 * pass it through of, which settles type and size before m_s is used. For scheme 2 the signer may
 * put n - s in place of s, and the verifier allows for that.
 */
#include "rsa/signature.h"

#include <algorithm>
#include <typeinfo>

using namespace velkor;

namespace {

int createSignature(std::size_t bits, ISignature** ppSignature) {
    if (!ppSignature)
        return ErrNullPointer;
    *ppSignature = nullptr;
    return orNotCreated([&] { return create<CIFSignature>(ppSignature, bits); });
}

} // namespace

CIFSignature& CIFSignature::of(ISignature& signature, std::size_t bits) {
    auto& own = dynamic_cast<CIFSignature&>(signature);
    if (own.GetByteSize() != bits / 8)
        throw std::bad_cast();
    return own;
}

int CIFSignature::Load(const void* data, std::size_t len, bool, bool bigEndian) {
    return Load(data, len, bigEndian ? 5u : 6u);
}

int CIFSignature::Load(const void* data, std::size_t len, unsigned format) {
    if (!data)
        return ErrNullPointer;
    if (len > 2 * GetByteSize())
        return ErrBadLength;
    if (format != 5 && format != 6)
        return ErrBadFormat;
    auto from = static_cast<const unsigned char*>(data);
    auto bytes = reinterpret_cast<unsigned char*>(m_s.data());
    // The rest is cleared, so nothing of an earlier value remains. For format 5 only the len bytes
    // are then turned round: 01 02 becomes 02 01, the number 258, with the zeros still above it.
    std::fill(std::copy(from, from + len, bytes), bytes + 2 * GetByteSize(), 0);
    if (format == 5)
        std::reverse(bytes, bytes + len);
    return Ok;
}

int CIFSignature::Save(void* out, std::size_t& len, bool, bool bigEndian) const {
    return Save(out, len, bigEndian ? 5u : 6u);
}

int CIFSignature::Save(void* out, std::size_t& len, unsigned format) const {
    const std::size_t size = GetByteSize();
    const bool fits = out && len >= size;
    len = size;
    if (!fits)
        return ErrBadLength;
    auto to = static_cast<unsigned char*>(out);
    auto bytes = reinterpret_cast<const unsigned char*>(m_s.data());
    if (format == 5)
        std::reverse_copy(bytes, bytes + size, to);
    else if (format == 6)
        std::copy(bytes, bytes + size, to);
    else
        std::fill(to, to + size, 0);
    return format == 5 || format == 6 ? Ok : ErrBadFormat;
}

template <int scheme>
int TRSAVerifier<scheme>::CreateSignature(ISignature** ppSignature) {
    return createSignature(this->m_key.bits, ppSignature);
}

template <int scheme>
int TRSAVerifier<scheme>::Verify(const void* data, std::size_t len, ISignature& signature) {
    const RsaPublicKey& key = this->m_key;
    if (!data)
        return ErrNullPointer;
    if (len > key.bits / 8)
        return ErrBadLength;
    const SecretNumber& s = CIFSignature::of(signature, key.bits).m_s;
    const std::size_t n = key.bits / 64;
    // Load accepts up to twice the length of n, so the upper half has to be zero; s itself must
    // lie from 1 to n - 1.
    if (!key.isSet() || !isZero(s + n, n) || isZero(s, n) || !isLess(s, key.modulus(), n))
        return ErrBadLength;
    return orNotCreated([&] {
        const SecretNumber f = readNumber(key.bits, data, len);
        if (isLess(key.modulus(), f, n))
            return ErrOutOfRange;
        SecretNumber t(n);
        if (!key.power(t, s))
            return ErrVerification;
        // For an odd e the power of n - s is n less the power of s, so a t that is not 12 modulo
        // 16 may be the other one of the two. With n = 77 and e = 7, s = 33 gives t = 33, which is
        // 1 modulo 16, and 77 - 33 = 44 is 12. As n is odd, t and n - t cannot both be 12.
        if (scheme == 2 && t[0] % 16 != 12)
            sub(t, key.modulus(), t, n);
        return (scheme == 1 || t[0] % 16 == 12) && compare(t, f, n) == 0 ? Ok : ErrVerification;
    });
}

template <int scheme>
int TRSASigner<scheme>::CreateSignature(ISignature** ppSignature) {
    return createSignature(this->m_key.bits, ppSignature);
}

template <int scheme>
int TRSASigner<scheme>::Sign(const void* data, std::size_t len, ISignature& signature) {
    const RsaPrivateKey& key = this->m_key;
    if (!data)
        return ErrNullPointer;
    if (!key.isSet())
        return ErrNoKey;
    if (len > key.bits / 8)
        return ErrBadLength;
    SecretNumber& s = CIFSignature::of(signature, key.bits).m_s;
    return orNotCreated([&] {
        const std::size_t n = key.bits / 64;
        SecretNumber t = readNumber(key.bits, data, len);
        if (scheme == 2 && t[0] % 16 != 12 && t[0] % 16 != 6)
            return ErrOutOfRange;
        if (!isLess(t, key.modulus(), n))
            return ErrOutOfRange;
        if (const int code = this->power(t))
            return code;
        // With n = 77 and d = 13 the number 44 gives 44 again, so 77 - 44 = 33 goes out as the
        // smaller.
        if (scheme == 2) {
            SecretNumber other(n);
            sub(other, key.modulus(), t, n);
            if (isLess(other, t, n))
                t.swap(other);
        }
        memcpy(s, t, n * sizeof(Limb));
        // An earlier Load may have filled the upper half, which Verify wants to be zero.
        memset(s + n, 0, n * sizeof(Limb));
        return Ok;
    });
}

// The header declares these extern, so other sources link to the code made here.
template class TRSAVerifier<1>;
template class TRSAVerifier<2>;
template class TRSASigner<1>;
template class TRSASigner<2>;
