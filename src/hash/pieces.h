#pragma once

#include <cstddef>
#include <initializer_list>

#include "common/memory.h"

namespace velkor {

/// Part of a message that is hashed without being put together.
struct Piece {
    const void* data;
    std::size_t len;

    Piece(const void* bytes, std::size_t size) : data(bytes), len(size) {}
    Piece(const SecureBuffer& buffer) : data(buffer.data()), len(buffer.size()) {}
    template <std::size_t n>
    Piece(const unsigned char (&bytes)[n]) : data(bytes), len(n) {}
};

/// The whole digest, or tag, of a message given in pieces. Core is a hash or a keyed MAC.
template <class Core>
void digestOf(Core& core, void* out, std::initializer_list<Piece> message) {
    core.Reset();
    for (const Piece& piece : message)
        core.Update(piece.data, piece.len);
    core.FinishBits(0, 0);
    core.digest(out, Core::digestSize);
}

} // namespace velkor
