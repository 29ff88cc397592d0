/*
 * Lets one thread change the base point of a key through a clone while another reads it from the
 * original, and counts the reads that mix two values. The test repeats this for signature,
 * encryption and key agreement keys.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <thread>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

/// How often a key shows half of a base point that another thread sets through a clone.
template <class Key>
int tornBasePoints(const Handle<Key>& key, unsigned nParam, std::size_t size) {
    Handle<Key> clone;
    EXPECT_EQ(key->Clone(clone.out()), Ok);
    // The point is made uniform before the writer starts, so a mixture of ones and twos is the
    // only way for a read to have unequal bytes.
    const Bytes ones(size, 1);
    EXPECT_EQ(key->SetSpecParam(nParam, ones.data(), size, 0), Ok);
    std::atomic<bool> done = false;
    std::thread writer([&] {
        const Bytes twos(size, 2);
        for (int i = 0; i < 200000; ++i)
            clone->SetSpecParam(nParam, (i % 2 ? ones : twos).data(), size, 0);
        done = true;
    });
    int torn = 0;
    Bytes point(size);
    while (!done) {
        // GetSpecParam takes the length by reference, so it is set anew for each read.
        std::size_t len = size;
        EXPECT_EQ(key->GetSpecParam(nParam, point.data(), len, 0), Ok);
        torn += std::count(point.begin(), point.end(), point[0]) != std::ptrdiff_t(size);
    }
    // The thread uses locals of this function by reference and must end before they do.
    writer.join();
    return torn;
}

} // namespace

// Clones are there for other threads; what they share must come over whole.
TEST(Clones, ShareBasePointsAcrossThreads) {
    TestGenerator rng;
    Handle<IDSPrivateKey> signer;
    ASSERT_EQ(createDigitalSignatureCtx(signatureId(alg::EDDSA, curves::RFC8032), &rng, 448, false, 0,
                                        signer.out()),
              Ok);
    // Sizes are those of whole points: two coordinates of 56 bytes here, two of 66 for 521 bits,
    // but a single one of 56 for X448.
    EXPECT_EQ(tornBasePoints(signer, 0, 112), 0);
    Handle<IEPrivateKey> decryptor;
    ASSERT_EQ(createAimedEncryptionCtx(encryptionId(alg::DSTU9041_SET1, alg::DSTU7624_512_512), &rng, 768,
                                       false, 0, decryptor.out()),
              Ok);
    EXPECT_EQ(tornBasePoints(decryptor, 0, 192), 0);
    Handle<IKASPrivateKey> agreement, x448;
    ASSERT_EQ(
        createKASCtx(agreementId(alg::ECKAS_DH1, curves::FIPS186_FP), &rng, 521, false, 0, agreement.out()),
        Ok);
    EXPECT_EQ(tornBasePoints(agreement, 1, 132), 0);
    ASSERT_EQ(createKASCtx(agreementId(alg::XDH, curves::RFC7748), &rng, 448, false, 0, x448.out()), Ok);
    EXPECT_EQ(tornBasePoints(x448, 0, 56), 0);
}
