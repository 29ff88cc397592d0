#pragma once

/// Algorithm identifiers taken apart; velkor/algorithm.h puts them together.
namespace velkor {

/// The class byte: the kind of object that an identifier asks for.
enum class Class : unsigned {
    Cipher = 1,
    Hash = 2,
    Mac = 3,
    Signature = 4,
    Encryption = 5,
    Agreement = 6,
    Rng = 7,
    Kdf = 8,
    Pbes = 9,
    PbMac = 10,
    Encoding = 11,
    Aead = 12,
    Sharing = 13,
};

constexpr Class classOf(unsigned algId) { return Class(algId >> 24); }
/// The mode of a cipher or MAC, the curve family of a key.
constexpr unsigned modeOf(unsigned algId) { return algId >> 16 & 0xff; }
constexpr unsigned secondOf(unsigned algId) { return algId >> 8 & 0xff; }
constexpr unsigned algorithmOf(unsigned algId) { return algId & 0xff; }

} // namespace velkor
