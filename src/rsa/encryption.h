/*
 * Adds the public and the private operation to the key classes that hold, load and copy the keys.
 */
#pragma once

#include <velkor/encryption.h>

#include "rsa/objects.h"

/// The encryption primitive of RFC 8017, 5.1: numbers below n, without any message encoding.
class CRSAEncryptor : public TRSAPublicKey<CRSAEncryptor, IEPublicKey> {
public:
    using TRSAPublicKey::TRSAPublicKey;

    int Encrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) override;
};

// Naming CRSAEncryptor here makes it the class of the public keys that this one hands out.
class CRSADecryptor : public TRSAPrivateKey<CRSADecryptor, IEPrivateKey, CRSAEncryptor> {
public:
    // The base reads this as Key::refusedExponent, so it has to stay public.
    static constexpr int refusedExponent = velkor::ErrBadParamValue;

    using TRSAPrivateKey::TRSAPrivateKey;

    int Decrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) override;
};
