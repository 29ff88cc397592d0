/*
 * Checks that programs can use the library's classes through declarations of their own, which
 * depends on symbol names, the order of virtual tables and the size of objects. One helper mangles
 * a class and member and asks dlsym for the result; another reads entries from the table of a live
 * object and asks dladdr what they are. Both rely on the Itanium C++ ABI. The tests at the end run
 * hash, cipher and generator objects directly and compare them with the library's handles, with
 * one another or with the C library.
 */
#include <dlfcn.h>
#include <future>
#include <mutex>
#include <sstream>
#include <typeinfo>

#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "cipher/aes.h"
#include "cipher/des.h"
#include "exported/curve.h"
#include "exported/number_theory.h"
#include "exported/prime_field.h"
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
    // Three bytes leave a block begun that the next 97 have to complete, while the object below
    // gets all 100 at once. Equal digests show that the core carries its partial block between
    // calls.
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
void expectNames(const std::vector<std::string>& members) {
    for (const std::string& member : members) {
        // Becomes 0 or 1 and so counts the characters that go before the class name. For CSHA160,
        // whose typeid name is 7CSHA160, K2IVEv turns into _ZNK7CSHA1602IVEv.
        const std::size_t constant = member[0] == 'K';
        const std::string name =
            "_ZN" + member.substr(0, constant) + typeid(T).name() + member.substr(constant);
        EXPECT_TRUE(dlsym(RTLD_DEFAULT, name.c_str())) << name;
    }
}

/// Virtual members in this order, by name or as a compiler mangles them, found in the table of an object from
/// the first on. Programs may bring such a table of their own, through which the library then calls. room:
/// what their declarations give to the object.
template <class T, class Modulus, class... More>
void expectTable(const Modulus& modulus, std::size_t room, std::size_t first, const std::string& members,
                 const More&... more) {
    EXPECT_LE(sizeof(T), room);
    const T object(modulus, more...);
    void** table;
    // The first word of the object points at its first virtual function, not at the start of the
    // table. Copying the bytes avoids reading the object through an unrelated type.
    memcpy(&table, static_cast<const void*>(&object), sizeof table);
    std::istringstream names(members);
    for (std::string name; names >> name; ++first) {
        const std::string type = typeid(T).name();
        if (name[0] == 'D') { // which may have two names
            // D1 and D2 may share one address, for which dladdr could answer with either name, so
            // the lookup goes from the name to the address.
            EXPECT_EQ(dlsym(RTLD_DEFAULT, ("_ZN" + type + name + "Ev").c_str()), table[first]);
            continue;
        }
        Dl_info member;
        ASSERT_TRUE(dladdr(table[first], &member) && member.dli_sname);
        // A plain name gets its length in front, modMul becoming 6modMul, while one that starts
        // with a digit is taken as it is and can reach into the parameters to tell overloads
        // apart. The class name before it makes an entry inherited from a base fail.
        const std::string expected = type + (isdigit(name[0]) ? "" : std::to_string(name.size())) + name;
        EXPECT_NE(std::string(member.dli_sname).find(expected), std::string::npos)
            << member.dli_sname << " for " << expected;
    }
}

/// Where the functions begin in the table of a class, in pointers. Programs may find this table for their
/// own.
template <class T, class... Arguments>
std::ptrdiff_t startOfTable(const Arguments&... arguments) {
    const T object{arguments...};
    void** table;
    memcpy(&table, static_cast<const void*>(&object), sizeof table);
    Dl_info symbol;
    // The pointer in the object skips the entries ahead of the first function, while the table's
    // symbol starts with them, so the difference counts those entries. It is -1 when dladdr finds
    // nothing for the address.
    return dladdr(table, &symbol) ? table - static_cast<void**>(symbol.dli_saddr) : -1;
}

