#include <dlfcn.h>
#include <gtest/gtest.h>
#include <pthread.h>
#include <sys/wait.h>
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
    const pid_t child = fork();
    work();
    if (child == 0)
        _exit(worked);
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 4);
    EXPECT_EQ(worked, 4);
}
