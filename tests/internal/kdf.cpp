/*
 * Lets memory run out inside calls on password-based key derivation and MAC objects, then checks
 * what state they are left in. Each test first brings its object to a working state, sets
 * allocationsLeft to 0 for the one call that must throw, and sets it back to plenty at once,
 * because the calls and checks that follow may need memory again. The counter is global, so a test
 * that left it at 0 would break those after it.
 */
#include <gtest/gtest.h>

#include <new>

#include <velkor/algorithm.h>
#include <velkor/kdf.h>
#include <velkor/password.h>

#include "common/object.h"
#include "memory.h"
#include "vectors.h"

using namespace velkor;

TEST(Kdf, KeepsItsSaltWhenThereIsNoMemoryForANewOne) {
    const struct {
        unsigned id, salt, count;
    } cases[] = {{kdfId(alg::PBKDF1, alg::SHA1), 2, 3},
                 {kdfId(alg::PBKDF2, alg::SHA1), 2, 3},
                 {kdfId(alg::PBKDF_PFX, alg::SHA1), 1, 2},
                 {kdfId(alg::PBKDF_UA_PFX, alg::GOST34311), 2, 3}};
    // The numbers of the salt and count parameters differ between the schemes: 1 and 2 for
    // PBKDF_PFX, 2 and 3 for the others.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.id);
        IKDF* object = nullptr;
        ASSERT_EQ(createKDFCtx(c.id, &object), Ok);
        const Owned<IKDF> kdf(object);
        const std::uint32_t count = 2;
        ASSERT_EQ(kdf->SetSpecParam(c.salt, "salt", 4, 0), Ok);
        ASSERT_EQ(kdf->SetSpecParam(c.count, &count, 4, 0), Ok);
        Bytes before(16), after(16);
        ASSERT_EQ(kdf->DeriveKey("password", 8, before.data(), before.size()), Ok);
        allocationsLeft = 0;
        EXPECT_THROW(kdf->SetSpecParam(c.salt, "other", 5, 0), std::bad_alloc);
        allocationsLeft = plenty;
        EXPECT_EQ(kdf->DeriveKey("password", 8, after.data(), after.size()), Ok);
        // Password and count are unchanged, so equal keys show that the salt is still the four
        // bytes set first, not "other" and not empty.
        EXPECT_EQ(after, before);
    }
}

TEST(Pbmac, LeavesNoOldTagWhenThereIsNoMemoryForTheKey) {
    IPBKeyedDigest* object = nullptr;
    ASSERT_EQ(createPBKeyedDigestCtx(pbmacId(alg::PBKDF2, alg::GOST34311), &object), Ok);
    const Owned<IPBKeyedDigest> mac(object);
    const std::uint32_t count = 1000, keySize = 32;
    ASSERT_EQ(mac->SetSpecParam(4, "saltsalt", 8, 0), Ok);
    ASSERT_EQ(mac->SetSpecParam(5, &count, 4, 0), Ok);
    ASSERT_EQ(mac->SetSpecParam(6, &keySize, 4, 0), Ok);
    ASSERT_EQ(mac->SetPassword("password", 8), Ok);
    // One complete run comes first, so that there is a finished tag which a failed Init could
    // leave readable.
    ASSERT_EQ(mac->Init(), Ok);
    ASSERT_EQ(mac->Finish(), Ok);
    Bytes tag(mac->GetDigestSize());
    ASSERT_EQ(mac->GetDigest(tag.data(), tag.size()), Ok);
    allocationsLeft = 0;
    EXPECT_THROW(mac->Init(), std::bad_alloc);
    allocationsLeft = plenty;
    EXPECT_EQ(mac->GetDigest(tag.data(), tag.size()), ErrNotInitialised);
}
