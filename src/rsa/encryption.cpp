/*
 * Applies the RSA power to a caller's number, with the checks for both directions in transform and
 * only the power itself passed in.
 */
#include "rsa/encryption.h"

#include "common/bytes.h"

using namespace velkor;

namespace {

/// out = compute(x) for the number x of a caller, which must be below the modulus of the key.
template <class Key, class F>
int transform(const Key& key, const void* data, std::size_t dataLen, void* out, std::size_t& len,
              F&& compute) {
    const std::size_t size = key.bits / 8;
    // A null pointer asks for the size, even before a key is set: 256 bytes for 2048 bits.
    if (!data || !out) {
        len = size;
        return ErrNullPointer;
    }
    if (!key.isSet())
        return ErrNoKey;
    // This has to precede readNumber, which copies dataLen bytes unchecked.
    if (dataLen > size)
        return ErrBadLength;
    return orNotCreated([&] {
        SecretNumber x = readNumber(key.bits, data, dataLen);
        // The right length is not enough: a number of full size may still reach the modulus.
        if (!isLess(x, key.modulus(), x.size()))
            return ErrBadLength;
        const int code = compute(x);
        // The result replaces x and goes out at full key size, however short the input was.
        return code == Ok ? deliver(x.data(), size, out, len) : code;
    });
}

} // namespace

int CRSAEncryptor::Encrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) {
    return transform(m_key, data, dataLen, out, len,
                     [&](SecretNumber& x) { return m_key.power(x, x) ? Ok : ErrOutOfRange; });
}

int CRSADecryptor::Decrypt(const void* data, std::size_t dataLen, void* out, std::size_t& len) {
    return transform(m_key, data, dataLen, out, len, [&](SecretNumber& x) { return power(x); });
}
