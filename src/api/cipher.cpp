#include <velkor/cipher.h>

#include "api/cipher_modes.h"
#include "cipher/chacha20.h"
#include "cipher/des.h"
#include "cipher/dstu7624.h"
#include "cipher/dstu8845.h"
#include "cipher/gost28147.h"
#include "cipher/rc2.h"
#include "cipher/rc4.h"
#include "cipher/rc5.h"
#include "common/check.h"

using namespace velkor;

namespace {

int createGost28147(unsigned algId, ISymCipher** out) {
    // The numbering knows a key wrap over this cipher, but nothing makes the object.
    return modeOf(algId) == mode::KW ? ErrNotCreated : createBlockCipher<CGOST2814789>(algId, out);
}

int createChaCha20(unsigned algId, ISymCipher** out) {
    switch (modeOf(algId)) {
    case mode::STREAM:
        return createMode<T_ChaCha20_CTR>(algId, out);
    case mode::CHACHA20_POLY1305:
        return createMode<T_AEAD_ChaCha20_Poly1305>(algId, out);
    default:
        return ErrUnsupportedMode;
    }
}

int createAnyAes(unsigned algId, ISymCipher** out) { return parseCipherAesModes(algId, 0, out); }

constexpr struct {
    unsigned algorithm;
    int (*create)(unsigned algId, ISymCipher** out);
} ciphers[] = {
    {alg::DES, createBlockCipher<CDes>},
    {alg::TRIPLE_DES, createBlockCipher<CTripleDes>},
    {alg::GOST28147, createGost28147},
    {alg::AES_128, createAnyAes},
    {alg::AES_192, createAnyAes},
    {alg::AES_256, createAnyAes},
    {alg::DSTU7624_128_128, createDstu7624<TDSTU76242014<128, 128, 10>>},
    {alg::DSTU7624_128_256, createDstu7624<TDSTU76242014<128, 256, 14>>},
    {alg::DSTU7624_256_256, createDstu7624<TDSTU76242014<256, 256, 14>>},
    {alg::DSTU7624_256_512, createDstu7624<TDSTU76242014<256, 512, 18>>},
    {alg::DSTU7624_512_512, createDstu7624<TDSTU76242014<512, 512, 18>>},
    {alg::DSTU8845_256, createMode<T_DSTU8845<CDSTU8845_256>>},
    {alg::DSTU8845_512, createMode<T_DSTU8845<CDSTU8845_512>>},
    {alg::RC2, createBlockCipher<CRC2>},
    {alg::CHACHA20, createChaCha20},
    {alg::RC4, createMode<T_RC4>},
    {alg::RC5_32, createBlockCipher<CRC532>},
    {alg::RC5_64, createBlockCipher<CRC564>},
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
