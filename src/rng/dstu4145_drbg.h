#pragma once

#include <algorithm>

#include "cipher/dstu7624.h"
#include "cipher/dstu8845.h"
#include "cipher/gost28147.h"
#include "common/bytes.h"

namespace velkor {

template <class Cipher>
constexpr bool isDstu7624 = false;
template <unsigned blockBits, unsigned bits, unsigned rounds>
constexpr bool isDstu7624<TDSTU76242014<blockBits, bits, rounds>> = true;

template <class Cipher>
constexpr std::size_t longestKey = Cipher::keyBits.max;
// This cipher states its key length as a template argument, so it is taken from there.
template <unsigned bits>
constexpr std::size_t longestKey<TDSTU88452019<bits>> = bits;

} // namespace velkor

/// The random bits of DSTU 4145-2002, annex A: two encryptions for each bit.
template <class Cipher>
class TDSTU41452002_DRBG {
    static constexpr std::size_t bits = velkor::longestKey<Cipher>;
    static constexpr std::size_t size = Cipher::blockSize;
    // Whatever does not meet the BlockCipher concept is treated as a stream cipher, which needs an
    // IV and is called through crypt.
    static constexpr bool overStream = !velkor::BlockCipher<Cipher>;
    static constexpr bool hasMatrix = velkor::isDstu7624<Cipher>;
    static constexpr bool hasSBoxes = hasMatrix || std::is_same_v<Cipher, CGOST2814789>;

public:
    static constexpr std::size_t blockSize = size;
    static constexpr std::size_t keyBits = bits;
    // Numbers 0 to 6. This class handles 0 to 4; TRNG keeps 5 and 6 for itself.
    static constexpr unsigned specParamCount = 7;
    static constexpr std::size_t batch = 16; ///< bytes are slow to make

    ~TDSTU41452002_DRBG() { velkor::wipe(m); }

    /// 0 and 2: S-boxes and matrix, of the ciphers that have them. 1: key, replaced by the next seeding. 3:
    /// additional input, 4: the date D; both up to one block, completed by zeros.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
        using namespace velkor;
        unsigned char key[bits / 8] = {};
        WipeAtExit wiped(key);
        switch (nParam) {
        case 1:
            // A shorter key is completed by zeros, since the cipher is always given the full
            // length.
            if (len > sizeof key)
                return ErrBadParamValue;
            memcpy(key, pParam, len);
            return m_cipher.setKey(key, bits);
        case 3:
        case 4: {
            if (len > size)
                return ErrBadLength;
            auto& block = nParam == 3 ? m.a : m.d;
            // Cleared first, so that nothing of a longer earlier value remains. An empty value
            // gives a zero block and still sets the flag.
            memset(block, 0, size);
            memcpy(block, pParam, len);
            (nParam == 3 ? m.hasA : m.hasD) = true;
            return Ok;
        }
        default:
            if (nParam >= 3 || !(nParam == 0 ? hasSBoxes : hasMatrix))
                return ErrBadParamValue;
            return len == 0 ? ErrBadParamValue : m_cipher.SetSpecParam(nParam, pParam, len, flags);
        }
    }

    template <class Seeder>
    int instantiate(Seeder& seeder, const void* data, std::size_t len) {
        using namespace velkor;
        // The new blocks are built in a copy and the key is drawn last, so a failed draw of S or D
        // leaves both the old blocks and the old key in place.
        Blocks next = m;
        int code = Ok;
        if (data && len > 0) {
            memset(next.s, 0, size);
            // Data of the caller replaces the random S: what exceeds one block is dropped, and a
            // shorter value ends in zeros. The key comes from the seeder in any case.
            memcpy(next.s, data, std::min(len, size));
        } else {
            code = seeder.Randomize(next.s, size);
        }
        // A date set by the caller is used again at each instantiation. A drawn one leaves hasD
        // false, so the next instantiation draws another.
        if (code == Ok && !m.hasD)
            code = seeder.Randomize(next.d, size);
        if (code == Ok)
            code = drawKey(seeder);
        if (code != Ok)
            return code;
        xorBytes(next.s, next.s, next.d, size);
        m = next;
        encrypt(m.i, m.s);
        return Ok;
    }

    template <class Seeder>
    int reseed(Seeder& seeder) {
        unsigned char i[size];
        int code = seeder.Randomize(i, size);
        if (code == velkor::Ok)
            code = drawKey(seeder);
        if (code != velkor::Ok)
            return code;
        memcpy(m.i, i, size);
        stir();
        return velkor::Ok;
    }

    void generate(unsigned char* out, std::size_t len) {
        stir();
        for (; len > 0; ++out, --len) {
            unsigned byte = 0;
            // The first bit becomes the highest: 1, six zeros and 1 give 129. A byte takes eight
            // steps, or sixteen encryptions.
            for (int bit = 0; bit < 8; ++bit)
                byte = byte << 1 | step(m.s);
            *out = static_cast<unsigned char>(byte);
        }
        // Moves S on after the last bit handed out and mixes in the additional input once more.
        stir();
    }

private:
    struct Blocks {
        unsigned char i[size], s[size], a[size], d[size];
        bool hasA, hasD;
    };

    template <class Seeder>
    int drawKey(Seeder& seeder) {
        // The stream cipher also takes an IV.
        unsigned char seed[bits / 8 + (overStream ? 32 : 0)];
        int code = seeder.Randomize(seed, sizeof seed);
        if (code == velkor::Ok)
            code = m_cipher.setKey(seed, bits);
        if constexpr (overStream) {
            if (code == velkor::Ok)
                code = m_cipher.init(seed + bits / 8, 32);
        }
        return code;
    }

    void encrypt(unsigned char* out, const unsigned char* in) {
        if constexpr (overStream)
            m_cipher.crypt(out, in, 1);
        else
            m_cipher.encrypt(out, in, 1);
    }

    /// X = E(I + S), S = E(X + I); the bit is the lowest of X.
    unsigned step(const unsigned char* s) {
        // X needs its own block because s may be m.s, which is overwritten below.
        unsigned char x[size];
        velkor::xorBytes(x, m.i, s, size);
        encrypt(x, x);
        velkor::xorBytes(m.s, x, m.i, size);
        encrypt(m.s, m.s);
        return x[0] & 1;
    }

    /// A step without output, and one for the additional input.
    void stir() {
        step(m.s);
        if (m.hasA) {
            unsigned char s[size];
            // The step starts from S + A instead of S, so the additional input reaches the new S
            // through both encryptions.
            velkor::xorBytes(s, m.s, m.a, size);
            step(s);
        }
    }

    Cipher m_cipher;
    Blocks m = {};
};
