/*
 * Computes statistics on the bits of a byte sequence, to judge whether it looks random.
 * MonoBitTest and SerialTest return their value and leave the verdict to the caller, while
 * PokerTest and RunTest compare with fixed limits. Bits are numbered from the least significant
 * one of the first byte.
 */
#include <velkor/selftest.h>

#include <algorithm>
#include <bit>

#include <velkor/status.h>

using namespace velkor;

// Lowest and highest count for runs of length 1, 2, 3, 4, 5 and from 6 on, the same for zeros and
// ones. They are absolute and do not scale with the length of the input.
std::uint64_t CStatisticalTestSuite::m_nRunLimits[12] = {2267, 2733, 1079, 1421, 502, 748,
                                                         223,  402,  90,   223,  90,  223};

bool CStatisticalTestSuite::getBitFromArray(const unsigned char* data, std::size_t len, std::size_t index) {
    return index / 8 < len && (data[index / 8] >> index % 8 & 1);
}

double CStatisticalTestSuite::MonoBitTest(const unsigned char* data, std::size_t len, std::size_t& ones) {
    ones = 0;
    for (std::size_t i = 0; i < len; ++i)
        ones += std::size_t(std::popcount(data[i]));
    const double bits = 8.0 * double(len), difference = bits - 2.0 * double(ones);
    return len ? difference * difference / bits : 0;
}

int CStatisticalTestSuite::PokerTest(const unsigned char* data, std::size_t len, double& statistic,
                                     std::uint64_t* counts) {
    std::uint64_t count[16] = {};
    for (std::size_t i = 0; i < len; ++i) {
        ++count[data[i] & 15];
        ++count[data[i] >> 4];
    }
    double squares = 0;
    for (const std::uint64_t n : count)
        squares += double(n) * double(n);
    const double halves = 2.0 * double(len);
    // If each of the 16 values comes twice, there are 32 halves and the result is 16 / 32 * 64 -
    // 32 = 0, which fails as too even. Empty input fails as well.
    statistic = len ? 16 / halves * squares - halves : 0;
    if (counts)
        std::copy_n(count, 16, counts);
    return statistic < 1.03 || statistic > 57.4 ? ErrPokerTest : Ok;
}

int CStatisticalTestSuite::RunTest(const unsigned char* data, std::size_t len, std::size_t* longest,
                                   std::uint64_t* counts) {
    std::uint64_t count[12] = {};
    std::size_t run = 0, max = 0;
    for (std::size_t i = 0; i < 8 * len; ++i) {
        const bool bit = getBitFromArray(data, len, i);
        ++run;
        if (i + 1 < 8 * len && getBitFromArray(data, len, i + 1) == bit)
            continue;
        // Runs of zeros use the places 0 to 5, runs of ones 6 to 11: eight ones in a row count at
        // 6 + 6 - 1 = 11.
        ++count[6 * bit + std::min<std::size_t>(run, 6) - 1];
        max = std::max(max, run);
        run = 0;
    }
    if (longest)
        *longest = max;
    if (counts)
        std::copy_n(count, 12, counts);
    for (int i = 0; i < 12; ++i)
        if (const std::uint64_t* limit = m_nRunLimits + 2 * (i % 6);
            count[i] < limit[0] || count[i] > limit[1])
            return ErrRunsTest;
    return Ok;
}

double CStatisticalTestSuite::SerialTest(const unsigned char* data, std::size_t len) {
    const std::size_t bits = 8 * len;
    double single[2] = {}, pair[4] = {};
    for (std::size_t i = 0; i < bits; ++i) {
        const bool bit = getBitFromArray(data, len, i);
        ++single[bit];
        if (i + 1 < bits)
            ++pair[2 * bit + getBitFromArray(data, len, i + 1)];
    }
    const auto squares = [](const auto& counts) {
        double sum = 0;
        for (const double n : counts)
            sum += n * n;
        return sum;
    };
    // Pairs overlap, so there is one fewer than bits. The byte 0x55 has four pairs 10 and three
    // 01, which gives 4 / 7 * 25 - 2 / 8 * 32 + 1, about 7.29.
    return len ? 4 / double(bits - 1) * squares(pair) - 2 / double(bits) * squares(single) + 1 : 0;
}
