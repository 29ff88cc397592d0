#include "rng/entropy.h"

#include <cerrno>
#include <sys/random.h>

#include <velkor/status.h>

#include "common/memory.h"

int COSRandomize::Randomize(void* out, std::size_t len) {
    auto to = static_cast<unsigned char*>(out);
    for (std::size_t done = 0; done < len;) {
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
