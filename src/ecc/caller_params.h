#pragma once

#include <vector>

#include <velkor/params.h>

#include "common/object.h"

/// A curve that the caller describes value by value. Plain storage; whoever builds the curve judges the
/// values.
class CCommonSystemParams final : public velkor::Object<ICommonSystemParams> {
public:
    CCommonSystemParams(std::size_t bits, unsigned curveFamily);

    std::size_t GetKeyBitSize() const override { return m_nKeyBitSize; }
    void SetPrecompute(bool precompute) override { m_bPrecompute = precompute; }
    bool IsPrecompute() const override { return m_bPrecompute; }
    void SetParallelType(unsigned parallelType) override { m_uParallelType = parallelType; }
    unsigned GetParallelType() const override { return m_uParallelType; }
    std::size_t GetSpecParamCount() const override { return m_nCount; }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned format) override;
    int GenerateSpecParam(unsigned, const void*, std::size_t) override { return velkor::ErrNotOffered; }
    int Init(bool) override { return velkor::Ok; }
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& format) const override;

private:
    using Bytes = std::vector<unsigned char>; // little-endian
    /// The spec parameters; those of Koblitz curves end with b in the place of A.
    enum Param { Module, Order, BasePoint, Cofactor, A, B, Free, Degree, K1, K2, K3, Family, Count };
    enum class Form { None, Integer, Number, Point, Free };
    /// How the base point was given, by the format that it is handed back in.
    enum class Point { None = 0, Full = 7, Packed = 9, Prefixed = 10 };

    Form formOf(unsigned nParam) const;
    int setPoint(const unsigned char* value, std::size_t size, unsigned format);
    int getPoint(void* out, std::size_t& size, unsigned& format) const;
    int setPolynomial(unsigned nParam);

    const std::size_t m_nKeyBitSize;
    const unsigned m_nCount;
    unsigned m_uParallelType = 0;
    bool m_bPrecompute = false;
    unsigned m_integers[Count] = {};
    Bytes m_numbers[Free + 1];
    unsigned m_freeFormat = 0;
    Point m_point = Point::None;
    unsigned char m_prefix = 4;
    Bytes m_x, m_y;
};
