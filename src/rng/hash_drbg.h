/*
 * Produces pseudo-random bytes by hashing a counting copy of a secret value, then moves that value
 * on. Both instantiate and reseed end in setSeed, which replaces m_v, the constant m_c derived
 * from it and the counter together. generate reads all three but changes only m_v and the counter.
 * A successful instantiate has to come first, because until then the state is all zero.
 */
#pragma once

#include <cstdint>

#include "common/bytes.h"
#include "rng/seed.h"

/// Hash_DRBG (SP 800-90A, 10.1.1).
///
/// Every mechanism has this shape: instantiate and reseed draw from a seeder and change nothing when it
/// fails; generate makes at most maxRequest bytes and leaves a state that does not reveal them. The object
/// around it clears the stack after them.
template <class H>
class THashDRBG : public velkor::HashSeed<H> {
    static constexpr std::uint32_t seedBits = H::digestSize <= 32 ? 440 : 888;
    static constexpr std::size_t seedSize = seedBits / 8;
    using Piece = velkor::Piece;

public:
    // The seed length rounded up to whole digests: 55 bytes become 64 with a 32-byte digest, 111
    // become 128 with a 64-byte one.
    static constexpr std::size_t blockSize = (seedSize + H::digestSize - 1) / H::digestSize * H::digestSize;
    static constexpr std::size_t keyBits = 8 * H::digestSize;
    static constexpr unsigned specParamCount = 2; ///< both are refused
    static constexpr std::size_t batch = 512;

    ~THashDRBG() {
        velkor::wipe(m_v);
        velkor::wipe(m_c);
    }

    template <class Seeder>
    int instantiate(Seeder& seeder, const void* data, std::size_t len) {
        return this->withEntropy(seeder, [&](Piece entropy) {
            setSeed({entropy, this->nonce(data, len), this->personalization});
        });
    }

    template <class Seeder>
    int reseed(Seeder& seeder) {
        return this->withEntropy(seeder, [&](Piece entropy) {
            // The old m_v goes in with the fresh entropy, so a reseed adds to the state and does
            // not start over.
            setSeed({{"\1", 1}, m_v, entropy, this->additionalInput});
        });
    }

    void generate(unsigned char* out, std::size_t len) {
        unsigned char digest[H::digestSize], v[seedSize];
        // The input is not cleared afterwards, so it enters each later call until it is replaced.
        if (!this->additionalInput.empty()) {
            velkor::digestOf(m_hash, digest, {{"\2", 1}, m_v, this->additionalInput});
            add(m_v, digest, sizeof digest);
        }
        // The copy counts up for the output, since the closing hash needs m_v as it was before.
        memcpy(v, m_v, seedSize);
        for (std::size_t n; len > 0; out += n, len -= n) {
            velkor::digestOf(m_hash, digest, {v});
            // The last digest is cut: 70 bytes from a 32-byte digest take 32, 32 and 6.
            n = std::min(len, sizeof digest);
            memcpy(out, digest, n);
            add(v, reinterpret_cast<const unsigned char*>("\1"), 1);
        }
        velkor::digestOf(m_hash, digest, {{"\3", 1}, m_v});
        add(m_v, digest, sizeof digest);
        add(m_v, m_c, seedSize);
        unsigned char counter[8];
        // The counter goes in before it is raised, so the first call after seeding adds 1.
        velkor::storeBig(counter, m_nCounter++);
        add(m_v, counter, sizeof counter);
    }

private:
    /// Hash_df (10.3.1).
    void derive(unsigned char (&out)[seedSize], velkor::Message material) {
        unsigned char digest[H::digestSize], prefix[5] = {};
        velkor::storeBig(prefix + 1, seedBits);
        // With a 32-byte digest and 55 bytes, the counter byte in front is 1, then 2, and the
        // copies take 32 and 23 bytes.
        for (std::size_t done = 0; done < seedSize; done += H::digestSize) {
            ++prefix[0];
            velkor::digestOf(m_hash, digest, {prefix}, material);
            memcpy(out + done, digest, std::min(sizeof digest, seedSize - done));
        }
    }

    void setSeed(velkor::Message material) {
        // In a reseed the material refers to m_v and is hashed again for each block, so writing
        // straight into m_v would change the input of the later blocks.
        unsigned char v[seedSize];
        derive(v, material);
        memcpy(m_v, v, seedSize);
        // This has to follow the copy, as m_c is derived from the new m_v.
        derive(m_c, {{"\0", 1}, m_v});
        m_nCounter = 1;
    }

    /// v = v + a modulo 2^seedBits, both most significant byte first.
    static void add(unsigned char (&v)[seedSize], const unsigned char* a, std::size_t len) {
        unsigned carry = 0;
        // Once a is used up, zeros stand in and only the carry moves on: 01 FF plus 01 gives 02
        // 00. A carry out of the first byte is dropped, which is the modulus.
        for (std::size_t i = seedSize; i-- > 0;) {
            carry += v[i] + (len > 0 ? a[--len] : 0u);
            v[i] = static_cast<unsigned char>(carry);
            carry >>= 8;
        }
    }

    H m_hash;
    unsigned char m_v[seedSize] = {}, m_c[seedSize] = {};
    std::uint64_t m_nCounter = 0;
};
