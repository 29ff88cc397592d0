/*
 * Generates RSA keys of many sizes with each type of key object and has the openssl program check
 * them. Each saved key is turned into DER by toDer and piped to openssl, then loaded into objects
 * of other types, whose signatures over one message must all be equal. It needs openssl and grep
 * on the path.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

/// ASN.1: tag, length, content.
Bytes element(std::uint8_t tag, const Bytes& content) {
    const std::size_t n = content.size();
    Bytes out{tag};
    // Lengths below 128 take one byte. Otherwise 0x82 announces two length bytes, high byte first,
    // so 300 becomes 82 01 2C and the content must stay below 65536 bytes.
    if (n < 128)
        out.push_back(std::uint8_t(n));
    else
        out.insert(out.end(), {0x82, std::uint8_t(n >> 8), std::uint8_t(n)});
    out.insert(out.end(), content.begin(), content.end());
    return out;
}

/// The RSAPrivateKey of RFC 8017, A.1.2, from format 1 of Save.
Bytes toDer(const Bytes& key) {
    // The key consists of seven numbers as long as the modulus and one of four bytes, the second.
    // For 512 bits that is 7 * 64 + 4 = 452 bytes, which gives a size of 64.
    const std::size_t size = (key.size() - 4) / 7;
    Bytes all = element(2, {0});
    for (auto from = key.begin(); from != key.end();) {
        const auto to = from + long(from == key.begin() + long(size) ? 4 : size);
        Bytes number(std::make_reverse_iterator(to), std::make_reverse_iterator(from));
        // DER integers are signed and as short as possible. Leading zeros go, and one comes back
        // only if the top bit is set: 80 becomes 00 80, while 7F stays. Looking at number[1]
        // requires a number other than zero.
        number.erase(number.begin(),
                     std::find_if(number.begin(), number.end(), [](auto byte) { return byte != 0; }));
        number.insert(number.begin(), 0);
        if (number[1] < 128)
            number.erase(number.begin());
        const Bytes integer = element(2, number);
        all.insert(all.end(), integer.begin(), integer.end());
        from = to;
    }
    return element(0x30, all);
}

} // namespace

TEST(LongRsa, OpensslAcceptsNewKeysOfEverySizeAndType) {
    Handle<IRNG> rng;
    ASSERT_EQ(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), rng.out()), Ok);
    ASSERT_EQ(rng->Init(), Ok);
    for (const std::size_t bits : {512, 1024, 1536, 2048, 3072, 4096, 7168, 7680, 8192, 15360, 16384})
        for (unsigned maker = 0; maker < 5; ++maker) {
            if (bits > 4096 && maker != 3)
                continue; // one thread searches for minutes
            SCOPED_TRACE(std::to_string(bits) + " bits, type " + std::to_string(maker));
            Handle<IDSPrivateKey> key;
            ASSERT_EQ(createDigitalSignatureCtx(signatureId(alg::RSA1S, 0), rng.get(), bits, false, maker,
                                                key.out()),
                      Ok);
            ASSERT_EQ(key->Generate(), Ok);
            Bytes saved(7 * bits / 8 + 4);
            std::size_t len = saved.size();
            ASSERT_EQ(key->Save(saved.data(), len, 1), Ok);
            const Bytes der = toDer(saved);
            // The status of a pipeline is that of its last command, so pclose returns 0 only if
            // grep found the line.
            FILE* openssl = popen("openssl rsa -inform DER -check -noout | grep -q 'RSA key ok'", "w");
            ASSERT_TRUE(openssl);
            EXPECT_EQ(fwrite(der.data(), 1, der.size(), openssl), der.size());
            EXPECT_EQ(pclose(openssl), 0);

            Bytes expected;
            // These copies need no generator, since they load the key and sign without drawing.
            // Type 0 comes first because its signature is what the others are compared with.
            for (const unsigned type : {0, 2, 3, 4}) {
                Handle<IDSPrivateKey> copy;
                Handle<ISignature> signature;
                ASSERT_EQ(createDigitalSignatureCtx(signatureId(alg::RSA1S, 0), nullptr, bits, false, type,
                                                    copy.out()),
                          Ok);
                ASSERT_EQ(copy->Load(saved.data(), saved.size(), true, 1), Ok);
                ASSERT_EQ(copy->CreateSignature(signature.out()), Ok);
                ASSERT_EQ(copy->Sign(saved.data() + 1, bits / 8 - 1, *signature), Ok);
                Bytes bytes(len = bits / 8);
                ASSERT_EQ(signature->Save(bytes.data(), len, 5), Ok);
                if (type == 0)
                    expected = bytes;
                EXPECT_EQ(bytes, expected) << "type " << type;
            }
        }
}
