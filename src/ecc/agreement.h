#pragma once

#include <velkor/agreement.h>

#include "common/object.h"
#include "ecc/curve_values.h"
#include "ecc/shown_point.h"

namespace velkor {

/// A key agreement scheme in one role: how it makes the shared secret, and its ways with keys and codes.
///
/// Each party has a static key pair and may have a session key pair. own tells which private key is a, and
/// other which of the other party's points is P; the remaining ones are b and Q.
struct AgreementScheme {
    enum Secret {
        OnePoint,  ///< aP
        TwoPoints, ///< aP and bQ
        MQV,       ///< (t(V)d + a)(P + t(P)W), d and W static keys, V the own session point
        MQV1,      ///< the same with the t of IEEE P1363, which is one bit longer and never zero
    };
    enum Key { Static, Session };

    unsigned number; ///< in velkor::alg
    Secret secret;
    Key own, other;
    bool negatesKeys;    ///< from the start: spec parameter NegatedKey
    bool loadsShortKeys; ///< whether that parameter bounds what Load accepts, too
    bool savesShortKeys; ///< whether Save writes no leading zeros
    int setFormat;       ///< the answers to an unknown format of the base point: of SetSpecParam,
    int getFormat[2];    ///< and of GetSpecParam to format 2 and to those above

    static const AgreementScheme* find(unsigned number);

    bool isMQV() const { return secret >= MQV; }
    /// The party without a session key, whose partner has one.
    bool isResponder() const { return own == Static && other == Session; }
    bool makesSessionKeys() const { return own == Session || secret == TwoPoints; }
    bool usesSessionKeys() const { return makesSessionKeys() || isResponder(); }
};

} // namespace velkor

/// The public keys of all schemes.
class CKASPublicKey final : public velkor::IdentifiedObject<IKASPublicKey> {
public:
    using Point = IECSystemParams::Point;

    CKASPublicKey(unsigned algId, velkor::SharedCurve curve)
        : IdentifiedObject(algId), m_spCurve(std::move(curve)) {}
    CKASPublicKey(unsigned algId, velkor::SharedCurve curve, const Point& W)
        : IdentifiedObject(algId), m_bHasKey(true), m_W(W), m_spCurve(std::move(curve)) {}

    int Load(const void* data, std::size_t len, bool check, bool prefixed) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    std::size_t GetBitSize() const override { return 2 * m_spCurve->bits; }
    int Clone(IKASPublicKey** ppPublicKey) const override;

private:
    bool m_bHasKey = false;
    Point m_W{};
    const velkor::SharedCurve m_spCurve;
};

/// The private keys of all schemes.
class CKASPrivateKey : public velkor::IdentifiedObject<IKASPrivateKey> {
public:
    using Point = IECSystemParams::Point;
    using Scheme = velkor::AgreementScheme;
    using BasePoint = velkor::ShownPoint<Point>;

    CKASPrivateKey(unsigned algId, const Scheme& scheme, IRNG* rng, velkor::SharedCurve curve,
                   BasePoint basePoint)
        : IdentifiedObject(algId), m_scheme(scheme), m_pRNG(rng), m_spCurve(std::move(curve)),
          m_basePoint(std::move(basePoint)) {
        m_bFlags[NegatedKey] = scheme.negatesKeys;
    }

    int Load(const void* data, std::size_t len, bool check) override;
    int Save(void* out, std::size_t& len) const override;
    int Generate() override;
    int GetPublicKey(IKASPublicKey** ppPublicKey) override;
    int GeneratePublicKey(IKASPublicKey** ppPublicKey) override;
    std::size_t GetBitSize() const override { return m_spCurve->bits; }
    std::size_t GetSpecParamCount() const override { return m_scheme.secret == Scheme::TwoPoints ? 7 : 5; }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;
    int DeriveSecret(IKASPublicKey* otherPublicKey) override;
    int DeriveSecret(IKASPrivateKey* ownSessionPrivateKey, IKASPublicKey* ownSessionPublicKey,
                     IKASPublicKey* otherPublicKey, IKASPublicKey* otherSessionPublicKey) override;
    int GetSecret(unsigned format, void* out, std::size_t& len) const override;
    int CreateSessionPrivateKey(IKASPrivateKey** ppPrivateKey) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) override;
    int GenerateSpecParam(unsigned nParam) override;
    int Clone(IKASPrivateKey** ppPrivateKey) const override;

private:
    using Number = velkor::CurveNumber;
    using PublicPoint = IECSystemParams::PublicPoint;
    /// The spec parameters; all but the base point are flags.
    enum Param {
        NoCofactor,       ///< of the first or only point of the secret
        NoSecondCofactor, ///< of the second
        FirstPointAlone,
        InverseKey,
        NegatedKey, ///< as DSTU 4145 has its keys: Q = -dG, and d one bit shorter than the order
        ShownPoint,
        FlagCount = ShownPoint
    };

    std::size_t byteSize() const { return (m_spCurve->bits + 7) / 8; }
    Param paramOf(unsigned nParam) const;
    /// key as a session key of this one, or std::bad_cast if it is for another scheme or curve.
    const CKASPrivateKey& sessionKey(IKASPrivateKey& key) const;
    int readPoint(const IKASPublicKey& key, PublicPoint& P) const;
    /// R = the point of a public key times d and, unless noCofactor is set, the cofactor.
    int derivePoint(const Number& d, Param noCofactor, const IKASPublicKey& key, Point& R) const;
    int deriveMQV(const Number& a, const IKASPublicKey& ownPublic, const IKASPublicKey& other,
                  const IKASPublicKey& otherStatic);
    /// R = kP and -27 if that is neutral; nothing of it stays on the stack.
    int multiply(const Number& k, const Point& P, Point& R) const;
    /// k = k times the cofactor unless noCofactor is set.
    void mulCofactor(Number& k, Param noCofactor) const;

    const Scheme& m_scheme;
    IRNG* const m_pRNG;
    const velkor::SharedCurve m_spCurve;
    BasePoint m_basePoint;
    bool m_bFlags[FlagCount] = {};
    bool m_bHasKey = false;
    Number m_d{};
    Point m_secret[2] = {};
};
