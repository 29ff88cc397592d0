#include "ecc/curve_values.h"

#include <cstdlib>
#include <map>
#include <string.h>
#include <tuple>

#include "common/fork_lock.h"

namespace velkor {
namespace {

// Never freed, nor are the curves: keys may still be made while the process ends.
ForkLock& curvesLock = *new ForkLock;
/// The curves that have been built, by row, size, large table and team.
auto& builtCurves = *new std::map<std::tuple<const void*, std::size_t, bool, bool>, SharedCurve>;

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

CurveNumber number(const unsigned char* bytes, std::size_t size) {
    CurveNumber r{};
    memcpy(r.limb, bytes, size);
    return r;
}

/// use(row) for the library's curve of this size; -9 if there is none.
template <class Use>
int withRow(const CurveFamily& family, std::size_t bits, Use use) {
    return std::visit(
        [&](const auto& rows) {
            for (const auto& row : rows)
                if (row.nKeyBitSize == bits)
                    return use(row);
            return ErrBadKeySize;
        },
        family.rows);
}

int checkRequest(bool schemeOffered, unsigned parallelType) {
    if (parallelType != 0 && parallelType != 1 && parallelType != 4)
        return ErrUnsupportedMode;
    return schemeOffered ? Ok : ErrUnknownAlgorithm;
}

} // namespace

template <class Row>
CurveValues::CurveValues(const Row& row, std::size_t size)
    : bits(size), p(number(row.pBaseModule, row.nBaseModuleLen)), a{}, b{},
      n(number(row.pBasePointOrder, row.nBasePointOrderLen)), cofactor(row.nCoFactor), basePoint{},
      basePointLen((bits + 7) / 8 * 2), basePointPrefixed(false), multiples(row.pPrecomp) {
    memcpy(basePoint, row.pBasePointX, row.nBasePointXLen);
    memcpy(basePoint + basePointLen / 2, row.pBasePointY, row.nBasePointYLen);
    if constexpr (requires { row.nA; })
        setA(row.nA);
    if constexpr (requires { row.pA; })
        a = number(row.pA, row.nALen);
    if constexpr (requires { row.nB; })
        b = {{row.nB}};
    else
        b = number(row.pB, row.nBLen);
}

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
    if (family.kind != CurveFamily::PrimeAnyA && family.kind != CurveFamily::Koblitz)
        setA(family.isPrime() ? integer : integer != 0);
    // A number below a field polynomial can be as long as it, and is no element then.
    const bool reduced = isLess(a.limb, p.limb, CurveNumber::size) &&
                         isLess(b.limb, p.limb, CurveNumber::size) && lengthOf(b) <= bits;
    return reduced && !b.isZero() ? Ok : ErrBadParamValue;
}

void CurveValues::setA(int value) {
    a = {{Limb(std::abs(long(value)))}};
    if (value < 0)
        sub(a.limb, p.limb, a.limb, CurveNumber::size);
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

int libraryCurve(const CurveFamily& family, bool schemeOffered, std::size_t bits, bool precompute,
                 unsigned parallelType, SharedCurve& out) {
    return withRow(family, family.coordinateSize(bits), [&](const auto& row) -> int {
        if (const int code = checkRequest(schemeOffered, parallelType))
            return code;
        const bool large = precompute || row.pPrecomp, team = parallelType != 0;
        const std::lock_guard lock(curvesLock); // fork waits for whoever makes the map or a curve
        SharedCurve& curve = builtCurves[{&row, bits, large, team}];
        if (!curve) {
            CurveValues values(row, bits);
            values.precompute = large;
            values.team = team;
            if (const int code = buildCurve(values, family, curve))
                return code;
        }
        out = curve;
        return Ok;
    });
}

int callersCurve(const CurveFamily& family, bool schemeOffered, unsigned standard, ICommonSystemParams& from,
                 SharedCurve& out) {
    // The curve whose order is longer than its field has two sizes, but one under the custom number.
    const bool custom = standard != family.standard;
    const std::size_t bits = from.GetKeyBitSize(), size = custom ? bits : family.orderSize(bits);
    return withRow(family, custom ? bits : family.coordinateSize(bits), [&](const auto& row) -> int {
        if (row.pPrecomp && (!custom || family.kind == CurveFamily::DSTU4145))
            from.SetPrecompute(true);
        if (const int code = checkRequest(schemeOffered, from.GetParallelType()))
            return code;
        CurveValues values;
        if (const int code = values.read(from, family, size))
            return code;
        // a follows from b and the base point, so it is not compared.
        const CurveValues own(row, size);
        if (values.p == own.p && values.b == own.b)
            values.multiples = own.multiples;
        return buildCurve(values, family, out);
    });
}

} // namespace velkor
