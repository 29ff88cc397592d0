#include <dlfcn.h>
#include <mutex>
#include <typeinfo>

#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "cipher/aes.h"
#include "cipher/des.h"
#include "exported/point.h"
#include "exported/ring.h"
#include "handle.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "rng/fixed_data.h"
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

/// Members as a compiler mangles them, K before constant ones.
template <class T>
void expectNames(std::initializer_list<const char*> members) {
    for (const std::string member : members) {
        const std::size_t constant = member[0] == 'K';
        const std::string name =
            "_ZN" + member.substr(0, constant) + typeid(T).name() + member.substr(constant);
        EXPECT_TRUE(dlsym(RTLD_DEFAULT, name.c_str())) << name;
    }
}

} // namespace

// Programs bring declarations of their own: what a class does has to be there by its own name, not by that of
// a base.
TEST(ExportedObjects, MembersHaveTheNameOfTheirClass) {
#define CHECK(N)                                                                                             \
    expectNames<TIntRing<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>>(                    \
        {"D0Ev", "D1Ev", "D2Ev", "10modInverseERKS1_RS1_", "4randEP4IRNGRS1_", "4randERS1_", "6modNegERS1_", \
         "6modNegERKS1_RS1_", "6modPowERKS1_RS1_"});
    VELKOR_RSA_SIZES(CHECK)
#undef CHECK
    expectNames<TMersenneReducer<192, 0>>({"C1ERK7TBigRegILm192EE", "K6ReduceERK7TBigRegILm192EERS2_"});
    const auto operations = {"8InfinityEv",       "10SecureZeroEv",    "K10IsInfinityEv",
                             "K4SaveEPhRmS3_S4_", "K4SaveEPhRmb",      "4LoadEPKhmS4_m",
                             "4LoadEPKhmb",       "K12IsCompressedEv", "11SetRestoredEv"};
    expectNames<TAffineECPoint<163, TBigPoly<163>>>(operations);
    expectNames<TAffineECPoint<192, TBigNum<192>>>(operations);
    expectNames<TDSTU9041AffineEdCFpPoint<256, TBigNum<256>>>(operations);

    expectNames<CSHA160>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev", "K2IVEv"});
    expectNames<CGOST3431195>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev", "12GetSpecParamEjPvRmRj"});
    expectNames<CGOST2814789>({"D0Ev", "D1Ev", "D2Ev", "12GetSpecParamEjPvRmRj"});
    expectNames<CAesImpl>(
        {"8m_abF128E", "14preset_key_128EPKv", "14preset_key_192EPKv", "14preset_key_256EPKv"});
    expectNames<CDes>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev"});
    expectNames<CTripleDes>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev", "6SetKeyEPKvmb", "11crypt_stateEv"});
    const auto draws = {"D0Ev", "D1Ev", "D2Ev", "6IsInitEv", "6GetBitEv", "12SetSpecParamEjPKvmj"};
    const auto answers = {"K8GetAlgIdEv", "K12GetBlockSizeEv", "K10GetKeySizeEv", "K17GetSpecParamCountEv"};
    expectNames<CSimpleRand>(draws);
    expectNames<CSimpleRand>(answers);
    expectNames<CTestRand>(draws);
    expectNames<CTestRand>(answers);
}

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

    // Programs declare it with these members and give it that much room.
    struct Declared {
        void* operations;
        std::mutex mutex;
        unsigned algId;
    };
    EXPECT_LE(sizeof rng, sizeof(Declared));
}
