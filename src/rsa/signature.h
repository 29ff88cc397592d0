#pragma once

#include <velkor/signature.h>

#include "rsa/objects.h"

/// The value of an RSA signature for keys of one size, with room for longer numbers, which Verify refuses.
class CIFSignature final : public velkor::Object<ISignature> {
public:
    explicit CIFSignature(std::size_t bits) : m_s(2 * bits / 64) {}
    /// Raises std::bad_cast for the signature of another scheme or size.
    static CIFSignature& of(ISignature& signature, std::size_t bits);

    int Load(const void* data, std::size_t len, bool, bool bigEndian) override;
    int Load(const void* data, std::size_t len, unsigned format) override;
    int Save(void* out, std::size_t& len, bool, bool bigEndian) const override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    std::size_t GetByteSize() const override { return m_s.size() * sizeof(velkor::Limb) / 2; }

    velkor::SecretNumber m_s;
};

/// RSA1 and RSA2, the signature primitives of IEEE P1363-2000. RSA2 (also X9.31) signs numbers that are 12
/// modulo 16 and gives the smaller of two values s and n - s.
template <int scheme>
class TRSAVerifier final : public TRSAPublicKey<TRSAVerifier<scheme>, IDSPublicKey> {
public:
    using TRSAPublicKey<TRSAVerifier, IDSPublicKey>::TRSAPublicKey;

    int CreateSignature(ISignature** ppSignature) override;
    int Prepare() override { return velkor::Ok; }
    int Verify(const void* data, std::size_t len, ISignature& signature) override;
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override {
        return velkor::ErrNotSupported;
    }
};

template <int scheme>
class TRSASigner : public TRSAPrivateKey<TRSASigner<scheme>, IDSPrivateKey, TRSAVerifier<scheme>> {
public:
    static constexpr int refusedExponent = scheme == 1 ? velkor::ErrBadParamValue : velkor::ErrOutOfRange;

    using TRSAPrivateKey<TRSASigner, IDSPrivateKey, TRSAVerifier<scheme>>::TRSAPrivateKey;

    /// Callers are told twice the length of the modulus for RSA1.
    std::size_t GetBitSize() const override { return scheme == 1 ? 2 * this->m_key.bits : this->m_key.bits; }
    int CreateSignature(ISignature** ppSignature) override;
    int CreatePreSignature(IPreSignature**) override { return velkor::Ok; }
    int Prepare(IPreSignature*) override { return velkor::Ok; }
    IPreSignature* GetPreSignature() override { return nullptr; }
    int Sign(const void* data, std::size_t len, ISignature& signature) override;
};

extern template class TRSAVerifier<1>;
extern template class TRSAVerifier<2>;
extern template class TRSASigner<1>;
extern template class TRSASigner<2>;