/// Rings of one size with these reducers over each number type.
template <std::size_t N, template <std::size_t, class> class... Reducer>
void expectRings() {
    const auto over = []<class Number>(Number*) {
        (expectNames<TIntRing<N, TBigReg<N>, Number, Reducer<N, Number>>>({"D1Ev"}), ...);
        (expectNames<TIntMontRing<N, TBigReg<N>, Number, Reducer<N, Number>>>({"D1Ev"}), ...);
        (expectNames<Reducer<N, Number>>({"K6ReduceERK7TBigRegILm" + std::to_string(N) + "EERS4_"}), ...);
    };
    over(static_cast<TLargeNum<N>*>(nullptr));
    over(static_cast<TLargeNum2x<N>*>(nullptr));
    over(static_cast<TLargeNumMx<N>*>(nullptr));
}

/// The members of a curve of so many bits with these points.
std::vector<std::string> curveMembers(const std::string& bits, const std::string& pointClass,
                                      const std::string& projectiveClass = "11TPrjECPoint") {
    // S1_ refers back to the number class, the second argument of the curve. The curve's template,
    // the number's template, the number class and the curve itself take S_ to S2_, so the point's
    // template becomes S3_ and the point S4_.
    const std::string reg = "7TBigRegILm" + bits + "EE", point = pointClass + "ILm" + bits + "ES1_E",
                      projective = projectiveClass + "ILm" + bits + "ES1_E";
    // By that count S6_ is a reference to a constant point, and S6_RS4_ stands for a second
    // operand and a result to write. D0, D1 and D2 are the deleting, complete and base
    // destructors.
    return {"D0Ev",
            "D1Ev",
            "D2Ev",
            "K12getBaseFieldEv",
            "K13getOrderFieldEv",
            "3addERK" + point + "S6_RS4_",
            "3subERK" + point + "S6_RS4_",
            "3dblERK" + point + "RS4_",
            "3negER" + point,
            "8compressERK" + point + "R" + reg + "b",
            "7restoreERK" + reg + "R" + point + "j",
            "9randPointEP4IRNGR" + point,
            "K5checkERK" + point,
            "3phiERK" + point + "R" + reg,
            "3mulERK" + point + "RK" + reg + "RS4_",
            "3mulERK" + point + "mRS4_",
            "8toAffineERK" + projective + "R" + point,
            "3addERK" + projective + "S6_RS4_",
            "3dblERK" + projective + "RS4_",
            "5addmxERK" + projective + "S6_RS4_",
            "5addmxERK" + projective + "RK" + point + "RS4_",
            "3negER" + projective,
            "K5checkERK" + projective};
}

} // namespace

