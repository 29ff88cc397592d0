#include "ecc/curve_values.h"

#include <cstdlib>
#include <map>
#include <string.h>
#include <tuple>

#include "common/fork_lock.h"
#include "curve/caller_params.h"

namespace velkor {
namespace {

// Never freed, nor are the curves: keys may still be made while the process ends.
ForkLock& curvesLock = *new ForkLock;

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
    team = from.GetParallelType() != 0;
    if (const int code = readNumber(from, 0, p))
        return code;
    if (const int code = readNumber(from, 1, n))
        return code;
    if (const int code = readInteger(from, 3, cofactor))
        return code;
    // The arithmetic wants a prime that reaches the top limb, and an order of as many limbs as coordinates
    // have.
    const std::size_t limbs = limbsFor(bits), pLength = lengthOf(p), nLength = lengthOf(n);
    const bool pFits =
        family.isPrime() ? pLength <= bits && pLength > limbBits * (limbs - 1) : pLength == bits + 1;
    const bool nFits = nLength > 2 && nLength <= bits + 1 && nLength <= limbBits * limbs;
    if (!pFits || !nFits || p.limb[0] % 2 == 0 || n.limb[0] % 2 == 0)
        return ErrBadParamValue;
    if (const int code = readCoefficients(from, family))
        return code;

    basePointLen = sizeof basePoint;
    unsigned format = 0;
    const int code = from.GetSpecParam(2, basePoint, basePointLen, format);
    basePointPrefixed = format == 1 || format == 3 || format == 8 || format == 10;
    return code == ErrBadFormat ? ErrMissingParam : code == ErrBadLength ? ErrBadParamValue : code;
}

int CurveValues::readCoefficients(const ICommonSystemParams& from, const CurveFamily& family) {
    int integer = 0;
    a = b = {};
    if (const int code =
            family.kind == CurveFamily::PrimeAnyA ? readNumber(from, 4, a) : readInteger(from, 4, integer))
        return code;
    if (family.kind == CurveFamily::Koblitz)
        b.limb[0] = unsigned(integer);
    else if (const int code = readNumber(from, 5, b))
        return code;
    if (family.kind == CurveFamily::Prime) {
        const CurveNumber magnitude = {{Limb(std::abs(long(integer)))}};
        if (integer < 0)
            sub(a.limb, p.limb, magnitude.limb, CurveNumber::size);
        else
            a = magnitude;
    } else if (!family.isPrime()) {
        a.limb[0] = integer != 0;
    }
    // A field element is below its polynomial, too, but for those of the same degree.
    const bool reduced = isLess(a.limb, p.limb, CurveNumber::size) &&
                         isLess(b.limb, p.limb, CurveNumber::size) && lengthOf(b) <= bits;
    return reduced && !b.isZero() ? Ok : ErrBadParamValue;
}

unsigned CurveValues::provenCofactor() const {
    CurveNumber q = p;
    if (lengthOf(p) > bits) {
        q = {};
        q.limb[bits / limbBits] = Limb(1) << bits % limbBits;
    }
    // By Hasse's theorem a curve over GF(q) has q + 1 points, give or take 2 sqrt(q). A multiple of n so near
    // to q is their number if n is too long for a second one.
    const std::size_t near = lengthOf(q) / 2 + 2;
    if (lengthOf(n) < near + 2)
        return 0;
    CurveNumber multiple = n, distance;
    for (unsigned h = 1; h <= 4; h *= 2) {
        if (sub(distance.limb, multiple.limb, q.limb, CurveNumber::size))
            sub(distance.limb, q.limb, multiple.limb, CurveNumber::size);
        if (lengthOf(distance) <= near)
            return h;
        add(multiple.limb, multiple.limb, multiple.limb, CurveNumber::size);
    }
    return 0;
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

int makeCurve(const CurveFamily& family, const ICommonSystemParams& from, std::size_t bits,
              SharedCurve& out) {
    CurveValues values;
    if (const int code = values.read(from, family, bits))
        return code;
    return buildCurve(values, family, out);
}

int getCurve(const CurveFamily& family, std::size_t bits, bool precompute, SharedCurve& out,
             unsigned parallelType) {
    const auto values =
        CCommonSystemParams::ofLibrary(family.standard, isSecp224k1(family.standard, bits) ? 224 : bits);
    if (!values)
        return ErrBadKeySize;
    values->SetPrecompute(precompute || values->IsPrecompute());
    values->SetParallelType(parallelType);

    const std::lock_guard lock(curvesLock); // fork waits for whoever makes the map or a curve
    static auto& curves = *new std::map<std::tuple<unsigned, std::size_t, bool, bool>, SharedCurve>;
    SharedCurve& curve = curves[{family.standard, bits, values->IsPrecompute(), parallelType != 0}];
    const int code = curve ? Ok : makeCurve(family, *values, bits, curve);
    out = curve;
    return code;
}

} // namespace velkor
