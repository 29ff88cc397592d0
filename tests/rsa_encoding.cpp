/*
 * Checks message encodings together with the RSA operations against vectors, in both directions. A
 * message is encoded with given parameters, run through the key and compared with the expected
 * result; then that result is opened with the opposite operation and handed to a second encoding
 * object. Numbers in the vectors are big-endian and are turned into little-endian fields for the
 * objects. A key stays in use for the vectors after it until one brings a new modulus.
 */
#include <algorithm>
#include <memory>

#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

TestGenerator g_rng;

/// A big-endian number as size little-endian bytes.
Bytes number(Bytes x, std::size_t size) {
    // The zeros have to come after the reversal, where they are the high bytes: 01 02 03 in size 5
    // becomes 03 02 01 00 00.
    std::reverse(x.begin(), x.end());
    x.resize(size);
    return x;
}

/// One key as a caller has it, for every scheme.
struct Key {
    std::size_t bits, size; ///< of the modulus; bytes of the numbers that the objects give
    Handle<IDSPrivateKey> signer, x931;
    Handle<IDSPublicKey> x931Verifier;
    Handle<IEPrivateKey> decryptor;
    Handle<IEPublicKey> open;

    explicit Key(const Vector& vector) {
        const Bytes n = vector.bytes("n");
        // The exact length matters to the encodings, so the leading zero bits of the first byte
        // are taken off. __builtin_clz counts in 32 bits, hence the 24: for 129 bytes starting
        // with 0x01 it gives 31, and 1032 - 7 = 1025 bits. The first byte must not be zero, for
        // which the builtin is undefined.
        bits = 8 * n.size() - std::size_t(__builtin_clz(n[0]) - 24);
        const std::size_t room = selectRSABitLength(bits);
        size = room / 8;
        // n and d alone make the private key, so these keys work without the primes and do not
        // know e.
        const Bytes secret = number(n, size) + number(vector.bytes("d"), size);
        const Bytes known = number(n, size) + number(vector.bytes("e"), size);
        EXPECT_EQ(
            createDigitalSignatureCtxRSA1S(signatureId(alg::RSA1S, 0), &g_rng, room, false, 0, signer.out()),
            Ok);
        EXPECT_EQ(
            createDigitalSignatureCtxRSA2S(signatureId(alg::RSA2S, 0), &g_rng, room, false, 0, x931.out()),
            Ok);
        EXPECT_EQ(
            createAimedEncryptionCtxRSA(encryptionId(alg::RSAE, 0), &g_rng, room, false, 0, decryptor.out()),
            Ok);
        EXPECT_EQ(signer->Load(secret.data(), secret.size()), Ok);
        EXPECT_EQ(x931->Load(secret.data(), secret.size()), Ok);
        EXPECT_EQ(decryptor->Load(secret.data(), secret.size()), Ok);
        EXPECT_EQ(decryptor->GetPublicKey(open.out()), Ok);
        EXPECT_EQ(x931->GetPublicKey(x931Verifier.out()), Ok);
        // The public objects come from private keys that have no e, so n and e are loaded into
        // them before use.
        EXPECT_EQ(open->Load(known.data(), known.size()), Ok);
        EXPECT_EQ(x931Verifier->Load(known.data(), known.size()), Ok);
    }

    // Runs one raw RSA operation with the key. The object returns size bytes, of which the high
    // ones beyond the modulus are cut off; callers that compare with a full field have to resize
    // again.
    template <class Half>
    Bytes apply(int (Half::*operation)(const void*, std::size_t, void*, std::size_t&), Half& half,
                const Bytes& in) {
        Bytes out(size);
        std::size_t len = size;
        EXPECT_EQ((half.*operation)(in.data(), in.size(), out.data(), len), Ok);
        out.resize((bits + 7) / 8); // encodings are as long as the modulus
        return out;
    }
};

} // namespace

// Both directions: what others signed and encrypted is read, and from the same salts and seeds comes the
// same.
TEST(RsaEncoding, SignaturesAndCiphertextsOfOthers) {
    std::unique_ptr<Key> key;
    for (const Vector& vector : readVectors("rsa_encoding.vec")) {
        SCOPED_TRACE(vector.where);
        if (vector.has("n"))
            key = std::make_unique<Key>(vector);
        // The low byte of the identifier names the encoding method and decides below which key and
        // which way back are used.
        const auto algId = unsigned(vector.number("alg")), method = algId & 0xff;
        const Bytes message = vector.bytes("message"), result = number(vector.bytes("result"), key->size);
        // One object encodes and the other reads. The reader is given the second parameter but not
        // the first, so it has to manage with what the encoding itself carries.
        Handle<IMEM> encoding, reader;
        ASSERT_EQ(createMEMCtx(algId, encoding.out()), Ok);
        ASSERT_EQ(createMEMCtx(algId, reader.out()), Ok);
        for (const unsigned nParam : {1u, 2u})
            if (const std::string name = "param" + std::to_string(nParam); vector.has(name)) {
                const Bytes value = vector.bytes(name);
                ASSERT_EQ(encoding->SetSpecParam(nParam, value.data(), value.size(), 0), Ok);
                if (nParam == 2) {
                    ASSERT_EQ(reader->SetSpecParam(nParam, value.data(), value.size(), 0), Ok);
                }
            }
        Bytes encoded((key->bits + 7) / 8);
        std::size_t len = encoded.size();
        ASSERT_EQ(encoding->Encode(message.data(), message.size(), key->bits, encoded.data(), len), Ok);

        if (method == alg::OAEP) {
            Bytes made = key->apply(&IEPublicKey::Encrypt, *key->open, encoded);
            // Puts back the high zero bytes that apply cut off, since result has the full width of
            // the object.
            made.resize(key->size);
            EXPECT_EQ(made, result);
            const Bytes opened = key->apply(&IEPrivateKey::Decrypt, *key->decryptor, result);
            Bytes out(opened.size());
            // len goes in as the room in out and comes back as the length of the recovered
            // message.
            ASSERT_EQ(reader->Decode(opened.data(), opened.size(), key->bits, out.data(), len), Ok);
            out.resize(len);
            EXPECT_EQ(out, message);
            continue;
        }
        // EMSA2 goes with the second signature scheme, whose signer takes only certain numbers;
        // the other encodings use the first.
        IDSPrivateKey& signer = method == alg::EMSA2 ? *key->x931 : *key->signer;
        Handle<ISignature> signature;
        ASSERT_EQ(signer.CreateSignature(signature.out()), Ok);
        ASSERT_EQ(signer.Sign(encoded.data(), encoded.size(), *signature), Ok);
        Bytes made(key->size);
        len = made.size();
        // Format 6 writes little-endian, the same order that number gave to result.
        ASSERT_EQ(signature->Save(made.data(), len, 6), Ok);
        EXPECT_EQ(made, result);
        if (method == alg::EMSA2) {
            ASSERT_EQ(signature->Load(result.data(), result.size(), 6), Ok);
            // The second scheme may have signed with the smaller of s and n - s, so a plain public
            // power need not return the encoding. Verify settles this itself.
            EXPECT_EQ(key->x931Verifier->Verify(encoded.data(), encoded.size(), *signature), Ok);
        } else {
            // For the first scheme Encrypt is just the public power, so it turns the signature
            // back into the encoding, which the reader then checks against the message.
            const Bytes opened = key->apply(&IEPublicKey::Encrypt, *key->open, result);
            EXPECT_EQ(reader->Verify(message.data(), message.size(), opened.data(), opened.size(), key->bits),
                      Ok);
        }
    }
}
