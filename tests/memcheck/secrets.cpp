// Run under memcheck, which here stands guard over time: every secret is marked undefined, so each branch and
// each look-up that depends on one is an error, but for what the library declassifies. by_design.supp lets
// those look up tables that do so by design.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <valgrind/memcheck.h>

#include <velkor/velkor.h>

#include "cipher.h"
#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

// The verdict may come from undefined data, such as a return code computed from a secret, and
// branching on it would itself be reported. Only this by-value copy is made defined, so the data
// it came from stays secret. Conditions joined by && in a caller are still evaluated there, before
// this point, and a branch on an undefined code would show up at the call.
void mustBe(bool holds, const char* what) {
    VALGRIND_MAKE_MEM_DEFINED(&holds, sizeof holds);
    if (!holds) {
        std::fprintf(stderr, "failed: %s\n", what);
        std::exit(2);
    }
}

/// What the outside may see from here on.
void publish(const void* data, std::size_t len) { VALGRIND_MAKE_MEM_DEFINED(data, len); }

// The fill gives the bytes fixed values, so runs are repeatable, while the mark affects only
// memcheck's shadow state. That state follows the data through copies and arithmetic, so whatever
// is computed from these bytes is undefined too.
Bytes secret(std::size_t len) {
    Bytes bytes(len, 0x5a);
    VALGRIND_MAKE_MEM_UNDEFINED(bytes.data(), len);
    return bytes;
}

/// All that it draws is secret.
struct SecretGenerator : TestGenerator {
    // Marking has to come after the draw, since writing defined bytes into the buffer would make
    // it defined again.
    int GetBuf(void* out, std::size_t len) override {
        const int code = TestGenerator::GetBuf(out, len);
        VALGRIND_MAKE_MEM_UNDEFINED(out, len);
        return code;
    }
} rng;

// A public key is computed from a secret number and is therefore undefined until published here.
// len goes in as the capacity and comes back as the encoded size, so the result is cut to that
// size before it is declassified.
template <class Key>
Bytes published(Key& key, unsigned format = 0) {
    Bytes out(1024);
    std::size_t len = out.size();
    mustBe(key.Save(out.data(), len, format) == Ok, "save a public key");
    out.resize(len);
    publish(out.data(), len);
    return out;
}

/// A private key of a length that is below every order.
template <class Key>
void load(Key& key, std::size_t bits) {
    // One byte less than bits / 8 rounds to: 256 bits give 31 bytes and 521 give 65 - 1 = 64, so
    // the number stays below 2^512.
    const Bytes number = secret(bits / 8 - 1);
    mustBe(key.Load(number.data(), number.size()) == Ok, "load a private key");
}

// Generates a key first so that this path is checked as well, then goes on with a loaded secret
// number. Signing runs on undefined data; verification sees only the published point and
// signature, because it may branch on what it reads.
void sign(unsigned scheme, unsigned family, std::size_t bits) {
    Handle<IDSPrivateKey> key;
    Handle<IDSPublicKey> own, received;
    Handle<ISignature> signature;
    mustBe(createDigitalSignatureCtx(signatureId(scheme, family), &rng, bits, true, 0, key.out()) == Ok,
           "make a key");
    const bool eddsa = scheme == alg::EDDSA;
    // Both sides need the same 7-byte context, or the signature would not verify; it is set again
    // on the received key below. For other schemes the condition holds without a call.
    mustBe(!eddsa || key->SetSpecParam(2, "context", 7, 0) == Ok, "set a context");
    mustBe(key->Generate() == Ok, "generate a key");
    load(*key, bits);
    mustBe(key->GeneratePublicKey(own.out()) == Ok, "make a public key");
    // The digest is public and at most 32 bytes: 192 bits give 24 bytes, 224 give 28, and from 256
    // on it is 32.
    const Bytes digest(std::min<std::size_t>(bits / 8, 32), 7), point = published(*own, eddsa ? 2 : 0);
    mustBe(key->CreateSignature(signature.out()) == Ok, "make a signature");
    mustBe(key->Sign(digest.data(), digest.size(), *signature) == Ok, "sign");
    Bytes value(signature->GetByteSize());
    std::size_t len = value.size();
    mustBe(signature->Save(value.data(), len, 7) == Ok, "save a signature");
    publish(value.data(), len);
    // The received key is loaded from the published bytes. Using own would bring in coordinates
    // still undefined, and the branches of Verify would be reported.
    mustBe(key->GetPublicKey(received.out()) == Ok && received->Load(point.data(), point.size()) == Ok &&
               (!eddsa || received->SetSpecParam(2, "context", 7, 0) == Ok) &&
               signature->Load(value.data(), len, 7) == Ok &&
               received->Verify(digest.data(), digest.size(), *signature) == Ok,
           "verify");
}

