/*
 * Holds a key of up to 32 bytes and makes from it a keystream that is xored onto the data, so
 * applying it twice gives the data back. init mixes the key into the permutation, and encrypt then
 * goes on from the permutation and j that the last call left.
 */
#include "cipher/rc4.h"

#include <string.h>
#include <utility>

using namespace velkor;

int CRC4::setKey(const void* key, std::size_t bits) {
    if (bits < 8 || bits > 8 * sizeof m_key)
        return ErrBadKeySize;
    clear();
    // Bits beyond the last whole byte are dropped: 47 bits give a key of 5 bytes.
    m_nKeySize = bits / 8;
    memcpy(m_key, key, m_nKeySize);
    return Ok;
}

void CRC4::clear() {
    wipe(m_key);
    m_nKeySize = 0;
}

int T_RC4::init(const void* iv, std::size_t len) {
    if (!takesIv(iv, len))
        return ErrBadLength;
    auto& s = m.permutation;
    for (unsigned i = 0; i < 256; ++i)
        s[i] = static_cast<unsigned char>(i);
    m.j = 0;
    m.keyed = m_core.keySize() > 0;
    if (m.keyed)
        for (unsigned i = 0, j = 0; i < 256; ++i) {
            j = (j + s[i] + m_core.key()[i % m_core.keySize()]) & 255;
            std::swap(s[i], s[j]);
        }
    return Ok;
}

void T_RC4::encrypt(void* out, const void* in, std::size_t n) {
    // An init before the first key leaves the permutation unmixed, so the key schedule is made up
    // for here.
    if (!m.keyed)
        init(nullptr, 0);
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    auto& s = m.permutation;
    unsigned char j = m.j;
    // i starts at 1, and a block of 256 bytes brings it back there.
    for (std::size_t k = 0; k < n * CRC4::blockSize; ++k) {
        unsigned char& si = s[(k + 1) & 255];
        j = static_cast<unsigned char>(j + si);
        std::swap(si, s[j]);
        to[k] = from[k] ^ s[(si + s[j]) & 255];
    }
    m.j = j;
}
