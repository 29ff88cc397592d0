/*
 * Turns the two numbers of a signature into bytes and back. A format number becomes a Layout,
 * which says which half comes first, in which byte order, and how wide the halves are. Both forms
 * of Save end in the private save, and Load by format ends in the Load that takes flags. Load
 * splits its input in the middle, so apart from Refused the width matters to saving alone.
 */
#include "ecc/signature.h"

#include <algorithm>
#include <iterator>

#include <velkor/algorithm.h>

using namespace velkor;

namespace {

enum class Width {
    Fixed,
    Trimmed, ///< as many bytes as the larger number needs
    NonZero, ///< the same, but numbers of zero or of more than full width are refused
    Refused,
};

/// Bytes up to the top one that is not zero, among the low n bytes of a number.
std::size_t byteLength(const Limb* value, std::size_t n) {
    auto bytes = reinterpret_cast<const unsigned char*>(value);
    while (n > 0 && bytes[n - 1] == 0)
        --n;
    return n;
}

// Load uses it too, as reversing is its own inverse. The limbs count as little-endian bytes, so a
// small n cuts off high bytes and not low ones.
void putNumber(unsigned char* out, const void* value, std::size_t n, bool bigEndian) {
    memcpy(out, value, n);
    if (bigEndian)
        std::reverse(out, out + n);
}

} // namespace

struct CECSignature::Layout {
    bool sFirst;
    bool bigEndian;
    Width width;
};

CECSignature::Layout CECSignature::layoutOf(unsigned format) const {
    static constexpr Layout refused = {false, false, Width::Refused};
    static constexpr Layout layouts[] = {
        {false, false, Width::Fixed},
        {true, false, Width::NonZero},
        {false, true, Width::Fixed},
        {true, true, Width::Fixed},
        {false, true, Width::Trimmed},
        refused,
        refused,
        {false, false, Width::Fixed},
        {true, false, Width::NonZero},
        {false, true, Width::Fixed},
        {true, true, Width::Fixed},
        {false, false, Width::Trimmed},
        {true, false, Width::Trimmed},
        {false, true, Width::Trimmed},
        {true, true, Width::Trimmed},
    };
    // Curves of 448 bits have four formats, all at full width: 7 is r first and little-endian, 8
    // is s first, 9 is r first and big-endian, 10 is s first.
    if (m_nBits == 448)
        return format >= 7 && format <= 10 ? Layout{format % 2 == 0, format >= 9, Width::Fixed} : refused;
    return format < std::size(layouts) ? layouts[format] : refused;
}

int CECSignature::checkInput(const void* data, std::size_t len) const {
    if (!data)
        return ErrNullPointer;
    // Lets in up to twice the full width: 128 bytes for 256 bits, where Save writes at most 64.
    // Parity is tested last, so an input both odd and too long gives ErrBadLength.
    if (len > (m_nBits == 448 ? 256 : 2 * ((m_nBits + 3) / 4)))
        return ErrBadLength;
    return len % 2 == 0 ? Ok : ErrZeroValue;
}

int CECSignature::checkNonZero(const Limb* value, std::size_t& bytes) const {
    // Searches one limb past the coordinate, where the 57th byte of a 448-bit half lies and where
    // a number that is too wide shows.
    bytes = byteLength(value, sizeof(Limb) * (limbsFor(m_nBits) + 1));
    if (bytes == 0)
        return ErrZeroValue;
    return bytes <= half() ? Ok : ErrBadLength;
}

int CECSignature::save(void* out, std::size_t& len, Layout layout) const {
    const std::size_t needed = GetByteSize();
    std::size_t rBytes = 0;
    std::size_t sBytes = 0;
    // A null buffer asks for the size: len is set although the code is an error.
    if (!out) {
        len = needed;
        return ErrNullPointer;
    }
    if (m_nBits == 448) {
        if (const int code = checkNonZero(m_r, rBytes))
            return code;
        if (const int code = checkNonZero(m_s, sBytes))
            return code;
    }
    // The full size is demanded even if the layout will need less; len receives it also when the
    // buffer is too short.
    const bool fits = len >= needed;
    len = needed;
    if (!fits)
        return ErrBadLength;
    memset(out, 0, needed);
    auto bytes = static_cast<unsigned char*>(out);
    std::size_t width = half();
    switch (layout.width) {
    case Width::Fixed:
        break;
    case Width::Trimmed:
        // If r needs 30 bytes and s 32, both take 32 and len becomes 64. The 1 makes two zeros
        // come out as two bytes.
        width = std::max({byteLength(m_r, width), byteLength(m_s, width), std::size_t(1)});
        break;
    case Width::NonZero:
        if (const int code = checkNonZero(m_s, sBytes))
            return code;
        // s is in the buffer before r is checked. If r is then refused, s stays there and len is
        // the full size.
        memcpy(bytes, m_s, sBytes);
        if (const int code = checkNonZero(m_r, rBytes))
            return code;
        width = std::max(rBytes, sBytes);
        break;
    case Width::Refused:
        return ErrBadFormat;
    }
    putNumber(bytes, layout.sFirst ? m_s : m_r, width, layout.bigEndian);
    putNumber(bytes + width, layout.sFirst ? m_r : m_s, width, layout.bigEndian);
    len = 2 * width;
    return Ok;
}

int CECSignature::Load(const void* data, std::size_t len, bool sFirst, bool bigEndian) {
    if (const int code = checkInput(data, len))
        return code;
    const std::size_t bytes = len / 2;
    // Stricter than checkInput for 448 bits: a half may have 112 bytes there, so an input of 256
    // is refused here.
    if (bytes > 2 * sizeof(Limb) * limbsFor(m_nBits))
        return ErrBadLength;
    auto from = static_cast<const unsigned char*>(data);
    for (Limb* value : {sFirst ? m_s : m_r, sFirst ? m_r : m_s}) {
        // Clears the whole array, so that a short number keeps no high bytes of the one before.
        memset(value, 0, sizeof m_r);
        putNumber(reinterpret_cast<unsigned char*>(value), from, bytes, bigEndian);
        from += bytes;
    }
    return Ok;
}

int CECSignature::Load(const void* data, std::size_t len, unsigned format) {
    if (const int code = checkInput(data, len))
        return code;
    const Layout layout = layoutOf(format);
    // Formats 11 to 14 can be saved but not loaded.
    if (layout.width == Width::Refused || format > 10)
        return ErrBadFormat;
    return Load(data, len, layout.sFirst, layout.bigEndian);
}

int CECSignature::Save(void* out, std::size_t& len, bool sFirst, bool bigEndian) const {
    const bool trimmed = m_nAlgId == signatureId(alg::DSTU4145, curves::DSTU4145);
    return save(out, len, {sFirst, bigEndian, trimmed ? Width::Trimmed : Width::Fixed});
}

int CECSignature::Save(void* out, std::size_t& len, unsigned format) const {
    return save(out, len, layoutOf(format));
}
