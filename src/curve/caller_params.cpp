/*
 * Stores the parameters of a curve by number and hands them back, with long numbers kept as
 * little-endian bytes whatever order they came in. SetSpecParam and GetSpecParam deal with
 * parameters 0 to 3 themselves and pass later ones to setOther and getOther of the derived class.
 * ofLibrary fills the same fields from built-in tables instead. Values leave through the deliver
 * overloads, which share one protocol for the buffer size.
 */
#include "curve/caller_params.h"

#include <algorithm>
#include <iterator>
#include <string.h>

#include <velkor/algorithm.h>

using namespace velkor;

// The size is kept, leading zeros included. Big-endian 01 02 is stored as 02 01.
CCommonSystemParams::Bytes CCommonSystemParams::number(const unsigned char* value, std::size_t size,
                                                       bool bigEndian) {
    Bytes bytes(value, value + size);
    if (bigEndian)
        std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

int CCommonSystemParams::setInteger(unsigned& field, const unsigned char* value, std::size_t size) {
    if (size > sizeof field)
        return ErrBadLength;
    // Clearing first extends a short value with zeros: on a little-endian machine the bytes 34 12
    // give 0x1234. A value that is too long leaves the field as it was.
    field = 0;
    memcpy(&field, value, size);
    return Ok;
}

// size comes in as the capacity of out and leaves as the length of the value, even on failure, so
// a caller can retry with a larger buffer. Nothing is written to out if the value does not fit.
int CCommonSystemParams::deliver(const void* value, std::size_t length, void* out, std::size_t& size) {
    const bool fits = length <= size;
    size = length;
    if (!fits)
        return ErrBadLength;
    // An empty vector may have a null data pointer, which memcpy must not get even for length 0.
    if (length > 0)
        memcpy(out, value, length);
    return Ok;
}

int CCommonSystemParams::deliver(const Bytes& value, void* out, std::size_t& size, unsigned& format) {
    const int code = deliver(value.data(), value.size(), out, size);
    // Format 1 means little-endian to SetSpecParam too, so a number that was read can be set again
    // with the same format.
    if (code == Ok)
        format = 1;
    return code;
}

int CCommonSystemParams::deliver(unsigned value, void* out, std::size_t& size) {
    return deliver(&value, sizeof value, out, size);
}

std::unique_ptr<CCommonSystemParams> CCommonSystemParams::ofLibrary(unsigned curveFamily, std::size_t bits) {
    // The unnamed pointer only tells the compiler which class to build. It is null and is not
    // dereferenced.
    auto find = [&]<class Params>(const auto& table, Params*) -> std::unique_ptr<CCommonSystemParams> {
        for (const auto& row : table)
            if (row.nKeyBitSize == bits)
                return std::make_unique<Params>(row, curveFamily);
        return nullptr;
    };
    CECCommonSystemParams* const general = nullptr;
    CKCCommonSystemParams* const koblitz = nullptr;
    switch (curveFamily) {
    case curves::DSTU4145:
        return find(g_aDSTU4145SystemParams, general);
    case curves::FIPS186_F2M:
        return find(g_aFIPS1863F2mSystemParams, general);
    case curves::FIPS186_FP:
        return find(g_aFIPS1863FpSystemParams, general);
    case curves::RFC5639_R1:
        return find(g_aRFC5639FpRSystemParams, general);
    case curves::RFC5639_T1:
        return find(g_aRFC5639FpTSystemParams, general);
    case curves::SEC2_KOBLITZ:
        return find(g_aSEC2SystemParams, koblitz);
    default:
        return nullptr;
    }
}

int CCommonSystemParams::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size,
                                      unsigned format) {
    // The derived class sets the count, so setOther sees no number beyond its own: 4 to 11 for
    // CECCommonSystemParams, just 4 for CKCCommonSystemParams.
    if (nParam >= GetSpecParamCount())
        return ErrUnknownParam;
    if (!pParam || size == 0)
        return ErrBadParamValue;
    auto value = static_cast<const unsigned char*>(pParam);
    switch (nParam) {
    case 0:
        m_module = number(value, size, format != 1);
        return Ok;
    case 1:
        m_order = number(value, size, format != 1);
        return Ok;
    case 2:
        return setPoint(value, size, format);
    case 3:
        return setInteger(m_uCoFactor, value, size);
    default:
        return setOther(nParam, value, size, format);
    }
}

