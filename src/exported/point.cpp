#include "exported/point.h"

#include <velkor/hex.h>

template <std::size_t N, class F>
void TAffineECPoint<N, F>::Print(std::ofstream& os) const {
    std::string xText, yText;
    byte2hexStr(reinterpret_cast<const unsigned char*>(this->x.limb), Point::format.bytes, xText, false,
                false, ',');
    byte2hexStr(reinterpret_cast<const unsigned char*>(this->y.limb), Point::format.bytes, yText, false,
                false, ',');
    os << std::endl << "{ " << xText << " }, { " << yText << " }," << std::endl;
}

template <std::size_t N, class F>
bool TAffineECPoint<N, F>::IsEqual(const IAECPoint& other) const {
    return std::equal(this->x.limb, this->x.limb + this->x.value,
                      dynamic_cast<const TAffineECPoint&>(other).x.limb);
}

#define VELKOR_POINT(N) template class TAffineECPoint<N, TBigNum<N>>;
VELKOR_PRIME_POINTS(VELKOR_POINT)
#undef VELKOR_POINT
#define VELKOR_POINT(N) template class TAffineECPoint<N, TBigPoly<N>>;
VELKOR_BINARY_POINTS(VELKOR_POINT)
