#include <velkor/cipher.h>

#include "api/cipher_modes.h"
#include "cipher/aes_modes.h"

using namespace velkor;

namespace {

template <class Core>
int createAes(unsigned algId, ISymCipher** out) {
    switch (modeOf(algId)) {
    case mode::GCM:
        return createMode<T_GCM<Core>>(algId, out);
    case mode::CCM:
        return createMode<T_CCM_CTR<Core>>(algId, out);
    default:
        return createBlockCipher<Core>(algId, out);
    }
}

} // namespace

int parseCipherAesModes(unsigned algId, unsigned, ISymCipher** ppSymCipher) {
    if (!ppSymCipher)
        return ErrNullPointer;
    *ppSymCipher = nullptr;
    switch (algId & 0xff) {
    case alg::AES_128:
        return createAes<CAes128>(algId, ppSymCipher);
    case alg::AES_192:
        return createAes<CAes192>(algId, ppSymCipher);
    case alg::AES_256:
        return createAes<CAes256>(algId, ppSymCipher);
    default:
        return ErrUnknownAlgorithm;
    }
}
