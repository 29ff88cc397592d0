#include "api/cipher_modes.h"
#include "cipher/dstu7624_aead.h"
#include "cipher/dstu7624_key_wrap.h"
#include "cipher/dstu7624_modes.h"

namespace velkor {

namespace {

/// The modes of DSTU 7624:2014. ECB, OFB, CBC and CTR are those of the other block ciphers.
template <class Core>
using Dstu7624Modes =
    AlgorithmList<Algorithm<mode::ECB, T_ECB<Core>>, Algorithm<mode::OFB, T_OFB<Core>>,
                  Algorithm<mode::CFB, T_DSTU7624_CFB<Core>>, Algorithm<mode::CBC, T_CBC<Core>>,
                  Algorithm<mode::CTR, T_CTR<Core>>, Algorithm<mode::XTS, T_DSTU7624_XTS<Core>>,
                  Algorithm<mode::GCM, T_DSTU7624_GCM<Core>>, Algorithm<mode::CCM, T_DSTU7624_CCM<Core>>,
                  Algorithm<mode::KW, T_DSTU7624_KW<Core>>, Algorithm<mode::KW_P, T_DSTU7624_KW_P<Core>>>;

} // namespace

int createDstu7624(unsigned algId, ISymCipher** out) {
    return Dstu7624Ciphers::choose(algorithmOf(algId),
                                   [&]<class Core> { return createInMode<Dstu7624Modes<Core>>(algId, out); });
}

} // namespace velkor
