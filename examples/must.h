#pragma once

#include <cstdio>
#include <cstdlib>

/// Ends the program when a call fails; every call of the library returns 0 or a negative code.
inline void must(int code, const char* what) {
    if (code != 0) {
        std::fprintf(stderr, "%s: %d\n", what, code);
        std::exit(1);
    }
}
