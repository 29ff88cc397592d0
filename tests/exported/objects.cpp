#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "cipher/des.h"
#include "handle.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "rng/simple.h"

using namespace velkor;

namespace {

/// A core that a program holds itself against the library's own object.
template <class Core>
void expectDigest(unsigned hash) {
    const std::string text(100, 'x');
    unsigned char digest[Core::digestSize], expected[Core::digestSize];
    Core core;
    core.Reset();
    core.Update(text.data(), 3);
    core.Update(text.data() + 3, 97);
    core.FinishBits(0, 0);
    core.digest(digest, sizeof digest);

    Handle<IHash> object;
    ASSERT_EQ(createHashCtx(hashId(hash), object.out()), Ok);
    object->Init();
    object->Update(text.data(), text.size());
    object->Finish();
    ASSERT_EQ(object->GetDigest(expected, sizeof expected), Ok);
    EXPECT_TRUE(std::equal(digest, std::end(digest), expected));
}

} // namespace

TEST(ExportedObjects, Hashes) {
    expectDigest<CSHA160>(alg::SHA1);
    expectDigest<CGOST3431195>(alg::GOST34311);
}

TEST(ExportedObjects, TripleDesWithOneKeyIsDes) {
    const unsigned char key[24] = {1, 2, 3, 4, 5, 6, 7, 8, 1, 2, 3, 4, 5, 6, 7, 8, 1, 2, 3, 4, 5, 6, 7, 8};
    unsigned char blocks[2][16] = {};
    CDes once;
    CTripleDes thrice;
    ASSERT_EQ(once.setKey(key, 64), Ok);
    ASSERT_EQ(thrice.setKey(key, 192), Ok);
    once.encrypt(blocks[0], blocks[0], 2);
    thrice.encrypt(blocks[1], blocks[1], 2);
    EXPECT_TRUE(std::equal(blocks[0], blocks[0] + 16, blocks[1]));
}

TEST(ExportedObjects, TheGeneratorOfTheCLibrary) {
    const unsigned seed = 7;
    CSimpleRand rng(0);
    rng.Init(&seed, sizeof seed);
    const unsigned char byte = rng.GetByte();
    srand(seed);
    EXPECT_EQ(byte, static_cast<unsigned char>(rand()));
}
