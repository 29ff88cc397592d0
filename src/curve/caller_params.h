#pragma once

#include <memory>
#include <vector>

#include <velkor/params.h>

#include "common/object.h"

/// A curve that the caller describes value by value: what all kinds of curves have, spec parameters 0 to 3.
/// Plain storage; whoever builds the curve judges the values.
class CCommonSystemParams : public velkor::Object<ICommonSystemParams> {
public:
    explicit CCommonSystemParams(std::size_t bits) : m_nKeyBitSize(bits) {}
    /// A curve of the library's own, with the precomputation flag set if a table is stored for it. Null if
    /// there is none of this family and size.
    static std::unique_ptr<CCommonSystemParams> ofLibrary(unsigned curveFamily, std::size_t bits);

    std::size_t GetKeyBitSize() const override { return m_nKeyBitSize; }
    void SetPrecompute(bool precompute) override { m_bPrecompute = precompute; }
    bool IsPrecompute() const override { return m_bPrecompute; }
    void SetParallelType(unsigned parallelType) override { m_uParallelType = parallelType; }
    unsigned GetParallelType() const override { return m_uParallelType; }
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned format) override;
    int GenerateSpecParam(unsigned, const void*, std::size_t) override { return velkor::ErrNotOffered; }
    int Init(bool) override { return velkor::Ok; }
    int GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& format) const override;

protected:
    using Bytes = std::vector<unsigned char>; // little-endian

    /// The spec parameters from 4 on; the value is neither null nor empty.
    virtual int setOther(unsigned nParam, const unsigned char* value, std::size_t size, unsigned format) = 0;
    virtual int getOther(unsigned nParam, void* out, std::size_t& size, unsigned& format) const = 0;

    static Bytes number(const unsigned char* value, std::size_t size, bool bigEndian);
    static int setInteger(unsigned& field, const unsigned char* value, std::size_t size);
    static int deliver(const void* value, std::size_t length, void* out, std::size_t& size);
    static int deliver(const Bytes& value, void* out, std::size_t& size, unsigned& format);
    static int deliver(unsigned value, void* out, std::size_t& size);

    /// Takes what all rows of the tables have.
    template <class Row>
    void setRow(const Row& row) {
        m_module = number(row.pBaseModule, row.nBaseModuleLen, false);
        m_order = number(row.pBasePointOrder, row.nBasePointOrderLen, false);
        m_x = number(row.pBasePointX, row.nBasePointXLen, false);
        m_y = number(row.pBasePointY, row.nBasePointYLen, false);
        m_point = Point::Full;
        m_uCoFactor = row.nCoFactor;
        m_bPrecompute = row.pPrecomp;
    }

    const std::size_t m_nKeyBitSize;
    Bytes m_module;

private:
    /// How the base point was given, by the format that it is handed back in.
    enum class Point { None = 0, Full = 7, Packed = 9, Prefixed = 10 };

    int setPoint(const unsigned char* value, std::size_t size, unsigned format);
    int getPoint(void* out, std::size_t& size, unsigned& format) const;

    unsigned m_uParallelType = 0;
    bool m_bPrecompute = false;
    Bytes m_order;
    unsigned m_uCoFactor = 1;
    Point m_point = Point::None;
    unsigned char m_prefix = 4;
    Bytes m_x;
    Bytes m_y;
};

/// Curves over prime and binary fields.
class CECCommonSystemParams final : public CCommonSystemParams {
public:
    CECCommonSystemParams(std::size_t bits, unsigned curveFamily)
        : CCommonSystemParams(bits), m_degree(unsigned(bits)), m_curveFamily(curveFamily) {}

    /// A curve of the library's own.
    CECCommonSystemParams(const SECCommonSystemParams& row, unsigned curveFamily);
    CECCommonSystemParams(const SECBrCommonSystemParams& row, unsigned curveFamily);

    /// Whether curves of this family are described by this class.
    static bool serves(unsigned curveFamily);

    std::size_t GetSpecParamCount() const override { return 12; }

private:
    int setOther(unsigned nParam, const unsigned char* value, std::size_t size, unsigned format) override;
    int getOther(unsigned nParam, void* out, std::size_t& size, unsigned& format) const override;
    int setExponent(unsigned nParam, const unsigned char* value, std::size_t size);

    unsigned m_a = 0;
    Bytes m_aBytes;
    Bytes m_b;
    Bytes m_extra;
    unsigned m_extraFormat = 0;
    unsigned m_degree;
    unsigned m_k[3] = {};
    unsigned m_curveFamily;
};

/// Koblitz curves y^2 = x^3 + b.
class CKCCommonSystemParams final : public CCommonSystemParams {
public:
    using CCommonSystemParams::CCommonSystemParams;
    CKCCommonSystemParams(const SKCCommonSystemParams& row, unsigned)
        : CCommonSystemParams(row.nKeyBitSize), m_b(row.nB) {
        setRow(row);
    }

    std::size_t GetSpecParamCount() const override { return 5; }

private:
    int setOther(unsigned, const unsigned char* value, std::size_t size, unsigned) override {
        return setInteger(m_b, value, size);
    }
    int getOther(unsigned, void* out, std::size_t& size, unsigned&) const override {
        return deliver(m_b, out, size);
    }

    unsigned m_b = 0;
};