/// Only n and e of the key are public.
void signRsa(const Vector& v) {
    const std::size_t size = v.bytes("n").size();
    Bytes parts;
    // Each number is turned round before resize, so that padding zeros follow its last byte rather
    // than precede its first. Every part takes the size of n except e, which takes 4 bytes.
    for (const char* name : {"n", "e", "d", "p", "q", "dP", "dQ", "qInv"}) {
        Bytes part = v.bytes(name);
        std::reverse(part.begin(), part.end());
        part.resize(*name == 'e' ? 4 : size);
        parts.insert(parts.end(), part.begin(), part.end());
    }
    // n and e lie in front, so all behind them is marked. With an n of 256 bytes there are 7 * 256
    // + 4 = 1796 bytes, of which the first 260 stay defined and 1536 become secret. This precedes
    // Load, so that the import of the key is checked too.
    VALGRIND_MAKE_MEM_UNDEFINED(&parts[size + 4], parts.size() - size - 4);
    Handle<IDSPrivateKey> key;
    Handle<ISignature> signature;
    mustBe(createDigitalSignatureCtxRSA1S(signatureId(alg::RSA1S, 0), &rng, 8 * size, false, 0, key.out()) ==
                   Ok &&
               key->Load(parts.data(), parts.size(), false, 1) == Ok &&
               key->CreateSignature(signature.out()) == Ok,
           "load an RSA key");
    const Bytes message(size - 11, 7);
    mustBe(key->Sign(message.data(), message.size(), *signature) == Ok, "sign with RSA");
}

// Encryption is checked along with decryption: its message is secret and its random numbers come
// from rng. The sealed bytes are published in between, as the receiver may branch on them, but
// what Decrypt derives with the key stays undefined. Only the return code is examined at the end.
void decrypt(std::size_t bits, unsigned wrap) {
    Handle<IEPrivateKey> key;
    Handle<IEPublicKey> own, publicKey;
    mustBe(createAimedEncryptionCtxDSTU9041(encryptionId(alg::DSTU9041_SET1, wrap), &rng, bits, false, 0,
                                            key.out()) == Ok &&
               key->Generate() == Ok,
           "make an encryption key");
    load(*key, bits);
    mustBe(key->GeneratePublicKey(own.out()) == Ok, "make a public key");
    const Bytes point = published(*own);
    mustBe(key->GetPublicKey(publicKey.out()) == Ok && publicKey->Load(point.data(), point.size()) == Ok,
           "load an encryption key");
    const Bytes message = secret(bits / 8);
    Bytes sealed(1024), opened(1024);
    std::size_t len = sealed.size(), openedLen = opened.size();
    mustBe(publicKey->Encrypt(message.data(), message.size(), sealed.data(), len) == Ok, "encrypt");
    publish(sealed.data(), len);
    mustBe(key->Decrypt(sealed.data(), len, opened.data(), openedLen) == Ok, "decrypt");
}

/// With the holder of the same keys.
void agree(unsigned scheme, unsigned family, std::size_t bits) {
    Handle<IKASPrivateKey> key, session;
    Handle<IKASPublicKey> own, ownSession, other, otherSession;
    mustBe(createKASCtx(agreementId(scheme, family), &rng, bits, false, 0, key.out()) == Ok &&
               key->Generate() == Ok,
           "make a key to agree with");
    load(*key, bits);
    mustBe(key->GeneratePublicKey(own.out()) == Ok, "make a public key");
    const Bytes point = published(*own);
    mustBe(key->GetPublicKey(other.out()) == Ok && other->Load(point.data(), point.size()) == Ok,
           "load a key");
    // A scheme without session keys refuses here and derives from the one key pair. The others go
    // on to make a second pair.
    if (key->CreateSessionPrivateKey(session.out()) != Ok)
        return mustBe(key->DeriveSecret(other.get()) == Ok, "agree");
    mustBe(session->Generate() == Ok && session->GeneratePublicKey(ownSession.out()) == Ok,
           "make a session key");
    const Bytes sessionPoint = published(*ownSession);
    // otherSession is passed twice because both parties hold the same keys. It was loaded from
    // published bytes, whereas ownSession still carries undefined coordinates.
    mustBe(key->GetPublicKey(otherSession.out()) == Ok &&
               otherSession->Load(sessionPoint.data(), sessionPoint.size()) == Ok &&
               key->DeriveSecret(session.get(), otherSession.get(), other.get(), otherSession.get()) == Ok,
           "agree with a session key");
}

