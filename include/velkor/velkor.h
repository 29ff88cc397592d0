#pragma once

/// The whole library. A factory makes an object from an identifier (velkor/algorithm.h); calls answer 0 or a
/// negative code (velkor/status.h); Destroy wipes and frees the object. Where its header allows no more, one
/// object serves one thread at a time.

#include <velkor/agreement.h>
#include <velkor/algorithm.h>
#include <velkor/bignum.h>
#include <velkor/cipher.h>
#include <velkor/encoding.h>
#include <velkor/encryption.h>
#include <velkor/hash.h>
#include <velkor/hex.h>
#include <velkor/info.h>
#include <velkor/kdf.h>
#include <velkor/mac.h>
#include <velkor/params.h>
#include <velkor/password.h>
#include <velkor/random.h>
#include <velkor/selftest.h>
#include <velkor/sharing.h>
#include <velkor/signature.h>
#include <velkor/status.h>
