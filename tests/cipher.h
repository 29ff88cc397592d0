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