/// Encrypts and decrypts a message.
void cipher(unsigned id, std::size_t size) {
    const Bytes key = secret(256), message = secret(size);
    Bytes sealed(size + 512), opened(size + 1024);
    std::size_t len = 0;
    // Encryption must come first: the second round reads sealed and the len that the first left
    // behind. Each direction gets a fresh object, with the same key and a public start value of
    // equal bytes.
    for (const bool encrypts : {true, false}) {
        const Cipher object = makeCipher(id);
        mustBe(setKey(*object, key, encrypts) == Ok, "set a key");
        mustBe(init(*object, Bytes(object->GetIVSize(), 3)) == Ok, "start a message");
        const Bytes& in = encrypts ? message : sealed;
        Bytes& out = encrypts ? sealed : opened;
        std::size_t written = out.size();
        mustBe(object->FinalBytes(out.data(), written, in.data(), encrypts ? size : len, 8,
                                  padding::DSTU7624) == Ok,
               "process a message");
        len = written;
        if (encrypts)
            publish(out.data(), len);
    }
}

/// If the library offers it.
void mac(unsigned id) {
    Handle<IKeyedDigest> object;
    // main tries every algorithm number, so a refusal to create the object is no failure but ends
    // the check quietly.
    if (createKeyedDigestCtx(id, object.out()) != Ok)
        return;
    std::size_t bits;
    object->GetKeyBitLens(&bits, nullptr, nullptr);
    const Bytes key = secret(bits / 8), message = secret(300);
    mustBe(object->SetKey(key.data(), bits) == Ok && object->Init() == Ok, "start a MAC");
    mustBe(object->Update(message.data(), message.size()) == Ok && object->Finish() == Ok, "authenticate");
    // Comparing with a wrong tag takes Verify through a secret tag and a public one to a mismatch.
    // The comparison must not branch on single bytes; only its verdict is declassified, by mustBe.
    const Bytes wrong(object->GetDigestSize());
    mustBe(object->Verify(wrong.data(), wrong.size()) == ErrVerification, "compare tags");
}

void derive(unsigned id) {
    const Bytes password = secret(20), salt(16, 1);
    const unsigned count = 3;
    // With SHA-256, 40 bytes need a second block of output, 32 + 8, while SHA-512 covers them with
    // part of one 64-byte block.
    Bytes key(40);
    Handle<IKDF> kdf;
    mustBe(createKDFCtx(id, kdf.out()) == Ok, "make a derivation");
    // The number of parameters tells the derivations apart: the one with five takes a salt and a
    // count, here parameters 2 and 3. Both values are public; the password alone is secret.
    if (kdf->GetSpecParamCount() == 5)
        mustBe(kdf->SetSpecParam(2, salt.data(), salt.size(), 0) == Ok &&
                   kdf->SetSpecParam(3, &count, 4, 0) == Ok,
               "salt and count");
    mustBe(kdf->DeriveKey(password.data(), password.size(), key.data(), key.size()) == Ok, "derive a key");
}

/// Opens a message that was encoded for RSA.
void decode() {
    // The encoded message is deliberately not published, since in RSA it is what the private key
    // yields. Decode has to find the start of the message without branching on it: in 256 bytes,
    // OAEP with SHA-256 puts 256 - 2 * 32 - 2 - 20 = 170 zero bytes before the mark that precedes
    // these 20.
    const Bytes seed = secret(32), message = secret(20);
    Bytes encoded(256), opened(256);
    std::size_t len = 0, openedLen = 0;
    Handle<IMEM> encoding;
    mustBe(createMEMCtx(encodingId(alg::OAEP, alg::SHA256), encoding.out()) == Ok &&
               encoding->SetSpecParam(1, seed.data(), seed.size(), 0) == Ok &&
               encoding->Encode(message.data(), message.size(), 2048, encoded.data(), len) == Ok,
           "encode a message");
    mustBe(encoding->Decode(encoded.data(), len, 2048, opened.data(), openedLen) == Ok, "decode a message");
}

