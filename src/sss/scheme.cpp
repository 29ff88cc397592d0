/*
 * Splits a secret into shares and restores it, as Shamir's scheme does with a polynomial modulo a
 * prime. CSecretSharding takes the prime, draws the coefficients in Init and computes one record
 * for each share in Split. CSecretRecovery starts with the same prime, needs an Init of its own
 * and joins the records in Recover. Both keep prime, counts and readiness in SharingScheme, and
 * Split and Recover refuse to work before Init.
 */
#include "sss/scheme.h"

#include <algorithm>
#include <cstdint>

#include "bignum/division.h"
#include "bignum/encoding.h"
#include "common/check.h"
#include "common/draw.h"
#include "sss/shamir.h"

namespace velkor {

bool SharingScheme::serves(std::size_t nN) const {
    const Limb* const p = m_prime.data();
    const std::size_t bits = bitLength(p, m_prime.size());
    // The number of a share is stored in 32 bits, which bounds nN. A prime longer than a limb
    // exceeds each such number; a shorter one has to be compared: 7 allows the shares 1 to 6, as 7
    // would be zero modulo it.
    return p[0] % 2 && bits > 1 && bits <= m_layout.bits && nN <= 0xffffffff &&
           (bits > limbBits || nN < p[0]);
}

int SharingScheme::createChunks(IChunks** out) const {
    if (!out)
        return ErrNullPointer;
    *out = nullptr;
    // There are as many slots as the last successful Init asked for, and none before it.
    return create<CChunks>(out, m_layout, m_nN);
}

int CSecretSharding::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
    if (nParam != 0)
        return ErrUnknownParam;
    if (!pParam)
        return ErrNullPointer;
    if (flags > 1)
        return ErrZeroValue;
    if (len > maxInput())
        return ErrBadLength;
    // Limbs are filled as bytes with the least significant first, which flags of 1 means for the
    // input too; otherwise the input is turned round. Bytes 01 02 are 258 with flags 0 and 513
    // with 1. Whether the number will serve is left to Init.
    SecureArray<Limb> prime(m_prime.size());
    const auto in = static_cast<const unsigned char*>(pParam);
    const auto bytes = reinterpret_cast<unsigned char*>(prime.data());
    if (flags == 1)
        std::copy_n(in, len, bytes);
    else
        std::reverse_copy(in, in + len, bytes);
    // The coefficients belong to the old prime.
    m_bInit = m_bInit && std::equal(prime.data(), prime.data() + prime.size(), m_prime.data());
    // The prime is replaced only after all checks, so a refused parameter changes nothing.
    m_prime.swap(prime);
    return Ok;
}

int CSecretSharding::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned&) {
    if (nParam != 0)
        return ErrUnknownParam;
    if (len > m_layout.number())
        return ErrBadLength;
    return deliver(m_prime.data(), m_layout.number(), pParam, len);
}

// Draws one coefficient below the prime by rejection. For the prime 5 a draw is cut to 3 bits, and
// 5, 6 and 7 are thrown away. As the prime has its top bit set at that length, at least half of
// the possible values pass, and maxDraws ends the loop if the generator never yields one.
int CSecretSharding::drawCoefficient(Limb* a) {
    const std::size_t n = m_layout.limbs();
    for (int i = 0; i < maxDraws; ++i) {
        if (const int code = draw(m_pRNG, a, m_layout.number()))
            return code;
        // No generator that works draws so many zeros, and with them alone each share is the secret.
        if (declassify(isZero(a, n)))
            break;
        // Drawn again, not reduced: if small numbers came more often, a share would tell which secrets are
        // likely.
        truncate(a, n, bitLength(m_prime.data(), n));
        if (declassify(isLess(a, m_prime.data(), n)))
            return Ok;
    }
    return ErrNotInitialised;
}

int CSecretSharding::Init(std::size_t nN, std::size_t nK) {
    check(nN > nK, "nN > nK");
    // With nK of 1 there is no coefficient to draw, so no generator is needed.
    if (nK > 1 && !m_pRNG)
        return ErrNotInitialised;
    if (nK == 0 || !serves(nN))
        return ErrOutOfRange;
    const std::size_t n = m_layout.limbs();
    SecureArray<Limb> coefficients((nK - 1) * n);
    for (std::size_t i = 0; i + 1 < nK; ++i)
        if (const int code = drawCoefficient(coefficients.data() + i * n))
            return code;
    // Taken over only when all are drawn: if the generator fails on the way, the former
    // coefficients and counts stay together.
    m_coefficients.swap(coefficients);
    m_nN = nN;
    m_nK = nK;
    m_bInit = true;
    return Ok;
}

