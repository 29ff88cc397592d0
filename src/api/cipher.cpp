/*
 * Makes a cipher object from an identifier by narrowing in steps: first the class, then the
 * algorithm, then the mode. AES and DSTU 7624 go to factories of their own, and the remaining
 * block ciphers share one list of modes. The second parameter is not used.
 */
#include <velkor/cipher.h>

#include "api/cipher_modes.h"
#include "cipher/chacha20.h"
#include "cipher/rc4.h"
#include "common/check.h"

using namespace velkor;

namespace {

using ChaCha20Modes = AlgorithmList<Algorithm<mode::STREAM, T_ChaCha20_CTR>,
                                    Algorithm<mode::CHACHA20_POLY1305, T_AEAD_ChaCha20_Poly1305>>;

} // namespace

int createSymCipherCtx(unsigned algId, unsigned, ISymCipher** ppSymCipher) {
    check(ppSymCipher != nullptr, "ppSymCipher != nullptr");
    if (classOf(algId) != Class::Cipher && classOf(algId) != Class::Aead)
        return ErrNotOffered;
    *ppSymCipher = nullptr;
    const unsigned algorithm = algorithmOf(algId);
    // The mode of these is not read.
    if (algorithm == alg::RC4)
        return create<TSymCipher<T_RC4>>(ppSymCipher, algId);
    // Tests contains first so that choose is entered only with a number from its own list.
    if (Dstu8845Ciphers::contains(algorithm))
        return Dstu8845Ciphers::choose(
            algorithm, [&]<class Core> { return create<TSymCipher<T_DSTU8845<Core>>>(ppSymCipher, algId); });
    if (algorithm == alg::CHACHA20)
        return createInMode<ChaCha20Modes>(algId, ppSymCipher);
    if (AesCiphers::contains(algorithm))
        return parseCipherAesModes(algId, 0, ppSymCipher);
    if (Dstu7624Ciphers::contains(algorithm))
        return createDstu7624(algId, ppSymCipher);
    // The numbering knows a key wrap over GOST 28147-89, but nothing makes the object.
    if (algorithm == alg::GOST28147 && modeOf(algId) == mode::KW)
        return ErrNotCreated;
    // Last stop for the block ciphers: choose turns the run-time number into a Core type, for
    // which BlockModes then supplies the modes.
    return Joined<DesCiphers, Gost28147Cipher, RivestCiphers>::choose(
        algorithm, [&]<class Core> { return createInMode<BlockModes<Core>>(algId, ppSymCipher); });
}
