#pragma once

#include <concepts>
#include <cstddef>

namespace velkor {

/// Key lengths in bits: min to max in steps of step, 0 for a single length.
struct KeyBits {
    std::size_t min, max, step;
};

/// What every cipher core offers, block and stream ciphers alike. A new core holds the zero key; copying
/// copies the key; the destructor wipes it.
template <class C>
concept CipherCore = requires(C core, const C keyed, const void* in, void* out, std::size_t n, unsigned u) {
    { C::blockSize } -> std::convertible_to<std::size_t>; ///< bytes
    { C::keyBits } -> std::convertible_to<KeyBits>;       ///< what GetKeyBitLens reports
    { keyed.keySize() } -> std::same_as<std::size_t>;     ///< bytes
    /// Sets the key for both directions. A refusal (-6 or -9, by cipher) changes nothing. key is never null.
    { core.setKey(in, n) } -> std::same_as<int>;
    /// Forgets the key and returns the parameters that the cipher's objects reset to their defaults.
    {core.clear()};

    /// The settings of ISymCipher and IKeyedDigest over this cipher. The caller has refused numbers from
    /// specParamCount on with -5.
    { C::specParamCount } -> std::convertible_to<unsigned>;
    { core.SetSpecParam(u, in, n, u) } -> std::same_as<int>;
    { core.GetSpecParam(u, out, n, u) } -> std::same_as<int>;
};

/// A block cipher: the base of the modes, the MACs and the generators.
/// encrypt and decrypt take runs of n blocks, each on its own; out may be in. Long runs are the fast way:
/// cores work on several blocks side by side.
template <class C>
concept BlockCipher = CipherCore<C> && requires(const C core, void* out, const void* in, std::size_t n) {
    core.encrypt(out, in, n);
    core.decrypt(out, in, n);
};

/// The fewest blocks to encrypt at once for keystream. A core says more than one where a shorter run would
/// take longer or look up tables by secrets.
template <BlockCipher Core>
constexpr std::size_t shortestRun() {
    if constexpr (requires { Core::shortestRun; })
        return Core::shortestRun;
    else
        return 1;
}

} // namespace velkor
