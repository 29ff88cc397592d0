#pragma once

#ifdef VELKOR_MEMCHECK
#    include <valgrind/memcheck.h>
#endif

namespace velkor {

/// x itself, which comes from secrets and may be known by design: branches and addresses may depend on it.
/// This does nothing but tell so to readers and, in the library's copy that runs under memcheck, to memcheck,
/// which reports whatever else depends on a secret.
template <class T>
[[gnu::always_inline]] inline T declassify(T x) noexcept {
#ifdef VELKOR_MEMCHECK
    VALGRIND_MAKE_MEM_DEFINED(&x, sizeof x);
#endif
    return x;
}

} // namespace velkor
