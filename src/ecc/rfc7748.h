/*
 * Declares the two sides of a Diffie-Hellman exchange on Montgomery curves. The public key is
 * little more than a stored u with a flag; the initiator holds the secret number and the last
 * derived secret. The usual order is Load or Generate, then GeneratePublicKey for the peer, then
 * DeriveSecret with the peer's key, then GetSecret.
 */
#pragma once

#include <velkor/agreement.h>

#include "bignum/register.h"
#include "common/sealed.h"
#include "ecc/shown_point.h"

/// X25519 (N = 255) and X448 (N = 448). Of a point only the coordinate u matters, modulo p.

template <std::size_t N>
class VELKOR_API TEdCKASDH1PublicKey final : public IKASPublicKey, public TMemAligner<16> {
public:
    using Reg = TBigReg<N>;

    explicit TEdCKASDH1PublicKey(unsigned algId) : m_nAlgId(algId) {}

    int Destroy() override;
    int Load(const void* data, std::size_t len, bool check, bool prefixed) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    unsigned GetAlgId() const override { return m_nAlgId; }
    // Counts two coordinates, 510 or 896 bits, although only u is stored.
    std::size_t GetBitSize() const override { return 2 * N; }
    int Clone(IKASPublicKey** ppPublicKey) const override;

    // Makes no test of u: Load calls it after its own checks, and the initiator with a point it
    // has computed.
    void set(const Reg& u) {
        m_u = u;
        m_bKeyPresent = true;
    }

private:
    const unsigned m_nAlgId;
    bool m_bKeyPresent = false;
    Reg m_u = {};
};

template <std::size_t N>
class VELKOR_API TEdCKASDH1Initiator : public IKASPrivateKey, public TMemAligner<16> {
public:
    using Reg = TBigReg<N>;
    using PublicKey = TEdCKASDH1PublicKey<N>;
    using BasePoint = velkor::ShownPoint<Reg>;

    TEdCKASDH1Initiator(unsigned algId, IRNG* rng);
    // Clone passes its current base point here, so a replaced point survives the copy.
    TEdCKASDH1Initiator(unsigned algId, IRNG* rng, BasePoint basePoint)
        : m_nAlgId(algId), m_pRNG(rng), m_basePoint(std::move(basePoint)) {}

    int Destroy() override;
    int Load(const void* data, std::size_t len, bool check) override;
    int Save(void* out, std::size_t& len) const override;
    unsigned GetAlgId() const override { return m_nAlgId; }
    int Generate() override;
    int GetPublicKey(IKASPublicKey** ppPublicKey) override;
    int GeneratePublicKey(IKASPublicKey** ppPublicKey) override;
    std::size_t GetBitSize() const override { return N; }
    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;
    int DeriveSecret(IKASPublicKey* otherPublicKey) override;
    int DeriveSecret(IKASPrivateKey*, IKASPublicKey*, IKASPublicKey*, IKASPublicKey*) override {
        // Clears the old secret even though this form is refused, so GetSecret cannot return one
        // from an earlier exchange.
        m_secret = {};
        return velkor::ErrNotOffered;
    }
    int GetSecret(unsigned format, void* out, std::size_t& len) const override;
    int CreateSessionPrivateKey(IKASPrivateKey** ppPrivateKey) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) override;
    int GenerateSpecParam(unsigned nParam) override;
    int Clone(IKASPrivateKey** ppPrivateKey) const override;

private:
    static constexpr unsigned SPEC_PARAMS_COUNT = 1;

    const unsigned m_nAlgId;
    // Not deleted by the initiator and shared with its clones, so it must outlive them all.
    IRNG* const m_pRNG;
    // Kept for the SpecParam methods and Clone; neither GeneratePublicKey nor DeriveSecret reads
    // it.
    BasePoint m_basePoint;
    bool m_bKeyPresent = false;
    // Clamped whenever m_bKeyPresent is true, as Load and Generate both clamp before they finish.
    Reg m_d = {};
    Reg m_secret = {}; ///< u of the shared point
};

extern template class TEdCKASDH1PublicKey<255>;
extern template class TEdCKASDH1PublicKey<448>;
extern template class TEdCKASDH1Initiator<255>;
extern template class TEdCKASDH1Initiator<448>;
