#pragma once

#include <velkor/export.h>

namespace velkor {

/// What getTVRKLibInfo can be asked for.
namespace info {
constexpr unsigned long VERSION = 1;
constexpr unsigned long NAME = 2;
constexpr unsigned long LONG_NAME = 3;
constexpr unsigned long FEATURES = 4; ///< processor and build features
constexpr unsigned long NAME_VERSION = 5;
constexpr unsigned long LONG_NAME_VERSION = 6;
constexpr unsigned long PROCESSOR = 7;
constexpr unsigned long PLATFORM = 8;
} // namespace info

} // namespace velkor

extern "C" {

/// Writes a text about the library, without a terminating zero. *size is the capacity of text, then the
/// length of the text; a text that is null (-14) or too small (-6) stays as it is. An unknown type gives
/// "Unknown Info".
VELKOR_API int getTVRKLibInfo(unsigned long type, char* text, unsigned long* size);

/// Whether the library uses an extension that some x86-64 processors lack. All of these return 0.
VELKOR_API int isSSE2();
VELKOR_API int isAESNI();
VELKOR_API int isCLMulNI();
VELKOR_API int isRdSeedNI();
VELKOR_API int isRdRndNI();
VELKOR_API int isADX();
VELKOR_API int isSHANI();
VELKOR_API int scaleCPU();
}
