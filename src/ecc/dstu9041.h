/*
 * Ties an encrypting and a decrypting key together through one shared, constant group. The
 * decryptor makes encryptors over its own group and random generator, either empty or with Q
 * computed from its private number. On both sides a flag tells whether the key member may be used.
 */
#pragma once

#include <memory>

#include <velkor/encryption.h>

#include "common/object.h"
#include "curve/edwards_group.h"
#include "ecc/shown_point.h"

/// DSTU 9041:2020 encryption of N bits, N = 256, 384, 512 or 768. The ciphertext is x of kG for a random k,
/// most significant byte first, and the message in the key wrap of DSTU 7624 under a key from x of kQ.

template <std::size_t N>
class TDSTU9041Encryptor : public velkor::IdentifiedObject<IEPublicKey> {
public:
    using Point = velkor::Dstu9041Point<N>;
    using Group = velkor::EdwardsGroup<Point>;
    using Reg = TBigReg<N>;

    // rng is kept as a plain pointer and is not owned here, so it must outlive the key and its
    // clones.
    TDSTU9041Encryptor(unsigned algId, IRNG* rng, std::shared_ptr<const Group> group)
        : IdentifiedObject(algId), m_pRNG(rng), m_spGroup(std::move(group)) {}

    int Load(const void* data, std::size_t len, bool check, bool prefixed) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    // Twice the figure of the private key: 512 for N = 256.
    std::size_t GetBitSize() const override { return 2 * N; }
    int Encrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) override;
    int Clone(IEPublicKey** ppPublicKey) const override;

    // Takes Q as it is, with no check of its own: Load and GeneratePublicKey pass points that they
    // have already loaded or computed.
    void set(const Point& Q) {
        m_Q = Q;
        m_bHasKey = true;
    }

private:
    IRNG* const m_pRNG;
    const std::shared_ptr<const Group> m_spGroup;
    bool m_bHasKey = false;
    // Meaningful only while m_bHasKey is true.
    Point m_Q;
};

template <std::size_t N>
class TDSTU9041Decryptor : public velkor::IdentifiedObject<IEPrivateKey> {
public:
    using PublicKey = TDSTU9041Encryptor<N>;
    using Group = typename PublicKey::Group;
    using Point = typename PublicKey::Point;
    using Reg = TBigReg<N>;

    /// threads: compute the two multiples of a decryption at the same time.
    TDSTU9041Decryptor(unsigned algId, IRNG* rng, std::shared_ptr<const Group> group, bool threads)
        : IdentifiedObject(algId), m_pRNG(rng), m_spGroup(std::move(group)), m_bThreads(threads),
          m_basePoint(m_spGroup->group.getBaseElement()) {}

    int Load(const void* data, std::size_t len, bool check, unsigned format) override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    int Generate() override;
    int GetPublicKey(IEPublicKey** ppPublicKey) override;
    int GeneratePublicKey(IEPublicKey** ppPublicKey) override;
    std::size_t GetBitSize() const override { return N; }
    int Decrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) override;
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned flags) override;
    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }
    int GenerateSpecParam(unsigned nParam) override;
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) override;
    int Clone(IEPrivateKey** ppPrivateKey) const override;

private:
    // The only valid parameter number is 0, the base point.
    static constexpr unsigned SPEC_PARAMS_COUNT = 1;

    const Reg& order() const { return m_spGroup->group.getGroupOrder(); }
    /// Private keys are shorter than the order.
    std::size_t keyBits() const { return velkor::bitLength(order().limb, Reg::value) - 1; }

    IRNG* const m_pRNG;
    const std::shared_ptr<const Group> m_spGroup;
    const bool m_bThreads;
    // What the spec parameter calls read and replace. Key generation and decryption work through
    // m_spGroup instead, so a change here does not alter them.
    velkor::ShownPoint<Point> m_basePoint;
    bool m_bHasKey = false;
    // May hold a refused value while m_bHasKey is false, so test the flag first.
    Reg m_d = {};
};

// Keeps files that include this from instantiating the templates themselves. The member
// definitions are in the source file, so another N would compile here but not link.
extern template class TDSTU9041Encryptor<256>;
extern template class TDSTU9041Encryptor<384>;
extern template class TDSTU9041Encryptor<512>;
extern template class TDSTU9041Encryptor<768>;
extern template class TDSTU9041Decryptor<256>;
extern template class TDSTU9041Decryptor<384>;
extern template class TDSTU9041Decryptor<512>;
extern template class TDSTU9041Decryptor<768>;
