/*
 * Holds the cipher objects to the promises of their interface: round trips, authentication, the
 * order of calls, counter limits, parameters and padding. The parameterised tests build a fixture
 * from an algorithm number, which also seeds its random generator, so a failure can be repeated.
 * The other tests use fixed keys and compare with stored vectors, literal answers or the output of
 * a second cipher object. The usual path is parameters, then the key together with the direction,
 * then Init, then data, closed by FinalBytes. Where the way of feeding data matters, run takes one
 * message along four routes whose results must agree.
 */
#include "cipher.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>
#include <sys/mman.h>

using namespace velkor;

namespace {

/// How a message is handed over.
enum Way { atOnce, inBlocks, inPieces, inPlace };
// The tests loop over this list, so a new way has to be added here as well as to the enumeration
// and to run.
constexpr Way ways[] = {atOnce, inBlocks, inPieces, inPlace};

/// Runs a message through a cipher that is keyed and initialised.
Bytes run(ISymCipher& cipher, const Bytes& in, Way way, End end, std::mt19937& random) {
    // The four spare blocks leave room for what FinalBytes may add, such as padding or a tag. The
    // vector keeps this size until the end, when it is cut to the bytes reported as written.
    Bytes out(in.size() + 4 * cipher.GetBlockSize());
    std::size_t done = 0, written = 0, n = 0;
    if (way == inBlocks) {
        // The end of the message, where the tag may stand, stays for FinalBytes.
        const std::size_t size = cipher.GetBlockSize(), whole = in.size() / size;
        // For these two modes no output is counted from ProcessBlocks: written stays 0 and the
        // whole result is taken from FinalBytes. Advancing written here would leave a gap at the
        // front of the result.
        const bool wrap = cipher.GetMode() == mode::KW || cipher.GetMode() == mode::KW_P;
        // With blocks of 16 bytes, an input of 85 bytes has whole = 5, so three blocks go through
        // in random portions and 37 bytes stay for FinalBytes. The guard keeps the unsigned
        // subtraction from wrapping when there are fewer than two whole blocks.
        for (std::size_t blocks = whole > 2 ? whole - 2 : 0; blocks > 0;) {
            const std::size_t k = 1 + random() % blocks;
            EXPECT_EQ(cipher.ProcessBlocks(&out[written], &in[done], k), Ok);
            blocks -= k;
            done += k * size;
            written += wrap ? 0 : k * size;
        }
    } else if (way == inPieces) {
        // Each turn may stop the loop with a chance of one in eight, so FinalBytes gets the whole
        // message, a tail of it or nothing at all. Testing done first also keeps the modulus in
        // the body from being zero.
        while (done < in.size() && random() % 8 != 0) {
            const std::size_t k = 1 + random() % (in.size() - done);
            EXPECT_EQ(cipher.ProcessBytes(&out[written], n, &in[done], k), Ok);
            done += k;
            // The cipher may hold bytes back, so n can differ from k, and the positions in input
            // and output have to advance separately.
            written += n;
        }
    } else if (way == inPlace) {
        // Input and output then begin at the same address, so FinalBytes passes only if it reads
        // each byte before overwriting it.
        std::copy(in.begin(), in.end(), out.begin());
    }
    const unsigned char* rest = way == inPlace ? out.data() : in.data() + done;
    // Ways that passed nothing on beforehand have done and written at 0 here, so this one call
    // carries the whole message.
    EXPECT_EQ(cipher.FinalBytes(&out[written], n, rest, in.size() - done, end.lastBits, end.padType), Ok);
    out.resize(written + n);
    return out;
}

// Decrypting leaves the padding in place whatever type is given, so finding the end of the message
// is a step of its own. The cipher reports the length and the vector is cut to it.
Bytes withoutPadding(ISymCipher& cipher, Bytes message, End end) {
    std::size_t outLen = 0, lastBits = 0;
    EXPECT_EQ(cipher.RemovePadding(outLen, lastBits, message.data(), message.size(), end.padType), Ok);
    message.resize(outLen);
    return message;
}

// Members are initialised in the order in which they stand: m and size read the cipher, and key
// and iv draw from random, so none of them may move above its source. Googletest builds a new
// fixture for each test, which therefore starts with a cipher that has no key.
class EveryCipher : public testing::TestWithParam<unsigned> {
protected:
    const Cipher cipher = makeCipher(GetParam());
    const unsigned m = cipher->GetMode();
    const std::size_t size = cipher->GetBlockSize();
    std::mt19937 random{GetParam()};
    Bytes key = randomBytes(256, random);
    Bytes iv = randomBytes(cipher->GetIVSize(), random);

    // The leading colons reach the free function, which the member of the same name would
    // otherwise hide. ASSERT_EQ needs a function returning void, and a failure returns from this
    // helper, not from the test that called it.
    void setKey(bool encrypt) { ASSERT_EQ(::setKey(*cipher, key, encrypt), Ok); }
    void init() { ASSERT_EQ(::init(*cipher, iv), Ok); }

