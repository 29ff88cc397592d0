#include "ecc/signature.h"

#include <algorithm>
#include <iterator>
#include <string.h>

namespace velkor {
namespace {

enum class Width {
    Fixed,
    Trimmed, ///< as many bytes as the larger number needs
    NonZero, ///< the same, but numbers of zero or of more than full width are refused
    Refused,
};

struct Layout {
    bool sFirst;
    bool bigEndian;
    Width width;
};

constexpr Layout refused = {false, false, Width::Refused};

Layout layoutOf(std::size_t nb, unsigned format) {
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
    if (nb == 448)
        return format >= 7 && format <= 10 ? Layout{format % 2 == 0, format >= 9, Width::Fixed} : refused;
    return format < std::size(layouts) ? layouts[format] : refused;
}

/// Bytes up to the top one that is not zero, among the low n bytes of a number.
std::size_t byteLength(const Limb* value, std::size_t n) {
    auto bytes = reinterpret_cast<const unsigned char*>(value);
    while (n > 0 && bytes[n - 1] == 0)
        --n;
    return n;
}

int checkNonZero(std::size_t nb, const Limb* value, std::size_t& bytes) {
    bytes = byteLength(value, sizeof(Limb) * (limbsFor(nb) + 1));
    if (bytes == 0)
        return ErrZeroValue;
    return bytes <= signatureHalf(nb) ? Ok : ErrBadLength;
}

void putNumber(unsigned char* out, const Limb* value, std::size_t n, bool bigEndian) {
    memcpy(out, value, n);
    if (bigEndian)
        std::reverse(out, out + n);
}

int checkInput(std::size_t nb, const void* data, std::size_t len) {
    if (!data)
        return ErrNullPointer;
    if (len > (nb == 448 ? 256 : 2 * ((nb + 3) / 4)))
        return ErrBadLength;
    return len % 2 == 0 ? Ok : ErrZeroValue;
}

int save(std::size_t nb, const Limb* r, const Limb* s, void* out, std::size_t& len, Layout layout) {
    const std::size_t half = signatureHalf(nb);
    const std::size_t needed = 2 * half;
    std::size_t rBytes = 0;
    std::size_t sBytes = 0;
    if (!out) {
        len = needed;
        return ErrNullPointer;
    }
    if (nb == 448) {
        if (const int code = checkNonZero(nb, r, rBytes))
            return code;
        if (const int code = checkNonZero(nb, s, sBytes))
            return code;
    }
    const bool fits = len >= needed;
    len = needed;
    if (!fits)
        return ErrBadLength;
    memset(out, 0, needed);
    auto bytes = static_cast<unsigned char*>(out);
    std::size_t width = half;
    switch (layout.width) {
    case Width::Fixed:
        break;
    case Width::Trimmed:
        width = std::max({byteLength(r, half), byteLength(s, half), std::size_t(1)});
        break;
    case Width::NonZero:
        if (const int code = checkNonZero(nb, s, sBytes))
            return code;
        memcpy(bytes, s, sBytes);
        if (const int code = checkNonZero(nb, r, rBytes))
            return code;
        width = std::max(rBytes, sBytes);
        break;
    case Width::Refused:
        return ErrBadFormat;
    }
    putNumber(bytes, layout.sFirst ? s : r, width, layout.bigEndian);
    putNumber(bytes + width, layout.sFirst ? r : s, width, layout.bigEndian);
    len = 2 * width;
    return Ok;
}

} // namespace

int loadSignature(std::size_t nb, Limb* r, Limb* s, const void* data, std::size_t len, bool sFirst,
                  bool bigEndian) {
    if (const int code = checkInput(nb, data, len))
        return code;
    const std::size_t half = len / 2;
    if (half > 16 * limbsFor(nb))
        return ErrBadLength;
    auto bytes = static_cast<const unsigned char*>(data);
    for (Limb* value : {sFirst ? s : r, sFirst ? r : s}) {
        memset(value, 0, sizeof(Limb) * registerLimbs(nb));
        auto out = reinterpret_cast<unsigned char*>(value);
        if (bigEndian)
            std::reverse_copy(bytes, bytes + half, out);
        else
            std::copy(bytes, bytes + half, out);
        bytes += half;
    }
    return Ok;
}

int loadSignature(std::size_t nb, Limb* r, Limb* s, const void* data, std::size_t len, unsigned format) {
    if (const int code = checkInput(nb, data, len))
        return code;
    const Layout layout = layoutOf(nb, format);
    if (layout.width == Width::Refused || format > 10)
        return ErrBadFormat;
    return loadSignature(nb, r, s, data, len, layout.sFirst, layout.bigEndian);
}

int saveSignature(std::size_t nb, const Limb* r, const Limb* s, void* out, std::size_t& len, bool sFirst,
                  bool bigEndian, bool trimmed) {
    return save(nb, r, s, out, len,
                {sFirst, bigEndian, trimmed && nb != 448 ? Width::Trimmed : Width::Fixed});
}

int saveSignature(std::size_t nb, const Limb* r, const Limb* s, void* out, std::size_t& len,
                  unsigned format) {
    return save(nb, r, s, out, len, layoutOf(nb, format));
}

} // namespace velkor

template class TECSignature<160>;
template class TECSignature<163>;
template class TECSignature<167>;
template class TECSignature<173>;
template class TECSignature<179>;
template class TECSignature<191>;
template class TECSignature<192>;
template class TECSignature<224>;
template class TECSignature<225>;
template class TECSignature<233>;
template class TECSignature<255>;
template class TECSignature<256>;
template class TECSignature<257>;
template class TECSignature<283>;
template class TECSignature<307>;
template class TECSignature<320>;
template class TECSignature<367>;
template class TECSignature<384>;
template class TECSignature<409>;
template class TECSignature<431>;
template class TECSignature<448>;
template class TECSignature<512>;
template class TECSignature<521>;
template class TECSignature<571>;