int CSecretSharding::Split(const void* secret, std::size_t len, IChunks* chunks) {
    if (!m_bInit)
        return ErrNotInitialised;
    if (!secret || !chunks)
        return ErrNullPointer;
    if (len > maxInput())
        return ErrBadLength;
    // The secret is compared at the full width of the input, so bytes beyond the field have to be
    // zeros. Its least significant byte comes first.
    SecureArray<Limb> s(m_prime.size()), y(m_layout.limbs());
    memcpy(s.data(), secret, len);
    if (!declassify(isLess(s.data(), m_prime.data(), s.size())))
        return ErrBadLength;
    SecureBuffer record(m_layout.size());
    unsigned char* const out = record.data();
    // The count and the prime are the same in each record and are written once; the loop replaces
    // only the number and y.
    store(out + 4, std::uint32_t(m_nN));
    memcpy(out + m_layout.p(), m_prime.data(), m_layout.number());
    // Numbers start at 1, because the polynomial at 0 is the secret. Modulo 7 with the secret 3
    // and the coefficient 2, share 1 is 5 and share 2 is 0.
    for (std::size_t x = 1; x <= m_nN; ++x) {
        makeShare(y.data(), x, s.data(), m_coefficients.data(), m_nK, m_prime.data(), y.size());
        store(out, std::uint32_t(x));
        memcpy(out + m_layout.y(), y.data(), m_layout.number());
        if (const int code = outside([&] { return chunks->Set(x - 1, out, record.size()); }))
            return code;
    }
    return Ok;
}

int CSecretSharding::GetSecretRecovery(ISecretRecovery** ppSecretRecovery) {
    if (!ppSecretRecovery)
        return ErrNullPointer;
    *ppSecretRecovery = nullptr;
    return create<CSecretRecovery>(ppSecretRecovery, GetAlgId(), m_layout, m_prime.data());
}

int CSecretRecovery::Init(std::size_t nN, std::size_t nK) {
    check(nN > nK, "nN > nK");
    if (nK == 0 || !serves(nN))
        return ErrOutOfRange;
    m_nN = nN;
    m_nK = nK;
    m_bInit = true;
    return Ok;
}

int CSecretRecovery::Recover(const IChunks* chunks, void* secret, std::size_t& len) {
    if (!m_bInit)
        return ErrNotInitialised;
    if (len > m_layout.number()) {
        len = m_layout.number();
        return ErrBadLength;
    }
    if (!chunks)
        return ErrNullPointer;
    const std::size_t n = m_layout.limbs();
    SecureArray<Limb> x(m_nK), y(m_nK * n), p(n), s(n);
    SecureBuffer record(m_layout.size());
    // The first nK chunks are used. Each record carries its own number, so their order in the
    // collection does not matter.
    for (std::size_t i = 0; i < m_nK; ++i) {
        std::size_t size = record.size();
        int code = outside([&] { return chunks->Get(i, record.data(), size); });
        if (code == Ok)
            code = m_layout.check(size);
        if (code != Ok)
            return code;
        x.data()[i] = load<std::uint32_t>(record.data());
        memcpy(y.data() + i * n, record.data() + m_layout.y(), m_layout.number());
        // joinShares needs y below the prime, which a record from outside need not keep to.
        divide(nullptr, y.data() + i * n, y.data() + i * n, n, m_prime.data(), n);
        // Shares may come without a prime.
        memcpy(p.data(), record.data() + m_layout.p(), m_layout.number());
        if (!isZero(p.data(), n) && compare(p.data(), m_prime.data(), n) != 0)
            return ErrOutOfRange;
    }
    // Shares (1, 5) and (2, 0) modulo 7 give 2 * 5 - 0 = 10, which is 3. Two shares of the same
    // number, or one whose number is zero modulo the prime, are refused.
    if (!joinShares(s.data(), x.data(), y.data(), m_nK, m_prime.data(), n))
        return ErrOutOfRange;
    const auto out = static_cast<unsigned char*>(secret);
    // Remembers the caller's room, since len is replaced by the number of bytes written.
    const std::size_t room = len;
    const int code = saveBytes(s.data(), n, m_layout.number(), out, len, false);
    if (code == Ok)
        memset(out + len, 0, room - len); // for callers who know the length of their secret
    return code;
}

} // namespace velkor
