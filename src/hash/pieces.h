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

using Message = std::initializer_list<Piece>;

/// The digest, or tag, of a message that core has begun: what is still to come is given in pieces.
template <class Core>
void finish(Core& core, void* out, Message rest, Message end = {}) {
    for (const Message& part : {rest, end})
        for (const Piece& piece : part)
            core.Update(piece.data, piece.len);
    core.FinishBits(0, 0);
    core.digest(out, Core::digestSize);
}

/// The digest, or tag, of a whole message. Core is a hash or a keyed MAC.
template <class Core>
void digestOf(Core& core, void* out, Message message, Message end = {}) {
    core.Reset();
    finish(core, out, message, end);
}

} // namespace velkor
