/*
 * Times field multiplication, squaring and inversion, and Jacobian doubling and addition, over six
 * prime fields. registered picks a field class for each curve; add builds a curve core on it and
 * enters six steps, each of which works on its own copy of one starting point.
 */
#include <benchmark/benchmark.h>

#include "curve/prime_core.h"
#include "field/fips_fields.h"
#include "field/montgomery_field.h"

using namespace velkor;

namespace {

/// Time does not depend on the values, so any numbers serve, and the steps of a run are chained.
template <class Field>
void add(const std::string& name, const Field& field, Limb a) {
    using Core = PrimeCurveCore<Field>;
    const Limb x[Field::limbs] = {3, 1, 4}, y[Field::limbs] = {1, 5, 9};
    Limb coefficient[Field::limbs] = {a};
    // Limb(-3) marks the coefficient -3, which does not fit in a single limb, so the array is
    // built from the modulus. Another value, such as 0 for secp256k1, goes into the lowest limb as
    // it is.
    if (a == Limb(-3)) {
        std::copy(field.modulus().begin(), field.modulus().end(), coefficient);
        coefficient[0] -= 3;
    }
    const Core core(field, coefficient);
    typename Core::Flat flat;
    core.load(flat, x, y);
    typename Core::Point point;
    core.lift(point, flat);
    auto run = [&](const char* operation, auto step) {
        // Copies point and step, as the locals of add no longer exist when the benchmark runs.
        benchmark::RegisterBenchmark((name + "/" + operation).c_str(), [=](benchmark::State& state) {
            auto value = point;
            for (auto _ : state)
                step(value);
            // Once after the loop is enough: the last value depends on each step before it.
            benchmark::DoNotOptimize(value);
        });
    };
    run("coordinate-multiply", [=](auto& p) { field.mul(p.X, p.X, p.Y); });
    run("coordinate-square", [=](auto& p) { field.sqr(p.X, p.X); });
    run("coordinate-invert", [=](auto& p) { field.invert(p.X, p.X); });
    run("jacobian-double", [=](auto& p) { core.dbl(p, p); });
    run("jacobian-add", [=](auto& p) { core.add(p, p, point); });
    run("jacobian-add-flat", [=](auto& p) { core.addFlat(p, p, flat); });
}

const bool registered = [] {
    // Limbs run from lowest to highest.
    const Limb secp256k1[] = {0xfffffffefffffc2f, ~Limb(0), ~Limb(0), ~Limb(0)};
    const Limb brainpoolP384[] = {0x874700133107ec53, 0xacd3a729901d1a71, 0x12b1da197fb71123,
                                  0x152f7109ed5456b4, 0x0f5d6f7e50e641df, 0x8cb91e82a3386d28};
    add("P-224", FieldP224(), Limb(-3));
    add("P-256", FieldP256(), Limb(-3));
    add("P-384", FieldP384(), Limb(-3));
    add("P-521", FieldP521(), Limb(-3));
    add("secp256k1", MontgomeryField<4>(secp256k1), 0);
    add("brainpoolP384", MontgomeryField<6>(brainpoolP384), Limb(-3));
    return true;
}();

} // namespace
