/*
 * Holds the numbers of an RSA private key, converts them from and to bytes, and raises numbers to
 * its private exponent. load and generate build a whole Secret, whose constructor makes rings
 * modulo p and q only if the primes fit the rest; secret_ is pointed at it last. power goes by the
 * two primes if those rings exist, and by n and d otherwise. It, modulus and publicKey read
 * secret_ without a test, so they need a key that is set.
 */
#include "rsa/private_key.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <vector>

#include "bignum/division.h"
#include "bignum/modular.h"
#include "common/bytes.h"
#include "common/draw.h"
#include "common/threads.h"
#include "ring/ring.h"
#include "rsa/generate.h"

namespace velkor {

namespace {

/// Whether a w = 1 modulo the prime p less 1.
bool isInverse(const SecretNumber& a, Limb w, const SecretNumber& p) {
    SecretNumber product(a.size() + 1), order = p;
    product[a.size()] = addMul(product, a, w, a.size());
    // No borrow can arise: fits has compared p q with the odd n before it comes here, so p is odd.
    // With p = 11, a = 7 and w = 3 the product 21 leaves 1 modulo 10, which the exclusive or below
    // turns into zero.
    order[0] -= 1;
    SecretNumber rest(p.size());
    divide(nullptr, rest, product, product.size(), order, order.size());
    rest[0] ^= 1;
    return declassify(isZero(rest, rest.size()));
}

/// Whether the primes and what follows from them belong to n, e and d.
bool fits(const RsaNumbers& key) {
    const std::size_t half = key.p.size();
    SecretNumber product(2 * half);
    mul(product, key.p, key.q, half);
    // Has to come first, since the later tests rely on an odd p and q. A key of format 0 ends
    // here: its p and q are still zero, while n is odd.
    if (!equalConstantTime(product.data(), key.n.data(), 2 * half * sizeof(Limb)) ||
        !declassify(isLess(key.qInv, key.p, half)))
        return false;
    mul(product, key.q, key.qInv, half);
    divide(nullptr, product, product, 2 * half, key.p, half);
    product[0] ^= 1;
    // With e = 1 the power is the number itself.
    return declassify(isZero(product, half)) && key.e != 1 && isInverse(key.d, key.e, key.p) &&
           isInverse(key.d, key.e, key.q) && isInverse(key.dP, key.e, key.p) &&
           isInverse(key.dQ, key.e, key.q);
}

/// The lengths in limbs of a modulus from which threads pay: one for each power, two for each.
constexpr std::size_t teamModulus = 32, pairModulus = 112;

/// x = x^e in a ring.
struct Power {
    const Ring& ring;
    const SecretNumber& e;
    SecretNumber& x;
};

/// Computes powers in rings of one length, all at the same time if a team is wanted and pays.
void compute(std::initializer_list<Power> powers, bool team) {
    const Power* const power = powers.begin();
    const std::size_t count = powers.size(), n = power->ring.limbs();
    std::vector<std::unique_ptr<PairPower>> pairs;
    if (team && n >= pairModulus && std::all_of(powers.begin(), powers.end(), [n](const Power& one) {
            return declassify(one.ring.modulus()[n - 1] >> 63 != 0);
        }))
        for (const Power& one : powers)
            pairs.push_back(one.ring.pairPower(one.x));
    const auto arePaired = [&](std::size_t threads) { return !pairs.empty() && threads == 2 * count; };
    // The number of threads that run can differ from the number asked for, so each goes by what it
    // is told. Halves of 32 limbs, from a 4096-bit key, ask for two threads. Halves of 112 limbs
    // ask for four if they can be paired: 0 and 1 share the first power, 2 and 3 the second. Any
    // other number deals the powers out in turn.
    const std::size_t size = runTeam(
        !team || n < teamModulus ? 1 : count + pairs.size(), [&](std::size_t thread, std::size_t threads) {
            if (arePaired(threads))
                return pairs[thread / 2]->run(thread % 2, power[thread / 2].e, power[thread / 2].e.size());
            for (std::size_t i = thread; i < count; i += threads)
                power[i].ring.power(power[i].x, power[i].x, power[i].e, power[i].e.size());
        });
    for (std::size_t i = 0; arePaired(size) && i < count; ++i)
        pairs[i]->finish(power[i].x);
}

} // namespace

struct RsaPrivateKey::Secret {
    /// key.n is odd and above 1.
    explicit Secret(RsaNumbers&& key) : numbers(std::move(key)), ring(numbers.n, numbers.n.size()) {
        if (fits(numbers)) {
            ringP.emplace(numbers.p, numbers.p.size());
            ringQ.emplace(numbers.q, numbers.q.size());
        }
    }

