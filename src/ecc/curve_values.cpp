#include "ecc/curve_params.h"

#include <iterator>
#include <string.h>

#include <velkor/status.h>

namespace velkor {
namespace {

int readNumber(const ICommonSystemParams& from, unsigned nParam, CurveNumber& r) {
    unsigned char bytes[1024] = {};
    std::size_t size = sizeof bytes;
    unsigned format = 0;
    const int code = from.GetSpecParam(nParam, bytes, size, format);
    if (code != Ok)
        return code == ErrBadLength ? ErrBadParamValue : code;
    if (size == 0)
        return ErrMissingParam;
    memcpy(&r, bytes, sizeof r);
    for (std::size_t i = sizeof r; i < sizeof bytes; ++i)
        if (bytes[i] != 0)
            return ErrBadParamValue;
    return Ok;
}

template <class T>
int readInteger(const ICommonSystemParams& from, unsigned nParam, T& value) {
    std::size_t size = sizeof value;
    unsigned format = 0;
    value = 0;
    return from.GetSpecParam(nParam, &value, size, format);
}

std::size_t lengthOf(const CurveNumber& a) { return bitLength(a.limb, CurveNumber::size); }

} // namespace

int CurveValues::read(const ICommonSystemParams& from, const CurveFamily& family, std::size_t size) {
    bits = size;
    precompute = from.IsPrecompute();
    if (const int code = readNumber(from, 0, p))
        return code;
    if (const int code = readNumber(from, 1, n))
        return code;
    if (const int code = readInteger(from, 3, cofactor))
        return code;

    const bool prime = family.kind == CurveFamily::Prime;
    // The arithmetic wants a prime that reaches the top limb, and an order that has as many limbs as
    // coordinates.
    const std::size_t limbs = limbsFor(bits), pLength = lengthOf(p), nLength = lengthOf(n);
    const bool pFits = prime ? pLength <= bits && pLength > limbBits * (limbs - 1) : pLength == bits + 1;
    const bool nFits = nLength > 2 && nLength <= bits + 1 && nLength <= limbBits * limbs;
    if (!pFits || !nFits || p.limb[0] % 2 == 0 || n.limb[0] % 2 == 0)
        return ErrBadParamValue;

    a = {};
    if (family.a == CurveFamily::Integer) {
        int value;
        if (const int code = readInteger(from, 4, value))
            return code;
        if (prime && value < 0) {
            const CurveNumber magnitude = {{Limb(-long(value))}};
            sub(a.limb, p.limb, magnitude.limb, CurveNumber::size);
        } else {
            a.limb[0] = prime ? Limb(value) : value != 0;
        }
    } else if (family.a == CurveFamily::Number) {
        if (const int code = readNumber(from, 4, a))
            return code;
    }
    if (family.a == CurveFamily::Zero) {
        unsigned value;
        if (const int code = readInteger(from, 4, value))
            return code;
        b = {{value}};
    } else if (const int code = readNumber(from, 5, b)) {
        return code;
    }
    const bool reduced =
        prime ? isLess(a.limb, p.limb, CurveNumber::size) && isLess(b.limb, p.limb, CurveNumber::size)
              : lengthOf(b) <= bits;
    if (!reduced || b.isZero())
        return ErrBadParamValue;

    basePointLen = sizeof basePoint;
    unsigned format = 0;
    const int code = from.GetSpecParam(2, basePoint, basePointLen, format);
    basePointPrefixed = format == 1 || format == 3 || format == 8 || format == 10;
    return code == ErrBadFormat ? ErrMissingParam : code == ErrBadLength ? ErrBadParamValue : code;
}

const unsigned char* CurveValues::storedTable(const CurveNumber& x, const CurveNumber& y) const {
    auto equal = [](const CurveNumber& number, const unsigned char* bytes, std::size_t len) {
        CurveNumber other{};
        memcpy(other.limb, bytes, len);
        return number == other;
    };
    auto search = [&](const auto& table) -> const unsigned char* {
        // With a point of the curve, b tells a.
        for (const SECCommonSystemParams& row : table)
            if (row.pPrecomp && row.nKeyBitSize == bits && equal(p, row.pBaseModule, row.nBaseModuleLen) &&
                equal(n, row.pBasePointOrder, row.nBasePointOrderLen) && equal(b, row.pB, row.nBLen) &&
                equal(x, row.pBasePointX, row.nBasePointXLen) &&
                equal(y, row.pBasePointY, row.nBasePointYLen))
                return row.pPrecomp;
        return nullptr;
    };
    for (auto stored : {search(g_aDSTU4145SystemParams), search(g_aFIPS1863F2mSystemParams),
                        search(g_aFIPS1863FpSystemParams)})
        if (stored)
            return stored;
    return nullptr;
}

int makeParams(const CurveFamily& family, const ICommonSystemParams& from, std::size_t bits,
               std::shared_ptr<IECSystemParams>& out) {
    CurveValues values;
    if (const int code = values.read(from, family, bits))
        return code;
    return family.kind == CurveFamily::Prime
               ? makePrimeParams(values, out)
               : makeBinaryParams(values, family.kind == CurveFamily::DSTU4145, out);
}

} // namespace velkor
