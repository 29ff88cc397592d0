#pragma once

#include <cstddef>
#include <vector>

using Limbs = std::vector<unsigned long>;

/// Numbers that break arithmetic: all ones, single bits, runs of ones, limbs at either end of their range;
/// and plain random ones. tools/number_vectors.py makes the same sequence.
class Hostile {
public:
    explicit Hostile(unsigned long seed = 1) : state_(seed) {}

    /// SplitMix64.
    unsigned long next() {
        unsigned long z = state_ += 0x9e3779b97f4a7c15;
        z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
        z = (z ^ z >> 27) * 0x94d049bb133111eb;
        return z ^ z >> 31;
    }
    std::size_t below(std::size_t n) { return next() % n; }

    Limbs operator()(std::size_t n) {
        const std::size_t kind = below(5), bits = 64 * n;
        std::size_t from = 0, count = 1;
        Limbs x(n);
        if (kind < 3) {
            if (kind > 0)
                from = below(bits);
            if (kind != 1)
                count = below(bits - from) + 1;
            for (std::size_t i = from; i < from + count; ++i)
                x[i / 64] |= 1ul << i % 64;
            return x;
        }
        static const unsigned long ends[] = {0, 1, ~0ul, ~1ul, 1ul << 63};
        for (unsigned long& limb : x) {
            const std::size_t end = kind == 3 ? below(6) : 5;
            limb = end < 5 ? ends[end] : next();
        }
        return x;
    }

private:
    unsigned long state_;
};

/// FNV-1a over whole words: one number that stands for all results of an operation.
class Digest {
public:
    template <class Word>
    void add(const Word* words, std::size_t n) {
        for (std::size_t i = 0; i < n; ++i)
            value_ = (value_ ^ (unsigned long)(words[i])) * 0x100000001b3;
    }
    unsigned long value() const { return value_; }

private:
    unsigned long value_ = 0xcbf29ce484222325;
};
