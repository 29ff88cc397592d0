#pragma once

#include <velkor/algorithm.h>

#include "cipher/modes.h"
#include "cipher/sym_cipher.h"

namespace velkor {

template <class Mode>
int createMode(unsigned algId, ISymCipher** out) {
    return create<TSymCipher<Mode>>(out, algId);
}

constexpr unsigned modeOf(unsigned algId) { return algId >> 16 & 0xff; }

/// The modes that every block cipher offers; -4 for the others.
template <BlockCipher Core>
int createBlockCipher(unsigned algId, ISymCipher** out) {
    switch (modeOf(algId)) {
    case mode::ECB:
        return createMode<T_ECB<Core>>(algId, out);
    case mode::OFB:
        return createMode<T_OFB<Core>>(algId, out);
    case mode::CFB:
        return createMode<T_CFB<Core>>(algId, out);
    case mode::CBC:
        return createMode<T_CBC<Core>>(algId, out);
    case mode::CTR:
        return createMode<T_CTR<Core>>(algId, out);
    default:
        return ErrUnsupportedMode;
    }
}

/// The same with the modes that DSTU 7624:2014 adds or defines in its own way.
template <class Core>
int createDstu7624(unsigned algId, ISymCipher** out);

} // namespace velkor
