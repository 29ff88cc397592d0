/*
 * Keeps a caller's RSA key in an object and answers the interface calls that are the same for
 * every use of the key. A concrete class passes itself as Key, so that Clone can create its like,
 * and a private one also names its public counterpart. SetSpecParam stores the public exponent in
 * m_key, where GetSpecParam and GeneratePublicKey look for it. Load, Generate and
 * GeneratePublicKey run inside orNotCreated, so that a lack of memory reaches the caller as a
 * code.
 */
#pragma once

#include <velkor/algorithm.h>

#include "common/check.h"
#include "common/object.h"
#include "rsa/private_key.h"

/// What the RSA keys of a caller have in common, whatever they are for.

namespace velkor {

/// f(), or -2 when memory runs out in it.
template <class F>
int orNotCreated(F&& f) {
    // Only std::bad_alloc is caught; other exceptions pass through to the caller.
    try {
        return f();
    } catch (const std::bad_alloc&) {
        return ErrNotCreated;
    }
}

/// A caller's number of at most bits / 8 bytes, least significant byte first.
inline SecretNumber readNumber(std::size_t bits, const void* data, std::size_t len) {
    // The caller has to check len first, as nothing here does. Bytes beyond it stay zero: 01 02
    // with 1024 bits gives 513 in sixteen limbs.
    SecretNumber x(bits / 64);
    memcpy(x.data(), data, len);
    return x;
}

} // namespace velkor

/// Base of the public key class Key behind the interface I.
template <class Key, class I>
class TRSAPublicKey : public velkor::IdentifiedObject<I> {
public:
    using Interface = I;

    TRSAPublicKey(unsigned algId, const velkor::RsaPublicKey& key)
        : velkor::IdentifiedObject<I>(algId), m_key(key) {}

    // The two flags have no effect on a public key.
    int Load(const void* data, std::size_t len, bool, bool) override {
        return velkor::orNotCreated([&] { return m_key.load(data, len); });
    }
    int Save(void* out, std::size_t& len, unsigned) const override { return m_key.save(out, len); }
    std::size_t GetBitSize() const override { return m_key.bits; }
    int Clone(Interface** ppPublicKey) const override {
        return ppPublicKey ? velkor::create<Key>(ppPublicKey, this->GetAlgId(), m_key)
                           : velkor::ErrNullPointer;
    }

protected:
    velkor::RsaPublicKey m_key;
};

/// Base of the private key class Key behind the interface I. Key::refusedExponent is its code for a public
/// exponent that is not offered.
template <class Key, class I, class PublicKey>
class TRSAPrivateKey : public velkor::IdentifiedObject<I> {
public:
    using Interface = I;
    using PublicInterface = typename PublicKey::Interface;

    TRSAPrivateKey(unsigned algId, IRNG* rng, unsigned parallelType, const velkor::RsaPrivateKey& key)
        : velkor::IdentifiedObject<I>(algId), m_key(key), m_nParallelType(parallelType), m_pRNG(rng) {}

    int Load(const void* data, std::size_t len, bool check, unsigned format) override {
        return velkor::orNotCreated([&] { return m_key.load(data, len, check, format); });
    }
    int Save(void* out, std::size_t& len, unsigned format) const override {
        return m_key.save(out, len, format);
    }
    int Generate() override {
        return velkor::orNotCreated([&] { return m_key.generate(m_pRNG, m_nParallelType); });
    }
    int GetPublicKey(PublicInterface** ppPublicKey) override {
        // This key has the right size but no numbers yet, for the caller to load;
        // GeneratePublicKey is the one that fills it from the private key.
        return ppPublicKey ? velkor::create<PublicKey>(ppPublicKey, this->GetAlgId(),
                                                       velkor::RsaPublicKey(m_key.bits))
                           : velkor::ErrNullPointer;
    }
    int GeneratePublicKey(PublicInterface** ppPublicKey) override {
        if (!ppPublicKey)
            return velkor::ErrNullPointer;
        if (!m_key.isSet())
            return velkor::ErrNoKey;
        // A private key can be set without its public exponent, and then there is no public key to
        // build.
        if (m_key.publicExponent == 0)
            return velkor::ErrPointAtInfinity;
        *ppPublicKey = nullptr;
        // Copying the numbers can run out of memory before create is reached; the pointer is
        // already null by then.
        return velkor::orNotCreated(
            [&] { return velkor::create<PublicKey>(ppPublicKey, this->GetAlgId(), m_key.publicKey()); });
    }
    std::size_t GetBitSize() const override { return m_key.bits; }
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned) override {
        if (nParam != 0)
            return velkor::ErrUnknownParam;
        // An exponent below 2^32 takes four bytes, a greater one eight: 65537 comes out as 01 00
        // 01 00.
        const std::size_t size = m_key.publicExponent >> 32 == 0 ? 4 : 8;
        if (len < size)
            return velkor::ErrBadLength;
        if (!pParam)
            return velkor::ErrNullPointer;
        memcpy(pParam, &m_key.publicExponent, size);
        // len is changed only on success, from the room offered to the bytes written.
        len = size;
        return velkor::Ok;
    }
    std::size_t GetSpecParamCount() const override { return SPEC_PARAMS_COUNT; }
    int GenerateSpecParam(unsigned nParam) override {
        return nParam == 0 ? velkor::ErrNotSupported : velkor::ErrUnknownParam;
    }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned) override {
        velkor::check(nParam < SPEC_PARAMS_COUNT, "nParam < SPEC_PARAMS_COUNT");
        pParam = velkor::checkBuffer(pParam, len, "pParam != nullptr");
        velkor::Limb e = 0;
        // Short input is filled up with zeros, so 01 00 01 reads as 65537. Bytes after the fourth
        // are not looked at.
        memcpy(&e, pParam, len < 4 ? len : 4);
        // Other exponents are refused, even valid ones such as 7. 0 is on the list because
        // generateKey takes it as the wish for a random exponent, and the test of len keeps empty
        // input from passing for it.
        for (const velkor::Limb offered : {0, 3, 5, 17, 31, 47, 257, 65537})
            if (e == offered && len > 0) {
                m_key.publicExponent = e;
                return velkor::Ok;
            }
        return Key::refusedExponent;
    }
    int Clone(Interface** ppPrivateKey) const override {
        // The copy shares the generator and takes over the parallel type, so it can generate keys
        // of its own.
        return ppPrivateKey
                   ? velkor::create<Key>(ppPrivateKey, this->GetAlgId(), m_pRNG, m_nParallelType, m_key)
                   : velkor::ErrNullPointer;
    }

protected:
    /// x = x^d mod n, or -26. Parallel types from 2 on take up to four threads, as more would not be faster.
    int power(velkor::SecretNumber& x) const {
        // The power is computed in place, so after a failure x need not hold the input any more.
        return m_key.power(x, x, m_nParallelType >= 2) ? velkor::Ok : velkor::ErrBadPrivateKey;
    }

    velkor::RsaPrivateKey m_key;

private:
    static constexpr unsigned SPEC_PARAMS_COUNT = 1;

    // generateKey picks its thread count from a table by this number, which has entries for 0 to 4
    // only.
    const unsigned m_nParallelType;
    // Not owned: it is not deleted here and clones hold the same pointer, so it has to outlive
    // them all as long as they generate.
    IRNG* const m_pRNG;
};
