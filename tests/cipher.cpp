#include <gtest/gtest.h>

#include <memory>
#include <random>

#include <velkor/velkor.h>

#include "vectors.h"

using namespace velkor;

namespace {

struct Destroyer {
    void operator()(ISymCipher* cipher) const { cipher->Destroy(); }
};
using Cipher = std::unique_ptr<ISymCipher, Destroyer>;

Cipher make(unsigned algId) {
    ISymCipher* cipher = nullptr;
    return createSymCipherCtx(algId, 0, &cipher) == Ok ? Cipher(cipher) : nullptr;
}

/// Room for what FinalBytes may write: three blocks and a tag more.
Bytes roomFor(const ISymCipher& cipher, std::size_t len) { return Bytes(len + 4 * cipher.GetBlockSize()); }

/// How a message is handed over.
enum Way { atOnce, inBlocks, inPieces, inPlace };

struct End {
    std::size_t lastBits = 8;
    unsigned padType = padding::NONE;
};

/// Runs a message through a cipher that is keyed and initialised; code is what FinalBytes returned.
Bytes run(ISymCipher& cipher, const Bytes& in, Way way, End end, int& code, std::mt19937& random) {
    Bytes out = roomFor(cipher, in.size());
    std::size_t done = 0, written = 0, n = 0;
    if (way == inBlocks) {
        // The end of the message, where the tag may stand, stays for FinalBytes.
        const std::size_t size = cipher.GetBlockSize(), whole = in.size() / size;
        for (std::size_t blocks = whole > 2 ? whole - 2 : 0; blocks > 0;) {
            const std::size_t k = 1 + random() % blocks;
            EXPECT_EQ(cipher.ProcessBlocks(&out[written], &in[done], k), Ok);
            blocks -= k;
            done += k * size;
            if (cipher.GetMode() != mode::KW && cipher.GetMode() != mode::KW_P)
                written += k * size;
        }
    } else if (way == inPieces) {
        while (done < in.size() && random() % 8 != 0) {
            const std::size_t k = 1 + random() % (in.size() - done);
            EXPECT_EQ(cipher.ProcessBytes(&out[written], n, &in[done], k), Ok);
            done += k;
            written += n;
        }
    } else if (way == inPlace) {
        std::copy(in.begin(), in.end(), out.begin());
    }
    const unsigned char* rest = way == inPlace ? out.data() : in.data() + done;
    code = cipher.FinalBytes(&out[written], n, rest, in.size() - done, end.lastBits, end.padType);
    out.resize(written + n);
    return out;
}

constexpr Way ways[] = {atOnce, inBlocks, inPieces, inPlace};

Bytes randomBytes(std::size_t len, std::mt19937& random) {
    Bytes bytes(len);
    for (auto& byte : bytes)
        byte = static_cast<unsigned char>(random());
    return bytes;
}

/// Every cipher and mode that the library makes.
std::vector<unsigned> allCiphers() {
    // The mode byte is not read for this one.
    std::vector<unsigned> all = {cipherId(alg::RC4, mode::STREAM)};
    for (unsigned algorithm = 0; algorithm < alg::RC4; ++algorithm)
        for (unsigned m : {mode::ECB, mode::OFB, mode::CFB, mode::CBC, mode::CTR, mode::XTS, mode::GCM,
                           mode::CCM, mode::KW, mode::KW_P, mode::STREAM, mode::CHACHA20_POLY1305})
            if (const unsigned id = algorithmId(12, m, 0, algorithm); make(id))
                all.push_back(id);
    return all;
}

std::string name(unsigned algId) {
    char text[9];
    snprintf(text, sizeof text, "%08x", algId);
    return text;
}

class EveryCipher : public testing::TestWithParam<unsigned> {
protected:
    const Cipher cipher = make(GetParam());
    const std::size_t size = cipher->GetBlockSize();
    std::mt19937 random{GetParam()};
    const Bytes key = randomBytes(256, random);
    Bytes iv = randomBytes(cipher->GetIVSize(), random);

