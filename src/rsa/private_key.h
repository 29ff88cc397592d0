#pragma once

#include <memory>

#include <velkor/random.h>

#include "rsa/numbers.h"
#include "rsa/public_key.h"

namespace velkor {

/// An RSA private key of a fixed size: its byte formats and the power by its private exponent. Copies share
/// the numbers, which never change: a new key replaces them as a whole.
class RsaPrivateKey {
public:
    /// Without a key. bits is a multiple of 128.
    explicit RsaPrivateKey(std::size_t keyBits) : bits(keyBits) {}

    /// 0 = n, d; 1 = n, e, d, p, q, dP, dQ, qInv. e has 4 bytes and the other fields share the rest alike,
    /// the last five with zeros in their upper half. check: refuse numbers of format 1 that do not fit
    /// together. On failure the key stays as it was.
    int load(const void* data, std::size_t len, bool check, unsigned format);
    int save(void* out, std::size_t& len, unsigned format) const;

    /// A new key for the public exponent, which is drawn if it is 0. A generator that fails leaves no key.
    int generate(IRNG* rng, unsigned parallelType);

    bool isSet() const { return secret_ != nullptr; }
    const Limb* modulus() const;
    /// With publicExponent.
    RsaPublicKey publicKey() const;

    /// r = a^d mod n for a < n, both of bits / 64 limbs; by several threads where that is wanted and pays.
    /// False and no r if the numbers of the key no longer belong together, though they did when it came.
    bool power(Limb* r, const Limb* a, bool team) const;

    const std::size_t bits;
    /// The exponent that the next key, the public key and format 1 get. The key itself keeps the one that it
    /// came with.
    Limb publicExponent = 3;

private:
    struct Secret;
    std::shared_ptr<const Secret> secret_;
};

} // namespace velkor
