#pragma once

/// Algorithm identifiers. One unsigned 32-bit number chooses every object of the library:
///
///     class << 24 | mode << 16 | second algorithm << 8 | algorithm
///
/// Build one with the functions at the end: hashId(alg::SHA256), cipherId(alg::AES_128, mode::CBC), ...
namespace velkor {

/// Algorithm numbers, the same in every byte that names an algorithm.
namespace alg {
// Block and stream ciphers.
constexpr unsigned DES = 1;
constexpr unsigned TRIPLE_DES = 2;
constexpr unsigned GOST28147 = 3;
constexpr unsigned AES_128 = 4;
constexpr unsigned AES_192 = 5;
constexpr unsigned AES_256 = 6;
constexpr unsigned DSTU7624_128_128 = 7; ///< block size, key size
constexpr unsigned DSTU7624_128_256 = 8;
constexpr unsigned DSTU7624_256_256 = 9;
constexpr unsigned DSTU7624_256_512 = 10;
constexpr unsigned DSTU7624_512_512 = 11;
constexpr unsigned DSTU8845_256 = 12;
constexpr unsigned DSTU8845_512 = 13;
constexpr unsigned RC2 = 14;
constexpr unsigned CHACHA20 = 15;
constexpr unsigned RC4 = 148;
constexpr unsigned RC5_32 = 149;
constexpr unsigned RC5_64 = 150;
// Hashes.
constexpr unsigned GOST34311 = 16;
constexpr unsigned SHA1 = 18;
constexpr unsigned SHA224 = 19;
constexpr unsigned SHA256 = 20;
constexpr unsigned SHA384 = 21;
constexpr unsigned SHA512 = 22;
constexpr unsigned SHA512_224 = 23;
constexpr unsigned SHA512_256 = 24;
constexpr unsigned DSTU7564_256 = 25;
constexpr unsigned DSTU7564_384 = 26;
constexpr unsigned DSTU7564_512 = 27;
constexpr unsigned SHA3_224 = 28;
constexpr unsigned SHA3_256 = 29;
constexpr unsigned SHA3_384 = 30;
constexpr unsigned SHA3_512 = 31;
constexpr unsigned SHAKE128 = 145;
constexpr unsigned SHAKE256 = 146;
constexpr unsigned POLY1305 = 144;
// Signature schemes.
constexpr unsigned DSTU4145 = 32;
constexpr unsigned ECDSA = 33;
constexpr unsigned ECGDSA = 34;
constexpr unsigned RSA1S = 39; ///< RSA as PKCS #1 signs
constexpr unsigned RSA2S = 40; ///< RSA as X9.31 signs
constexpr unsigned EDDSA = 42;
// Encryption schemes: RSA, and DSTU 9041:2020 by parameter set.
constexpr unsigned RSAE = 41;
constexpr unsigned DSTU9041_SET1 = 50;
constexpr unsigned DSTU9041_SET2 = 51;
constexpr unsigned DSTU9041_SET3 = 52;
constexpr unsigned DSTU9041_SET4 = 53;
constexpr unsigned DSTU9041_SET5 = 54;
// Key agreement (velkor/agreement.h).
constexpr unsigned ECKAS_DH1 = 64;
constexpr unsigned ECKAS_DH2 = 65;
constexpr unsigned ECKAS_DH2U = 66;
constexpr unsigned ECKAS_EGU_INITIATOR = 67;
constexpr unsigned ECKAS_EGU_RESPONDER = 68;
constexpr unsigned ECKAS_MQV1 = 69;
constexpr unsigned ECKAS_MQV1U_INITIATOR = 70;
constexpr unsigned ECKAS_MQV1U_RESPONDER = 71;
constexpr unsigned ECKAS_MQV2U = 72;
constexpr unsigned XDH = 73; ///< X25519 and X448, with curves::RFC7748
// Random generators.
constexpr unsigned HASH_CHAIN_RNG = 96; ///< hash chain: GOST 34.311-95, DSTU 7564, SHA-1 to SHA-512
constexpr unsigned DSTU4145_RNG = 97;   ///< block-cipher generator of DSTU 4145-2002
constexpr unsigned FIXED_DATA_RNG = 98; ///< hands out the bytes given to Init; for known-answer tests
constexpr unsigned SIMPLE_RNG = 99;     ///< rand() of the C library: predictable, for tests alone
constexpr unsigned HASH_DRBG = 100;     ///< SP 800-90A
constexpr unsigned HMAC_DRBG = 101;     ///< SP 800-90A
// Key derivation and password-based schemes.
constexpr unsigned KDF1 = 120;
constexpr unsigned KDF2 = 121;
constexpr unsigned KDF3 = 122;
constexpr unsigned MGF1 = 124;
constexpr unsigned PBKDF1 = 126;
constexpr unsigned PBKDF2 = 127;
constexpr unsigned PBKDF_UA_PFX = 128; ///< national derivation over GOST 34.311-95
constexpr unsigned PBKDF_PFX = 129;    ///< PKCS #12
constexpr unsigned PBES2 = 131;
constexpr unsigned PBMAC1 = 132;
// Message encodings of signatures and, from EME1 on, of encryption.
constexpr unsigned EMSA1 = 134;
constexpr unsigned EMSA2 = 135; ///< ANSI X9.31
constexpr unsigned EMSA3 = 136; ///< PKCS #1 v1.5
constexpr unsigned EMSA4 = 137; ///< PSS
constexpr unsigned EMSR1 = 138;
constexpr unsigned EMSR3 = 140;
constexpr unsigned EME1 = 141;
constexpr unsigned OAEP = 142;
constexpr unsigned DSTU9041_ENCODING = 143;
// Secret sharing.
constexpr unsigned SHAMIR = 147;
} // namespace alg

/// Cipher and MAC modes.
namespace mode {
constexpr unsigned ECB = 1;
constexpr unsigned OFB = 2;
constexpr unsigned CFB = 3;
constexpr unsigned CBC = 4;
constexpr unsigned CTR = 5;
constexpr unsigned XTS = 6;
constexpr unsigned CBC_MAC = 7;
constexpr unsigned HMAC = 8;
constexpr unsigned GMAC = 9; ///< with DSTU 7624 for whole blocks alone
constexpr unsigned GCM = 10; ///< with DSTU 7624 for whole blocks alone
constexpr unsigned CCM = 11;
constexpr unsigned KW = 13;   ///< DSTU 7624 key wrap
constexpr unsigned KW_P = 14; ///< DSTU 7624 key wrap with padding
constexpr unsigned KMAC = 16; ///< DSTU 7564
constexpr unsigned STREAM = 28;
// The DSTU 9041 encoding by the size of the curve.
constexpr unsigned DSTU9041_256 = 34;
constexpr unsigned DSTU9041_384 = 35;
constexpr unsigned DSTU9041_512 = 36;
constexpr unsigned DSTU9041_768 = 37;
constexpr unsigned CHACHA20_POLY1305 = 41;
} // namespace mode

/// Curve families ("standard byte") of signatures and key agreement.
namespace curves {
constexpr unsigned DSTU4145 = 17;
constexpr unsigned FIPS186_F2M = 19;
constexpr unsigned FIPS186_FP = 20;
constexpr unsigned RFC5639_T1 = 21;
constexpr unsigned RFC8032 = 32;
constexpr unsigned RFC5639_R1 = 38;
constexpr unsigned SEC2_KOBLITZ = 39;
constexpr unsigned RFC7748 = 42;
// The same families by other numbers, which createDigitalSignatureCtxEx takes and createKASCtxEx refuses.
constexpr unsigned DSTU4145_CUSTOM = 22;
constexpr unsigned FIPS186_F2M_CUSTOM = 24;
constexpr unsigned FIPS186_FP_CUSTOM = 25;
constexpr unsigned RFC5639_R1_CUSTOM = 26;
constexpr unsigned RFC5639_T1_CUSTOM = 27;
constexpr unsigned SEC2_KOBLITZ_CUSTOM = 40;
} // namespace curves

constexpr unsigned algorithmId(unsigned cls, unsigned mode, unsigned second, unsigned algorithm) {
    return cls << 24 | mode << 16 | second << 8 | algorithm;
}

constexpr unsigned cipherId(unsigned cipher, unsigned mode) { return algorithmId(1, mode, 0, cipher); }
/// Authenticated encryption in GCM, ChaCha20-Poly1305 and CCM of DSTU 7624, and in no other mode; decrypting
/// objects take the tag as part of their input.
constexpr unsigned aeadId(unsigned cipher, unsigned mode) {
    return algorithmId(12, mode, mode == mode::CHACHA20_POLY1305 ? alg::POLY1305 : cipher, cipher);
}
constexpr unsigned hashId(unsigned hash) { return algorithmId(2, 0, 0, hash); }
constexpr unsigned macId(unsigned algorithm, unsigned mode) { return algorithmId(3, mode, 0, algorithm); }
/// curveFamily: 0 for RSA.
constexpr unsigned signatureId(unsigned scheme, unsigned curveFamily) {
    return algorithmId(4, curveFamily, 0, scheme);
}
/// wrap: the cipher that wraps the message, alg::DSTU7624_256_256 or alg::DSTU7624_512_512; 0 for RSA.
constexpr unsigned encryptionId(unsigned scheme, unsigned wrap) { return algorithmId(5, 0, wrap, scheme); }
constexpr unsigned agreementId(unsigned scheme, unsigned curveFamily) {
    return algorithmId(6, curveFamily, 0, scheme);
}
/// algorithm: the hash or cipher that the generator runs on, 0 for generators without one.
constexpr unsigned rngId(unsigned generator, unsigned algorithm) {
    return algorithmId(7, 0, algorithm, generator);
}
constexpr unsigned kdfId(unsigned derivation, unsigned hash) { return algorithmId(8, 0, hash, derivation); }
constexpr unsigned pbesId(unsigned cipher, unsigned hash) { return algorithmId(9, cipher, hash, alg::PBES2); }
/// mac: a national cipher (CBC-MAC) or hash (HMAC).
constexpr unsigned pbmacId(unsigned derivation, unsigned mac) {
    return algorithmId(10, derivation, mac, alg::PBMAC1);
}
/// mode: the curve of alg::DSTU9041_ENCODING, for example mode::DSTU9041_256; 0 for the others.
constexpr unsigned encodingId(unsigned encoding, unsigned hash, unsigned mode = 0) {
    return algorithmId(11, mode, hash, encoding);
}
constexpr unsigned sharingId(unsigned scheme) { return algorithmId(13, 0, 0, scheme); }

} // namespace velkor
