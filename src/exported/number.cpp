/*
 * Compiles the register number classes once for each listed size, which the extern declarations in
 * the header rely on.
 */
#include "exported/number.h"

#define VELKOR_FIELD_NUMBER(N) template class TBigNum<N>;
// Instantiating a class leaves out its member templates, so toString is named separately for char
// and wchar_t.
#define VELKOR_LARGE_NUMBER(N)                                                                               \
    template class TLargeNum<N>;                                                                             \
    template VELKOR_API bool TLargeNum<N>::toString(const TBigReg<N>&, char*, std::size_t&, std::size_t);    \
    template VELKOR_API bool TLargeNum<N>::toString(const TBigReg<N>&, wchar_t*, std::size_t&, std::size_t);
VELKOR_PRIME_FIELD_SIZES(VELKOR_FIELD_NUMBER)
VELKOR_LARGE_NUMBER_SIZES(VELKOR_LARGE_NUMBER)
