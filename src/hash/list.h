#pragma once

#include <velkor/algorithm.h>

#include "common/choose.h"
#include "hash/dstu7564.h"
#include "hash/gost34311.h"
#include "hash/sha.h"
#include "hash/sha3.h"

/// The hashes of the library; a new one is one row here. All of them serve alone and in HMAC, and each list
/// tells what else the factories make over its hashes.
namespace velkor {

/// Those of FIPS 180-2: derivations, encodings, generators and PBES2.
using Fips1802Hashes = AlgorithmList<Algorithm<alg::SHA1, CSHA160>, Algorithm<alg::SHA224, CSHA224>,
                                     Algorithm<alg::SHA256, CSHA256>, Algorithm<alg::SHA384, CSHA384>,
                                     Algorithm<alg::SHA512, CSHA512>>;
/// With the two added here: derivations and encodings.
using ShaHashes =
    Joined<Fips1802Hashes,
           AlgorithmList<Algorithm<alg::SHA512_224, CSHA512_224>, Algorithm<alg::SHA512_256, CSHA512_256>>>;
/// Derivations and DRBGs.
using Sha3Hashes = AlgorithmList<Algorithm<alg::SHA3_224, CSHA3_224>, Algorithm<alg::SHA3_256, CSHA3_256>,
                                 Algorithm<alg::SHA3_384, CSHA3_384>, Algorithm<alg::SHA3_512, CSHA3_512>>;
/// DRBGs.
using ShakeHashes = AlgorithmList<Algorithm<alg::SHAKE128, CSHAKE_128>, Algorithm<alg::SHAKE256, CSHAKE_256>>;
/// Derivations, encodings, generators, PBMAC1 and KMAC.
using Dstu7564Hashes =
    AlgorithmList<Algorithm<alg::DSTU7564_256, CDSTU7564_256>, Algorithm<alg::DSTU7564_384, CDSTU7564_384>,
                  Algorithm<alg::DSTU7564_512, CDSTU7564_512>>;
/// The same without KMAC.
using GostHash = AlgorithmList<Algorithm<alg::GOST34311, CGOST3431195>>;
using NationalHashes = Joined<GostHash, Dstu7564Hashes>;

} // namespace velkor
