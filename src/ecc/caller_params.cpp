/*
 * Keeps a caller's curve parameters and hands them back on request. SetSpecParam and GetSpecParam
 * both ask formOf which kind of value a parameter number holds, and so agree on where it is
 * stored: small integers, byte strings or the base point. Byte order is settled on the way in, so
 * numbers and coordinates lie lowest byte first. The degree and the exponents also produce the
 * module, which setPolynomial rebuilds as they arrive.
 */
#include "ecc/caller_params.h"

#include <algorithm>
#include <iterator>

#include "common/bytes.h"
#include "ecc/curve_family.h"

using namespace velkor;

static std::vector<unsigned char> number(const unsigned char* value, std::size_t size, bool bigEndian) {
    std::vector<unsigned char> bytes(value, value + size);
    if (bigEndian)
        std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

// curveFamily has to be a standard or custom number that findFamily knows, since its kind is read
// at once.
CCommonSystemParams::CCommonSystemParams(std::size_t bits, unsigned curveFamily)
    : m_nKeyBitSize(bits), m_nCount(findFamily(curveFamily, true)->kind == CurveFamily::Koblitz ? B : Count) {
    m_integers[Cofactor] = 1;
    m_integers[Degree] = unsigned(bits);
    m_integers[Family] = curveFamily;
}

CCommonSystemParams::Form CCommonSystemParams::formOf(unsigned nParam) const {
    switch (nParam) {
    case Module:
    case Order:
    case B:
        return Form::Number;
    case BasePoint:
        return Form::Point;
    case Free:
        return Form::Free;
    case A: {
        if (m_nCount != Count)
            return Form::Integer;
        // Family can be set by the caller, so it may no longer name a known one. A then has no
        // form: setting it succeeds and stores nothing.
        const CurveFamily* const family = findFamily(m_integers[Family], true);
        if (!family || family->kind == CurveFamily::Koblitz)
            return Form::None;
        return family->kind == CurveFamily::PrimeAnyA ? Form::Number : Form::Integer;
    }
    default:
        return Form::Integer;
    }
}

int CCommonSystemParams::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size,
                                      unsigned format) {
    if (nParam >= m_nCount)
        return ErrUnknownParam;
    if (!pParam || size == 0)
        return ErrBadParamValue;
    auto value = static_cast<const unsigned char*>(pParam);
    switch (formOf(nParam)) {
    case Form::None:
        break;
    case Form::Integer:
        if (size > sizeof(unsigned))
            return ErrBadLength;
        // Cleared first so that a shorter value fills only the low bytes: one byte FD becomes 253,
        // not -3.
        m_integers[nParam] = 0;
        memcpy(&m_integers[nParam], value, size);
        return nParam >= Degree && nParam <= K3 ? setPolynomial(nParam) : Ok;
    case Form::Number:
        // For the module and the order, format 1 alone means lowest byte first; for other numbers,
        // format 0 alone means highest first. With format 2 the order is reversed and B is not.
        m_numbers[nParam] = number(value, size, nParam <= Order ? format != 1 : format == 0);
        break;
    case Form::Point:
        return setPoint(value, size, format);
    case Form::Free:
        m_numbers[Free] = number(value, size, false);
        m_freeFormat = format;
    }
    return Ok;
}

int CCommonSystemParams::GetSpecParam(unsigned nParam, void* pParam, std::size_t& size,
                                      unsigned& format) const {
    if (nParam >= m_nCount)
        return ErrUnknownParam;
    if (!pParam || size == 0)
        return ErrBadParamValue;
    switch (formOf(nParam)) {
    case Form::None:
        return Ok;
    case Form::Integer:
        return deliver(&m_integers[nParam], sizeof(unsigned), pParam, size);
    case Form::Point:
        return getPoint(pParam, size, format);
    case Form::Free:
        if (size >= m_numbers[Free].size() && format != m_freeFormat)
            return ErrZeroValue;
        break;
    case Form::Number:
        if (size >= m_numbers[nParam].size())
            format = 1;
    }
    return deliver(m_numbers[nParam].data(), m_numbers[nParam].size(), pParam, size);
}

int CCommonSystemParams::setPoint(const unsigned char* value, std::size_t size, unsigned format) {
    if (format > 13)
        return ErrBadFormat;
    // Formats 7 to 13 repeat the layouts of 0 to 6 with the lowest byte first: 8 is layout 1.
    const bool bigEndian = format < 7;
    unsigned layout = format % 7;
    if (layout == 6)
        layout = *value == 2 || *value == 3 ? 3 : *value == 4 ? 1 : 0;
    switch (layout) {
    case 0:
    case 1: {
        const unsigned char* const x = value + layout;
        const std::size_t half = (size - layout) / 2;
        Bytes xBytes = number(x, half, bigEndian);
        m_y = number(x + half, half, bigEndian);
        m_x = std::move(xBytes);
        if (layout == 1)
            m_prefix = *value;
        m_point = Point::Full;
        break;
    }
    case 2:
        m_x = number(value, size, bigEndian);
        m_y.clear();
        m_point = Point::Packed;
        break;
    case 3:
        m_x = number(value + 1, size - 1, bigEndian);
        m_y.clear();
        m_prefix = *value;
        m_point = Point::Prefixed;
        break;
    // Layouts 4 and 5 bring one coordinate each and keep the other, so two calls make up a point.
    default:
        (layout == 4 ? m_x : m_y) = number(value, size, bigEndian);
        m_point = Point::Full;
        break;
    }
    return Ok;
}

int CCommonSystemParams::getPoint(void* out, std::size_t& size, unsigned& format) const {
    if (m_point == Point::None)
        return ErrBadFormat;
    Bytes value = m_x;
    if (m_point == Point::Full) {
        // The shorter coordinate gets zeros at its high end: 2 bytes of x and 3 of y come out as
        // 6.
        const std::size_t half = std::max(m_x.size(), m_y.size());
        value.resize(half);
        value.insert(value.end(), m_y.begin(), m_y.end());
        value.resize(2 * half);
    } else if (m_point == Point::Prefixed) {
        value.insert(value.begin(), m_prefix);
    }
    const int code = deliver(value.data(), value.size(), out, size);
    if (code == Ok)
        format = unsigned(m_point);
    return code;
}

/// The exponents of x^m + x^k1 + x^k2 + x^k3 + 1; a set that is in order makes the polynomial.
int CCommonSystemParams::setPolynomial(unsigned nParam) {
    const unsigned m = m_integers[Degree], *k = &m_integers[K1];
    const bool inOrder[] = {m == m_nKeyBitSize, k[0] < m, k[1] < k[0], k[2] <= k[1]};
    // The value is already stored, and only its own condition can fail the call. Others still out
    // of order just put the polynomial off.
    if (!inOrder[nParam - Degree])
        return ErrBadParamValue;
    if (std::find(std::begin(inOrder), std::end(inOrder), false) != std::end(inOrder))
        return Ok;
    // For 163, 7, 6, 3 this has 21 bytes: the first ends up as C9, the last as 08. Unused
    // exponents stay 0 and fall on the bit already set.
    Bytes polynomial(m / 8 + 1);
    polynomial[0] = 1;
    for (unsigned exponent : {m, k[0], k[1], k[2]})
        polynomial[exponent / 8] |= (unsigned char)(1 << exponent % 8);
    m_numbers[Module] = std::move(polynomial);
    return Ok;
}
