#pragma once

#include "bignum/limbs.h"
#include "common/memory.h"

namespace velkor {

/// A number on the heap, as long as its key needs and wiped when released. Passes for a pointer to its limbs.
class SecretNumber : public SecureArray<Limb> {
public:
    using SecureArray::SecureArray;
    operator Limb*() noexcept { return data(); }
    operator const Limb*() const noexcept { return data(); }
};

/// The numbers of an RSA private key of some multiple of 128 bits (RFC 8017, 3.2), all zero at first. n and d
/// have bits / 64 limbs, the others half as many. p and q come in any order.
struct RsaNumbers {
    RsaNumbers() = default;
    explicit RsaNumbers(std::size_t keyBits)
        : bits(keyBits), n(keyBits / 64), d(keyBits / 64), p(keyBits / 128), q(keyBits / 128),
          dP(keyBits / 128), dQ(keyBits / 128), qInv(keyBits / 128) {}

    std::size_t bits = 0;
    Limb e = 0; ///< public exponent
    SecretNumber n, d;
    SecretNumber p, q;
    SecretNumber dP, dQ; ///< d mod p - 1, d mod q - 1
    SecretNumber qInv;   ///< 1/q mod p
};

} // namespace velkor
