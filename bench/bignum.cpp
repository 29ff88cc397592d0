/*
 * Times multiplication, modular multiplication and modular exponentiation of big numbers from 256
 * to 16384 bits. registered wraps each operation in a lambda that calls run, and run builds the
 * operands with number before the timed loop and destroys them after it.
 */
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

/// A number of the given length with its top and lowest bits set: of 17 bits that is 65537.
static IBigNum* number(std::size_t bits, std::size_t length) {
    IBigNum* x = nullptr;
    if (createBigNum(bits, &x) != Ok)
        abort();
    std::vector<unsigned char> bytes(bits / 8);
    // Only whole 64-bit words below length are filled: 255 bits give 24 bytes, while 17 bits give
    // none, so bits 16 and 0 stand alone.
    for (std::size_t i = 0; i < length / 64 * 8; ++i)
        bytes[i] = static_cast<unsigned char>(i * i * 167 + 13);
    x->Load(bytes.data(), bytes.size());
    x->SetBit(length - 1);
    x->SetBit(0);
    return x;
}

template <class Operation>
static void run(benchmark::State& state, std::size_t bits, std::size_t exponentBits, Operation operation) {
    // a is one bit shorter than m and therefore below the modulus; r only provides room for
    // results.
    IBigNum *const a = number(bits, bits - 1), *const b = number(bits, exponentBits),
                   *const m = number(bits, bits), *const r = number(bits, 1);
    for (auto _ : state)
        operation(*a, *b, *m, *r);
    for (IBigNum* x : {a, b, m, r})
        x->Destroy();
}

static const bool registered = [] {
    for (std::size_t bits : {256, 1024, 2048, 4096, 16384}) {
        const std::string size = '/' + std::to_string(bits);
        auto add = [&](const std::string& name, std::size_t exponentBits, auto operation) {
            // Captures by value, since bits and the operation are gone when the benchmark runs.
            benchmark::RegisterBenchmark((name + size).c_str(), [=](benchmark::State& state) {
                run(state, bits, exponentBits, operation);
            });
        };
        add("BigNum-Mul", bits, [](IBigNum& a, IBigNum& b, IBigNum&, IBigNum& r) { a.Mul(r, b); });
        add("BigNum-MulMod", bits,
            [](IBigNum& a, IBigNum& b, IBigNum& m, IBigNum& r) { a.Mul(r, b), r.Mod(m); });
        auto power = [](IBigNum& a, IBigNum& e, IBigNum& m, IBigNum& r) { a.Pow(r, e, m); };
        add("BigNum-PowShort", 17, power);
        // The full-length exponent is left out at 16384 bits; the 17-bit one is timed at each
        // size.
        if (bits <= 4096)
            add("BigNum-Pow", bits, power);
    }
    return true;
}();
