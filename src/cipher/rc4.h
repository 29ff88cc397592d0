#pragma once

#include <cstddef>

#include "cipher/mode.h"

/// The key of RC4: 8 to 256 bits, of which the whole bytes count.
class CRC4 {
public:
    static constexpr std::size_t blockSize = 256; ///< keystream is made and used up in such pieces
    static constexpr velkor::KeyBits keyBits{32, 256, 32};
    static constexpr unsigned specParamCount = 0;

    ~CRC4() { clear(); }

    std::size_t keySize() const { return m_nKeySize; }
    int setKey(const void* key, std::size_t bits);
    void clear();
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) { return velkor::ErrUnknownParam; }
    int GetSpecParam(unsigned, void*, std::size_t&, unsigned&) const { return velkor::ErrUnknownParam; }

    const unsigned char* key() const { return m_key; }

private:
    unsigned char m_key[keyBits.max / 8]{};
    std::size_t m_nKeySize = 0;
};

namespace velkor {

struct RC4Registers {
    unsigned char permutation[256];
    unsigned char j;
    bool keyed; ///< the permutation comes from a key
};

/// The keystream starts anew at every init, and with the first key when that comes after it. An IV of one
/// block is accepted and has no effect.
class T_RC4 final : public ModeOver<CRC4, RC4Registers> {
public:
    T_RC4() : ModeOver({CRC4::blockSize, CRC4::blockSize, Ending::stream}) {}
    int init(const void* iv, std::size_t len) override;

protected:
    void encrypt(void* out, const void* in, std::size_t n) override;
};

} // namespace velkor
