/*
 * Declares a verifier, which holds a public point, and a signer, which holds a secret number, for
 * any scheme that supplies the static functions and constants they call. Both are tied to one
 * shared curve for life and can exist without a key until one is loaded, generated or passed in.
 * The small overrides answer directly from the scheme or the curve.
 */
#pragma once

#include "common/object.h"
#include "ecc/curve_values.h"
#include "ecc/schemes.h"
#include "ecc/shown_point.h"

/// The keys of the signature schemes over Weierstrass curves.

template <class Scheme>
class TECVerifier final : public velkor::IdentifiedObject<IDSPublicKey> {
public:
    using Point = IECSystemParams::PublicPoint;

    TECVerifier(unsigned algId, velkor::SharedCurve curve)
        : IdentifiedObject(algId), m_spCurve(std::move(curve)) {}
    TECVerifier(unsigned algId, velkor::SharedCurve curve, const Point& Q)
        : IdentifiedObject(algId), m_bHasKey(true), m_Q(Q), m_spCurve(std::move(curve)) {}

    int Load(const void* data, std::size_t len, bool check, bool prefixed) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    // Counts both coordinates of the point: 512 on a 256-bit curve, where the signer says 256.
    std::size_t GetBitSize() const override { return 2 * m_spCurve->bits; }
    int CreateSignature(ISignature** ppSignature) override;
    int Prepare() override { return Scheme::prepareVerifier; }
    int Verify(const void* digest, std::size_t len, ISignature& signature) override;
    int Clone(IDSPublicKey** ppPublicKey) const override;
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override {
        return velkor::ErrNotSupported;
    }

private:
    // m_Q means something only while this is true.
    bool m_bHasKey = false;
    Point m_Q{};
    const velkor::SharedCurve m_spCurve;
};

template <class Scheme>
class TECSigner : public velkor::IdentifiedObject<IDSPrivateKey> {
public:
    // m_basePoint reads the member m_spCurve, as the parameter has been moved from; m_spCurve must
    // stay declared before it.
    TECSigner(unsigned algId, IRNG* rng, velkor::SharedCurve curve)
        : IdentifiedObject(algId), m_pRNG(rng), m_spCurve(std::move(curve)),
          m_basePoint(m_spCurve->getBasePoint()) {}

    int Load(const void* data, std::size_t len, bool check, unsigned format) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    int Generate() override;
    int GetPublicKey(IDSPublicKey** ppPublicKey) override;
    int GeneratePublicKey(IDSPublicKey** ppPublicKey) override;
    std::size_t GetBitSize() const override { return m_spCurve->bits; }
    int CreateSignature(ISignature** ppSignature) override;
    int CreatePreSignature(IPreSignature** ppPreSignature) override {
        return Scheme::createPreSignature(ppPreSignature);
    }
    int Prepare(IPreSignature*) override { return Scheme::prepareSigner(m_pRNG); }
    IPreSignature* GetPreSignature() override { return nullptr; }
    int Sign(const void* digest, std::size_t len, ISignature& signature) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) override;
    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }
    int GenerateSpecParam(unsigned nParam) override;
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;
    int Clone(IDSPrivateKey** ppPrivateKey) const override;

private:
    using Point = IECSystemParams::Point;
    static constexpr unsigned SPEC_PARAMS_COUNT = 1;

    // Rounds up: 521 bits take 66 bytes.
    std::size_t byteSize() const { return (m_spCurve->bits + 7) / 8; }

    // May be null, which Generate, Sign and GenerateSpecParam test for. The signer does not delete
    // it, so it must outlive the signer and its clones.
    IRNG* const m_pRNG;
    bool m_bHasKey = false;
    // Kept as loaded, possibly not below the order, so that Save gives back the same number.
    velkor::CurveNumber m_d{};
    const velkor::SharedCurve m_spCurve;
    // Set, generated and saved on request, but not read by Sign or GeneratePublicKey.
    velkor::ShownPoint<Point> m_basePoint;
};

extern template class TECVerifier<velkor::ECDSA>;
extern template class TECVerifier<velkor::ECGDSA>;
extern template class TECVerifier<velkor::DSTU4145>;
extern template class TECSigner<velkor::ECDSA>;
extern template class TECSigner<velkor::ECGDSA>;
extern template class TECSigner<velkor::DSTU4145>;