int CCommonSystemParams::GetSpecParam(unsigned nParam, void* pParam, std::size_t& size,
                                      unsigned& format) const {
    if (nParam >= GetSpecParamCount())
        return ErrUnknownParam;
    // size is not updated here. To learn a length, pass a real buffer with a size of at least 1
    // and read size after ErrBadLength.
    if (!pParam || size == 0)
        return ErrBadParamValue;
    switch (nParam) {
    case 0:
        return deliver(m_module, pParam, size, format);
    case 1:
        return deliver(m_order, pParam, size, format);
    case 2:
        return getPoint(pParam, size, format);
    case 3:
        return deliver(m_uCoFactor, pParam, size);
    default:
        return getOther(nParam, pParam, size, format);
    }
}

int CCommonSystemParams::setPoint(const unsigned char* value, std::size_t size, unsigned format) {
    if (format > 13)
        return ErrBadFormat;
    // Formats 0 to 6 are big-endian and 7 to 13 repeat the same layouts in little-endian. Format
    // 10, for instance, is layout 3: a prefix byte, then x in little-endian.
    const bool bigEndian = format < 7;
    unsigned layout = format % 7;
    // Layout 6 goes by the first byte: 2 or 3 means prefix and x, 4 means prefix, x and y, and
    // anything else x and y alone. Reading that byte relies on SetSpecParam having refused empty
    // values.
    if (layout == 6)
        layout = *value == 2 || *value == 3 ? 3 : *value == 4 ? 1 : 0;
    switch (layout) {
    case 0:
    case 1: {
        const unsigned char* const x = value + layout;
        // With layout 1 and 65 bytes, half is 32: x starts at byte 1 and y at byte 33.
        const std::size_t half = (size - layout) / 2;
        // Both copies are made before m_x changes, so a failed allocation leaves the old point
        // whole.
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
    // Layout 4 sets x alone and layout 5 y alone. The other coordinate is kept, so two calls can
    // make up one point.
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
        // Both halves get the length of the longer one, so that setPoint can split them in the
        // middle. Zeros at the end do not change a little-endian number: x of 3 bytes and y of 2
        // give 6 bytes.
        const std::size_t half = std::max(m_x.size(), m_y.size());
        value.resize(half);
        value.insert(value.end(), m_y.begin(), m_y.end());
        value.resize(2 * half);
    } else if (m_point == Point::Prefixed) {
        value.insert(value.begin(), m_prefix);
    }
    const int code = deliver(value.data(), value.size(), out, size);
    // The values of Point are formats of setPoint, all little-endian: 7 for x and y, 9 for packed
    // and 10 for prefixed.
    if (code == Ok)
        format = unsigned(m_point);
    return code;
}

namespace {

enum class KindOfA { None, Integer, Bytes };

KindOfA kindOfA(unsigned curveFamily) {
    switch (curveFamily) {
    case curves::DSTU4145:
    case curves::DSTU4145_CUSTOM:
    case curves::FIPS186_F2M:
    case curves::FIPS186_F2M_CUSTOM:
    case curves::FIPS186_FP:
    case curves::FIPS186_FP_CUSTOM:
    case curves::RFC5639_T1:
    case curves::RFC5639_T1_CUSTOM:
        return KindOfA::Integer;
    case curves::RFC5639_R1:
    case curves::RFC5639_R1_CUSTOM:
        return KindOfA::Bytes;
    default:
        return KindOfA::None;
    }
}

} // namespace

CECCommonSystemParams::CECCommonSystemParams(const SECCommonSystemParams& row, unsigned curveFamily)
    : CECCommonSystemParams(row.nKeyBitSize, curveFamily) {
    setRow(row);
    m_a = unsigned(row.nA);
    m_b = number(row.pB, row.nBLen, false);
}

CECCommonSystemParams::CECCommonSystemParams(const SECBrCommonSystemParams& row, unsigned curveFamily)
    : CECCommonSystemParams(row.nKeyBitSize, curveFamily) {
    setRow(row);
    m_aBytes = number(row.pA, row.nALen, false);
    m_b = number(row.pB, row.nBLen, false);
}

bool CECCommonSystemParams::serves(unsigned curveFamily) { return kindOfA(curveFamily) != KindOfA::None; }

int CECCommonSystemParams::setOther(unsigned nParam, const unsigned char* value, std::size_t size,
                                    unsigned format) {
    switch (nParam) {
    case 4:
        // The family current at this moment decides how a is read, so a new family, parameter 11,
        // has to be set before a.
        switch (kindOfA(m_curveFamily)) {
        case KindOfA::Integer:
            return setInteger(m_a, value, size);
        case KindOfA::Bytes:
            m_aBytes = number(value, size, format == 0);
            return Ok;
        case KindOfA::None:
            return Ok;
        }
        return Ok;
    case 5:
        m_b = number(value, size, format == 0);
        return Ok;
    case 6:
        // Kept byte for byte with its format, because getOther hands it back only to a caller that
        // names the same format.
        m_extra = number(value, size, false);
        m_extraFormat = format;
        return Ok;
    case 11:
        return setInteger(m_curveFamily, value, size);
    default:
        return setExponent(nParam, value, size);
    }
}

/// The exponents of x^m + x^k1 + x^k2 + x^k3 + 1, parameters 7 to 10; a set that is in order makes the
/// polynomial.
int CECCommonSystemParams::setExponent(unsigned nParam, const unsigned char* value, std::size_t size) {
    if (const int code = setInteger(nParam == 7 ? m_degree : m_k[nParam - 8], value, size))
        return code;
    // Only the relation of the parameter just set can cause an error. If another one does not hold
    // yet, the call succeeds and m_module stays as it is.
    const bool inOrder[] = {m_degree == m_nKeyBitSize, m_k[0] < m_degree, m_k[1] < m_k[0], m_k[2] <= m_k[1]};
    if (!inOrder[nParam - 7])
        return ErrBadParamValue;
    // For 233 bits, setting k1 = 74 alone is enough: k2 = k3 = 0 satisfy 0 < 74 and 0 <= 0, which
    // makes x^233 + x^74 + 1.
    if (std::find(std::begin(inOrder), std::end(inOrder), false) != std::end(inOrder))
        return Ok;
    Bytes polynomial(m_degree / 8 + 1);
    polynomial[0] = 1;
    // Exponents of 0 merely set the constant term again. In the example 233 / 8 + 1 = 30 bytes are
    // needed; 233 sets bit 1 of byte 29 and 74 sets bit 2 of byte 9.
    for (unsigned exponent : {m_degree, m_k[0], m_k[1], m_k[2]})
        polynomial[exponent / 8] |= (unsigned char)(1 << exponent % 8);
    // Replaces a modulus given as parameter 0; whichever is set last counts.
    m_module = std::move(polynomial);
    return Ok;
}

int CECCommonSystemParams::getOther(unsigned nParam, void* out, std::size_t& size, unsigned& format) const {
    switch (nParam) {
    case 4:
        switch (kindOfA(m_curveFamily)) {
        case KindOfA::Integer:
            return deliver(m_a, out, size);
        case KindOfA::Bytes:
            return deliver(m_aBytes, out, size, format);
        case KindOfA::None:
            return Ok;
        }
        return Ok;
    case 5:
        return deliver(m_b, out, size, format);
    case 6:
        // A buffer that is too small skips the test of the format, so that deliver can report the
        // length needed.
        if (size >= m_extra.size() && format != m_extraFormat)
            return ErrZeroValue;
        return deliver(m_extra.data(), m_extra.size(), out, size);
    case 7:
        return deliver(m_degree, out, size);
    case 11:
        return deliver(m_curveFamily, out, size);
    default:
        // Just 8 to 10 arrive here, since GetSpecParam bounds the number and the cases above take
        // the rest.
        return deliver(m_k[nParam - 8], out, size);
    }
}
