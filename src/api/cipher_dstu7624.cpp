#include "api/cipher_modes.h"
#include "cipher/dstu7624_aead.h"
#include "cipher/dstu7624_key_wrap.h"
#include "cipher/dstu7624_modes.h"

namespace velkor {

template <class Core>
int createDstu7624(unsigned algId, ISymCipher** out) {
    switch (modeOf(algId)) {
    case mode::CFB:
        return createMode<T_DSTU7624_CFB<Core>>(algId, out);
    case mode::XTS:
        return createMode<T_DSTU7624_XTS<Core>>(algId, out);
    case mode::GCM:
        return createMode<T_DSTU7624_GCM<Core>>(algId, out);
    case mode::CCM:
        return createMode<T_DSTU7624_CCM<Core>>(algId, out);
    case mode::KW:
        return createMode<T_DSTU7624_KW<Core>>(algId, out);
    case mode::KW_P:
        return createMode<T_DSTU7624_KW_P<Core>>(algId, out);
    default:
        return createBlockCipher<Core>(algId, out);
    }
}

template int createDstu7624<TDSTU76242014<128, 128, 10>>(unsigned, ISymCipher**);
template int createDstu7624<TDSTU76242014<128, 256, 14>>(unsigned, ISymCipher**);
template int createDstu7624<TDSTU76242014<256, 256, 14>>(unsigned, ISymCipher**);
template int createDstu7624<TDSTU76242014<256, 512, 18>>(unsigned, ISymCipher**);
template int createDstu7624<TDSTU76242014<512, 512, 18>>(unsigned, ISymCipher**);

} // namespace velkor
