#pragma once

#include <velkor/algorithm.h>

#include "cipher/aes.h"
#include "cipher/des.h"
#include "cipher/dstu7624.h"
#include "cipher/dstu8845.h"
#include "cipher/gost28147.h"
#include "cipher/rc2.h"
#include "cipher/rc5.h"
#include "common/choose.h"

/// The ciphers that several factories offer: those of cipher objects, MACs, generators and password schemes
/// choose from these lists. A new block cipher is one row here.
namespace velkor {

using DesCiphers = AlgorithmList<Algorithm<alg::DES, CDes>, Algorithm<alg::TRIPLE_DES, CTripleDes>>;
using Gost28147Cipher = AlgorithmList<Algorithm<alg::GOST28147, CGOST2814789>>;
using AesCiphers = AlgorithmList<Algorithm<alg::AES_128, CAes128>, Algorithm<alg::AES_192, CAes192>,
                                 Algorithm<alg::AES_256, CAes256>>;
/// The generator of DSTU 4145 is not offered over these.
using RivestCiphers =
    AlgorithmList<Algorithm<alg::RC2, CRC2>, Algorithm<alg::RC5_32, CRC532>, Algorithm<alg::RC5_64, CRC564>>;
/// These have modes and a MAC of their own.
using Dstu7624Ciphers = AlgorithmList<Algorithm<alg::DSTU7624_128_128, TDSTU76242014<128, 128, 10>>,
                                      Algorithm<alg::DSTU7624_128_256, TDSTU76242014<128, 256, 14>>,
                                      Algorithm<alg::DSTU7624_256_256, TDSTU76242014<256, 256, 14>>,
                                      Algorithm<alg::DSTU7624_256_512, TDSTU76242014<256, 512, 18>>,
                                      Algorithm<alg::DSTU7624_512_512, TDSTU76242014<512, 512, 18>>>;
/// A stream cipher: no block modes.
using Dstu8845Ciphers =
    AlgorithmList<Algorithm<alg::DSTU8845_256, CDSTU8845_256>, Algorithm<alg::DSTU8845_512, CDSTU8845_512>>;

} // namespace velkor
