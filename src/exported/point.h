#pragma once

#include <fstream>
#include <type_traits>

#include <velkor/export.h>

#include "common/memory.h"
#include "curve/edwards_point.h"
#include "exported/binary_field.h"
#include "exported/number.h"

namespace velkor {

/// The operations of an affine point of any size. Interface is the family's own, derived from this.
template <class Interface>
class PointOperations {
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
    /// Writes the coordinates as text between line ends.
    virtual void Print(std::ofstream& os) const = 0;
    /// Whether x is the same, as it is for P and -P. A point of another class raises std::bad_cast.
    virtual bool IsEqual(const Interface& other) const = 0;

protected:
    ~PointOperations() = default;
};

} // namespace velkor

class IAECPoint : public velkor::PointOperations<IAECPoint> {
protected:
    ~IAECPoint() = default;
};
class IAEdCPoint : public velkor::PointOperations<IAEdCPoint> {
protected:
    ~IAEdCPoint() = default;
};

/// A point of a Weierstrass curve.
template <std::size_t N, class F>
class TAffineECPoint final : public virtual IAECPoint,
                             public velkor::WeierstrassPoint<N>,
                             public TMemAligner<16> {
    using Interface = IAECPoint;
    using Self = TAffineECPoint;
    using Point = velkor::WeierstrassPoint<N>;

public:
#include "exported/point_members.inc"
    /// "{ x }, { y }," with the bytes least significant first.
    void Print(std::ofstream& os) const override;
};

/// A point of an Edwards curve of DSTU 9041.
template <std::size_t N, class F>
class TDSTU9041AffineEdCFpPoint final : public virtual IAEdCPoint,
                                        public velkor::Dstu9041Point<N>,
                                        public TMemAligner<16> {
    using Interface = IAEdCPoint;
    using Self = TDSTU9041AffineEdCFpPoint;
    using Point = velkor::Dstu9041Point<N>;

public:
#include "exported/point_members.inc"
    /// "{ x , y  }" with the bytes most significant first, 16 a line.
    void Print(std::ofstream& os) const override;
};

class IPECPoint {
public:
    virtual void Infinity() = 0;
    virtual bool IsInfinity() const = 0;

protected:
    ~IPECPoint() = default;
};
class IPEdCPoint {
public:
    virtual void Infinity() = 0;
    virtual bool IsInfinity() const = 0;

protected:
    ~IPEdCPoint() = default;
};

/// A projective point of a Weierstrass curve: x = X/Z^2 and y = Y/Z^3 over prime fields, x = X/Z and y =
/// Y/Z^2 over binary ones. Neutral where Z = 0.
template <std::size_t N, class F>
class TPrjECPoint final : public virtual IPECPoint, public TMemAligner<16> {
public:
    enum { powerX = std::is_same_v<F, TBigNum<N>> ? 2 : 1, powerY = powerX + 1 };

    void Infinity() override {
        X = Y = {{1}};
        Z = {};
    }
    bool IsInfinity() const override { return velkor::isZero(Z.limb, Z.value); }

    alignas(16) TBigReg<N> X, Y, Z;
};

/// The same of an Edwards curve: x = X/Z and y = Y/Z.
template <std::size_t N, class F>
class TDSTU9041PrjEdCFpPoint final : public virtual IPEdCPoint, public TMemAligner<16> {
public:
    enum { powerX = 1, powerY = 1 };

    void Infinity() override {
        X = Z = {{1}};
        Y = {};
    }
    /// Other forms (Z, 0, Z) of the neutral point do not count.
    bool IsInfinity() const override {
        const auto is = [](const TBigReg<N>& a, unsigned long word) {
            return a[0] == word && velkor::isZero(a.limb + 1, a.value - 1);
        };
        return is(X, 1) && is(Y, 0) && is(Z, 1);
    }

    alignas(16) TBigReg<N> X, Y, Z;
};

// clang-format off
#define VELKOR_POINTS(X) \
    X(160, Num) X(192, Num) X(224, Num) X(225, Num) X(256, Num) X(320, Num) X(384, Num) X(512, Num) \
    X(521, Num) \
    X(163, Poly) X(167, Poly) X(173, Poly) X(179, Poly) X(191, Poly) X(233, Poly) X(257, Poly) \
    X(283, Poly) X(307, Poly) X(367, Poly) X(409, Poly) X(431, Poly) X(571, Poly)
#define VELKOR_EDWARDS_POINTS(X) X(256) X(384) X(512) X(768)
// clang-format on
#define VELKOR_POINT(N, number)                                                                              \
    extern template class VELKOR_API TAffineECPoint<N, TBig##number<N>>;                                     \
    extern template class VELKOR_API TPrjECPoint<N, TBig##number<N>>;
#define VELKOR_EDWARDS_POINT(N)                                                                              \
    extern template class VELKOR_API TDSTU9041AffineEdCFpPoint<N, TBigNum<N>>;                               \
    extern template class VELKOR_API TDSTU9041PrjEdCFpPoint<N, TBigNum<N>>;
VELKOR_POINTS(VELKOR_POINT)
VELKOR_EDWARDS_POINTS(VELKOR_EDWARDS_POINT)
#undef VELKOR_POINT
#undef VELKOR_EDWARDS_POINT
