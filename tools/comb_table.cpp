// Prints the bytes of a stored table of multiples of a base point:
//   comb_table TABLE BITS A B X Y P
// TABLE is that of velkor/params.h, B the d of an Edwards curve. B, X, Y and P are hexadecimal.

#include <iostream>
#include <string>
#include <vector>

#include "curve/binary_core.h"
#include "curve/edwards_core.h"
#include "curve/prime_core.h"
#include "field/binary_field.h"
#include "field/field25519.h"
#include "field/field448.h"
#include "field/montgomery_field.h"

using namespace velkor;

namespace {

// Limbs run lowest first and fill from the last digit backwards: the 17th digit from the end lands
// in the lowest 4 bits of limb[1]. At most 256 digits fit, and a 0x prefix makes std::stoul throw.
struct Number {
    Limb limb[16] = {};

    Number() = default;
    explicit Number(const std::string& hex) {
        for (std::size_t i = 0; i < hex.size(); ++i)
            limb[i / 16] |= std::stoul(hex.substr(hex.size() - 1 - i, 1), nullptr, 16) << i % 16 * 4;
    }
};

/// For every set v of the 8 teeth of Comb but the empty one, and for each of its 4 blocks, a point.
template <CurveCore Core>
void print(const Core& core, std::size_t N, const Number& x, const Number& y) {
    constexpr std::size_t teeth = 8, blocks = 4;
    // Set v of block j sits at v * 4 + j, so sum[22] joins teeth 0 and 2 of block 2.
    std::vector<typename Core::Point> sum(blocks << teeth);
    typename Core::Point power;
    typename Core::Flat flat;
    core.load(flat, x.limb, y.limb);
    core.lift(power, flat);
    for (std::size_t j = 0; j < blocks; ++j)
        core.neutral(sum[j]);
    for (std::size_t tooth = blocks; tooth < sum.size(); tooth *= 2)
        for (std::size_t j = 0; j < blocks; ++j) {
            // Sets without this tooth are already complete, so adding power to each gives its
            // partner with the tooth.
            for (std::size_t v = 0; v < tooth; v += blocks)
                core.add(sum[tooth + v + j], sum[v + j], power);
            // The doubling carries on across blocks and teeth, so tooth t of block j is 2^((4t +
            // j)(N / 32 + 1)) times the base point. For N = 256 each step is 9 doublings, and 32
            // steps span 288 bits.
            for (std::size_t column = 0; column < N / 32 + 1; ++column)
                core.dbl(power, power);
        }
    // Starts past the neutral sums of the empty set; coordinates go out lowest byte first, 33
    // bytes each for N = 257.
    for (std::size_t i = blocks; i < sum.size(); ++i) {
        Number coordinate[2];
        core.flatten(&flat, &sum[i], 1);
        core.store(coordinate[0].limb, coordinate[1].limb, flat);
        for (const Number& number : coordinate)
            for (std::size_t k = 0; k < (N + 7) / 8; ++k)
                std::cout << (number.limb[k / 8] >> k % 8 * 8 & 0xFF) << ',';
        std::cout << '\n';
    }
}

template <std::size_t n>
auto binaryCurve(const Number& f, int a, const Number& b) {
    using Field = BinaryField<AnyPolynomial<n>>;
    return BinaryCurveCore<Field>(Field(AnyPolynomial<n>(f.limb)), a != 0, b.limb);
}

template <std::size_t n>
auto primeCurve(const Number& p, int a) {
    Number reduced = p;
    // A negative a becomes p + a, as -3 with p = 23 gives 20. Nothing carries or borrows into
    // limb[1], so limb[0] must absorb the change.
    reduced.limb[0] += Limb(long(a));
    return PrimeCurveCore<MontgomeryField<n>>(MontgomeryField<n>(p.limb), reduced.limb);
}

} // namespace

int main(int, char** argv) {
    // Name and bit count together choose the core and its limb count: 5 limbs hold 320 bits,
    // enough for 257 and 283.
    const std::string curve = std::string(argv[1]) + ' ' + argv[2];
    const std::size_t N = std::stoul(argv[2]);
    const int a = std::stoi(argv[3]);
    const Number b(argv[4]), x(argv[5]), y(argv[6]), p(argv[7]);
    if (curve == "DSTU4145 257" || curve == "FIPS1863F2m 283")
        print(binaryCurve<5>(p, a, b), N, x, y);
    else if (curve == "DSTU4145 431")
        print(binaryCurve<7>(p, a, b), N, x, y);
    else if (curve == "FIPS1863F2m 571")
        print(binaryCurve<9>(p, a, b), N, x, y);
    else if (curve == "FIPS1863Fp 256")
        print(primeCurve<4>(p, a), N, x, y);
    else if (curve == "FIPS1863Fp 521")
        print(primeCurve<9>(p, a), N, x, y);
    else if (curve == "RFC8032 255")
        print(EdwardsCore<Field25519, -1>({}, b.limb), N, x, y);
    else if (curve == "RFC8032 448")
        print(EdwardsCore<Field448, 1>({}, b.limb), N, x, y);
    else {
        std::cerr << "comb_table does not know the curve " << curve << '\n';
        return 1;
    }
}
