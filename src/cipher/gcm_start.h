#pragma once

#include "cipher/aes.h"
#include "cipher/counter.h"
#include "cipher/first_keystream.h"
#include "cipher/ghash.h"

namespace velkor {

/// What GCM and GMAC share (SP 800-38D, 7.1): the hash, which begins with the associated data, and the
/// encrypted first counter block, which masks the tag.
struct GcmStart {
    Ghash hash;
    std::uint64_t associatedSize;
    unsigned char mask[16];
    FirstKeystream<16, 6> keystream;
    BigEndianCounter<16, 12, std::uint32_t> counter; ///< after that keystream

    /// iv has at least one byte.
    void begin(const CAesImpl& aes, const void* iv, std::size_t len) {
        unsigned char blocks[8 * 16] = {};
        if (len == 12) {
            memcpy(counter.block, iv, 12);
            storeBig<std::uint32_t>(counter.block + 12, 1);
        } else {
            aes.encrypt(blocks, blocks, 2); // a single one would go through look-up tables
            hash.start(blocks);
            hash.update(iv, len);
            hash.updateLengths(0, len);
            hash.value(counter.block);
            memset(blocks, 0, 16);
        }
        for (std::size_t i = 1; i < 8; ++i)
            counter.next(blocks + 16 * i);
        aes.encrypt(blocks, blocks, 8);
        hash.start(blocks);
        memcpy(mask, blocks + 16, sizeof mask);
        memcpy(keystream.bytes, blocks + 32, sizeof keystream.bytes);
        keystream.used = 0;
        const SecureBuffer& aad = aes.authParams().associatedData;
        hash.update(aad.data(), aad.size());
        associatedSize = aad.size();
    }

    void finish(unsigned char* tag, std::uint64_t textSize) {
        hash.updateLengths(associatedSize, textSize);
        hash.value(tag);
        xorBytes(tag, tag, mask, 16);
    }
};

} // namespace velkor
