/*
 * Converts between hexadecimal text and registers of 64-bit limbs, the lowest limb first.
 */
#pragma once

#include <algorithm>
#include <string>

#include "bignum/register.h"

/// Registers from and to hexadecimal digits, most significant first.
template <std::size_t N>
TBigReg<N> number(const std::string& hex) {
    TBigReg<N> r{};
    for (std::size_t i = 0; i < hex.size(); ++i)
        r[i / 16] |= std::stoul(hex.substr(hex.size() - 1 - i, 1), nullptr, 16) << i % 16 * 4;
    return r;
}

template <std::size_t N>
std::string hex(const TBigReg<N>& x) {
    std::string all;
    for (std::size_t i = x.width * 16; i-- > 0;)
        all += "0123456789abcdef"[x[i / 16] >> i % 16 * 4 & 15];
    // For zero the search yields npos, and the minimum keeps one "0".
    return all.substr(std::min(all.find_first_not_of('0'), all.size() - 1));
}

template <class Point>
std::string text(const Point& P) {
    return hex(P.x) + " " + hex(P.y);
}