    RsaNumbers numbers;
    Ring ring;
    std::optional<Ring> ringP, ringQ; ///< of a key whose primes can be relied on
};

const Limb* RsaPrivateKey::modulus() const { return secret_->ring.modulus(); }

RsaPublicKey RsaPrivateKey::publicKey() const {
    SecretNumber e(bits / 64);
    e[0] = publicExponent;
    RsaPublicKey key(bits);
    key.set(secret_->numbers.n, e);
    return key;
}

int RsaPrivateKey::load(const void* data, std::size_t len, bool check, unsigned format) {
    if (!data)
        return ErrNullPointer;
    if (format > 1)
        return ErrBadFormat;
    const std::size_t fields = format == 0 ? 2 : 7, exponentBytes = format == 0 ? 0 : 4;
    if (len < exponentBytes || len > fields * bits / 8 + exponentBytes)
        return ErrBadLength;
    // Shorter input makes narrower fields, and bytes left over by the division are ignored. For
    // 2048 bits, format 1 has at most 7 * 256 + 4 = 1796 bytes.
    const std::size_t width = (len - exponentBytes) / fields;
    auto from = static_cast<const unsigned char*>(data);
    const auto read = [&](SecretNumber& x, std::size_t size) {
        memcpy(x.data(), from, size);
        from += width;
    };
    RsaNumbers key(bits);
    read(key.n, width);
    memcpy(&key.e, from, exponentBytes);
    from += exponentBytes;
    read(key.d, width);
    // from moves on by the full width, which skips the upper half unread. Rounding up cannot
    // overrun p, as width is at most bits / 8, an even number.
    if (format == 1)
        for (SecretNumber* x : {&key.p, &key.q, &key.dP, &key.dQ, &key.qInv})
            read(*x, (width + 1) / 2);
    // d is odd in every RSA key, as it has an inverse modulo the even p - 1. An odd n above 1 is
    // what Secret needs.
    if (declassify(key.d[0] % 2 == 0) || key.n[0] % 2 == 0 || bitLength(key.n, key.n.size()) < 2)
        return ErrBadPrivateKey;
    const Limb e = key.e;
    auto secret = std::make_shared<const Secret>(std::move(key));
    // Without check, a key whose primes do not fit is still accepted, and power then works with n
    // and d alone.
    if (check && format == 1 && !secret->ringP)
        return ErrBadPrivateKey;
    secret_ = std::move(secret);
    publicExponent = e;
    return Ok;
}

int RsaPrivateKey::save(void* out, std::size_t& len, unsigned format) const {
    if (format > 1)
        return ErrBadFormat;
    const std::size_t width = bits / 8, size = format == 0 ? 2 * width : 7 * width + 4;
    if (out && !secret_)
        return ErrNoKey;
    if (!out || len < size) {
        len = size;
        return out ? ErrBadLength : ErrNullPointer;
    }
    const RsaNumbers& key = secret_->numbers;
    if (format == 1 && publicExponent >> 32 != 0)
        return ErrBadLength;
    if (format == 1 && declassify(isZero(key.p, key.p.size())))
        return ErrZeroValue;
    auto to = static_cast<unsigned char*>(out);
    memset(to, 0, size);
    const auto write = [&](const SecretNumber& x) {
        memcpy(to, x.data(), x.size() * sizeof(Limb));
        to += width;
    };
    write(key.n);
    if (format == 1) {
        store(to, static_cast<std::uint32_t>(publicExponent));
        to += 4;
    }
    write(key.d);
    if (format == 1)
        for (const SecretNumber* x : {&key.p, &key.q, &key.dP, &key.dQ, &key.qInv})
            write(*x);
    len = size;
    return Ok;
}

int RsaPrivateKey::generate(IRNG* rng, unsigned parallelType) {
    if (!isReady(rng))
        return ErrNotInitialised;
    if (publicExponent == 1 || (publicExponent != 0 && publicExponent % 2 == 0))
        return ErrBadParamValue;
    // Dropped before anything is drawn; copies of this object keep the old key.
    secret_ = nullptr;
    RsaNumbers key(bits);
    key.e = publicExponent;
    if (const int code = generateKey(rng, parallelType, key))
        return code;
    const Limb e = key.e;
    secret_ = std::make_shared<const Secret>(std::move(key));
    publicExponent = e;
    return Ok;
}

bool RsaPrivateKey::power(Limb* r, const Limb* a, bool team) const {
    const RsaNumbers& key = secret_->numbers;
    const Ring& ring = secret_->ring;
    const std::optional<Ring>&ringP = secret_->ringP, &ringQ = secret_->ringQ;
    const std::size_t n = key.n.size(), half = n / 2;
    SecretNumber m(n);
    if (ringP) {
        // One wrong half would give away the primes, and powers by a wrong modulus the exponent.
        const auto isConfirmed = [&] {
            SecretNumber back(n);
            ring.powerPublic(back, m, &key.e, 1);
            return equalConstantTime(back.data(), a, n * sizeof(Limb));
        };
        // By the Chinese remainder theorem (RFC 8017, 5.1.2): r = m2 + q h, h = (m1 - m2)/q mod p.
        SecretNumber m1(half), m2(half), h(half);
        ringP->reduce(m1, a, n);
        ringQ->reduce(m2, a, n);
        compute({{*ringP, key.dP, m1}, {*ringQ, key.dQ, m2}}, team);
        // m2 is below q but may exceed p, and subMod works on numbers below p. With p = 11, q = 7,
        // d = 13 and a = 2, m1 = 8 and m2 = 2 give h = 6 * 8 mod 11 = 4 and m = 2 + 7 * 4 = 30,
        // which is 2^13 mod 77.
        ringP->reduce(h, m2, half);
        subMod(h, m1, h, key.p, half);
        ringP->mul(h, h, key.qInv);
        mul(m, h, key.q, half);
        // No carry leaves the top: q h + m2 is at most q (p - 1) + q - 1 = n - 1.
        addWord(m + half, m + half, add(m, m, m2, half), half);
        if (!isConfirmed()) {
            ring.power(m, a, key.d, n);
            if (!isConfirmed())
                return false;
        }
    } else {
        memcpy(m.data(), a, n * sizeof(Limb));
        compute({{ring, key.d, m}}, team);
    }
    // Written last, so that r may be the array of a, which isConfirmed still reads before this.
    memcpy(r, m.data(), n * sizeof(Limb));
    return true;
}

} // namespace velkor
