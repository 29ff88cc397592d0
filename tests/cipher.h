#pragma once

#include <gtest/gtest.h>

#include <random>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using Cipher = Handle<ISymCipher>;

/// Empty when the library does not offer it.
inline Cipher makeCipher(unsigned algId) {
    Cipher cipher;
    createSymCipherCtx(algId, 0, cipher.out());
    return cipher;
}

/// Every cipher in every mode that the library makes.
inline std::vector<unsigned> allCiphers() {
    using namespace velkor;
    std::vector<unsigned> all;
    for (unsigned algorithm = 0; algorithm < 256; ++algorithm) {
        if (makeCipher(algorithmId(12, 0, 0, algorithm))) { // a stream cipher that reads no mode
            all.push_back(algorithmId(12, mode::STREAM, 0, algorithm));
            continue;
        }
        for (unsigned m = 1; m < 256; ++m)
            if (makeCipher(algorithmId(12, m, 0, algorithm)))
                all.push_back(algorithmId(12, m, 0, algorithm));
    }
    return all;
}

/// Takes as much of key as is usual, which may be 128 bytes.
inline int setKey(ISymCipher& cipher, const Bytes& key, bool encrypt) {
    const std::size_t size = cipher.GetKeySize(); // RC4 has none before the first key
    const int code = cipher.SetKey(key.data(), size > 0 ? 8 * size : 128, encrypt);
    const std::uint64_t width = 32; // what CCM over DSTU 7624 needs
    return code == velkor::Ok && cipher.GetSpecParamCount() == 9 ? cipher.SetSpecParam(8, &width, 8, 0)
                                                                 : code;
}

/// With an IV or, where that is too long, a nonce.
inline int init(ISymCipher& cipher, const Bytes& iv) {
    const int code = cipher.Init(iv.data(), iv.size());
    return code == velkor::Ok ? code : cipher.Init(iv.data(), 12);
}

inline Cipher keyedCipher(unsigned algId, const Bytes& key, bool encrypt, const Bytes& iv = {}) {
    Cipher cipher = makeCipher(algId);
    EXPECT_EQ(cipher->SetKey(key.data(), 8 * key.size(), encrypt), velkor::Ok);
    EXPECT_EQ(cipher->Init(iv.empty() ? nullptr : iv.data(), iv.size()), velkor::Ok);
    return cipher;
}

/// How a message ends.
struct End {
    std::size_t lastBits = 8;
    unsigned padType = velkor::padding::NONE;
};

/// A message in one call of FinalBytes.
inline Bytes finalBytes(ISymCipher& cipher, const Bytes& in, End end = {}, int expected = velkor::Ok) {
    Bytes out(in.size() + 4 * cipher.GetBlockSize()); // three blocks and a tag more
    std::size_t n = 0;
    EXPECT_EQ(cipher.FinalBytes(out.data(), n, in.data(), in.size(), end.lastBits, end.padType), expected);
    out.resize(n);
    return out;
}

inline Bytes randomBytes(std::size_t len, std::mt19937& random) {
    Bytes bytes(len);
    for (auto& byte : bytes)
        byte = static_cast<unsigned char>(random());
    return bytes;
}

/// 0, 1, 2, ...
inline Bytes countingBytes(std::size_t len) {
    Bytes bytes(len);
    for (std::size_t i = 0; i < len; ++i)
        bytes[i] = static_cast<unsigned char>(i);
    return bytes;
}
