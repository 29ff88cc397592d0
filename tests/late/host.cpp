#include <cstdlib>
#include <dlfcn.h>
#include <filesystem>
#include <gtest/gtest.h>
#include <pthread.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include <velkor/velkor.h>

#include "handle.h"

using namespace velkor;

// A program that loads the library late, as hosts load their plugins, and so does not link to it.

namespace {

void* load(int flags = RTLD_NOW) { return dlopen(LIBRARY, flags); }

template <class Factory>
Factory* find(Factory*, const char* name) {
    return reinterpret_cast<Factory*>(dlsym(load(), name));
}
#define FIND(factory) find(decltype (&factory)(), #factory)

Handle<IRNG> shared;
int worked = 0;

/// Draws, and makes a generator and a key whose numbers threads would share.
void work() {
    if (!shared)
        return;
    Handle<IRNG> own;
    Handle<IDSPrivateKey> key;
    unsigned char out[16];
    worked += shared->GetBuf(out, sizeof out) == Ok &&
              FIND(createPRNGCtx)(rngId(alg::HASH_DRBG, alg::SHA256), own.out()) == Ok && own->Init() == Ok &&
              FIND(createDigitalSignatureCtx)(signatureId(alg::RSA1S, 0), own.get(), 1024, false, 3,
                                              key.out()) == Ok &&
              key->Generate() == Ok;
}

} // namespace

// Threads that the library started would run on in code that is gone.
TEST(LoadedLate, StaysLoaded) {
    ASSERT_EQ(dlclose(load()), 0);
    EXPECT_TRUE(load(RTLD_NOW | RTLD_NOLOAD));
}

TEST(LoadedLate, ForkHandlersThatWereThereBeforeMayCallTheLibrary) {
    ASSERT_EQ(pthread_atfork(work, work, work), 0);
    ASSERT_TRUE(load()) << dlerror();
    ASSERT_EQ(FIND(createPRNGCtx)(rngId(alg::HMAC_DRBG, alg::SHA256), shared.out()), Ok);
    ASSERT_EQ(shared->Init(), Ok);
    work();
    alarm(60);
    // From a thread that is new to the runtime of OpenMP, which would wait for its own lock to take it in.
    std::thread([] {
        const pid_t child = fork();
        work();
        if (child == 0)
            _exit(worked);
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(WEXITSTATUS(status), 4);
    }).join();
    EXPECT_EQ(worked, 4);
}

#ifndef __SANITIZE_ADDRESS__ // which takes what a copy exports for a mistake
// A plugin may bring a copy of its own, which finds the variables of the first one by their names.
TEST(LoadedLate, CopiesOfTheLibraryShareNoLock) {
    static Handle<IDSPrivateKey> key;
    ASSERT_TRUE(load(RTLD_NOW | RTLD_GLOBAL)); // as programs have it that link to it
    ASSERT_EQ(FIND(createDigitalSignatureCtx)(signatureId(alg::ECDSA, curves::FIPS186_FP), nullptr, 256,
                                              false, 0, key.out()),
              Ok);
    const auto showBasePoint = [] {
        unsigned char point[64];
        std::size_t len = sizeof point;
        key->GetSpecParam(0, point, len, 0);
    };
    ASSERT_EQ(pthread_atfork(showBasePoint, nullptr, nullptr), 0);
    std::string copy = testing::TempDir() + "velkor_copy_XXXXXX";
    close(mkstemp(copy.data()));
    std::filesystem::copy_file(LIBRARY, copy, std::filesystem::copy_options::overwrite_existing);
    ASSERT_TRUE(dlopen(copy.c_str(), RTLD_NOW)) << dlerror();
    std::filesystem::remove(copy);
    alarm(60);
    const pid_t child = fork();
    if (child == 0)
        _exit(0);
    EXPECT_EQ(waitpid(child, nullptr, 0), child);
}
#endif
