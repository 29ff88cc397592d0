/*
 * Answers questions about the library's name, version and platform with fixed texts, and those
 * about processor features with constants.
 */
#include <velkor/info.h>

#include <string_view>

#include "common/bytes.h"

using namespace velkor;

// VELKOR_VERSION comes from the build.
#define NAME_TEXT "Velkor"
#define LONG_NAME_TEXT "Norvex - Velkor"
#define PROCESSOR_TEXT "x86-64"

// Each text is one literal joined at compile time, so the view stays valid after the return.
// VELKOR_VERSION must therefore be a string literal itself.
static std::string_view about(unsigned long type) {
    switch (type) {
    case info::VERSION:
        return VELKOR_VERSION;
    case info::NAME:
        return NAME_TEXT;
    case info::LONG_NAME:
        return LONG_NAME_TEXT;
    case info::FEATURES:
        return PROCESSOR_TEXT " OpenMP";
    case info::NAME_VERSION:
        return NAME_TEXT " v" VELKOR_VERSION;
    case info::LONG_NAME_VERSION:
        return LONG_NAME_TEXT " v" VELKOR_VERSION;
    case info::PROCESSOR:
        return PROCESSOR_TEXT;
    case info::PLATFORM:
        return "Linux " PROCESSOR_TEXT;
    default:
        return "Unknown Info";
    }
}

int getTVRKLibInfo(unsigned long type, char* text, unsigned long* size) {
    // An unknown type is no error: the caller receives the text "Unknown Info".
    const std::string_view answer = about(type);
    return deliver(answer.data(), answer.size(), text, *size);
}

int isSSE2() { return 0; }
int isAESNI() { return 0; }
int isCLMulNI() { return 0; }
int isRdSeedNI() { return 0; }
// createPRNGCtx asks this before it makes a CDeviceRand, so with 0 it refuses number 103.
int isRdRndNI() { return 0; }
int isADX() { return 0; }
int isSHANI() { return 0; }
int scaleCPU() { return 0; }
