#include <velkor/cipher.h>

#include "api/cipher_modes.h"
#include "cipher/gost28147.h"
#include "common/check.h"

using namespace velkor;

namespace {

int createGost28147(unsigned algId, ISymCipher** out) {
    // The numbering knows a key wrap over this cipher, but nothing makes the object.
    return modeOf(algId) == mode::KW ? ErrNotCreated : createBlockCipher<CGOST2814789>(algId, out);
}

constexpr struct {
    unsigned algorithm;
    int (*create)(unsigned algId, ISymCipher** out);
} ciphers[] = {
    {alg::GOST28147, createGost28147},
};

} // namespace

int createSymCipherCtx(unsigned algId, unsigned, ISymCipher** ppSymCipher) {
    check(ppSymCipher != nullptr, "ppSymCipher != nullptr");
    const unsigned cls = algId >> 24;
    if (cls != 1 && cls != 12)
        return ErrNotOffered;
    *ppSymCipher = nullptr;
    for (const auto& cipher : ciphers)
        if (cipher.algorithm == (algId & 0xff))
            return cipher.create(algId, ppSymCipher);
    return ErrUnknownAlgorithm;
}
