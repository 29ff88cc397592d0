#pragma once

#include <atomic>
#include <initializer_list>
#include <span>

#include <velkor/signature.h>

#include "common/object.h"
#include "curve/edwards_group.h"
#include "ecc/shown_point.h"
#include "ecc/signature.h"

namespace velkor {

/// What the two keys of Ed25519 (N = 255) and Ed448 (N = 448) have in common. Both sides of a signature hash
/// in the same variant, over the same context (RFC 8032, section 5).
template <std::size_t N>
class EdDSAKey {
public:
    using Point = Rfc8032Point<N>;
    using BasePoint = ShownPoint<Point>;
    using Reg = TBigReg<N>;

protected:
    using Bytes = std::span<const unsigned char>;
    /// Bytes of an encoded point, of a private key and of half a digest.
    static constexpr std::size_t half = N / 8 + 1;
    static constexpr unsigned SPEC_PARAMS_COUNT = 4;
    union Digest {
        Limb limb[(2 * half + 7) / 8]; // the longer one first: {} clears no more than that
        unsigned char bytes[2 * half];
    };

    EdDSAKey() : m_basePoint(group().getBaseElement()) {}
    explicit EdDSAKey(BasePoint basePoint) : m_basePoint(std::move(basePoint)) {}

    const auto& curve() const { return *m_edwards.curve; }
    const auto& group() const { return m_edwards.group; }
    const Reg& order() const { return group().getGroupOrder(); }

    static Bytes bytesOf(const void* data, std::size_t len) {
        return {static_cast<const unsigned char*>(data), len};
    }
    static Bytes encoded(const Reg& r) { return bytesOf(r.limb, half); }
    /// Base point, variant and context: spec parameters 0 to 2.
    int setCommonParam(unsigned nParam, const void* value, std::size_t len, unsigned flags, int tooLong);
    /// Whether a message of this length can be signed in the variant.
    int checkVariant(std::size_t messageLength) const;
    /// H of RFC 8032.
    static void digest(Digest& out, std::initializer_list<Bytes> head, std::initializer_list<Bytes> tail);
    /// r = H(dom || parts) modulo the order of the base point.
    void hash(Reg& r, std::initializer_list<Bytes> parts) const;

    const EdwardsGroup<Point>& m_edwards = rfc8032Group<N>();
    BasePoint m_basePoint;
    unsigned m_nVariant = 0;
    unsigned char m_abContext[32] = {};
    std::size_t m_nContextLen = 0;
};

} // namespace velkor

template <std::size_t N>
class TEdDSAVerifier final : public velkor::IdentifiedObject<IDSPublicKey>, velkor::EdDSAKey<N> {
    using Base = velkor::EdDSAKey<N>;

public:
    using typename Base::BasePoint;
    using typename Base::Point;
    using typename Base::Reg;

    TEdDSAVerifier(unsigned algId, BasePoint basePoint)
        : IdentifiedObject(algId), Base(std::move(basePoint)) {}

    int Load(const void* data, std::size_t len, bool check, bool prefixed) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    std::size_t GetBitSize() const override { return 2 * N; }
    int CreateSignature(ISignature** ppSignature) override;
    int Prepare() override { return velkor::Ok; }
    int Verify(const void* message, std::size_t len, ISignature& signature) override;
    int Clone(IDSPublicKey** ppPublicKey) const override;
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;

    void set(const Point& A);

private:
    Point m_A;
    Reg m_encodedA;
    bool m_bPublicKey = false;
};

template <std::size_t N>
class TEdDSASigner : public velkor::IdentifiedObject<IDSPrivateKey>, velkor::EdDSAKey<N> {
    using Base = velkor::EdDSAKey<N>;

public:
    using typename Base::BasePoint;
    using typename Base::Point;
    using typename Base::Reg;

    TEdDSASigner(unsigned algId, IRNG* rng) : IdentifiedObject(algId), m_pRNG(rng) {}
    TEdDSASigner(unsigned algId, IRNG* rng, BasePoint basePoint)
        : IdentifiedObject(algId), Base(std::move(basePoint)), m_pRNG(rng) {}

    int Load(const void* data, std::size_t len, bool check, unsigned format) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    int Generate() override;
    int GetPublicKey(IDSPublicKey** ppPublicKey) override;
    int GeneratePublicKey(IDSPublicKey** ppPublicKey) override;
    std::size_t GetBitSize() const override { return N; }
    int CreateSignature(ISignature** ppSignature) override;
    int CreatePreSignature(IPreSignature**) override { return velkor::Ok; }
    int Prepare(IPreSignature*) override { return velkor::Ok; }
    IPreSignature* GetPreSignature() override { return nullptr; }
    int Sign(const void* message, std::size_t len, ISignature& signature) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) override;
    std::size_t GetSpecParamCount() const override { return Base::SPEC_PARAMS_COUNT; }
    int GenerateSpecParam(unsigned nParam) override;
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;
    int Clone(IDSPrivateKey** ppPrivateKey) const override;

private:
    void derive();
    int getPublicKey(void* out, std::size_t& len, unsigned flags) const;
    int setPublicKey(const void* value, std::size_t len, unsigned flags);

    /// Bytes; what follows the key is not used.
    static constexpr std::size_t longestKey = N == 255 ? 64 : 128;

    IRNG* const m_pRNG;
    struct {
        unsigned char seed[Base::half];   ///< the private key
        unsigned char prefix[Base::half]; ///< hashed with the message, gives the secret number of a signature
        Reg scalar;                       ///< modulo the order
    } m_secret = {};
    bool m_bPrivateKey = false;
    Reg m_encodedA = {};
    bool m_bPublicKey = false;
    /// The public key is known to belong to the private key. Several threads may find that out at once.
    std::atomic<bool> m_bFits = false;
};

extern template class TEdDSASigner<255>;
extern template class TEdDSASigner<448>;
extern template class TEdDSAVerifier<255>;
extern template class TEdDSAVerifier<448>;
