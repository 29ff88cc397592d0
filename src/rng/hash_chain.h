#pragma once

#include "rng/seed.h"

/// A chain V := H(V). What goes out is another hash of V, so that no output tells the ones that follow.
template <class H>
class TGOST3431095DRBG : public velkor::HashSeed<H> {
    static constexpr std::size_t size = H::digestSize;
    using Piece = velkor::Piece;

public:
    static constexpr std::size_t blockSize = size;
    static constexpr std::size_t keyBits = 8 * size;
    static constexpr unsigned specParamCount = 7;
    static constexpr std::size_t batch = 512;

    ~TGOST3431095DRBG() { velkor::wipe(m_v); }

    /// There is no key: parameter 1 is refused with -1, or with -8 when it is longer than a digest.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
        if (nParam == 1)
            return len > size ? velkor::ErrBadParamValue : velkor::ErrNotOffered;
        return velkor::HashSeed<H>::SetSpecParam(nParam, pParam, len, flags);
    }

    /// Takes no data of the caller: -16.
    template <class Seeder>
    int instantiate(Seeder& seeder, const void* data, std::size_t) {
        if (data)
            return velkor::ErrNotInitialised;
        return this->withEntropy(seeder, [&](Piece entropy) {
            velkor::digestOf(m_hash, m_v, {entropy, this->personalization});
        });
    }

    template <class Seeder>
    int reseed(Seeder& seeder) {
        return this->withEntropy(seeder, [&](Piece entropy) {
            velkor::digestOf(m_hash, m_v, {m_v, {"\0", 1}, entropy, this->additionalInput});
        });
    }

    void generate(unsigned char* out, std::size_t len) {
        unsigned char block[size];
        for (std::size_t n; len > 0; out += n, len -= n) {
            velkor::digestOf(m_hash, block, {m_v, {"\2", 1}});
            n = std::min(len, size);
            memcpy(out, block, n);
            velkor::digestOf(m_hash, m_v, {m_v});
        }
        velkor::digestOf(m_hash, m_v, {m_v, {"\0", 1}, this->additionalInput});
    }

private:
    H m_hash;
    unsigned char m_v[size] = {};
};
