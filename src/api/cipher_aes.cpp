/*
 * Makes AES cipher objects, adding GCM and CCM to the modes shared by the block ciphers.
 */
#include "api/cipher_modes.h"
#include "cipher/aes_modes.h"

using namespace velkor;

namespace {

template <class Aes>
using AesModes =
    Joined<BlockModes<Aes>,
           AlgorithmList<Algorithm<mode::GCM, T_GCM<Aes>>, Algorithm<mode::CCM, T_CCM_CTR<Aes>>>>;

} // namespace

int parseCipherAesModes(unsigned algId, unsigned, ISymCipher** ppSymCipher) {
    // A null pointer gets an error code here, whereas createSymCipherCtx passes it to check.
    if (!ppSymCipher)
        return ErrNullPointer;
    *ppSymCipher = nullptr;
    return AesCiphers::choose(algorithmOf(algId),
                              [&]<class Aes> { return createInMode<AesModes<Aes>>(algId, ppSymCipher); });
}
