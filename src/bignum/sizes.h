#pragma once

/// The sizes in bits that the library is made for: X(N) for each of them. They serve explicit instantiations,
/// which nothing but the preprocessor can repeat.
// clang-format off

/// Fields and group orders of the curves.
#define VELKOR_CURVE_SIZES(X) \
    X(160) X(163) X(167) X(173) X(179) X(191) X(192) X(224) X(225) X(233) X(255) X(256) X(257) \
    X(283) X(307) X(320) X(367) X(384) X(409) X(431) X(448) X(512) X(521) X(571) X(768)

/// The primes of RSA moduli. Most are the size of a modulus, too.
#define VELKOR_RSA_PRIME_SIZES(X) \
    X(256) X(512) X(768) X(1024) X(1536) X(2048) X(3584) X(3840) X(4096) X(7680) X(8192)

/// RSA moduli and their primes.
#define VELKOR_RSA_SIZES(X) VELKOR_RSA_PRIME_SIZES(X) X(3072) X(7168) X(15360) X(16384)

/// Fields of secret sharing.
#define VELKOR_SHARING_SIZES(X) \
    X(129) X(257) X(513) X(1025) X(2049) X(3073) X(4097) X(5121) X(6145) X(7169) X(8193)

/// Prime fields of all kinds, and 456 for the long hashes of Ed448, each once.
#define VELKOR_PRIME_FIELD_SIZES(X) \
    VELKOR_CURVE_SIZES(X) \
    X(129) X(130) X(456) X(513) X(1025) X(2049) X(3073) X(4097) X(5121) X(6145) X(7169) X(8193)

/// RSA, secret sharing, and what the exported big number adds.
#define VELKOR_LARGE_NUMBER_SIZES(X) \
    VELKOR_RSA_SIZES(X) \
    VELKOR_SHARING_SIZES(X) \
    X(64) X(96) X(128) X(160) X(192) X(224) X(288) X(320) X(352) X(384) X(416) X(448)
