/*
 * Checks at compile time that hashId works in constant expressions.
 */
#include <velkor/velkor.h>

static_assert(velkor::hashId(velkor::alg::SHA256) == 0x02000014, "identifiers are constant expressions");
