#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>

#include <velkor/random.h>

/// The tests of random output of FIPS 140-1, and a serial test. Bit i of an array is bit i % 8 of byte i / 8.
class VELKOR_API CStatisticalTestSuite {
public:
    /// 0 after the end.
    static bool getBitFromArray(const unsigned char* data, std::size_t len, std::size_t index);
    /// Counts the 1 bits; the result is (zeros - ones)^2 / bits.
    static double MonoBitTest(const unsigned char* data, std::size_t len, std::size_t& ones);
    /// Chi-square statistic of the 16 values of half a byte. 0, or -29 outside 1.03 to 57.4.
    static int PokerTest(const unsigned char* data, std::size_t len, double& statistic,
                         std::uint64_t* counts = nullptr);
    /// Writes 12 counts: the runs of zeros with 1, 2, 3, 4, 5 and more than 5 bits, then those of ones. 0, or
    /// -30 if a count is outside m_nRunLimits.
    static int RunTest(const unsigned char* data, std::size_t len, std::size_t* longest = nullptr,
                       std::uint64_t* counts = nullptr);
    /// Chi-square statistic of the pairs of neighbouring bits.
    static double SerialTest(const unsigned char* data, std::size_t len);

    /// Least and greatest number of runs in 20,000 bits for each of the six lengths. The application may
    /// change them for the whole process.
    static std::uint64_t m_nRunLimits[12];
};

extern "C" {
/// Compares what the library computes with known answers. kind: 0 for the main algorithms, else a number of
/// velkor::alg for that one. Writes a heading and a line for each algorithm, with [Ok] or [Failed] before its
/// name. 0 if all answers were right, -31 if not or if a key agreement has no test, -13 for other numbers,
/// -14 if out is null.
VELKOR_API int baseAlgSelfTest(std::ostream* out, unsigned kind);

/// Tests 2500 bytes that the generator delivers: 0, -28 (number of ones), -29 (half bytes), -30 (runs), or
/// the code with which the generator failed. A sound generator fails about once in 200,000 times.
VELKOR_API int selfTest(IRNG* rng);
/// The same for the first 2500 bytes of a sample; -6 if it is shorter.
VELKOR_API int statTest(const void* sample, std::size_t len);
}
