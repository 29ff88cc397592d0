#pragma once

#include <velkor/sharing.h>

#include "sss/chunks.h"

namespace velkor {

/// The field and the numbers of shares, which splitting and restoring have in common.
class SharingScheme {
protected:
    /// prime: of maxInput() bytes.
    SharingScheme(ShareLayout layout, const Limb* prime)
        : m_layout(layout), m_prime(prime, 2 * layout.limbs()) {}

    /// Whether nN shares can be made with this prime: it is odd, of the field's size at most, and no number
    /// of a share is zero modulo it, as that share would be the secret.
    bool serves(std::size_t nN) const;
    int createChunks(IChunks** out) const;

    /// Bytes of a secret or prime that callers may hand in; the upper half must be zeros.
    std::size_t maxInput() const { return 2 * m_layout.limbs() * sizeof(Limb); }

    const ShareLayout m_layout;
    SecureArray<Limb> m_prime; ///< of maxInput() bytes
    std::size_t m_nN = 0, m_nK = 0;
    bool m_bInit = false;
};

class CSecretSharding : public IdentifiedObject<ISecretSharding>, SharingScheme {
public:
    CSecretSharding(unsigned algId, IRNG* rng, ShareLayout layout, const Limb* prime)
        : IdentifiedObject(algId), SharingScheme(layout, prime), m_pRNG(rng) {}

    std::size_t GetSpecParamCount() const override { return 1; }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) override;
    int Init(std::size_t nN, std::size_t nK) override;
    int Split(const void* secret, std::size_t len, IChunks* chunks) override;
    int GetSecretRecovery(ISecretRecovery** ppSecretRecovery) override;
    int CreateSecretChunks(IChunks** ppChunks) override { return createChunks(ppChunks); }

private:
    int drawCoefficient(Limb* a);

    IRNG* const m_pRNG;
    SecureArray<Limb> m_coefficients; ///< of x, x^2, ... in the sharing polynomial
};

class CSecretRecovery : public IdentifiedObject<ISecretRecovery>, SharingScheme {
public:
    CSecretRecovery(unsigned algId, ShareLayout layout, const Limb* prime)
        : IdentifiedObject(algId), SharingScheme(layout, prime) {}

    std::size_t GetSpecParamCount() const override { return 0; }
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override { return Ok; }
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) override { return Ok; }
    int Init(std::size_t nN, std::size_t nK) override;
    int Recover(const IChunks* chunks, void* secret, std::size_t& len) override;
    int CreateSecretChunks(IChunks** ppChunks) override { return createChunks(ppChunks); }
};

} // namespace velkor