    void start(bool encrypt, std::size_t messageLength) {
        std::size_t bits, max, step;
        cipher->GetKeyBitLens(&bits, &max, &step);
        while (cipher->SetKey(key.data(), bits, encrypt) != Ok && bits < max)
            bits += step;
        if (cipher->GetSpecParamCount() == 9) { // what CCM over DSTU 7624 needs
            const unsigned long length = messageLength, width = 32;
            ASSERT_EQ(cipher->SetSpecParam(6, &length, 8, 0), Ok);
            ASSERT_EQ(cipher->SetSpecParam(8, &width, 8, 0), Ok);
        }
        if (cipher->Init(iv.data(), iv.size()) != Ok) {
            ASSERT_EQ(cipher->Init(iv.data(), 12), Ok); // a nonce
        }
    }
};

INSTANTIATE_TEST_SUITE_P(All, EveryCipher, testing::ValuesIn(allCiphers()),
                         [](const auto& test) { return name(test.param); });

TEST_P(EveryCipher, GivesBackEveryMessageHoweverItIsHandedOver) {
    const unsigned m = cipher->GetMode();
    for (std::size_t len = 0; len <= 5 * size; len += len % size == 0 || random() % 4 ? 1 : size / 2) {
        End end;
        if (m == mode::ECB || m == mode::CBC || m == mode::XTS)
            end.padType = padding::PKCS7_FORCE;
        if (m == mode::KW) {
            if (len % size != 0)
                continue;
            end.padType = padding::DSTU7624;
        }
        const Bytes message = randomBytes(len, random);
        Bytes encrypted;
        for (Way way : ways) {
            int code;
            start(true, len);
            const Bytes out = run(*cipher, message, way, end, code, random);
            ASSERT_EQ(code, Ok);
            if (way == atOnce)
                encrypted = out;
            ASSERT_EQ(toHex(out), toHex(encrypted)) << "way " << way << " length " << len;
        }
        for (Way way : ways) {
            int code;
            start(false, len);
            Bytes out = run(*cipher, encrypted, way, end, code, random);
            ASSERT_EQ(code, Ok) << "way " << way << " length " << len;
            std::size_t outLen = 0, lastBits = 0;
            ASSERT_EQ(cipher->RemovePadding(outLen, lastBits, out.data(), out.size(), end.padType), Ok);
            out.resize(outLen);
            ASSERT_EQ(toHex(out), toHex(message)) << "way " << way;
        }
    }
}

TEST(Cipher, MatchesKnownAnswers) {
    std::mt19937 random(1);
    for (const char* file : {"cipher_aes.vec", "cipher_des.vec", "cipher_rc.vec", "cipher_chacha20.vec",
                             "cipher_gost28147.vec", "cipher_dstu7624.vec"})
        for (const Vector& v : readVectors(file)) {
            SCOPED_TRACE(v.where);
            const Cipher cipher = make(unsigned(std::stoul(v.text("alg"), nullptr, 16)));
            ASSERT_TRUE(cipher);
            for (unsigned n = 0; n < cipher->GetSpecParamCount(); ++n)
                if (const std::string param = "param" + std::to_string(n); v.has(param)) {
                    const Bytes value = v.bytes(param);
                    ASSERT_EQ(
                        cipher->SetSpecParam(n, value.data(), value.size(), unsigned(v.number("flags"))), Ok);
                }
            const Bytes key = v.bytes("key"), iv = v.bytes("iv"), in = v.bytes("in"), out = v.bytes("out");
            const End end{v.number("bits", 8), unsigned(v.number("pad"))};
            for (Way way : ways) {
                int code;
                ASSERT_EQ(cipher->SetKey(key.data(), key.size() * 8, true), Ok);
                ASSERT_EQ(cipher->Init(iv.empty() ? nullptr : iv.data(), iv.size()), Ok);
                EXPECT_EQ(toHex(run(*cipher, in, way, end, code, random)), toHex(out))
                    << "encrypting, way " << way;
                EXPECT_EQ(code, Ok);
                ASSERT_EQ(cipher->SetKey(key.data(), key.size() * 8, false), Ok);
                ASSERT_EQ(cipher->Init(iv.empty() ? nullptr : iv.data(), iv.size()), Ok);
                Bytes back = run(*cipher, out, way, end, code, random);
                EXPECT_EQ(code, Ok);
                std::size_t outLen = 0, lastBits = 0;
                EXPECT_EQ(cipher->RemovePadding(outLen, lastBits, back.data(), back.size(), end.padType), Ok);
                back.resize(outLen);
                EXPECT_EQ(toHex(back), toHex(in)) << "decrypting, way " << way;
            }
        }
}

TEST(Cipher, AuthenticatedModesRefuseEveryChangedBit) {
    for (unsigned algId : {aeadId(alg::AES_128, mode::GCM), aeadId(alg::CHACHA20, mode::CHACHA20_POLY1305)}) {
        SCOPED_TRACE(name(algId));
        const Cipher cipher = make(algId);
        const unsigned aadParam = algId & 1 ? 0 : 1;
        std::mt19937 random(algId);
        const Bytes key = randomBytes(cipher->GetKeySize(), random), message = randomBytes(70, random);
        Bytes iv = randomBytes(12, random), aad = randomBytes(5, random);
        const auto start = [&](bool encrypt) {
            ASSERT_EQ(cipher->SetKey(key.data(), key.size() * 8, encrypt), Ok);
            ASSERT_EQ(cipher->SetSpecParam(aadParam, aad.data(), aad.size(), 0), Ok);
            ASSERT_EQ(cipher->Init(iv.data(), iv.size()), Ok);
        };
        int code;
        start(true);
        Bytes sent = run(*cipher, message, atOnce, {}, code, random);
        ASSERT_EQ(sent.size(), message.size() + 16);
        // Without its own Init a second message would repeat the keystream.
        run(*cipher, message, atOnce, {}, code, random);
        EXPECT_EQ(code, ErrNotInitialised);
        for (Bytes* part : {&sent, &iv, &aad})
            for (std::size_t bit = 0; bit < 8 * part->size(); ++bit) {
                (*part)[bit / 8] ^= 1 << bit % 8;
                start(false);
                const Bytes out = run(*cipher, sent, bit % 2 ? atOnce : inPieces, {}, code, random);
                ASSERT_EQ(code, ErrVerification) << "bit " << bit;
                (*part)[bit / 8] ^= 1 << bit % 8;
            }
        start(false);
        EXPECT_EQ(toHex(run(*cipher, sent, atOnce, {}, code, random)), toHex(message));
        EXPECT_EQ(code, Ok);
        // Nothing but part of a tag.
        start(false);
        run(*cipher, Bytes(15), atOnce, {}, code, random);
        EXPECT_EQ(code, ErrBadLength);
    }
}

} // namespace
