#include "exported/number.h"

#define VELKOR_NUMBER(N)                                                                                     \
    template class TNumber<N>;                                                                               \
    template VELKOR_API bool TNumber<N>::toString(const TBigReg<N>&, char*, std::size_t&, std::size_t);      \
    template VELKOR_API bool TNumber<N>::toString(const TBigReg<N>&, wchar_t*, std::size_t&, std::size_t);
VELKOR_NUMBER_SIZES(VELKOR_NUMBER)
