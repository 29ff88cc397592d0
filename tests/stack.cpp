/*
 * Runs library calls on a thread whose stack is a fixed array painted beforehand, and keeps a copy
 * of what they leave there. Play supplies one run with its generator, its buffers and those
 * copies; expectNothingLeft sends a test's lambda through three Plays and compares the last two
 * copies word by word. Meanwhile a replacement of free looks up the words of freed blocks in a
 * table filled by the generator. Two tests use Play directly and measure only the stack. Table,
 * counters and stack are shared by the whole process, so the tests cannot run side by side.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <dlfcn.h>
#include <functional>
#include <malloc.h>
#include <numeric>
#include <pthread.h>
#include <signal.h>
#include <stdexcept>
#include <string.h>
#include <unistd.h>
#include <utility>

#include <velkor/velkor.h>

#include "cipher.h"
#include "generator.h"

using namespace velkor;

// What the library leaves behind: on the stack once a call has returned, and in memory that it frees. Each
// call is made twice, with different secrets: a word on the stack that differs tells something of them, in
// whatever form. Frames grow without optimisation and with sanitizers, which is not what callers get.
#if defined(__OPTIMIZE__) && !defined(__SANITIZE_ADDRESS__)

namespace {

/// Every 8 bytes in a row of the secrets in play, each at the place that its low bits name.
std::uint64_t secrets[1 << 16];
// Read by the replacement of free below, which passes blocks on unexamined while this is false.
bool watched = false; ///< whether they are looked for in what is freed
// Plain integers are enough, as Play::call waits for its thread before it goes on. They count the
// frees seen and the secret words met, and expectNothingLeft resets both.
int blocks = 0, found = 0;

// The low 16 bits pick the place, so a lookup is a single comparison: 0x0123456789abcdef goes to
// place 0xcdef. A later word with the same low bits replaces the earlier one, which can then be
// missed, but a word that was not recorded is not reported.
std::uint64_t& placeOf(std::uint64_t word) { return secrets[word % std::size(secrets)]; }

// Takes a word at every byte offset and not only at multiples of 8, since a copy may start
// anywhere: 20 bytes give 13 words, fewer than 8 give none. Most of these reads are unaligned,
// hence memcpy.
void eachWord(const void* data, std::size_t len, auto work) {
    std::uint64_t word;
    for (std::size_t at = 0; at + sizeof word <= len; ++at) {
        memcpy(&word, static_cast<const char*>(data) + at, sizeof word);
        work(word);
    }
}

// Has to run before the memory in question is freed, as lookInto knows only what the table holds
// by then. The words of successive runs gather in one table until expectNothingLeft empties it.
void keepSecret(const void* data, std::size_t len) {
    eachWord(data, len, [](std::uint64_t word) { placeOf(word) = word; });
}

/// Looks for secrets in a block of the heap.
void lookInto(void* p) {
    // The usable size may exceed what was asked for, so the slack at the end is read, too; for
    // null it is 0 and nothing is read. Zero is excluded because an empty place 0 holds zero and
    // would match every zero word. The pointer must be the start of a block that is still
    // allocated.
    eachWord(p, malloc_usable_size(p),
             [](std::uint64_t word) { found += word != 0 && word == placeOf(word); });
}

/// The calls of one object, with what they work on.
class Play {
public:
    // The counter outlives the object, so successive Plays are seeded with 1, 2, 3 and so on, and
    // the runs that are compared draw from different seeds.
    Play() {
        static unsigned plays = 0;
        rng.engine.seed(++plays);
    }

    /// For what may hold secrets: it is freed when nobody looks for them.
    Bytes& buffer(std::size_t len) { return m_buffers.emplace_back(len); }

    // Filling it through rng also enters it in the table, so that it is looked for from here on.
    // What a test changes in it afterwards is not entered.
    Bytes& secret(std::size_t len) {
        Bytes& bytes = buffer(len);
        rng.GetBuf(bytes.data(), len);
        return bytes;
    }

    // Runs the work on a thread of its own and stores what lies below that thread's frame once the
    // work has returned. A result other than Ok is reported but does not end the play. Only the
    // pointer to the name is kept, so the name must outlive the Play, as a literal does.
    void call(const char* name, std::function<int()> work) {
        // One for all calls, as what they leave is compared place by place.
        alignas(64) static std::uint8_t stack[1 << 18];
        struct Job {
            std::function<int()>& work;
            Bytes copy = {};
            int code = Ok;
        } job{work};
        // The thread itself paints and copies what lies below its frame, as the system uses this stack, too.
        auto run = [](void* argument) -> void* {
            // Refers to the job in the frame of call, which stays valid because call joins the
            // thread before it returns.
            auto& own = *static_cast<Job*>(argument);
            // An allocator sets itself up in the first call of a thread.
            own.copy.resize(sizeof stack);
            std::uint8_t* at = stack;
            // Fills from the bottom of the array up to the stack pointer and no further, so that
            // the running frame survives: with the pointer 0x3f000 bytes above the bottom, rcx
            // becomes 0x3f000. The register is read inside the assembly, as no C++ expression
            // gives its exact value.
            asm volatile("movq %%rsp, %%rcx; subq %%rdi, %%rcx; rep stosb"
                         : "+D"(at)
                         : "a"(filler)
                         : "rcx", "cc", "memory");
            // Nothing that needs a frame may come between this call and the copying below, as it
            // would overwrite what the work has left. That is why the copy got its memory
            // beforehand.
            own.code = own.work();
            const std::uint8_t* from = stack;
            at = own.copy.data();
            // Copies the same range that was painted, so that an offset in the copy is an offset
            // in the array. Copying backwards or to a shifted place would break the comparison
            // between runs.
            asm volatile("movq %%rsp, %%rcx; subq %%rsi, %%rcx; rep movsb"
                         : "+S"(from), "+D"(at)
                         :
                         : "rcx", "cc", "memory");
            // The assembly has moved the pointer past the last byte written, so the difference is
            // the number of bytes copied. Shrinking a vector keeps its storage and its contents.
            own.copy.resize(std::size_t(at - own.copy.data()));
            return nullptr;
        };
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        pthread_attr_setstack(&attributes, stack, sizeof stack);
        pthread_t thread;
        ASSERT_EQ(pthread_create(&thread, &attributes, run, &job), 0);
        // Job and attributes live in this frame and the array serves the next call, so the thread
        // must have ended before anything here goes on.
        pthread_join(thread, nullptr);
        pthread_attr_destroy(&attributes);
        EXPECT_EQ(job.code, Ok) << name;
        left.emplace_back(name, std::move(job.copy));
    }

    // Given to the library as its generator, so that whatever the library draws is entered in the
    // table without the test knowing the values.
    struct : TestGenerator {
        int GetBuf(void* out, std::size_t len) override {
            const int code = TestGenerator::GetBuf(out, len);
            keepSecret(out, len);
            return code;
        }
    } rng;
    // One entry for each call, in order. The entries of two runs are paired by index, and the name
    // serves only for the message.
    std::vector<std::pair<const char*, Bytes>> left;

    // The same byte, four times over, is the value of never in isSecret, so the two have to change
    // together.
    static constexpr std::uint8_t filler = 0xa5;

private:
    std::deque<Bytes> m_buffers;
};

/// Addresses, sizes and what was never written differ, too. Of some words only the lower half was written.
bool isSecret(const std::uint8_t* word) {
    std::int64_t value;
    memcpy(&value, word, 8);
    const auto low = std::uint32_t(value), high = std::uint32_t(value >> 32), never = 0xa5a5a5a5u;
    // An ordinary user address has its top 17 bits clear and a small negative number has them set,
    // so the signed shift gives 0 or -1: 0x00007fff12345678 gives 0 and is passed over, while
    // 0x0123456789abcdef gives 0x246 and counts. A random word is passed over in 2 of 131072
    // cases.
    if (high != 0 && high != never)
        return value >> 47 != 0 && value >> 47 != -1;
    // Of an address in the heap the lower half may be all that is left, too.
    const auto heapEnd = std::uint32_t(reinterpret_cast<std::uintptr_t>(sbrk(0)));
    // The upper half is zero or paint here, so the lower one is judged alone. Values below 1 MiB
    // pass as sizes, and those up to 16 MiB under the end of the heap pass as addresses: with an
    // end of 0x56001000, 0x55f01000 lies 0x100000 below and does not count. The subtraction wraps,
    // so a value just above the end comes out huge and counts.
    return low >> 20 != 0 && low != never && (heapEnd - low) >> 24 != 0;
}

// The play must make the same calls in the same order in every run, whatever its secrets are. What
// it does outside Play::call runs on the test's own stack and is checked in freed memory only.
void expectNothingLeft(const std::function<void(Play&)>& play) {
    std::fill(std::begin(secrets), std::end(secrets), 0);
    blocks = found = 0;
    // All three live until this function ends, so their buffers, which do hold secrets, are freed
    // when watched is false again. The stacks of the first are not compared, but its frees are
    // examined like the others.
    Play warm, first, second; // the first calls of a process bind symbols
    for (Play* each : {&warm, &first, &second}) {
        watched = true;
        play(*each);
        watched = false;
    }
    // If no free reached the replacement below, found would be 0 as well and would prove nothing,
    // so at least one block has to be seen.
    EXPECT_GT(blocks, 0) << "freed by another function";
    EXPECT_EQ(found, 0) << "in memory";
    for (std::size_t i = 0; i < first.left.size(); ++i) {
        const auto& [name, a] = first.left[i];
        const Bytes& b = second.left[i].second;
        // Different lengths would mean that the frames of the two threads began at different
        // depths, and equal offsets would no longer name the same place.
        ASSERT_EQ(a.size(), b.size());
        // A word counts only if it differs between the runs and looks like a secret in both, so
        // one that resembles an address or a size in either run is left out. Eight bytes are read
        // at each step, which relies on the length being a multiple of 8, as the stack pointer and
        // the start of the array both are.
        std::size_t words = 0;
        for (std::size_t at = 0; at < a.size(); at += 8)
            words += memcmp(&a[at], &b[at], 8) != 0 && isSecret(&a[at]) && isSecret(&b[at]);
        EXPECT_EQ(words, 0u) << name;
    }
}

} // namespace

/// What the library frees comes here, too, by whichever operator, and goes on to the allocator in use.
extern "C" [[gnu::visibility("default")]] void free(void* p) noexcept {
    // Set before dlsym is called, because dlsym may call free itself: the inner call then finds
    // next still null and returns, rather than asking again without end. The initial values are
    // constants, so no guard is taken that the inner call could wait for.
    static bool asked = false;
    static void (*next)(void*) = nullptr;
    if (!std::exchange(asked, true))
        next = reinterpret_cast<void (*)(void*)>(dlsym(RTLD_NEXT, "free"));
    if (!next)
        return; // dlsym frees the message of an earlier error
    // Looking comes before the block is passed on, as it may not be read afterwards.
    if (watched) {
        ++blocks;
        lookInto(p);
    }
    next(p);
}

TEST(Stack, KeepsNothingOfSignatureKeys) {
    const struct {
        unsigned scheme, family;
        std::size_t bits;
    } keys[] = {
        {alg::ECDSA, curves::FIPS186_FP, 256},
        {alg::ECDSA, curves::FIPS186_FP, 521},
        {alg::ECDSA, curves::FIPS186_F2M, 571},
        {alg::ECGDSA, curves::RFC5639_R1, 384},
        {alg::ECDSA, curves::SEC2_KOBLITZ, 256},
        {alg::DSTU4145, curves::DSTU4145, 163},
        {alg::DSTU4145, curves::DSTU4145, 431},
        {alg::EDDSA, curves::RFC8032, 255},
        {alg::EDDSA, curves::RFC8032, 448},
        {alg::RSA1S, 0, 512},
        {alg::RSA1S, 0, 1024},
    };
    for (const auto& row : keys)
        for (const bool precompute : {false, true}) {
            SCOPED_TRACE(testing::Message() << row.scheme << " " << row.bits << " " << precompute);
            expectNothingLeft([&](Play& play) {
                // Two keys are made with the same settings, so that Load fills an object which has
                // not held this key before.
                Handle<IDSPrivateKey> key, loaded;
                Handle<IDSPublicKey> verifier;
                Handle<ISignature> signature;
                for (auto* made : {&key, &loaded})
                    ASSERT_EQ(createDigitalSignatureCtx(signatureId(row.scheme, row.family), &play.rng,
                                                        row.bits, precompute, 0, made->out()),
                              Ok);
                const unsigned e = 65537, plain = 2;
                // Family 0 marks the RSA rows, which get their public exponent here. Of the
                // others, only the row with 255 bits gets a parameter.
                if (row.family == 0) {
                    ASSERT_EQ(key->SetSpecParam(0, &e, sizeof e, 0), Ok);
                } else if (row.bits == 255) {
                    ASSERT_EQ(key->SetSpecParam(1, &plain, sizeof plain, 0), Ok);
                }
                play.call("Generate", [&] { return key->Generate(); });
                play.call("GeneratePublicKey", [&] { return key->GeneratePublicKey(verifier.out()); });
                ASSERT_EQ(key->CreateSignature(signature.out()), Ok);
                // For RSA this is 11 bytes less than the modulus, 53 for 512 bits and 117 for
                // 1024; the curves get 32 bytes. It is the same in every run, so a difference on
                // the stack does not come from the digest.
                const Bytes digest(row.family == 0 ? row.bits / 8 - 11 : 32, 5);
                play.call("Sign", [&] { return key->Sign(digest.data(), digest.size(), *signature); });
                // Receives the private key in encoded form, hence a buffer of the Play: a local
                // one would be freed under watch and could be reported. Load reads what Save has
                // written, in the same format, so the two keep this order.
                Bytes& saved = play.buffer(2000);
                std::size_t len = saved.size();
                const unsigned format = row.family == 0;
                play.call("Save", [&] { return key->Save(saved.data(), len, format); });
                play.call("Load", [&] { return loaded->Load(saved.data(), len, true, format); });
            });
        }
}

TEST(Stack, KeepsNothingOfAgreementKeysAndSecrets) {
    const struct {
        unsigned scheme, family;
        std::size_t bits;
    } keys[] = {
        {alg::ECKAS_DH1, curves::FIPS186_FP, 521},
        {alg::ECKAS_MQV1, curves::FIPS186_FP, 256},
        {alg::ECKAS_DH2, curves::RFC5639_R1, 384},
        {alg::ECKAS_DH1, curves::DSTU4145, 257},
        {alg::ECKAS_MQV2U, curves::FIPS186_F2M, 571},
        {alg::XDH, curves::RFC7748, 255},
        {alg::XDH, curves::RFC7748, 448},
    };
    for (const auto& row : keys) {
        SCOPED_TRACE(testing::Message() << row.scheme << " " << row.bits);
        expectNothingLeft([&](Play& play) {
            Handle<IKASPrivateKey> key, session, loaded;
            Handle<IKASPublicKey> own, ownSession;
            for (auto* made : {&key, &loaded})
                ASSERT_EQ(createKASCtx(agreementId(row.scheme, row.family), &play.rng, row.bits, false, 0,
                                       made->out()),
                          Ok);
            play.call("Generate", [&] { return key->Generate(); });
            play.call("GeneratePublicKey", [&] { return key->GeneratePublicKey(own.out()); });
            // Schemes that offer a session key derive from two pairs of keys, the others from one.
            // The key agrees with its own public key in both cases, so no second party is needed.
            // The session's keys are made outside call, so only their frees are checked.
            if (key->CreateSessionPrivateKey(session.out()) == Ok) {
                ASSERT_EQ(session->Generate(), Ok);
                ASSERT_EQ(session->GeneratePublicKey(ownSession.out()), Ok);
                play.call("DeriveSecret with a session", [&] {
                    return key->DeriveSecret(session.get(), ownSession.get(), own.get(), ownSession.get());
                });
            } else {
                play.call("DeriveSecret", [&] { return key->DeriveSecret(own.get()); });
            }
            Bytes& out = play.buffer(400);
            std::size_t len;
            for (const unsigned format : {0, 1, 2, 3}) // which not every scheme has
                play.call("GetSecret", [&] {
                    // The capacity is set anew for each format, as an earlier call may have
                    // changed it. The result is dropped, so that a format the scheme refuses is no
                    // failure.
                    len = out.size();
                    key->GetSecret(format, out.data(), len);
                    return Ok;
                });
            len = out.size();
            play.call("Save", [&] { return key->Save(out.data(), len); });
            play.call("Load", [&] { return loaded->Load(out.data(), len); });
        });
    }
}

TEST(Stack, KeepsNothingOfEncryptedMessages) {
    const struct {
        unsigned scheme, wrap;
        std::size_t bits;
    } keys[] = {
        {alg::DSTU9041_SET1, alg::DSTU7624_256_256, 256},
        {alg::DSTU9041_SET5, alg::DSTU7624_512_512, 768},
        {alg::RSAE, 0, 1024},
    };
    for (const auto& row : keys) {
        SCOPED_TRACE(testing::Message() << row.scheme << " " << row.bits);
        expectNothingLeft([&](Play& play) {
            Handle<IEPrivateKey> key;
            Handle<IEPublicKey> publicKey;
            ASSERT_EQ(createAimedEncryptionCtx(encryptionId(row.scheme, row.wrap), &play.rng, row.bits, false,
                                               0, key.out()),
                      Ok);
            play.call("Generate", [&] { return key->Generate(); });
            play.call("GeneratePublicKey", [&] { return key->GeneratePublicKey(publicKey.out()); });
            // The rows with a wrap get a message as long as the key size, 32 bytes for 256 bits
            // and 96 for 768; RSA gets 32 bytes.
            const Bytes& message = play.secret(row.wrap ? row.bits / 8 : 32);
            // The ciphertext may be freed under watch, so a local vector will do. The decrypted
            // message equals the secret one and would be found, so it goes to a buffer of the
            // Play.
            Bytes sealed(1000), &opened = play.buffer(1000);
            std::size_t len = sealed.size(), openedLen = opened.size();
            play.call("Encrypt",
                      [&] { return publicKey->Encrypt(message.data(), message.size(), sealed.data(), len); });
            play.call("Decrypt", [&] { return key->Decrypt(sealed.data(), len, opened.data(), openedLen); });
        });
    }
}

TEST(Stack, KeepsNothingOfHashedMessages) {
    // Every number is tried and those that the library refuses are skipped, so that a hash added
    // within this range is covered without a change here.
    for (unsigned number = 0; number < 256; ++number) {
        Handle<IHash> offered;
        if (createHashCtx(hashId(number), offered.out()) != Ok)
            continue;
        SCOPED_TRACE(number);
        expectNothingLeft([&](Play& play) {
            Handle<IHash> hash;
            ASSERT_EQ(createHashCtx(hashId(number), hash.out()), Ok);
            const Bytes& message = play.secret(300);
            if (hash->GetSpecParamCount() == 2) { // DSTU 7564 takes S-boxes, which may be secret, too
                // Four tables of 256 bytes, each a permutation of 0 to 255, shuffled by the engine
                // of the Play so that they differ between runs.
                Bytes& sboxes = play.buffer(1024);
                for (auto row = sboxes.begin(); row != sboxes.end(); row += 256) {
                    std::iota(row, row + 256, 0);
                    std::shuffle(row, row + 256, play.rng.engine);
                }
                // The tables did not come out of GetBuf, so they are entered by hand, and only
                // after the shuffling has given them their final order.
                keepSecret(sboxes.data(), sboxes.size());
                ASSERT_EQ(hash->SetSpecParam(0, sboxes.data(), sboxes.size(), 0), Ok);
            }
            ASSERT_EQ(hash->Init(), Ok);
            play.call("Update", [&] { return hash->Update(message.data(), message.size()); });
            play.call("Finish", [&] { return hash->Finish(); });
        });
    }
}

TEST(Stack, KeepsNothingOfMacKeysAndMessages) {
    for (unsigned number = 0; number < 256; ++number)
        for (const unsigned mode : {mode::HMAC, mode::CBC_MAC, mode::GMAC, mode::KMAC}) {
            Handle<IKeyedDigest> offered;
            if (createKeyedDigestCtx(macId(number, mode), offered.out()) != Ok)
                continue;
            SCOPED_TRACE(testing::Message() << number << " " << mode);
            expectNothingLeft([&](Play& play) {
                Handle<IKeyedDigest> mac;
                ASSERT_EQ(createKeyedDigestCtx(macId(number, mode), mac.out()), Ok);
                std::size_t bits;
                mac->GetKeyBitLens(&bits, nullptr, nullptr);
                const Bytes &key = play.secret(bits / 8), &message = play.secret(300), iv(12, 3);
                // The name before the two colons is looked up among namespaces and types only, so
                // the loop variable called mode does not hide the namespace. Where this is true,
                // Init gets the 12 bytes of the IV and no message follows.
                const bool aesGmac = mode == mode::GMAC && mac->GetMaxIVSize() == 12;
                play.call("SetKey", [&] { return mac->SetKey(key.data(), bits); });
                play.call("Init", [&] { return aesGmac ? mac->Init(iv.data(), iv.size()) : mac->Init(); });
                if (!aesGmac)
                    play.call("Update", [&] { return mac->Update(message.data(), message.size()); });
                play.call("Finish", [&] { return mac->Finish(); });
            });
        }
}

TEST(Stack, KeepsNothingOfCipherKeysAndMessages) {
    for (const unsigned id : allCiphers())
        for (const bool encrypts : {true, false}) {
            SCOPED_TRACE(testing::Message() << std::hex << id << (encrypts ? " encrypts" : " decrypts"));
            expectNothingLeft([&](Play& play) {
                const Cipher cipher = makeCipher(id), other = makeCipher(id);
                const std::size_t size = cipher->GetBlockSize();
                const Bytes &key = play.secret(256), iv(cipher->GetIVSize(), 1);
                Bytes &in = play.secret(16 * size), &out = play.buffer(16 * size);
                // Five extra bytes leave a partial block at the end, which KW is spared.
                // Encrypting with blocks of 16 bytes, the 133 bytes are split into 16, then 80,
                // then 37 for FinalBytes; the buffers hold 256 and so have room for padding.
                std::size_t len = 8 * size + (cipher->GetMode() == mode::KW ? 0 : 5), outLen;
                const auto finish = [&](ISymCipher& by, std::size_t done) {
                    return by.FinalBytes(&out[done], outLen, &in[done], len - done, 8, padding::DSTU7624);
                };
                if (!encrypts) {
                    ASSERT_EQ(setKey(*other, key, true) | init(*other, iv) | finish(*other, 0), Ok);
                    // From here on the length is that of the ciphertext, which padding may have
                    // made longer, and the ciphertext takes the place of the plaintext as input.
                    // The words of the plaintext stay in the table.
                    len = outLen;
                    std::copy_n(out.begin(), len, in.begin());
                }
                play.call("SetKey", [&] { return setKey(*cipher, key, encrypts); });
                play.call("Init", [&] { return init(*cipher, iv); });
                play.call("one block", [&] { return cipher->ProcessBlocks(&out[0], &in[0], 1); });
                play.call("blocks", [&] { return cipher->ProcessBlocks(&out[size], &in[size], 5); });
                play.call("FinalBytes", [&] { return finish(*cipher, 6 * size); });
                play.call("Clear", [&] { return cipher->Clear(); });
                // Searches the object while it is still allocated; a hit adds to found just as one
                // in a freed block does.
                lookInto(cipher.get()); // it lives on without them
            });
        }
}

TEST(Stack, IsLongEnoughForLongKeysInSmallThreads) {
    for (const std::size_t bits : {4096, 16384}) {
        Play play;
        Handle<IDSPrivateKey> key;
        Handle<ISignature> signature;
        ASSERT_EQ(createDigitalSignatureCtx(signatureId(alg::RSA1S, 0), &play.rng, bits, false, 0, key.out()),
                  Ok);
        ASSERT_EQ(key->CreateSignature(signature.out()), Ok);
        // Two numbers of bits / 8 bytes each, lowest byte first: with 4096 bits, n takes bytes 0
        // to 511 and d bytes 512 to 1023. The changes below make both odd and set the top bit of
        // n, which gives it its full length.
        Bytes& numbers = play.secret(bits / 4); // n and d
        numbers[0] |= 1;
        numbers[bits / 8 - 1] |= 0x80;
        numbers[bits / 8] |= 1;
        const Bytes digest(32, 1);
        play.call("Load", [&] { return key->Load(numbers.data(), numbers.size(), false); });
        if (bits == 4096)
            play.call("Sign", [&] { return key->Sign(digest.data(), digest.size(), *signature); });
        for (const auto& [name, stack] : play.left) {
            // The stack grows downwards, so the first byte from the bottom that is no longer paint
            // marks the deepest write seen, and its distance from the end is the depth used. It
            // has to stay under 40 KiB.
            const auto lowest =
                std::find_if(stack.begin(), stack.end(), [](auto byte) { return byte != Play::filler; });
            EXPECT_LT(stack.end() - lowest, 40 << 10) << name << " " << bits;
        }
    }
}

TEST(Stack, IsClearedNoFurtherThanTheCallsOwn) {
    // While a key waits for its generator, the thread works on another stack, as fibers do: here that of a
    // signal handler, below the stack in use and with a gap between the two.
    static Handle<IHash> hash;
    ASSERT_EQ(createHashCtx(hashId(alg::SHA256), hash.out()), Ok);
    ASSERT_EQ(hash->Init(), Ok);
    // Raises the signal either when asked whether it is ready or when asked for bytes; raise
    // returns only after the handler has run on this thread. It is declared before the key that
    // gets its address, and so outlives it.
    struct : TestGenerator {
        int IsInit() override { return waitsFirst ? raise(SIGUSR1) : Ok; }
        int GetBuf(void* out, std::size_t len) override {
            if (!waitsFirst)
                raise(SIGUSR1);
            if (throws)
                throw std::runtime_error("gone");
            return TestGenerator::GetBuf(out, len);
        }
        bool waitsFirst = false, throws = false;
    } rng;
    Handle<IKASPrivateKey> key;
    ASSERT_EQ(createKASCtx(agreementId(alg::ECKAS_DH1, curves::FIPS186_FP), &rng, 256, false, 0, key.out()),
              Ok);
    struct sigaction action = {}, old;
    action.sa_flags = SA_ONSTACK;
    // A handler is a plain function pointer, so this lambda can capture nothing, which is why the
    // hash is static.
    action.sa_handler = [](int) { hash->Update(Bytes(64).data(), 64); };
    sigaction(SIGUSR1, &action, &old);
    // The signal comes during GetBuf, then during GetBuf followed by an exception, then during
    // IsInit.
    for (const auto& [waitsFirst, throws] : {std::pair(false, false), {false, true}, {true, false}}) {
        rng.waitsFirst = waitsFirst;
        rng.throws = throws;
        Play play;
        constexpr std::size_t size = 64 << 10;
        play.call("Generate", [&] {
            stack_t other = {};
            other.ss_size = size;
            // Places the other stack from 192 to 128 KiB below this frame, still inside the array
            // of 256 KiB. An alternate stack belongs to a thread, so it is set up within the call
            // and not beside sigaction.
            other.ss_sp = reinterpret_cast<void*>(std::uintptr_t(&other) - 3 * size);
            if (sigaltstack(&other, nullptr) != 0)
                return -1;
            try {
                // The exception has to be caught here, as it must not leave the function that the
                // thread started with. It is expected, so it counts as success.
                return key->Generate();
            } catch (const std::runtime_error&) {
                return int(Ok);
            }
        });
        // Checks the 16 KiB that begin 96 KiB below the end, in the gap between the two stacks.
        // Clearing that ran from the stack in use down to the other one would wipe the paint
        // there.
        const auto gap = play.left[0].second.end() - 3 * size / 2;
        EXPECT_EQ(std::count(gap, gap + size / 4, Play::filler), size / 4) << waitsFirst << throws;
    }
    // The old handler returns before the hash is released, so that no later signal can reach an
    // empty handle.
    sigaction(SIGUSR1, &old, nullptr);
    hash = {};
}

TEST(Stack, KeepsNothingOfDerivedKeys) {
    for (const unsigned hash :
         {alg::GOST34311, alg::SHA1, alg::SHA256, alg::SHA512, alg::DSTU7564_512, alg::SHA3_256})
        for (const unsigned derivation :
             {alg::KDF1, alg::KDF2, alg::KDF3, alg::MGF1, alg::PBKDF1, alg::PBKDF2, alg::PBKDF_PFX}) {
            Handle<IKDF> offered;
            if (createKDFCtx(kdfId(derivation, hash), offered.out()) != Ok)
                continue;
            SCOPED_TRACE(testing::Message() << derivation << " " << hash);
            expectNothingLeft([&](Play& play) {
                Handle<IKDF> kdf;
                ASSERT_EQ(createKDFCtx(kdfId(derivation, hash), kdf.out()), Ok);
                const std::uint32_t count = 3;
                const unsigned salt = derivation == alg::PBKDF_PFX ? 1 : 2;
                // Relies on the numbering of the constants, in which the derivations that take a
                // salt and a count must not lie below PBKDF1.
                if (derivation >= alg::PBKDF1) {
                    ASSERT_EQ(kdf->SetSpecParam(salt, "salt", 4, 0), Ok);
                    ASSERT_EQ(kdf->SetSpecParam(salt + 1, &count, 4, 0), Ok);
                }
                const Bytes& secret = play.secret(20);
                // The derived key is not entered in the table, so this local vector can be freed
                // under watch. On the stack its words would still show, as they differ between
                // runs.
                Bytes key(20);
                play.call("DeriveKey", [&] {
                    return kdf->DeriveKey(secret.data(), secret.size(), key.data(), key.size());
                });
            });
        }
}

TEST(Stack, KeepsNothingOfPasswords) {
    /// Salt, count and the length of the key.
    const auto setUp = [](auto& scheme, std::uint32_t keySize) {
        const std::uint32_t count = 1000;
        ASSERT_EQ(scheme->SetSpecParam(4, "8 bytes!", 8, 0), Ok);
        ASSERT_EQ(scheme->SetSpecParam(5, &count, sizeof count, 0), Ok);
        ASSERT_EQ(scheme->SetSpecParam(6, &keySize, sizeof keySize, 0), Ok);
    };
    for (const unsigned id : {pbesId(alg::AES_256, alg::SHA512), pbesId(alg::GOST28147, alg::GOST34311)}) {
        SCOPED_TRACE(id);
        expectNothingLeft([&](Play& play) {
            Handle<IPBES> scheme;
            ASSERT_EQ(createPBESCtx(id, scheme.out()), Ok);
            setUp(scheme, 32);
            // Only the password differs between runs; the IV and the message are constant, so they
            // cannot cause a difference by themselves.
            const Bytes &password = play.secret(20), iv(scheme->GetBlockSize(), 1), message(100, 1);
            Bytes out(message.size());
            play.call("SetPassword",
                      [&] { return scheme->SetPassword(password.data(), password.size(), true); });
            play.call("Init", [&] { return scheme->Init(iv.data(), iv.size()); });
            play.call("Process", [&] { return scheme->Process(out.data(), message.data(), out.size()); });
        });
    }
    for (const unsigned id :
         {pbmacId(alg::PBKDF2, alg::DSTU7624_512_512), pbmacId(alg::PBKDF2, alg::GOST34311)}) {
        SCOPED_TRACE(id);
        expectNothingLeft([&](Play& play) {
            Handle<IPBKeyedDigest> scheme;
            ASSERT_EQ(createPBKeyedDigestCtx(id, scheme.out()), Ok);
            // The length of the derived key follows the digest: 32 bytes for GOST34311 and 64 for
            // the other.
            setUp(scheme, id == pbmacId(alg::PBKDF2, alg::GOST34311) ? 32 : 64);
            const Bytes &password = play.secret(20), &message = play.secret(100);
            play.call("SetPassword", [&] { return scheme->SetPassword(password.data(), password.size()); });
            play.call("Init", [&] { return scheme->Init(); });
            play.call("Update", [&] { return scheme->Update(message.data(), message.size()); });
            play.call("Finish", [&] { return scheme->Finish(); });
        });
    }
}

TEST(Stack, KeepsNothingOfGenerators) {
    for (const unsigned generator : {alg::HASH_DRBG, alg::HMAC_DRBG, alg::HASH_CHAIN_RNG, alg::DSTU4145_RNG})
        for (unsigned number = 0; number < 256; ++number) {
            const unsigned id = rngId(generator, number);
            Handle<IRNG> offered;
            if (createPRNGCtx(id, offered.out()) != Ok)
                continue;
            SCOPED_TRACE(testing::Message() << generator << " " << number);
            expectNothingLeft([&](Play& play) {
                Handle<IRNG> rng;
                ASSERT_EQ(createPRNGCtx(id, rng.out()), Ok);
                Bytes& out = play.buffer(100);
                play.call("Init", [&] { return rng->Init(); });
                play.call("GetBuf", [&] { return rng->GetBuf(out.data(), out.size()); });
                // With the interval at 1, the next request is meant to make the generator seed
                // itself again, a path that the first request need not take.
                if (rng->GetSpecParamCount() > 5) {
                    const std::uint64_t interval = 1;
                    ASSERT_EQ(rng->SetSpecParam(5, &interval, sizeof interval, 0), Ok);
                    play.call("GetBuf with a new seed", [&] { return rng->GetBuf(out.data(), out.size()); });
                }
                // The output is known only now, so it is entered after the calls, and the
                // generator's own memory is then searched for it. Only the last request is
                // entered, as it has overwritten the one before.
                keepSecret(out.data(), out.size());
                lookInto(rng.get()); // which has handed it out
            });
        }
}

TEST(Stack, KeepsNothingOfSharedSecrets) {
    for (const std::size_t bits : {128, 1024, 8192})
        expectNothingLeft([&](Play& play) {
            Handle<ISecretSharding> scheme;
            Handle<ISecretRecovery> recovery;
            Handle<IChunks> shares;
            ASSERT_EQ(createSecretShardingCtx(sharingId(alg::SHAMIR), &play.rng, bits, scheme.out()), Ok);
            const Bytes& secret = play.secret(bits / 8);
            // One byte longer than the secret, 17 for 128 bits. It receives the recovered secret,
            // so it belongs to the Play.
            Bytes& out = play.buffer(bits / 8 + 1);
            std::size_t len = out.size();
            play.call("Init", [&] { return scheme->Init(5, 3); });
            ASSERT_EQ(scheme->CreateSecretChunks(shares.out()), Ok);
            play.call("Split", [&] { return scheme->Split(secret.data(), secret.size(), shares.get()); });
            ASSERT_EQ(scheme->GetSecretRecovery(recovery.out()), Ok);
            ASSERT_EQ(recovery->Init(5, 3), Ok);
            play.call("Recover", [&] { return recovery->Recover(shares.get(), out.data(), len); });
        });
}

TEST(Stack, KeepsNothingOfEncodedMessages) {
    for (const unsigned hash : {alg::SHA256, alg::GOST34311})
        expectNothingLeft([&](Play& play) {
            Handle<IMEM> oaep;
            ASSERT_EQ(createMEMCtx(encodingId(alg::OAEP, hash), oaep.out()), Ok);
            // The seed is a secret as well, since it masks the message. Setting it here rather
            // than letting the encoder draw one enters it in the table.
            const Bytes &seed = play.secret(32), &message = play.secret(20);
            ASSERT_EQ(oaep->SetSpecParam(1, seed.data(), seed.size(), 0), Ok);
            Bytes encoded(256), &decoded = play.buffer(256);
            std::size_t len = encoded.size(), decodedLen = decoded.size();
            play.call("Encode", [&] {
                return oaep->Encode(message.data(), message.size(), 2048, encoded.data(), len);
            });
            play.call("Decode",
                      [&] { return oaep->Decode(encoded.data(), len, 2048, decoded.data(), decodedLen); });
        });
}

#endif
