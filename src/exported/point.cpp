/*
 * Prints affine points as hexadecimal text and compiles the point classes for the listed curves.
 * Both Print methods take the coordinates from the registers as they stand, turn each into text
 * through one helper and differ only in byte order, separators and brackets.
 */
#include "exported/point.h"

#include <ostream>

#include <velkor/hex.h>

namespace {

template <class Reg>
std::string text(const Reg& coordinate, std::size_t bytes, bool reverse, char separator) {
    std::string text;
    // Reads the limbs as raw bytes, which come least significant first on a little-endian machine.
    // The one flag is passed twice because the Edwards form wants both the reversed order and the
    // line breaks, and the Weierstrass form neither.
    byte2hexStr(reinterpret_cast<const unsigned char*>(coordinate.limb), bytes, text, reverse, reverse,
                separator);
    return text;
}

} // namespace

template <std::size_t N, class F>
void TAffineECPoint<N, F>::Print(std::ofstream& os) const {
    // The length is that of the encoded coordinate, so the carry limb and unused high bytes are
    // not printed.
    constexpr std::size_t bytes = TAffineECPoint::format.bytes;
    os << std::endl
       << "{ " << text(this->x, bytes, false, ',') << " }, { " << text(this->y, bytes, false, ',') << " },"
       << std::endl;
}

template <std::size_t N, class F>
void TDSTU9041AffineEdCFpPoint<N, F>::Print(std::ofstream& os) const {
    constexpr std::size_t bytes = TDSTU9041AffineEdCFpPoint::format.bytes;
    os << std::endl
       << "{ " << text(this->x, bytes, true, ' ') << ", " << text(this->y, bytes, true, ' ') << " }"
       << std::endl;
}

// The second argument completes the type name: (163, Poly) gives TAffineECPoint<163,
// TBigPoly<163>>, and (256, Num) gives TBigNum<256>.
#define VELKOR_POINT(N, number)                                                                              \
    template class TAffineECPoint<N, TBig##number<N>>;                                                       \
    template class TPrjECPoint<N, TBig##number<N>>;
#define VELKOR_EDWARDS_POINT(N)                                                                              \
    template class TDSTU9041AffineEdCFpPoint<N, TBigNum<N>>;                                                 \
    template class TDSTU9041PrjEdCFpPoint<N, TBigNum<N>>;
VELKOR_POINTS(VELKOR_POINT)
VELKOR_EDWARDS_POINTS(VELKOR_EDWARDS_POINT)
