/*
 * Produces pseudo-random bytes by applying a keyed hash to its own last result again and again.
 * The state is the key inside m_hmac together with m_v, and update renews both from whatever data
 * it is given. instantiate gives them fixed values before its update, reseed builds on what is
 * there, and generate ends with an update. So instantiate has to succeed before the other two are
 * of use.
 */
#pragma once

#include "hash/gost34311.h"
#include "mac/hmac.h"
#include "rng/seed.h"

/// HMAC_DRBG (SP 800-90A, 10.1.2).
template <class H>
class THMACDRBG : public velkor::HashSeed<H> {
    static constexpr std::size_t size = H::digestSize;
    using Piece = velkor::Piece;

public:
    static constexpr std::size_t blockSize = size;
    static constexpr std::size_t keyBits = 8 * size;
    static constexpr unsigned specParamCount = 7;
    static constexpr std::size_t batch = 512;

    ~THMACDRBG() { velkor::wipe(m_v); }

    /// The parameters of the hash come first: both of DSTU 7564, all five of GOST 34.311-95, which leaves no
    /// number for the inputs. Over the other hashes 1 takes a key and does not use it.
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
        if constexpr (H::specParamCount > 0) {
            if (nParam < H::specParamCount)
                return m_hmac.SetSpecParam(nParam, pParam, len, flags);
        } else if (nParam == 1) {
            return len > size ? velkor::ErrBadParamValue : velkor::Ok;
        }
        // For a hash without parameters, number 0 also ends up here and is refused.
        return velkor::HashSeed<H>::SetSpecParam(nParam, pParam, len, flags);
    }

    template <class Seeder>
    int instantiate(Seeder& seeder, const void* data, std::size_t len) {
        return this->withEntropy(seeder, [&](Piece entropy) {
            const unsigned char zeros[size] = {};
            // Fixed values for the key and m_v cut the link to an earlier seeding, so that the new
            // material alone decides the state.
            m_hmac.SetKey(zeros, 8 * size);
            memset(m_v, 1, size);
            update({entropy, this->nonce(data, len), this->personalization});
        });
    }

    template <class Seeder>
    int reseed(Seeder& seeder) {
        return this->withEntropy(seeder, [&](Piece entropy) { update({entropy, this->additionalInput}); });
    }

    void generate(unsigned char* out, std::size_t len) {
        if (!this->additionalInput.empty())
            update({this->additionalInput});
        for (std::size_t n; len > 0; out += n, len -= n) {
            // Each block is the MAC of the one before, so m_v is input and output at once. 70
            // bytes with a 32-byte digest take three steps, and the last gives 6 bytes.
            velkor::digestOf(m_hmac, m_v, {m_v});
            n = std::min(len, size);
            memcpy(out, m_v, n);
        }
        // This runs even without additional input: m_v still equals the last block of output here,
        // and the new key and value part the state from it.
        update({this->additionalInput});
    }

private:
    void update(velkor::Message data) {
        // Pieces may be there and yet empty, so their lengths decide whether there is data, not
        // their number.
        std::size_t total = 0;
        for (const Piece& piece : data)
            total += piece.len;
        unsigned char key[size];
        // The comparison gives 0 or 1: without data there is one pass with separator 0, otherwise
        // a second with 1.
        for (unsigned char separator = 0; separator <= (total > 0); ++separator) {
            velkor::digestOf(m_hmac, key, {m_v, {&separator, 1}}, data);
            // The key is made from the old m_v and has to be set before the next line, which
            // computes the new m_v under it.
            m_hmac.SetKey(key, 8 * size);
            velkor::digestOf(m_hmac, m_v, {m_v});
        }
    }

    THMAC<H> m_hmac;
    unsigned char m_v[size] = {};
};
