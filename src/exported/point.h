#pragma once

#include <fstream>

#include <velkor/export.h>

#include "common/memory.h"
#include "curve/point.h"
#include "exported/binary_field.h"
#include "exported/number.h"

/// An affine Weierstrass point of any size.
class IAECPoint {
public:
    virtual void Infinity() = 0;
    virtual void SecureZero() = 0;
    virtual bool IsInfinity() const = 0;
    virtual int Save(unsigned char* x, std::size_t& xLen, unsigned char* y, std::size_t& yLen) const = 0;
    virtual int Save(unsigned char* out, std::size_t& len, bool prefixed) const = 0;
    virtual int Load(const unsigned char* x, std::size_t xLen, const unsigned char* y, std::size_t yLen) = 0;
    virtual int Load(const unsigned char* in, std::size_t len, bool prefixed) = 0;
    /// What the registers hold: see form in curve/point.h.
    virtual unsigned char IsCompressed() const = 0;
    virtual void SetRestored() = 0;
    /// Writes "{ x }, { y }," between line ends, the coordinates as bytes, least significant first.
    virtual void Print(std::ofstream& os) const = 0;
    /// Whether x is the same, as it is for P and -P. A point of another class raises std::bad_cast.
    virtual bool IsEqual(const IAECPoint& other) const = 0;

protected:
    ~IAECPoint() = default;
};

template <std::size_t N, class F>
class TAffineECPoint final : public IAECPoint, public velkor::WeierstrassPoint<N>, public TMemAligner<16> {
    using Point = velkor::WeierstrassPoint<N>;

public:
    void Infinity() override { Point::Infinity(); }
    void SecureZero() override {
        velkor::wipe(this->x);
        velkor::wipe(this->y);
    }
    bool IsInfinity() const override { return Point::IsInfinity(); }
    int Save(unsigned char* xOut, std::size_t& xLen, unsigned char* yOut, std::size_t& yLen) const override {
        return Point::Save(xOut, xLen, yOut, yLen);
    }
    int Save(unsigned char* out, std::size_t& len, bool prefixed) const override {
        return Point::Save(out, len, prefixed);
    }
    int Load(const unsigned char* xIn, std::size_t xLen, const unsigned char* yIn,
             std::size_t yLen) override {
        return Point::Load(xIn, xLen, yIn, yLen);
    }
    int Load(const unsigned char* in, std::size_t len, bool prefixed) override {
        return Point::Load(in, len, prefixed);
    }
    unsigned char IsCompressed() const override { return this->form; }
    void SetRestored() override { Point::SetRestored(); }
    void Print(std::ofstream& os) const override;
    bool IsEqual(const IAECPoint& other) const override;
};

#define VELKOR_PRIME_POINTS(X) X(160) X(192) X(224) X(225) X(256) X(320) X(384) X(512) X(521)
#define VELKOR_BINARY_POINTS(X)                                                                              \
    X(163) X(167) X(173) X(179) X(191) X(233) X(257) X(283) X(307) X(367) X(409) X(431) X(571)
#define VELKOR_POINT(N) extern template class VELKOR_API TAffineECPoint<N, TBigNum<N>>;
VELKOR_PRIME_POINTS(VELKOR_POINT)
#undef VELKOR_POINT
#define VELKOR_POINT(N) extern template class VELKOR_API TAffineECPoint<N, TBigPoly<N>>;
VELKOR_BINARY_POINTS(VELKOR_POINT)
#undef VELKOR_POINT