    /// Number of the parameter for associated data, or -1 in a mode without authentication.
    int associatedData() const {
        // A count of 9 marks the ciphers that take associated data as number 5, in GCM and CCM
        // alike. CCM with another count ends at -1, because there the cipher object makes no tag:
        // a separate MAC object does, as AesCcm.IsMadeOfTwoObjects shows.
        const std::size_t count = cipher->GetSpecParamCount();
        if (count == 9 && (m == mode::GCM || m == mode::CCM))
            return 5;
        return m == mode::GCM ? 1 : m == mode::CHACHA20_POLY1305 ? 0 : -1;
    }
};

INSTANTIATE_TEST_SUITE_P(All, EveryCipher, testing::ValuesIn(allCiphers()), [](const auto& test) {
    // Eight hexadecimal digits and the closing null fill the nine bytes exactly. Such a name, for
    // example 01010003, has only characters that googletest accepts in a test name and is distinct
    // for each number.
    char text[9];
    snprintf(text, sizeof text, "%08x", test.param);
    return std::string(text);
});

TEST_P(EveryCipher, GivesBackEveryMessageHoweverItIsHandedOver) {
    // After a multiple of the block size the next length is one more; elsewhere one step in four
    // jumps half a block. With blocks of 16 bytes, 16 leads to 17, and 17 to 18 or 25. For a block
    // size of 1 the remainder is 0, so the step is 1 and never size / 2, which would be 0 and loop
    // forever.
    for (std::size_t len = 0; len <= 5 * size; len += len % size == 0 || random() % 4 ? 1 : size / 2) {
        End end;
        // Padding that is added even to whole blocks makes each length reversible. Without it, a
        // random message of whole blocks that happens to end in 01 would lose that byte when the
        // padding is removed.
        if (m == mode::ECB || m == mode::CBC || m == mode::XTS)
            end.padType = padding::PKCS7_FORCE;
        if (m == mode::KW) {
            // This mode is tried with whole blocks alone; the loop still advances through its own
            // step.
            if (len % size != 0)
                continue;
            end.padType = padding::DSTU7624;
        }
        const Bytes message = randomBytes(len, random);
        setKey(true);
        init();
        // This result is the reference for the four ways below. Handing the message over at once
        // is tried again there, which shows that Init alone brings the cipher back to the same
        // starting state.
        const Bytes encrypted = run(*cipher, message, atOnce, end, random);
        for (Way way : ways) {
            init();
            ASSERT_EQ(toHex(run(*cipher, message, way, end, random)), toHex(encrypted))
                << "way " << way << " length " << len;
        }
        // The direction belongs to the key, so the key is set again before decrypting, and Init
        // follows for each way.
        setKey(false);
        for (Way way : ways) {
            init();
            const Bytes decrypted = run(*cipher, encrypted, way, end, random);
            ASSERT_EQ(toHex(withoutPadding(*cipher, decrypted, end)), toHex(message))
                << "way " << way << " length " << len;
        }
    }
}

TEST_P(EveryCipher, RefusesEveryChangedBitIfItAuthenticates) {
    // Modes without authentication return here, so their instances pass without checking anything.
    const int param = associatedData();
    if (param < 0)
        return;
    Bytes data = randomBytes(size + 5, random);
    // The lengths cover an empty message, one that ends within a block and one of whole blocks.
    for (std::size_t len : {std::size_t(0), size + 3, 2 * size}) {
        setKey(true);
        ASSERT_EQ(cipher->SetSpecParam(unsigned(param), data.data(), data.size(), 0), Ok);
        init();
        Bytes encrypted = finalBytes(*cipher, randomBytes(len, random));
        // Something must have been added to the message, even to an empty one, or there would be
        // no tag to check.
        ASSERT_GT(encrypted.size(), len);
        setKey(false);
        // nonce is a reference to the fixture's iv, so a bit flipped through it reaches the next
        // init(). Where it refers to the empty vector instead, the loop over it does nothing.
        Bytes none,
            &nonce = m == mode::GCM && param == 5 ? none : iv; // DSTU 7624 leaves the IV out of the tag
        for (Bytes* part : {&encrypted, &data, &nonce})
            for (auto& byte : *part) {
                // One random bit is flipped in each byte, and flipped back after the check, so
                // exactly one bit is wrong at a time.
                const auto bit = static_cast<unsigned char>(1 << random() % 8);
                byte ^= bit;
                // The associated data is handed over again in each round, because the byte just
                // changed may be one of its own.
                ASSERT_EQ(cipher->SetSpecParam(unsigned(param), data.data(), data.size(), 0), Ok);
                init();
                // Besides the error, the output must be len zero bytes: the length is reported,
                // but nothing of the unverified plaintext may come out.
                ASSERT_EQ(finalBytes(*cipher, encrypted, {}, ErrVerification), Bytes(len));
                byte ^= bit;
            }
    }
    cipher->Clear(); // the associated data, too
    const Cipher fresh = makeCipher(GetParam());
    // The cleared object and a new one get the same key and IV but no associated data. If Clear
    // had kept the old data, the tags would differ and so would the two results.
    for (ISymCipher* each : {cipher.get(), fresh.get()}) {
        ASSERT_EQ(::setKey(*each, key, true), Ok);
        ASSERT_EQ(::init(*each, iv), Ok);
    }
    EXPECT_EQ(finalBytes(*cipher, data), finalBytes(*fresh, data));
}

/// Gives write a buffer of room bytes, and returns what it writes there.
template <class Write>
Bytes writeInto(std::size_t room, Write write) {
    // The fence stands directly behind the room, so a write past the end changes it instead of
    // hitting foreign memory, as long as it stays within 256 bytes.
    const Bytes fence(256, 0xaa);
    Bytes out(room);
    out.insert(out.end(), fence.begin(), fence.end());
    std::size_t n = 0;
    write(out.data(), n);
    EXPECT_EQ(Bytes(out.end() - long(fence.size()), out.end()), fence);
    EXPECT_LE(n, room);
    // The smaller of the two sizes keeps the fence out of the result even when n claims more than
    // the room.
    out.resize(std::min(n, room));
    return out;
}

// The sender chooses the length of a ciphertext, and the receiver has as much room.
TEST_P(EveryCipher, DecryptsNoFurtherThanTheCiphertext) {
    // These bytes are random and not a real ciphertext, and the code that FinalBytes returns is
    // not looked at, so a mode may refuse them. What counts is that nothing is written beyond
    // in.size() bytes.
    const Bytes in = randomBytes(2 * size + 3, random);
    setKey(false);
    Bytes unpadded;
    for (unsigned padType = padding::NONE; padType <= padding::COUNT_FORCE; ++padType) {
        init();
        const Bytes out = writeInto(in.size(), [&](unsigned char* to, std::size_t& n) {
            cipher->FinalBytes(to, n, in.data(), in.size(), 8, padType);
        });
        // The loop starts at NONE, so the reference is set before another type is compared with
        // it. Equal output means that the padding type has no effect on what decryption writes.
        if (padType == padding::NONE)
            unpadded = out;
        ASSERT_EQ(out, unpadded) << padType;
    }
}

// With a long tag more blocks are held back, which a shorter one sets free.
TEST_P(EveryCipher, KeepsWithinItsRoomWhenTheTagBecomesShorter) {
    if (associatedData() < 0 || m == mode::CHACHA20_POLY1305)
        return;
    // The tag length has number 7 in the ciphers with nine parameters and number 3 in the others
    // that get this far.
    const unsigned param = cipher->GetSpecParamCount() == 9 ? 7 : 3;
    // A tag as long as a block is set before Init, so the cipher starts out by holding back the
    // most. The tests then shorten it while a message is under way.
    const auto initWithTag = [&](bool encrypt) {
        const auto longest = unsigned(size);
        ASSERT_EQ(cipher->SetSpecParam(param, &longest, 4, 0), Ok);
        setKey(encrypt);
        init();
    };
    const unsigned shorter = 1;
    const Bytes message = randomBytes(3 * size, random);
    initWithTag(true);
    ASSERT_EQ(cipher->SetSpecParam(param, &shorter, 4, 0), Ok);
    const Bytes encrypted = finalBytes(*cipher, message);
    ASSERT_EQ(encrypted.size(), message.size() + shorter);

    initWithTag(false);
    Bytes decrypted;
    std::size_t done = 0;
    // With blocks of 16 bytes the ciphertext has 49 bytes: 48 of message and a tag of one. The
    // pieces are 31, 2 and 1 bytes, which leaves 15 for FinalBytes. The first piece ends one byte
    // short of a block boundary and the second crosses it.
    for (const std::size_t k : {2 * size - 1, std::size_t(2), std::size_t(1)}) {
        // A call may give out its own k bytes and at most one block more that was held back. The
        // fence in writeInto catches anything beyond.
        const Bytes out = writeInto(k + size, [&](unsigned char* to, std::size_t& n) {
            EXPECT_EQ(cipher->ProcessBytes(to, n, &encrypted[done], k), Ok);
        });
        decrypted.insert(decrypted.end(), out.begin(), out.end());
        done += k;
        // The long tag applies to the first piece alone; from here on the cipher needs to hold
        // back less, and the blocks set free have to fit into the room of the next call.
        ASSERT_EQ(cipher->SetSpecParam(param, &shorter, 4, 0), Ok);
    }
    // The room is exactly what is still missing from the message, so the tag must not be written
    // out as plaintext.
    const Bytes out = writeInto(message.size() - decrypted.size(), [&](unsigned char* to, std::size_t& n) {
        EXPECT_EQ(cipher->FinalBytes(to, n, &encrypted[done], encrypted.size() - done), Ok);
    });
    decrypted.insert(decrypted.end(), out.begin(), out.end());
    EXPECT_EQ(decrypted, message);
}

// Whatever comes before or after the key, what is written depends on it.
TEST_P(EveryCipher, EncryptsUnderTheKeyInWhateverOrderTheCallsCome) {
    const Bytes message(3 * size), otherKey = randomBytes(256, random), lastKey = randomBytes(256, random);
    // k: a key; o: another one before it; i: Init with an IV; n: Init without; f: a message; c: Clear.
    for (const std::string calls :
         {"k", "ki", "kn", "ik", "nk", "inkn", "ikfn", "kcnk", "nikick", "oifkn", "ofkn", "okni"}) {
        // Each run uses a new object, so nothing carries over between the two keys that are
        // compared. Return codes are ignored, since some sequences call Init before there is a
        // key.
        const auto encrypt = [&](const Bytes& last) {
            const Cipher fresh = makeCipher(GetParam());
            Bytes out(9 * size);
            std::size_t n = 0;
            // The added f is the message that counts. In "oifkn" a message is first encrypted
            // under another key, then the last key and an Init without IV follow, and the final f
            // must use the last key.
            for (const char call : calls + 'f')
                switch (call) {
                case 'i':
                    ::init(*fresh, iv);
                    break;
                case 'n':
                    fresh->Init();
                    break;
                case 'c':
                    fresh->Clear();
                    break;
                case 'f':
                    // Each message starts again at the front of out, and n goes back to 0, so a
                    // refused last message leaves an empty result and not the length of an earlier
                    // one.
                    n = 0;
                    fresh->FinalBytes(out.data(), n, message.data(), message.size());
                    break;
                default:
                    ::setKey(*fresh, call == 'o' ? otherKey : last, true);
                }
            out.resize(n);
            return out;
        };
        const Bytes one = encrypt(key), two = encrypt(lastKey);
        if (associatedData() >= 0 && one.empty())
            continue; // refused without an Init of its own
        // Two last keys that give the same output would mean that an older key, or none, is in
        // use. Output equal to the message would mean that it was not encrypted. In modes without
        // authentication an empty result fails here, too.
        EXPECT_NE(one, two) << calls;
        EXPECT_NE(one, message) << calls;
    }
}

TEST_P(EveryCipher, KeepsTheOrderOfCalls) {
    unsigned char in[1024] = {}, out[2048];
    // The 77 is a mark: the refused calls below must leave n alone, which is checked before the
    // first ProcessBytes that succeeds.
    std::size_t n = 77, bits = 77;
    EXPECT_EQ(cipher->GetAlgId(), GetParam());
    EXPECT_FALSE(cipher->IsInit() || cipher->IsEncryption() || cipher->IsByteProcess());
    EXPECT_EQ(cipher->ProcessBlocks(out, in, 1), ErrNoKey);
    EXPECT_EQ(cipher->ProcessBytes(out, n, in, 1), ErrNoKey);
    EXPECT_EQ(cipher->FinalBytes(out, n, in, 1), ErrNoKey);
    EXPECT_EQ(cipher->SetKey(nullptr, 128, true), ErrNullPointer);
    EXPECT_LT(cipher->SetKey(key.data(), 0, true), 0);
    std::size_t longest;
    cipher->GetKeyBitLens(nullptr, &longest, nullptr);
    EXPECT_LT(cipher->SetKey(in, longest + 8, true), 0);
    // Asking for the key when there is none is no error; the answer is a length of 0 bits.
    EXPECT_EQ(cipher->GetKey(out, &bits), Ok);
    EXPECT_EQ(bits, 0u);

    setKey(true);
    if (associatedData() >= 0) {
        EXPECT_EQ(cipher->ProcessBlocks(out, in, 1), ErrNotInitialised);
    }
    EXPECT_LT(cipher->Init(nullptr, 8), 0);
    init();
    EXPECT_TRUE(cipher->IsInit() && cipher->IsEncryption());
    EXPECT_EQ(cipher->ProcessBlocks(nullptr, in, 1), ErrNullPointer);
    // ProcessBytes refuses a null input even for 0 bytes, whereas FinalBytes further down accepts
    // null together with a length of 0.
    EXPECT_EQ(cipher->ProcessBytes(out, n, nullptr, 0), ErrNullPointer);
    EXPECT_EQ(cipher->FinalBytes(nullptr, n, in, 1), ErrNullPointer);
    EXPECT_EQ(cipher->FinalBytes(out, n, nullptr, 1), ErrNullPointer);
    EXPECT_EQ(n, 77u);
    EXPECT_EQ(cipher->ProcessBytes(out, n, in, 1), Ok);
    // The single byte is held back, so nothing is written yet. While it is pending, whole blocks
    // are refused, since they would overtake it.
    EXPECT_EQ(n, 0u);
    EXPECT_TRUE(cipher->IsByteProcess());
    EXPECT_EQ(cipher->ProcessBlocks(out, in, 1), ErrWrongState);
    init(); // drops the byte
    // Even a call with no blocks settles the message on block processing, so ProcessBytes is
    // refused afterwards. FinalBytes may still close the message.
    EXPECT_EQ(cipher->ProcessBlocks(out, in, 0), Ok);
    EXPECT_EQ(cipher->ProcessBytes(out, n, in, 1), ErrWrongState);
    EXPECT_EQ(cipher->FinalBytes(out, n, nullptr, 0), Ok);
    if (associatedData() >= 0) {
        EXPECT_EQ(cipher->FinalBytes(out, n, nullptr, 0), ErrNotInitialised) << "the keystream would repeat";
    }

    unsigned char copy[256];
    EXPECT_EQ(cipher->GetKey(copy, &bits), Ok);
    // The key is given back in the length that the cipher uses, which may be less than the 256
    // bytes of the fixture's key.
    EXPECT_EQ(Bytes(copy, copy + bits / 8), Bytes(key.begin(), key.begin() + long(bits / 8)));
    EXPECT_EQ(cipher->GetIV(nullptr, nullptr), ErrNullPointer);
    EXPECT_EQ(cipher->GetIV(copy, nullptr), ErrBadLength);
    EXPECT_EQ(cipher->GetIV(copy, &n), Ok);
    EXPECT_EQ(n, cipher->GetIVSize());
    // After a finished message GetIV still has to begin with the IV that was given to Init.
    EXPECT_EQ(Bytes(copy, copy + 8), Bytes(iv.begin(), iv.begin() + 8));

    // Clear takes the object back to the state before the first key: no direction, a key of 0
    // bits, and ErrNoKey for data.
    EXPECT_EQ(cipher->Clear(), Ok);
    EXPECT_FALSE(cipher->IsInit() || cipher->IsEncryption());
    EXPECT_EQ(cipher->GetKey(copy, &bits), Ok);
    EXPECT_EQ(bits, 0u);
    EXPECT_EQ(cipher->ProcessBlocks(out, in, 1), ErrNoKey);
}

TEST(Cipher, MatchesKnownAnswers) {
    std::mt19937 random(1);
    std::set<unsigned> known;
    for (const auto& file : std::filesystem::directory_iterator(vectorDirectory)) {
        const std::string name = file.path().filename();
        // A result of 0 means that the name starts with the prefix; other vector files in the
        // directory are passed over.
        if (name.rfind("cipher_", 0) != 0)
            continue;
        for (const Vector& v : readVectors(name)) {
            SCOPED_TRACE(v.where);
            const Cipher cipher = makeCipher(unsigned(std::stoul(v.text("alg"), nullptr, 16)));
            ASSERT_TRUE(cipher);
            // Coverage is recorded by the lowest byte of the number, so one vector serves for the
            // algorithms that share this byte.
            known.insert(cipher->GetAlgId() & 255);
            // Parameters are numbered without gaps, and those the vector names are set before the
            // key and Init. The rest keep their defaults.
            for (unsigned n = 0; n < cipher->GetSpecParamCount(); ++n)
                if (const std::string param = "param" + std::to_string(n); v.has(param)) {
                    const Bytes value = v.bytes(param);
                    ASSERT_EQ(cipher->SetSpecParam(n, value.data(), value.size(), 0), Ok);
                }
            const Bytes key = v.bytes("key"), iv = v.bytes("iv"), in = v.bytes("in"), out = v.bytes("out");
            const End end{v.number("bits", 8), unsigned(v.number("pad"))};
            for (const bool encrypt : {true, false}) {
                ASSERT_EQ(cipher->SetKey(key.data(), key.size() * 8, encrypt), Ok);
                for (Way way : ways) {
                    // data() of an empty vector need not be null, so a vector without an IV is
                    // turned into an explicit null here.
                    ASSERT_EQ(cipher->Init(iv.empty() ? nullptr : iv.data(), iv.size()), Ok);
                    const Bytes result = run(*cipher, encrypt ? in : out, way, end, random);
                    // The decrypted text still carries its padding, which is removed before
                    // comparing; encrypted text is compared as it is.
                    EXPECT_EQ(toHex(encrypt ? result : withoutPadding(*cipher, result, end)),
                              toHex(encrypt ? out : in))
                        << (encrypt ? "encrypting" : "decrypting") << ", way " << way;
                }
            }
        }
    }
    // A cipher added to allCiphers() without a vector for its lowest byte fails here.
    for (const unsigned id : allCiphers())
        EXPECT_TRUE(known.contains(id & 255)) << std::hex << id << " has no known answer";
}

// Some ciphers count in half of the counter block, and no carry leaves it.
TEST(Cipher, CountersWrapInTheirOwnBytes) {
    // In the first case the last eight bytes count, in the second the first eight. A carry out of
    // the AES counter would make its second block begin with 0001020304050608.
    const struct {
        unsigned algorithm;
        const char *first, *second;
    } cases[] = {
        {alg::AES_128, "0001020304050607ffffffffffffffff", "00010203040506070000000000000000"},
        {alg::RC5_64, "ffffffffffffffff0001020304050607", "00000000000000000001020304050607"},
    };
    const Bytes key = countingBytes(16);
    for (const auto& c : cases) {
        const Cipher counter = keyedCipher(cipherId(c.algorithm, mode::CTR), key, true, fromHex(c.first));
        const Cipher plain = keyedCipher(cipherId(c.algorithm, mode::ECB), key, true);
        // Encrypting 32 zero bytes in CTR gives the bare keystream, and that must equal the two
        // counter blocks encrypted in ECB under the same key.
        EXPECT_EQ(finalBytes(*counter, Bytes(32)),
                  finalBytes(*plain, fromHex(std::string(c.first) + c.second)));
    }
}

// SP 800-38C, C.1 to C.4: the MAC object and the cipher object of AES in CCM make up the mode. From 65,280
// bytes of associated data on their length is written otherwise: these answers are from openssl.
TEST(AesCcm, IsMadeOfTwoObjects) {
    const struct {
        std::size_t nonce, associated, message;
        unsigned tag;
        const char* out;
    } examples[] = {
        {7, 8, 4, 4, "7162015b4dac255d"},
        {8, 16, 16, 6, "d2a1f0e051ea5f62081a7792073d593d1fc64fbfaccd"},
        {12, 20, 24, 8, "e3b201a9f5b71a7a9b1ceaeccd97e70b6176aad9a4428aa5484392fbc1b09951"},
        {13, 65536, 32, 14,
         "69915dad1e84c6376a68c2967e4dab615ae0fd1faec44cc484828529463ccf72b4ac6bec93e8598e7f0dadbcea5b"},
        {13, 65279, 1, 4, "69d16b1cea"},
        {13, 65280, 1, 4, "69efb84208"},
    };
    // Cuts the first bytes off a longer run: countingFrom(0x40, 16) makes 80 bytes and keeps the
    // last 16.
    const auto countingFrom = [](unsigned first, std::size_t len) {
        const Bytes bytes = countingBytes(first + len);
        return Bytes(bytes.begin() + first, bytes.end());
    };
    const Bytes key = countingFrom(0x40, 16);
    for (const auto& e : examples) {
        const Bytes nonce = countingFrom(0x10, e.nonce), associated = countingBytes(e.associated);
        const Bytes message = countingFrom(0x20, e.message);
        // In CCM the nonce and the length field share 15 bytes, so a nonce of 7 leaves 8 for the
        // length and one of 13 leaves 2.
        const unsigned lengthField = unsigned(15 - e.nonce);

        Handle<IKeyedDigest> mac;
        ASSERT_EQ(createKeyedDigestCtx(macId(alg::AES_128, mode::CCM), mac.out()), Ok);
        ASSERT_EQ(mac->SetSpecParam(1, associated.data(), associated.size(), 0), Ok);
        // CCM puts the message length into the first block that is authenticated, so it has to be
        // known before Init, not just at Finish.
        ASSERT_EQ(mac->SetSpecParam(2, &e.message, 8, 0), Ok);
        ASSERT_EQ(mac->SetSpecParam(3, &e.tag, 4, 0), Ok);
        ASSERT_EQ(mac->SetSpecParam(4, &lengthField, 4, 0), Ok);
        ASSERT_EQ(mac->SetKey(key.data(), 128), Ok);
        ASSERT_EQ(mac->Init(nonce.data(), nonce.size()), Ok);
        ASSERT_EQ(mac->Update(message.data(), message.size()), Ok);
        ASSERT_EQ(mac->Finish(), Ok);
        // The tag buffer is a full block although fewer bytes may be filled, because the cipher
        // below works on whole blocks.
        Bytes tag(16);
        ASSERT_EQ(mac->GetDigest(tag.data(), e.tag), Ok);

        const Cipher cipher = keyedCipher(cipherId(alg::AES_128, mode::CCM), key, true, nonce);
        // The first keystream block, that of counter 0, belongs to the tag, so the tag goes
        // through before the message. In the other order both would get the wrong keystream. The
        // tag is then cut to its length and appended: in the first example 4 bytes of ciphertext
        // and 4 of tag.
        ASSERT_EQ(cipher->ProcessBlocks(tag.data(), tag.data(), 1), Ok);
        Bytes out = finalBytes(*cipher, message);
        out.insert(out.end(), tag.begin(), tag.begin() + e.tag);
        EXPECT_EQ(toHex(out), e.out);

        // A nonce one byte shorter no longer fits the length field set above.
        EXPECT_EQ(mac->Init(nonce.data(), nonce.size() - 1), ErrBadLength);
        // CCM allows even tag lengths from 4 to 16. The parameter itself is accepted, and Init is
        // what refuses it.
        for (const unsigned tagSize : {2, 5, 18}) {
            ASSERT_EQ(mac->SetSpecParam(3, &tagSize, 4, 0), Ok);
            EXPECT_EQ(mac->Init(nonce.data(), nonce.size()), ErrBadLength) << tagSize;
        }
    }
}

// Of a nonce of 13 bytes the counter has two: the block after 1 MiB belongs to the next nonce.
TEST(AesCcm, EncryptsNoFurtherThanItsCounter) {
    // The message is 65,536 blocks, as many as two counter bytes can number. All its bytes are
    // equal, so its start can stand in for any other part of it.
    const Bytes key = countingBytes(16), nonce = countingBytes(13), message(1 << 20, 7), untouched(64, 0xaa);
    const unsigned algId = cipherId(alg::AES_128, mode::CCM);
    const Bytes encrypted = finalBytes(*keyedCipher(algId, key, true, nonce), message);
    const Cipher inBlocks = keyedCipher(algId, key, true, nonce),
                 inPieces = keyedCipher(algId, key, true, nonce);
    Bytes out(message.size() + 64), rest = untouched;
    std::size_t n = 0;
    ASSERT_EQ(inBlocks->ProcessBlocks(out.data(), message.data(), 65535), Ok);
    // Of the 65,536 blocks one is left, so two are refused as a whole, and the refusal uses
    // nothing up: the single block after it still succeeds.
    EXPECT_EQ(inBlocks->ProcessBlocks(rest.data(), message.data(), 2), ErrBadLength);
    EXPECT_EQ(inBlocks->ProcessBlocks(&out[message.size() - 16], message.data(), 1), Ok);
    EXPECT_TRUE(std::equal(encrypted.begin(), encrypted.end(), out.begin()));
    // This leaves 15 bytes of the last block pending. Two more would pass the limit, but one
    // completes the block, which is written to the front of out.
    ASSERT_EQ(inPieces->ProcessBytes(out.data(), n, message.data(), message.size() - 1), Ok);
    EXPECT_EQ(inPieces->ProcessBytes(rest.data(), n, message.data(), 2), ErrBadLength);
    EXPECT_EQ(inPieces->ProcessBytes(out.data(), n, message.data(), 1), Ok);
    EXPECT_TRUE(std::equal(out.begin(), out.begin() + 16, encrypted.end() - 16));
    for (const Cipher* cipher : {&inBlocks, &inPieces}) {
        EXPECT_EQ((*cipher)->FinalBytes(rest.data(), n, message.data(), 1), ErrBadLength);
        // With nothing pending, forced padding would need a block beyond the counter. Without
        // padding there is nothing to encrypt, and the message can be closed.
        EXPECT_EQ((*cipher)->FinalBytes(rest.data(), n, nullptr, 0, 8, padding::PKCS7_FORCE), ErrBadLength);
        EXPECT_EQ((*cipher)->FinalBytes(rest.data(), n, nullptr, 0), Ok);
    }
    EXPECT_EQ(rest, untouched);

    // What was encrypted beyond is still to be had.
    const Cipher decryption = keyedCipher(algId, key, false, nonce);
    EXPECT_EQ(finalBytes(*decryption, out).size(), message.size() + 64);
}

// Further on, the counter would come to the keystream that the tag is made with.
TEST(Aead, EncryptsJustAsFarAsItsCounter) {
    const Bytes key = countingBytes(32), nonce(12), message(129);
    // Reading this page kills the process. A death below therefore shows that a length was
    // accepted and the data touched, without gigabytes of real input.
    void* const unreadable = mmap(nullptr, 1, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    // GCM has 2^32 - 2 blocks of 16 bytes for data, and ChaCha20 from block 1 on has 2^32 - 1 of
    // 64 bytes. Starting at 0xfffffffe leaves two blocks, or 128 bytes.
    const struct {
        unsigned algId;
        std::size_t firstBlock, longest; // 0: as it is by default
    } cases[] = {
        {aeadId(alg::AES_256, mode::GCM), 0, (std::size_t(1) << 36) - 32},
        {aeadId(alg::CHACHA20, mode::CHACHA20_POLY1305), 0, (std::size_t(1) << 38) - 64},
        {aeadId(alg::CHACHA20, mode::CHACHA20_POLY1305), 0xfffffffe, 128},
    };
    for (const auto& [algId, firstBlock, longest] : cases) {
        const Cipher cipher = makeCipher(algId);
        const std::size_t size = cipher->GetBlockSize();
        if (firstBlock > 0) {
            ASSERT_EQ(cipher->SetSpecParam(1, &firstBlock, 4, 0), Ok);
        }
        ASSERT_EQ(cipher->SetKey(key.data(), 256, true), Ok);
        ASSERT_EQ(cipher->Init(nonce.data(), 12), Ok);
        Bytes out(message.size() + 16), untouched = out;
        std::size_t n = 0;
        // Asks for one block and then for one byte more than the room. The message has 129 bytes,
        // so the refusal must come before the input is read, and out must stay as it was.
        const auto expectEndAfter = [&](std::size_t room) {
            EXPECT_EQ(cipher->ProcessBlocks(out.data(), message.data(), room / size + 1), ErrBadLength);
            EXPECT_EQ(cipher->FinalBytes(out.data(), n, message.data(), room + 1), ErrBadLength);
            EXPECT_EQ(out, untouched);
        };
        expectEndAfter(longest);
        ASSERT_EQ(cipher->ProcessBlocks(out.data(), message.data(), 1), Ok);
        // The accepted block changed out, so the comparison needs a new starting point.
        untouched = out;
        expectEndAfter(longest - size);
        EXPECT_EQ(cipher->FinalBytes(out.data(), n, message.data(), size), Ok);

        ASSERT_EQ(cipher->Init(nonce.data(), 12), Ok);
        // The death test runs in a child process, so this cipher keeps its state. Even with a
        // forced padding type the longest message passes the length check.
        EXPECT_DEATH(cipher->FinalBytes(out.data(), n, unreadable, longest, 8, padding::PKCS7_FORCE), "");
        EXPECT_EQ(cipher->ProcessBytes(out.data(), n, message.data(), longest + 1), ErrBadLength);
        ASSERT_EQ(cipher->ProcessBytes(out.data(), n, message.data(), 1), Ok);
        // The byte still pending counts towards the limit, so a length that was allowed before is
        // now one too many.
        EXPECT_EQ(cipher->ProcessBytes(out.data(), n, message.data(), longest), ErrBadLength);

        // What was encrypted beyond can still be decrypted.
        ASSERT_EQ(cipher->SetKey(key.data(), 256, false), Ok);
        ASSERT_EQ(cipher->Init(nonce.data(), 12), Ok);
        // Twice the longest length gets as far as reading the input, so the limit holds for
        // encryption and not for decryption.
        EXPECT_DEATH(cipher->ProcessBytes(out.data(), n, unreadable, 2 * longest), "");
    }
}

TEST(Aead, RefusesWhatCannotAuthenticate) {
    const Bytes key = countingBytes(32), nonce(12);
    const Cipher gcm = makeCipher(aeadId(alg::AES_256, mode::GCM));
    for (const unsigned tagSize : {0, 17})
        EXPECT_EQ(gcm->SetSpecParam(3, &tagSize, 4, 0), ErrBadParamValue);
    EXPECT_EQ(gcm->Init(nonce.data(), 0), ErrBadLength);

    // The keystream of block 0 is the key of the tag.
    const Cipher poly1305 = makeCipher(aeadId(alg::CHACHA20, mode::CHACHA20_POLY1305));
    EXPECT_EQ(poly1305->SetSpecParam(1, nonce.data(), nonce.size(), 0), ErrBadLength);
    // The value 0 is accepted as a parameter and refused by Init. It comes last in the list, so
    // the loop below can only succeed if Clear has brought the default back.
    for (const unsigned counter : {1, 0}) {
        ASSERT_EQ(poly1305->SetSpecParam(1, &counter, 4, 0), Ok);
        EXPECT_EQ(poly1305->Init(nonce.data(), 12), counter == 0 ? ErrBadParamValue : Ok);
    }
    poly1305->Clear(); // the counter, too

    for (ISymCipher* cipher : {gcm.get(), poly1305.get()}) {
        ASSERT_EQ(cipher->SetKey(key.data(), 256, false), Ok);
        ASSERT_EQ(cipher->Init(nonce.data(), 12), Ok);
        // Fifteen bytes cannot hold the tag of 16, and this refusal leaves the message open: the
        // next call needs no new Init. Sixteen bytes are a tag over an empty message, and zeros do
        // not match it.
        finalBytes(*cipher, Bytes(15), {}, ErrBadLength);
        finalBytes(*cipher, Bytes(16), {}, ErrVerification);
    }
}

// Without an IV the last nonce counts again, and a peer is sent what GetIV gives.
TEST(ChaCha20, TellsTheNonceInUse) {
    const Bytes key = countingBytes(32), nonce(12, 0x5a), message(100);
    for (unsigned m : {mode::STREAM, mode::CHACHA20_POLY1305}) {
        const unsigned id = cipherId(alg::CHACHA20, m);
        const Cipher cipher = keyedCipher(id, key, true, nonce);
        ASSERT_EQ(cipher->Init(), Ok);
        Bytes sent(12);
        std::size_t len = 0;
        ASSERT_EQ(cipher->GetIV(sent.data(), &len), Ok);
        // A second object that starts from the reported nonce must produce the same output, so
        // GetIV may not return the nonce from before the second Init.
        EXPECT_EQ(finalBytes(*keyedCipher(id, key, true, sent), message), finalBytes(*cipher, message));
    }
}

TEST(Dstu8845, RepeatsNoKeystreamWithoutAnIv) {
    const Cipher cipher = keyedCipher(cipherId(alg::DSTU8845_256, mode::STREAM), countingBytes(32), true);
    std::set<Bytes> keystreams;
    for (int i = 0; i < 3; ++i) {
        // Zeros encrypt to the keystream itself, and a repeated one would leave the set with fewer
        // than three members.
        keystreams.insert(finalBytes(*cipher, Bytes(16)));
        ASSERT_EQ(cipher->Init(), Ok);
    }
    EXPECT_EQ(keystreams.size(), 3u);
}

TEST(Cipher, RefusesParametersByTheCodesOfEachFamily) {
    const struct {
        unsigned algorithm;
        std::size_t count;
        int unreadable; ///< what GetSpecParam says to a known number
        struct {
            unsigned n;
            std::size_t size;
            int code;
        } sets[6];
    } families[] = {
        {alg::DES, 0, 0, {{0, 4, ErrUnknownParam}}},
        {alg::AES_128,
         5,
         ErrNotOffered,
         {{5, 4, ErrUnknownParam}, {3, 8, ErrBadLength}, {1, 0, ErrBadParamValue}, {0, 4, Ok}}},
        {alg::DSTU7624_128_128,
         9,
         ErrNotSupported,
         {{9, 4, ErrUnknownParam},
          {1, 1023, ErrBadLength},
          {6, 4, ErrBadLength},
          {5, 0, ErrBadParamValue},
          {4, 4, Ok}}},
        {alg::DSTU8845_256,
         2,
         ErrNotSupported,
         {{2, 4, ErrUnknownParam}, {0, 1023, ErrBadLength}, {1, 0, ErrBadParamValue}, {1, 64, Ok}}},
        {alg::GOST28147, 1, 0, {{1, 128, ErrUnknownParam}, {0, 64, ErrBadLength}, {0, 0, ErrBadParamValue}}},
    };
    const unsigned char value[1024] = {1};
    for (const auto& family : families) {
        SCOPED_TRACE(family.algorithm);
        const Cipher cipher = makeCipher(cipherId(family.algorithm, mode::ECB));
        EXPECT_EQ(cipher->GetSpecParamCount(), family.count);
        for (const auto& set : family.sets)
            if (set.code != Ok || set.size > 0) {
                EXPECT_EQ(cipher->SetSpecParam(set.n, value, set.size, 0), set.code) << set.n;
            }
        std::size_t size = 0;
        unsigned flags = 0;
        if (family.unreadable != 0) {
            EXPECT_EQ(cipher->GetSpecParam(0, nullptr, size, flags), family.unreadable);
        }
        // Numbers start at 0, so the count itself is the first unknown number.
        EXPECT_EQ(cipher->GetSpecParam(unsigned(family.count), nullptr, size, flags), ErrUnknownParam);
    }

    const unsigned rounds = 256;
    EXPECT_EQ(makeCipher(cipherId(alg::RC5_64, mode::ECB))->SetSpecParam(0, &rounds, 4, 0), ErrBadParamValue);

    // GOST 28147-89 knows formats, checks them, and keeps the S-box that it had.
    const Cipher gost = keyedCipher(cipherId(alg::GOST28147, mode::ECB), countingBytes(32), true);
    // The encryption of a zero block serves as a fingerprint of the S-box in use.
    const Bytes usual = finalBytes(*gost, Bytes(8));
    Bytes repeated(128), table(4096);
    EXPECT_EQ(gost->SetSpecParam(0, value, 128, 5), ErrBadFormat);
    // All zeros repeat one value in a row of the S-box, which a permutation may not do.
    EXPECT_EQ(gost->SetSpecParam(0, repeated.data(), 128, 0), ErrBadParamValue);
    EXPECT_EQ(finalBytes(*gost, Bytes(8)), usual);
    std::size_t size = 4095;
    unsigned format = 9;
    // A buffer one byte too small is refused, and size then tells how much is needed. The second
    // call also replaces the 9 in format by that of the table written.
    EXPECT_EQ(gost->GetSpecParam(0, table.data(), size, format), ErrBadLength);
    EXPECT_EQ(size, 4096u);
    EXPECT_EQ(gost->GetSpecParam(0, table.data(), size, format), Ok);
    EXPECT_EQ(format, 3u);
    // Rows that count from 0 to 15 are valid permutations, so this S-box is taken, and it changes
    // the output without the key being set again.
    for (std::size_t i = 0; i < 128; ++i)
        repeated[i] = static_cast<unsigned char>(i % 16);
    EXPECT_EQ(gost->SetSpecParam(0, repeated.data(), 128, 0), Ok);
    EXPECT_NE(finalBytes(*gost, Bytes(8)), usual);
    gost->Clear();
    // The table was read while the usual S-box was in use, so loading it in its own format after
    // Clear must bring the usual output back.
    EXPECT_EQ(gost->SetSpecParam(0, table.data(), size, format), Ok);
    EXPECT_EQ(gost->SetKey(countingBytes(32).data(), 256, true), Ok);
    EXPECT_EQ(finalBytes(*gost, Bytes(8)), usual);
}

TEST(Cipher, FactoryTellsWhyItMakesNothing) {
    // An address that is neither null nor a real object shows whether the factory wrote to the
    // pointer. It is compared and never followed.
    const auto untouched = reinterpret_cast<ISymCipher*>(8);
    const struct {
        unsigned algId;
        int code;
        ISymCipher* left;
    } cases[] = {
        {0x02000014, ErrNotOffered, untouched},     {0x0101ff00, ErrUnknownAlgorithm, nullptr},
        {0x01ff00ff, ErrUnknownAlgorithm, nullptr}, {0x01060003, ErrUnsupportedMode, nullptr},
        {0x010d0003, ErrNotCreated, nullptr},       {0x01000007, ErrUnsupportedMode, nullptr},
    };
    // One code leaves the caller's pointer as it was and the others set it to null, so the code
    // has to be looked at before the pointer.
    for (const auto& c : cases) {
        ISymCipher* cipher = untouched;
        EXPECT_EQ(createSymCipherCtx(c.algId, 0, &cipher), c.code) << std::hex << c.algId;
        EXPECT_EQ(cipher, c.left) << std::hex << c.algId;
    }
    EXPECT_DEATH(createSymCipherCtx(0x01010003, 0, nullptr), "ppSymCipher != nullptr");
}

// What the padding types make of the last block, seen by decrypting it without removing them. D is the data:
// 5, 0 or 8 bytes of 0xd0.
TEST(Padding, FillsTheLastBlock) {
    const Bytes key = countingBytes(32);
    const Cipher encrypting = keyedCipher(cipherId(alg::GOST28147, mode::ECB), key, true);
    const Cipher decrypting = keyedCipher(cipherId(alg::GOST28147, mode::ECB), key, false);
    const struct {
        std::vector<unsigned> types;
        // Only lastBits modulo 8 matters, and 0 means a full byte. With 2, the top bits 11 of d0
        // are kept and a marker bit 1 follows, giving e0; with 11, that is 3, the bits 110 and the
        // marker give d0 again.
        std::size_t len, lastBits;
        const char* block;
    } cases[] = {
        {{1, 7, 9, 15}, 5, 8, "d0d0d0d0d0030303"},
        {{3, 11}, 5, 8, "d0d0d0d0d0000003"},
        {{8}, 5, 8, "d0d0d0d0d0020202"},
        {{4, 12}, 5, 8, "d0d0d0d0d0000000"},
        {{5, 13}, 5, 8, "d0d0d0d0d0202020"},
        {{2, 6, 10, 14}, 5, 8, "d0d0d0d0d0800000"},
        {{2, 6, 10, 14}, 5, 16, "d0d0d0d0d0800000"},
        {{2, 6, 10, 14}, 5, 2, "d0d0d0d0e0000000"},
        {{2, 6, 10, 14}, 5, 11, "d0d0d0d0d0000000"},
        {{0, 1, 2, 3, 4, 5, 6, 7, 8}, 0, 8, ""},
        {{9, 15}, 0, 8, "0808080808080808"},
        {{10, 14}, 0, 3, "8000000000000000"},
        {{11}, 0, 8, "0000000000000008"},
        {{12}, 0, 8, "0000000000000000"},
        {{13}, 0, 8, "2020202020202020"},
        {{0, 1, 6, 8}, 8, 8, "d0d0d0d0d0d0d0d0"},
        {{15}, 8, 8, "d0d0d0d0d0d0d0d00808080808080808"},
    };
    for (const auto& c : cases)
        for (unsigned type : c.types) {
            const Bytes encrypted = finalBytes(*encrypting, Bytes(c.len, 0xd0), {c.lastBits, type});
            // The same type is given for decrypting, and the padding still shows, because
            // FinalBytes does not remove it.
            EXPECT_EQ(toHex(finalBytes(*decrypting, encrypted, {8, type})), c.block) << "type " << type;
        }

    // What nobody could decrypt is refused before a block is written.
    finalBytes(*encrypting, Bytes(13), {8, padding::NONE}, ErrBadLength);
    // The type after the last known one is refused for itself, whatever the length.
    finalBytes(*encrypting, Bytes(13), {8, 16}, ErrUnknownAlgorithm);
    finalBytes(*decrypting, Bytes(13), {8, padding::PKCS7}, ErrBadLength);
}

TEST(Padding, CutsAKeystreamToTheLastBit) {
    const Bytes key = countingBytes(32), message(13, 0xff);
    for (unsigned m : {mode::CFB, mode::OFB, mode::CTR}) {
        const unsigned id = cipherId(alg::GOST28147, m);
        const Bytes whole = finalBytes(*keyedCipher(id, key, true), message);
        for (std::size_t bits : {0, 3, 8, 11}) {
            Bytes expected = whole;
            if (bits % 8 != 0)
                expected.back() &= 0xe0;
            EXPECT_EQ(finalBytes(*keyedCipher(id, key, true), message, {bits, padding::NONE}), expected);
        }
    }
}

TEST(Padding, FindsTheEndOfTheMessage) {
    // No key is set: finding the end of a message works on the buffer alone.
    const Cipher cipher = makeCipher(cipherId(alg::GOST28147, mode::ECB));
    const struct {
        std::vector<unsigned> types;
        const char *buffer, *message; ///< message null: not found
        // The marker bit is the last 1 in the buffer. In 41c0 one bit stands before it, so the
        // last byte becomes 80 with 1 valid bit; in 41420000 six bits stand before it and 42
        // becomes 40.
        std::size_t lastBits = 8;
    } cases[] = {
        {{0}, "", ""},
        {{1, 2, 3, 4, 5, 6, 7, 8, 9, 11, 12, 13, 14, 15}, "", nullptr},
        {{1, 3, 7, 9, 11, 15}, "41414103", "41"},
        {{1, 3, 7, 9, 11, 15}, "4103", nullptr},
        {{1, 3, 7, 9, 11, 15}, "414200", "414200"},
        {{8}, "41420101", "4142"},
        {{8}, "41ff", "41ff"},
        {{4, 12}, "410000", "41"},
        {{4, 12}, "000000", nullptr},
        {{5, 13}, "412020", "41"},
        {{5, 13}, "414242", "41"},
        {{5, 13}, "2020", nullptr},
        {{2, 6, 10, 14}, "41800000", "41"},
        {{2, 6, 10, 14}, "41c0", "4180", 1},
        {{2, 6, 10, 14}, "41420000", "4140", 6},
        {{2, 6, 14}, "0000", nullptr},
        {{10}, "0000", "0000"},
    };
    for (const auto& c : cases)
        for (unsigned type : c.types) {
            SCOPED_TRACE("type " + std::to_string(type) + " on " + c.buffer);
            Bytes buffer = fromHex(c.buffer);
            std::size_t len = 77, lastBits = 77;
            EXPECT_EQ(cipher->RemovePadding(len, lastBits, buffer.data(), buffer.size(), type),
                      c.message ? Ok : ErrBadPadding);
            // When no padding is found the table's default applies, so lastBits must be 8 and the
            // length 0, not the marks of 77.
            EXPECT_EQ(lastBits, c.lastBits);
            buffer.resize(len);
            EXPECT_EQ(toHex(buffer), c.message ? c.message : "");
        }
    std::size_t len = 77, lastBits = 77;
    EXPECT_EQ(cipher->RemovePadding(len, lastBits, nullptr, 0, 16), ErrUnknownAlgorithm);
    // An unknown type is refused before the length is written, unlike bad padding, which sets it
    // to 0.
    EXPECT_EQ(len, 77u);
}

} // namespace
