/*
 * Two sources of entropy with one contract: fill the whole buffer, or wipe it and return an error.
 * One asks the kernel, the other the C++ random device.
 */
#include "rng/entropy.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <random>
#include <sys/random.h>

#include <velkor/status.h>

#include "common/memory.h"

int COSRandomize::Randomize(void* out, std::size_t len) {
    auto to = static_cast<unsigned char*>(out);
    for (std::size_t done = 0; done < len;) {
        // The kernel may deliver less than was asked for or be interrupted by a signal, so the
        // loop goes on from where it stopped.
        const ssize_t n = getrandom(to + done, len - done, 0);
        if (n > 0) {
            done += std::size_t(n);
        } else if (errno != EINTR) {
            velkor::wipe(out, len);
            return velkor::ErrNotInitialised;
        }
    }
    return velkor::Ok;
}

/// False after so many devices without entropy that there will be none.
static bool readDevice(std::uint64_t& word) {
    for (int attempt = 0; attempt < 512; ++attempt) {
        std::random_device device("default");
        // The device gives 32 bits at a time, so two draws make a word.
        const std::uint64_t high = device();
        word = high << 32 | device();
        if (device.entropy() != 0)
            return true;
    }
    return false;
}

int CRdSeedRandomize::Randomize(void* out, std::size_t len) {
    std::uint64_t word = 0;
    velkor::WipeAtExit wiped(word);
    for (std::size_t done = 0; done < len; done += sizeof word) {
        if (!readDevice(word)) {
            velkor::wipe(out, len);
            return velkor::ErrNotInitialised;
        }
        // The last word may be cut: 20 bytes take 8, 8 and 4.
        memcpy(static_cast<unsigned char*>(out) + done, &word, std::min(sizeof word, len - done));
    }
    return velkor::Ok;
}
