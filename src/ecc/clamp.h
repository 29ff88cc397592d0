#pragma once

#include "bignum/register.h"

namespace velkor {

/// Makes a private scalar of RFC 7748 and RFC 8032 of any number: a multiple of the cofactor whose top bit, N
/// - 1, is set.
template <std::size_t N>
void clamp(TBigReg<N>& k) {
    constexpr std::size_t last = (N - 1) / limbBits;
    constexpr Limb top = Limb(1) << (N - 1) % limbBits;
    k[0] &= N == 255 ? ~Limb(7) : ~Limb(3);
    k[last] = (k[last] & (top - 1)) | top;
    for (std::size_t i = last + 1; i < k.size; ++i)
        k[i] = 0;
}

} // namespace velkor
