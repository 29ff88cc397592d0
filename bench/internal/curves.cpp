/*
 * Times the point arithmetic beneath signatures and key agreement, curve by curve. registered
 * builds each curve from an entry of a parameter table, and add enters one benchmark for each
 * operation on it.
 */
#include <benchmark/benchmark.h>

#include "named_curves.h"

namespace {

/// What signatures and key agreement are made of, on one curve.
template <std::size_t N, class Point>
void add(const std::string& name, const NamedCurve<N, Point>& c) {
    const auto measure = [&name](const char* what, auto run) {
        // run is stored by copy and the lambda is mutable, because steps update their own R from
        // pass to pass.
        benchmark::RegisterBenchmark((name + "/" + what).c_str(), [run](benchmark::State& state) mutable {
            for (auto _ : state)
                run();
        });
    };
    // Shared ownership lets the stored steps use one table after add has returned, without copying
    // it.
    const auto comb = std::make_shared<const TAdditiveGroup<N, Point>>(c.group(true));
    // Both scalars start from the order and change one word each, so they stay long but differ.
    auto k = c.n, u = k;
    k[0] ^= 0x5DEECE66D;
    u[1] ^= 0x2545F4914;
    auto R = c.G;
    measure("check", [=] { benchmark::DoNotOptimize(c.curve->check(c.G)); });
    measure("restore", [=]() mutable { c.curve->restore(c.G.x, R, 2); });
    measure("add", [=]() mutable { c.curve->add(R, c.G, R); });
    measure("multiply-base", [=]() mutable { comb->mul(k, R); });
    measure("multiply", [=]() mutable { c.curve->mul(R, k, R); });
    measure("multiply-add-public", [=]() mutable { comb->mulAddPublic(u, R, k, R); });
    measure("make-table", [=] { c.group(true); });
    // Only curves with a stored table have a load to compare with make-table.
    if (c.stored)
        measure("load-table", [=] { c.group(true, true); });
}

const bool registered = [] {
    add("P-192", primeCurve<192>(g_aFIPS1863FpSystemParams[0]));
    add("P-256", primeCurve<256>(g_aFIPS1863FpSystemParams[2]));
    add("P-384", primeCurve<384>(g_aFIPS1863FpSystemParams[3]));
    add("P-521", primeCurve<521>(g_aFIPS1863FpSystemParams[4]));
    add("BrainpoolT-256", primeCurve<256>(g_aRFC5639FpTSystemParams[3]));
    add("DSTU4145-257", binaryCurve<257>(g_aDSTU4145SystemParams[6]));
    add("DSTU4145-431", binaryCurve<431>(g_aDSTU4145SystemParams[9]));
    add("B-571", binaryCurve<571>(g_aFIPS1863F2mSystemParams[4]));
    add("edwards25519", edwardsCurve<255>(g_aRFC8032EdCSystemParams[0]));
    add("edwards448", edwardsCurve<448>(g_aRFC8032EdCSystemParams[1]));
    return true;
}();

} // namespace
