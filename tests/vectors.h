#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <map>
#include <string>
#include <vector>

/// Test vectors from tests/vectors: blocks of "name = value" lines, parted by blank lines; # starts a
/// comment.
using Bytes = std::vector<std::uint8_t>;

inline Bytes fromHex(const std::string& hex) {
    Bytes out;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 2)
        out.push_back(std::uint8_t(std::stoi(hex.substr(i, 2), nullptr, 16)));
    return out;
}

inline std::string toHex(const Bytes& bytes) {
    static const char digits[] = "0123456789abcdef";
    std::string out;
    for (std::uint8_t byte : bytes) {
        out += digits[byte >> 4];
        out += digits[byte & 15];
    }
    return out;
}

inline Bytes operator+(Bytes a, const Bytes& b) {
    std::copy(b.begin(), b.end(), std::back_inserter(a));
    return a;
}

struct Vector {
    std::map<std::string, std::string> values;
    std::string where; ///< file and line, for messages

    bool has(const std::string& name) const { return values.count(name) != 0; }
    std::string text(const std::string& name) const { return has(name) ? values.at(name) : std::string(); }
    Bytes bytes(const std::string& name) const { return fromHex(text(name)); }
    /// A number, decimal or with 0x.
    unsigned long number(const std::string& name, unsigned long otherwise = 0) const {
        return has(name) ? std::stoul(values.at(name), nullptr, 0) : otherwise;
    }
};

/// The folder of the vector files.
extern const std::string vectorDirectory;

std::vector<Vector> readVectors(const std::string& file);