// Programs bring declarations of their own: what a class does has to be there by its own name, not by that of
// a base.
TEST(ExportedObjects, MembersHaveTheNameOfTheirClass) {
    expectNames<TBigNum<768>>({"3addER7TBigRegILm768EERKS2_S5_", "7selfAddER7TBigRegILm768EERKS2_",
                               "7selfSubER7TBigRegILm768EERKS2_", "12selfAddSmallER7TBigRegILm768EEm",
                               "12selfSubSmallER7TBigRegILm768EEm", "3cmpERK7TBigRegILm768EES4_",
                               "3shlER7TBigRegILm768EERKS2_", "4shr2ER7TBigRegILm768EEmRKS2_",
                               "4mod2ERK7TBigRegILm768EES4_RS2_", "4saveERK7TBigRegILm768EEPhRmb"});
    expectNames<TLargeNum<512>>({"3shlER7TBigRegILm512EEmRKS2_", "4shr2ER7TBigRegILm512EEmRKS2_",
                                 "4MSB2ERK7TBigRegILm512EE", "3gcdER7TBigRegILm512EERKS2_S5_",
                                 "3lcmER7TBigRegILm512EERKS2_S5_", "4randER7TBigRegILm512EE",
                                 "3divERK7TBigRegILm512EES4_RS2_S5_", "4div2ERK7TBigRegILm512EES4_RS2_",
                                 "4mod2ERK7TBigRegILm512EES4_RS2_", "12reverseBytesER7TBigRegILm512EE",
                                 "4saveERK7TBigRegILm512EEPhRmb"});
    const std::string lucas = "5lucasERK7TBigRegILm129EES6_S6_RS4_S7_";
    expectNames<TNumberTheory<129, TBigNum<129>>>(
        {lucas, "K" + lucas, "12jacobiSymbolERK7TBigRegILm129EES6_"});
    expectNames<TNumberTheory<512, TLargeNumMx<512>>>({"8bin2wNAFEmRK7TBigRegILm512EEPhRm"});

    // The result is RS2_ here but RS4_ in expectRings: a plain integer as second argument takes no
    // place in the count, while a number class takes two, for its template and for itself.
    const std::vector<std::string> reducer = {
        "C1ERK7TBigRegILm192EE", "D1Ev", "6ReduceERK7TBigRegILm192EERS2_", "K6ReduceERK7TBigRegILm192EERS2_"};
    expectNames<TMersenneReducer<192, 0>>(reducer);
    expectNames<TPolynomialReducer<163, 0>>(
        {"C1ERK7TBigRegILm163EE", "D1Ev", "6ReduceERK7TBigRegILm163EERS2_"});
    const std::string arithmetic =
        "D1 D0 getModule getModuleBitSize modReduce modMul modMul modSqr modShl modShr modShl modShr "
        "modAdd modSelfAdd modAdd modSelfAdd modSub modSelfSub modSub modSelfSub modInverse ";
    const std::string prime =
        arithmetic + "modSqrt rand rand modNeg modNeg modPow modPow trace halfTrace isQuadraticResidue";
    // The lowest word is 2^64 - 435 and the others are full, so p = 2^256 - 435, which fits the
    // 435 among the reducer's arguments.
    const TBigReg<256> p = {{~0ul - 434, ~0ul, ~0ul, ~0ul}};
    expectTable<TFpField<256, TGMersenneReducer<256, 1, 435>>>(p, 128, 1, prime);
    expectTable<TFpField<256, TBarrettReducer<256, TBigNum<256>>>>(p, 224, 1, prime);
    // 0xc9 has bits 7, 6, 3 and 0, and bit 35 of the third word is bit 163, so f is x^163 + x^7 +
    // x^6 + x^3 + 1.
    const TBigReg<163> f = {{0xc9, 0, 1ul << 35}};
    expectTable<TF2mField<163, TPolynomialReducer<163, 1>, TBigPoly<163>>>(
        f, 128, 1,
        arithmetic + "modSqrt modPow modPow trace halfTrace rand rand modNeg modNeg isQuadraticResidue");
    const TBigReg<512> n = {{15}};
    using Reducer = TBarrettReducer<512, TLargeNum<512>>;
    expectTable<TIntRing<512, TBigReg<512>, TLargeNum<512>, Reducer>>(
        n, 1680, 0, arithmetic + "rand rand modNeg modNeg modPow modPow modPow");
    // Index 25 is that of the first modPow: the names in arithmetic fill 21 entries, and rand and
    // modNeg take two each.
    expectTable<TIntMontRing<512, TBigReg<512>, TLargeNum<512>, Reducer>>(n, 2144, 25,
                                                                          "modPow modPow modPow");
    expectTable<TIntMontRingPre<512, TBigReg<512>, TLargeNum<512>, Reducer>>(n, 12400, 25, "modPow modPow");

    const auto expectPrimeRings = []<std::size_t... N>(std::index_sequence<N...>) {
        (expectRings<N, TBarrettReducer, TBarrettReducer2x, TBarrettReducerMx>(), ...);
    };
    expectPrimeRings(std::index_sequence<256, 512, 768, 1024, 1536, 2048, 3584, 3840, 4096, 7680, 8192>());
    expectRings<16384, TBarrettReducer>();

    const std::vector<std::string> point = {"8InfinityEv",       "10SecureZeroEv",    "K10IsInfinityEv",
                                            "K4SaveEPhRmS3_S4_", "K4SaveEPhRmb",      "4LoadEPKhmS4_m",
                                            "4LoadEPKhmb",       "K12IsCompressedEv", "11SetRestoredEv"};
    expectNames<TAffineECPoint<163, TBigPoly<163>>>(point);
    expectNames<TAffineECPoint<192, TBigNum<192>>>(point);
    expectNames<TDSTU9041AffineEdCFpPoint<256, TBigNum<256>>>(point);
    expectNames<TAffineECPoint<192, TBigNum<192>>>({"7IsEqualER9IAECPoint", "K7IsEqualERK9IAECPoint"});
    expectNames<TDSTU9041AffineEdCFpPoint<256, TBigNum<256>>>({"7IsEqualER10IAEdCPoint"});
    // After an offset for each function, that of the interface, and two entries that every table has.
    EXPECT_EQ((startOfTable<TAffineECPoint<192, TBigNum<192>>>()), 11 + 1 + 2);
    EXPECT_EQ((startOfTable<TDSTU9041AffineEdCFpPoint<256, TBigNum<256>>>()), 11 + 1 + 2);
    EXPECT_EQ((startOfTable<TPrjECPoint<192, TBigNum<192>>>()), 2 + 1 + 2);
    EXPECT_EQ((startOfTable<TDSTU9041PrjEdCFpPoint<256, TBigNum<256>>>()), 2 + 1 + 2);
    EXPECT_EQ(sizeof(TDSTU9041PrjEdCFpPoint<256, TBigNum<256>>), 16 + 3 * sizeof(TBigReg<256>));
    const auto primeCurve = curveMembers("256", "14TAffineECPoint"),
               binaryCurve = curveMembers("163", "14TAffineECPoint");
    expectNames<TFpBrEllipticCurveEquationW<256, TBigNum<256>>>(primeCurve);
    expectNames<TFpEllipticCurveEquationW<256, TBigNum<256>>>(primeCurve);
    expectNames<TFpKoblitzCurveEquation<256, TBigNum<256>>>(primeCurve);
    expectNames<TF2mEllipticCurveEquationW<163, TBigPoly<163>>>(binaryCurve);
    expectNames<TUAF2mEllipticCurveEquationW<163, TBigPoly<163>>>(binaryCurve);
    expectNames<TFpDSTU9041EllipticCurveEquationE<256, TBigNum<256>>>(
        curveMembers("256", "25TDSTU9041AffineEdCFpPoint", "22NVWPX2531SzmTyNFiUmelb"));
    IField<256>* const field = nullptr;
    // 3subERK25 and 3subERK22 reach as far as the length of the parameter's class name, 25 for the
    // affine point and 22 for the projective one, which fixes the order of these two overloads.
    expectTable<TFpDSTU9041EllipticCurveEquationE<256, TBigNum<256>>>(
        2, 48, 0,
        "D1 D0 getBaseField getOrderField toAffine add 3subERK25 3subERK22 dbl add dbl addmx addmx neg neg "
        "compress restore randPoint check check phi mul mul",
        30, 435, field, field);
    // The list above has 23 entries but the sum starts from 22, because the two destructor entries
    // share one offset.
    EXPECT_EQ((startOfTable<TFpDSTU9041EllipticCurveEquationE<256, TBigNum<256>>>(2, 30, 435, field, field)),
              22 + 1 + 2);
    // Two entries leave no place for the offsets that a virtual base needs, so these curves may
    // not have one.
    EXPECT_EQ((startOfTable<TFpBrEllipticCurveEquationW<256, TBigNum<256>>>(p, p, field, field)), 2);
    EXPECT_EQ((startOfTable<TFpEllipticCurveEquationW<256, TBigNum<256>>>(-3, p, field, field)), 2);
    IField<163>* const binaryField = nullptr;
    EXPECT_EQ(
        (startOfTable<TF2mEllipticCurveEquationW<163, TBigPoly<163>>>(true, f, binaryField, binaryField)), 2);

    // C2 is the constructor that a derived class calls for its base part, so programs can derive
    // from the class as well as create it.
    expectNames<CSHA160>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev", "K2IVEv"});
    expectNames<CGOST3431195>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev", "12GetSpecParamEjPvRmRj"});
    expectNames<CGOST2814789>({"D0Ev", "D1Ev", "D2Ev", "12GetSpecParamEjPvRmRj"});
    expectNames<CAesImpl>(
        {"8m_abF128E", "14preset_key_128EPKv", "14preset_key_192EPKv", "14preset_key_256EPKv"});
    expectNames<CDes>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev"});
    expectNames<CTripleDes>({"C1Ev", "C2Ev", "D0Ev", "D1Ev", "D2Ev", "6SetKeyEPKvmb", "11crypt_stateEv"});
    const std::vector<std::string> generator = {"D0Ev",
                                                "D1Ev",
                                                "D2Ev",
                                                "6IsInitEv",
                                                "6GetBitEv",
                                                "12SetSpecParamEjPKvmj",
                                                "K8GetAlgIdEv",
                                                "K12GetBlockSizeEv",
                                                "K10GetKeySizeEv",
                                                "K17GetSpecParamCountEv"};
    expectNames<CSimpleRand>(generator);
    expectNames<CTestRand>(generator);
}

