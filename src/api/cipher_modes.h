/*
 * Builds cipher objects by matching the mode part of an identifier against a compile-time list.
 * BlockModes gives that list for one block cipher core, and createInMode walks whichever list it
 * is handed.
 */
#pragma once

#include <velkor/cipher.h>

#include "cipher/list.h"
#include "cipher/modes.h"
#include "cipher/sym_cipher.h"
#include "common/identifier.h"

namespace velkor {

template <class Core>
using BlockModes = AlgorithmList<Algorithm<mode::ECB, T_ECB<Core>>, Algorithm<mode::OFB, T_OFB<Core>>,
                                 Algorithm<mode::CFB, T_CFB<Core>>, Algorithm<mode::CBC, T_CBC<Core>>,
                                 Algorithm<mode::CTR, T_CTR<Core>>>;

/// The cipher object for a mode of the list; -4 for another one.
template <class Modes>
int createInMode(unsigned algId, ISymCipher** out) {
    // choose is made for lists of algorithms; this list holds modes, so a miss has to be reworded
    // below.
    const int code =
        Modes::choose(modeOf(algId), [&]<class Mode> { return create<TSymCipher<Mode>>(out, algId); });
    return code == ErrUnknownAlgorithm ? ErrUnsupportedMode : code;
}

int createDstu7624(unsigned algId, ISymCipher** out);

} // namespace velkor
