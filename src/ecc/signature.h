#pragma once

#include <algorithm>
#include <string.h>
#include <typeinfo>

#include <velkor/signature.h>

#include "bignum/limbs.h"
#include "common/object.h"

/// The value of a signature over any curve: the numbers r and s.
class CECSignature final : public velkor::Object<ISignature> {
public:
    /// bits: of the coordinates of the curve. algId: of the key that makes the object.
    CECSignature(std::size_t bits, unsigned algId) : m_nBits(bits), m_nAlgId(algId) {}

    /// What a key of so many bits is handed; std::bad_cast if it comes from a key of another size.
    static CECSignature& of(ISignature& signature, std::size_t bits) {
        auto& value = dynamic_cast<CECSignature&>(signature);
        if (value.m_nBits != bits)
            throw std::bad_cast();
        return value;
    }

    /// Numbers are structures with an array of limbs. False if they are too short for what Load has read.
    template <class Number>
    bool get(Number& r, Number& s) const {
        constexpr std::size_t bytes = std::min(sizeof r.limb, sizeof m_r),
                              limbs = bytes / sizeof(velkor::Limb);
        r = s = {};
        memcpy(r.limb, m_r, bytes);
        memcpy(s.limb, m_s, bytes);
        return velkor::isZero(m_r + limbs, longest - limbs) && velkor::isZero(m_s + limbs, longest - limbs);
    }
    template <class Number>
    void set(const Number& r, const Number& s) {
        constexpr std::size_t bytes = std::min(sizeof r.limb, sizeof m_r);
        memset(m_r, 0, sizeof m_r);
        memset(m_s, 0, sizeof m_s);
        memcpy(m_r, r.limb, bytes);
        memcpy(m_s, s.limb, bytes);
    }

    int Load(const void* data, std::size_t len, bool sFirst, bool bigEndian) override;
    int Load(const void* data, std::size_t len, unsigned format) override;
    int Save(void* out, std::size_t& len, bool sFirst, bool bigEndian) const override;
    int Save(void* out, std::size_t& len, unsigned format) const override;
    std::size_t GetByteSize() const override { return 2 * half(); }

private:
    struct Layout;

    /// Load takes numbers of twice the size of a coordinate.
    static constexpr std::size_t longest = 2 * velkor::limbsFor(571);

    /// Bytes of r and of s at full width. Ed448 signatures have halves of 57 bytes.
    std::size_t half() const { return m_nBits == 448 ? 57 : (m_nBits + 7) / 8; }
    Layout layoutOf(unsigned format) const;
    int checkInput(const void* data, std::size_t len) const;
    int checkNonZero(const velkor::Limb* value, std::size_t& bytes) const;
    int save(void* out, std::size_t& len, Layout layout) const;

    const std::size_t m_nBits;
    const unsigned m_nAlgId;
    velkor::Limb m_r[longest] = {}, m_s[longest] = {};
};