TEST(ExportedObjects, Hashes) {
    expectDigest<CSHA160>(alg::SHA1);
    expectDigest<CGOST3431195>(alg::GOST34311);
}

TEST(ExportedObjects, TripleDesWithOneKeyIsDes) {
    // The same 8 bytes three times: the decryption in the middle undoes the first encryption, and
    // a single encryption under that key remains.
    const unsigned char key[24] = {1, 2, 3, 4, 5, 6, 7, 8, 1, 2, 3, 4, 5, 6, 7, 8, 1, 2, 3, 4, 5, 6, 7, 8};
    unsigned char blocks[2][16] = {};
    CDes once;
    CTripleDes thrice;
    // Lengths are in bits, so once takes the first 8 of the 24 bytes and thrice takes them all.
    ASSERT_EQ(once.setKey(key, 64), Ok);
    ASSERT_EQ(thrice.setKey(key, 192), Ok);
    once.encrypt(blocks[0], blocks[0], 2);
    thrice.encrypt(blocks[1], blocks[1], 2);
    EXPECT_TRUE(std::equal(blocks[0], blocks[0] + 16, blocks[1]));
}

TEST(ExportedObjects, TheGeneratorOfTheCLibrary) {
    const unsigned seed = 7;
    CSimpleRand rng(99);
    rng.Init(&seed, sizeof seed);
    const unsigned char byte = rng.GetByte();
    // Seeding again restarts the sequence, so rand gives its first number, whose low byte has to
    // be the one that rng drew from the same seed.
    srand(seed);
    EXPECT_EQ(byte, static_cast<unsigned char>(rand()));

    // Programs declare it with these members, and may hold the mutex to draw undisturbed.
    struct Declared {
        void* operations;
        std::mutex mutex;
        unsigned algId;
    };
    EXPECT_LE(sizeof rng, sizeof(Declared));
    // The view starts at the IRNG part of the object, where a program's own declaration would
    // start. Finding the 99 of the constructor behind the mutex shows that the offsets agree.
    auto& declared = reinterpret_cast<Declared&>(static_cast<IRNG&>(rng));
    EXPECT_EQ(declared.algId, 99u);
    std::unique_lock lock(declared.mutex);
    // The draw needs a thread of its own, since a thread that locks a std::mutex it already holds
    // has undefined behaviour. A timeout means that GetByte is waiting for this lock.
    auto drawn = std::async(std::launch::async, [&] { return rng.GetByte(); });
    EXPECT_EQ(drawn.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
    // Has to come before get, which would otherwise wait for a draw that waits for the lock.
    lock.unlock();
    drawn.get();
}
