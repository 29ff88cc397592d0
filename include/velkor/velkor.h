#pragma once

#include <velkor/agreement.h>
#include <velkor/algorithm.h>
#include <velkor/bignum.h>
#include <velkor/cipher.h>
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
#include <velkor/signature.h>
#include <velkor/status.h>