void share() {
    Bytes message = secret(33);
    // The mask turns 0x5a into 0, so the number stays below 2^256. To memcheck the upper seven
    // bits become defined zeros, while the lowest bit remains secret.
    message.back() &= 1; // as long as the prime
    Handle<ISecretSharding> sharing;
    Handle<IChunks> chunks;
    mustBe(createSecretShardingCtx(sharingId(alg::SHAMIR), &rng, 256, sharing.out()) == Ok &&
               sharing->Init(5, 3) == Ok && sharing->CreateSecretChunks(chunks.out()) == Ok &&
               sharing->Split(message.data(), message.size(), chunks.get()) == Ok,
           "share a secret");
}

/// By secrets; AES does so where it gets one block at a time.
bool looksUpTables(unsigned id, bool oneBlock = false) {
    // The shift binds tighter than the mask: an id of 0x00050A12 gives algorithm 0x12 and m 5.
    const unsigned algorithm = id & 255, m = id >> 16 & 255;
    // The range test relies on the AES numbers being contiguous. In CBC, CFB and OFB encryption a
    // block waits for the result of the one before, so blocks come singly whatever the length; in
    // ECB it depends on the caller.
    if (algorithm >= alg::AES_128 && algorithm <= alg::AES_256)
        return m == mode::ECB ? oneBlock : m == mode::CBC || m == mode::CFB || m == mode::OFB;
    for (const unsigned each :
         {alg::DES, alg::TRIPLE_DES, alg::GOST28147, alg::RC2, alg::RC4, alg::DSTU8845_256, alg::DSTU8845_512,
          alg::DSTU7624_128_128, alg::DSTU7624_128_256, alg::DSTU7624_256_256, alg::DSTU7624_256_512,
          alg::DSTU7624_512_512, alg::GOST34311, alg::DSTU7564_256, alg::DSTU7564_384, alg::DSTU7564_512})
        if (algorithm == each)
            return true;
    return false;
}

/// by_design.supp knows this frame: below it there may be look-ups, but no branches.
[[gnu::noinline]] void withLookUps(auto test, auto... arguments) {
    test(arguments...);
    // A tail call would remove this frame from the stack that memcheck compares with its
    // suppressions, and the permitted look-ups would be reported.
    asm volatile(""); // no jump in place of the call
}

} // namespace

int main() {
    for (const std::size_t bits : {192, 224, 256, 384, 521})
        sign(alg::ECDSA, curves::FIPS186_FP, bits);
    sign(alg::ECGDSA, curves::RFC5639_R1, 256);
    sign(alg::ECDSA, curves::SEC2_KOBLITZ, 256);
    sign(alg::ECDSA, curves::FIPS186_F2M, 283);
    sign(alg::DSTU4145, curves::DSTU4145, 257);
    sign(alg::EDDSA, curves::RFC8032, 255);
    sign(alg::EDDSA, curves::RFC8032, 448);
    agree(alg::ECKAS_DH1, curves::FIPS186_FP, 256);
    agree(alg::ECKAS_DH1, curves::DSTU4145, 257);
    agree(alg::ECKAS_DH2, curves::RFC5639_R1, 384);
    agree(alg::ECKAS_MQV1, curves::FIPS186_FP, 521);
    agree(alg::XDH, curves::RFC7748, 255);
    agree(alg::XDH, curves::RFC7748, 448);
    signRsa(readVectors("rsa.vec").front());
    decrypt(256, alg::DSTU7624_256_256);
    decrypt(512, alg::DSTU7624_512_512);
    decode();
    share();

    for (const unsigned id : allCiphers()) {
        const Cipher offered = makeCipher(id);
        // With blocks of 16 bytes the lengths are 1, 16, 144 and 149: part of a block, one block,
        // nine blocks, and nine with a tail of 5. Only the plain run of nine counts as free of
        // single blocks; the tail of run + 5 leaves one over.
        const std::size_t size = offered->GetBlockSize(), run = 9 * size;
        // Key wrapping takes whole blocks only, so other lengths are left out for it.
        for (const std::size_t len : {std::size_t(1), size, run, run + 5})
            if (offered->GetMode() != mode::KW || len % size == 0)
                looksUpTables(id, len != run) ? withLookUps(cipher, id, len) : cipher(id, len);
    }
    for (unsigned number = 0; number < 256; ++number) {
        const unsigned id = macId(number, mode::HMAC);
        looksUpTables(id) ? withLookUps(mac, id) : mac(id);
    }
    mac(macId(alg::DSTU7624_256_256, mode::GMAC));
    derive(kdfId(alg::KDF2, alg::SHA256));
    derive(kdfId(alg::PBKDF2, alg::SHA512));
}
