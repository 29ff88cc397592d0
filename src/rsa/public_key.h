#pragma once

#include <memory>

#include "rsa/numbers.h"

namespace velkor {

/// An RSA public key of a fixed size: its byte format and the power by its exponent. Copies share the
/// numbers, which never change: a new key replaces them as a whole.
class RsaPublicKey {
public:
    /// Without a key. bits is a multiple of 64.
    explicit RsaPublicKey(std::size_t keyBits) : bits(keyBits) {}

    /// n and e of bits / 64 limbs; -20 for an n that is even or 1, and the key stays as it was.
    int set(const SecretNumber& n, const SecretNumber& e);
    /// n and e, each in one half of the bytes.
    int load(const void* data, std::size_t len);
    int save(void* out, std::size_t& len) const;

    bool isSet() const { return numbers_ != nullptr; }
    const Limb* modulus() const;

    /// r = a^e mod n for a < n, both of bits / 64 limbs. False for an e that is even or 1, which makes no RSA
    /// key.
    bool power(Limb* r, const Limb* a) const;

    const std::size_t bits;

private:
    struct Numbers;
    std::shared_ptr<const Numbers> numbers_;
};

} // namespace velkor
