/*
 * Tests Shamir secret sharing: a secret becomes the constant term of a polynomial modulo a prime,
 * and n shares are made of which k restore it. A sharing object gets its prime, then Init draws
 * the random coefficients, and Split writes the shares into a set of equal records. A separate
 * recovery object, made from the sharing, gets its own Init and reads such a set. The helpers
 * newSharing, split and recover wrap this path, and the tests vary the prime, the sizes, the
 * generator and the choice of shares. Numbers are passed lowest byte first unless a format says
 * otherwise.
 */
#include <algorithm>
#include <cstring>

#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

// The bit lengths of the built-in primes, in rising order. EverySize looks at the next entry to
// predict how a length is rounded up.
constexpr std::size_t allBits[] = {129, 257, 513, 1025, 2049, 3073, 4097, 5121, 6145, 7169, 8193};
// 2^255 - 19 with the lowest byte first: ed, thirty bytes ff, 7f.
const Bytes prime25519 = fromHex("ed" + std::string(60, 'f') + "7f");

// Without a prime the sharing keeps the built-in one for its size. EXPECT is used since ASSERT
// can't leave a function that returns a value.
Handle<ISecretSharding> newSharing(std::size_t bits, IRNG* rng, const Bytes& prime = {}) {
    Handle<ISecretSharding> sharing;
    EXPECT_EQ(createSecretShardingCtx(sharingId(alg::SHAMIR), rng, bits, sharing.out()), Ok);
    // Format 1 means lowest byte first, format 0 the opposite.
    if (!prime.empty()) {
        EXPECT_EQ(sharing->SetSpecParam(0, prime.data(), prime.size(), 1), Ok);
    }
    return sharing;
}

// A template, because sharing and recovery both create sets, and the set has to fit the object
// that reads or fills it.
template <class Scheme>
Handle<IChunks> newSet(Scheme& scheme) {
    Handle<IChunks> chunks;
    EXPECT_EQ(scheme.CreateSecretChunks(chunks.out()), Ok);
    return chunks;
}

Bytes record(const IChunks& chunks, std::size_t i) {
    Bytes out(chunks.GetChunkByteSize());
    std::size_t len = out.size();
    EXPECT_EQ(chunks.Get(i, out.data(), len), Ok);
    return out;
}

/// The shares of a secret.
std::vector<Bytes> split(ISecretSharding& sharing, const Bytes& secret) {
    // The set is made here, after the caller's Init, because its number of places is fixed by that
    // call: before Init it has none.
    const auto chunks = newSet(sharing);
    EXPECT_EQ(sharing.Split(secret.data(), secret.size(), chunks.get()), Ok);
    std::vector<Bytes> shares;
    for (std::size_t i = 0; i < chunks->Count(); ++i)
        shares.push_back(record(*chunks, i));
    return shares;
}

/// What the shares restore, given the numbers of Init.
int recover(ISecretSharding& sharing, std::size_t n, const std::vector<Bytes>& shares, Bytes& secret) {
    Handle<ISecretRecovery> recovery;
    EXPECT_EQ(sharing.GetSecretRecovery(recovery.out()), Ok);
    // The threshold is the number of shares at hand, not the k of the split. With too few shares
    // recovery therefore succeeds and gives a wrong secret, which the tests rely on.
    EXPECT_EQ(recovery->Init(n, shares.size()), Ok);
    const auto chunks = newSet(*recovery);
    for (std::size_t i = 0; i < shares.size(); ++i)
        EXPECT_EQ(chunks->Set(i, shares[i].data(), shares[i].size()), Ok);
    // A record holds 8 bytes and two values as long as the prime: 74 bytes for a prime of 257
    // bits, (74 - 8) / 2 = 33.
    std::size_t len = (chunks->GetChunkByteSize() - 8) / 2;
    // The filling shows afterwards whether the buffer was written. After an error it keeps its
    // full length, so that callers can compare it with the same filling.
    secret.assign(len, 0xEE);
    const int code = recovery->Recover(chunks.get(), secret.data(), len);
    if (code == Ok) {
        // Recover shortens len to the length of the secret, but must clear the rest of the buffer
        // as well.
        EXPECT_EQ(std::count(secret.begin() + long(len), secret.end(), 0), long(secret.size() - len));
        secret.resize(len);
    }
    return code;
}

} // namespace

TEST(Sharing, Vectors) {
    for (const Vector& vector : readVectors("sharing.vec")) {
        SCOPED_TRACE(vector.where);
        // The recorded random bytes make the coefficients, and so the shares, repeatable.
        const auto rng = fixedData(vector.bytes("random"));
        const std::size_t n = vector.number("n"), k = vector.number("k");
        const auto sharing = newSharing(vector.number("bits"), rng.get(), vector.bytes("own"));
        ASSERT_EQ(sharing->Init(n, k), Ok);
        auto shares = split(*sharing, vector.bytes("secret"));
        ASSERT_EQ(shares.size(), n);
        for (std::size_t i = 0; i < n; ++i)
            EXPECT_EQ(toHex(shares[i]), vector.text("share" + std::to_string(i + 1)));
        // Keeps the last k shares: of five with k = 3 the third to the fifth. They then stand at
        // places 0 to 2, which shows that a share is known by the number inside it and not by its
        // place.
        shares.erase(shares.begin(), shares.end() - long(k));
        Bytes secret;
        ASSERT_EQ(recover(*sharing, n, shares, secret), Ok);
        EXPECT_EQ(toHex(secret), vector.text("secret"));
    }
}

TEST(Sharing, AnySharesRestoreTheSecret) {
    TestGenerator rng;
    Bytes secret(15), restored;
    // The empty entry stands for the built-in prime.
    for (const Bytes& prime : {Bytes(), prime25519})
        for (std::size_t n = 2; n <= 6; ++n)
            for (std::size_t k = 1; k < n; ++k) {
                const auto sharing = newSharing(prime.empty() ? 128 : 256, &rng, prime);
                ASSERT_EQ(sharing->Init(n, k), Ok);
                rng.GetBuf(secret.data(), secret.size());
                // Keeps the top byte from being zero. Recovery gives the length of the number, so
                // a secret with zero bytes at its top would come back shorter and not compare
                // equal.
                secret.back() |= 1;
                const auto all = split(*sharing, secret);
                // Each bit of chosen stands for one share: 6 takes the second and the third.
                for (unsigned chosen = 1; chosen < 1u << n; ++chosen) {
                    std::vector<Bytes> some;
                    // The insert position mixes the order. For chosen = 6, share 1 goes to place
                    // 0, then share 2 to 14 % 2 = 0, in front of it.
                    for (std::size_t i = 0; i < n; ++i)
                        if (chosen >> i & 1)
                            some.insert(some.begin() + long(i * 7 % (some.size() + 1)), all[i]);
                    // recover passes the number of shares as the threshold, and a threshold equal
                    // to n ends Init of a sharing in an assertion, as the last test here shows.
                    if (some.size() >= n)
                        continue;
                    // Fewer than k shares are no error: the result is just another number, so the
                    // comparison decides.
                    ASSERT_EQ(recover(*sharing, n, some, restored), Ok);
                    ASSERT_EQ(restored == secret, some.size() >= k) << k << " of " << n << ": " << chosen;
                }
            }
}

TEST(Sharing, EverySize) {
    TestGenerator rng;
    for (std::size_t i = 0; i < std::size(allBits); ++i) {
        const std::size_t bits = allBits[i], size = bits / 8 + 1;
        SCOPED_TRACE(bits);
        // A length is rounded up to the next entry: 256 and 257 give 257, 258 gives 513, and 8194
        // is above the largest and gives 0.
        EXPECT_EQ(selectSSSBitLength(bits), bits);
        EXPECT_EQ(selectSSSBitLength(bits - 1), bits);
        EXPECT_EQ(selectSSSBitLength(bits + 1), i == 10 ? 0 : allBits[i + 1]);
        const auto sharing = newSharing(bits - 1, &rng);
        // A prime of exactly this length.
        Bytes prime(size), secret(size - 1), restored;
        std::size_t len = size;
        unsigned flags = 0;
        ASSERT_EQ(sharing->GetSpecParam(0, prime.data(), len, flags), Ok);
        // The lengths are multiples of 8 plus one, so a prime of this length has just the lowest
        // bit in its top byte. A secret one byte shorter is always below it.
        EXPECT_EQ(prime.back(), 1);
        ASSERT_EQ(sharing->Init(20, 7), Ok);
        rng.GetBuf(secret.data(), secret.size());
        secret.back() |= 1;
        auto shares = split(*sharing, secret);
        // Any seven of the twenty shares have to do, in any order.
        std::shuffle(shares.begin(), shares.end(), rng.engine);
        shares.resize(7);
        ASSERT_EQ(recover(*sharing, 20, shares, restored), Ok);
        EXPECT_EQ(restored, secret);
        // The largest secret, with zeros after; the prime itself is none.
        --prime[0];
        const auto largest = split(*sharing, prime);
        ASSERT_EQ(recover(*sharing, 20, {largest.begin(), largest.begin() + 7}, restored), Ok);
        EXPECT_EQ(restored, prime);
        ++prime[0];
        EXPECT_EQ(sharing->Split(prime.data(), size, newSet(*sharing).get()), ErrBadLength);
    }
    // The table of built-in primes ends with a null after eleven entries, as many as allBits has.
    // A new size there needs an entry in allBits.
    EXPECT_EQ(g_sLargeModules[11], nullptr);
}

TEST(Sharing, SharesThatDontBelongTogether) {
    TestGenerator rng;
    const auto sharing = newSharing(256, &rng), other = newSharing(256, &rng, prime25519);
    ASSERT_EQ(sharing->Init(3, 2), Ok);
    ASSERT_EQ(other->Init(3, 2), Ok);
    const Bytes secret(31, 7);
    const auto shares = split(*sharing, secret), others = split(*other, secret);
    Bytes restored;
    const Bytes untouched(33, 0xEE);
    // Two equal share numbers leave no line through two points: their difference, by which the
    // interpolation divides, is zero.
    EXPECT_EQ(recover(*sharing, 3, {shares[1], shares[1]}, restored), ErrOutOfRange);
    EXPECT_EQ(restored, untouched);
    EXPECT_EQ(recover(*sharing, 3, {shares[0], others[1]}, restored), ErrOutOfRange);
    EXPECT_EQ(restored, untouched);
    // A place that was never filled.
    EXPECT_EQ(recover(*sharing, 3, {shares[0], Bytes(74)}, restored), ErrOutOfRange);
    // Modulo 11, and with a threshold of 1 the polynomial is the secret alone, so one share
    // restores it.
    const auto small = newSharing(256, &rng, {11});
    ASSERT_EQ(small->Init(3, 1), Ok);
    // Unlike the errors above, a restored zero does write the buffer: it is all zeros, not the
    // filling.
    EXPECT_EQ(recover(*small, 3, {split(*small, {0})[0]}, restored), ErrZeroValue);
    EXPECT_EQ(restored, Bytes(33));
    auto zero = split(*small, {5})[0];
    // The first byte belongs to the share number. 11 is 0 modulo 11, and at 0 the polynomial has
    // the secret itself.
    zero[0] = 11;
    EXPECT_EQ(recover(*small, 3, {zero}, restored), ErrOutOfRange) << "the number is zero modulo the prime";

    Handle<ISecretRecovery> recovery;
    ASSERT_EQ(sharing->GetSecretRecovery(recovery.out()), Ok);
    std::size_t len = 33;
    const auto chunks = newSet(*sharing);
    EXPECT_EQ(recovery->Recover(chunks.get(), restored.data(), len), ErrNotInitialised);
    EXPECT_EQ(recovery->Init(3, 0), ErrOutOfRange);
    // The set was made for three shares, so it can't supply the four that this threshold asks for.
    ASSERT_EQ(recovery->Init(5, 4), Ok);
    EXPECT_EQ(recovery->Recover(chunks.get(), restored.data(), len), ErrOutOfRange) << "too few places";
    ASSERT_EQ(recovery->Init(3, 2), Ok);
    // Records for these sizes have 42 and 138 bytes, while the recovery and the set here work with
    // 74.
    for (const std::size_t bits : {128, 512}) {
        const auto foreign = newSharing(bits, &rng);
        ASSERT_EQ(foreign->Init(3, 2), Ok);
        EXPECT_EQ(recovery->Recover(newSet(*foreign).get(), restored.data(), len), ErrBadLength);
        EXPECT_EQ(foreign->Split(secret.data(), 16, chunks.get()), ErrBadLength);
    }
    for (std::size_t i = 0; i < 2; ++i)
        ASSERT_EQ(chunks->Set(i, shares[i].data(), 74), Ok);
    restored = untouched;
    // With a null pointer the call gives the largest length a secret can have, though no buffer
    // was offered.
    len = 0;
    EXPECT_EQ(recovery->Recover(chunks.get(), nullptr, len), ErrNullPointer);
    EXPECT_EQ(len, 33u);
    // The capacity must be enough for the secret of 31 bytes, but not more than the 33 of the
    // prime. Too much is answered with the upper bound, too little with the length needed. The
    // success stands last because it overwrites the filling that the others are compared with.
    const struct {
        std::size_t capacity;
        int code;
        std::size_t len;
    } cases[] = {{34, ErrBadLength, 33}, {30, ErrBadLength, 31}, {31, Ok, 31}};
    for (const auto& c : cases) {
        len = c.capacity;
        EXPECT_EQ(recovery->Recover(chunks.get(), restored.data(), len), c.code);
        EXPECT_EQ(len, c.len);
        EXPECT_EQ(restored == untouched, c.code != Ok);
    }
}

TEST(Sharing, RecordsOfOneSize) {
    TestGenerator rng;
    const auto sharing = newSharing(256, &rng);
    EXPECT_EQ(newSet(*sharing)->Count(), 0u);
    ASSERT_EQ(sharing->Init(3, 2), Ok);
    const auto chunks = newSet(*sharing);
    const Bytes share(80, 0xFF);
    // The one accepted length comes last: until then the record must read as zeros, which shows
    // that a refused Set writes nothing.
    for (const auto& [len, code] :
         {std::pair(75u, ErrBadLength), std::pair(73u, ErrZeroValue), std::pair(72u, ErrBadLength),
          std::pair(0u, ErrBadLength), std::pair(74u, Ok)}) {
        EXPECT_EQ(chunks->Set(2, share.data(), len), code);
        EXPECT_EQ(record(*chunks, 2), Bytes(74, code == Ok ? 0xFF : 0));
    }
    EXPECT_EQ(chunks->Set(2, nullptr, 74), ErrNullPointer);
    EXPECT_EQ(chunks->Set(3, share.data(), 74), ErrOutOfRange);
    Bytes out(80);
    // The length of a record is reported in all four cases, also with the errors. Again the
    // success is last, since out has to stay untouched before it.
    for (const auto& [index, buffer, capacity, code] :
         {std::tuple(3u, out.data(), 80u, ErrOutOfRange),
          std::tuple(2u, (unsigned char*)nullptr, 0u, ErrNullPointer),
          std::tuple(2u, out.data(), 73u, ErrBadLength), std::tuple(2u, out.data(), 80u, Ok)}) {
        std::size_t len = capacity;
        EXPECT_EQ(chunks->Get(index, buffer, len), code);
        EXPECT_EQ(len, 74u);
        EXPECT_EQ(out[73], code == Ok ? 0xFF : 0);
    }
    // The buffer had room for 80 bytes, yet nothing behind the record was written.
    EXPECT_EQ(out[74], 0);
}

TEST(Sharing, NoShareWithoutRandomNumbers) {
    const Bytes secret(16, 5);
    // Enough for one coefficient and most of the next.
    const Bytes random(33, 9);
    const auto rng = fixedData(random);
    const auto sharing = newSharing(128, rng.get());
    EXPECT_NE(sharing->Init(4, 3), Ok);
    EXPECT_EQ(newSet(*sharing)->Count(), 0u);
    EXPECT_EQ(sharing->Split(secret.data(), 16, newSet(*sharing).get()), ErrNotInitialised);
    // A later failure leaves the polynomial as it was.
    ASSERT_EQ(rng->Init(random.data(), random.size()), Ok);
    ASSERT_EQ(sharing->Init(3, 2), Ok);
    const auto before = split(*sharing, secret);
    EXPECT_NE(sharing->Init(5, 4), Ok);
    // Equal shares are possible because Split itself draws no random numbers: the coefficients
    // stay from one Init to the next.
    EXPECT_EQ(split(*sharing, secret), before);
    // A success does not, else a share of each would tell the difference of two secrets.
    ASSERT_EQ(rng->Init(Bytes(17, 8).data(), 17), Ok);
    ASSERT_EQ(sharing->Init(3, 2), Ok);
    EXPECT_NE(split(*sharing, secret), before);

    TestGenerator broken;
    broken.zeros = true;
    EXPECT_EQ(newSharing(128, &broken)->Init(3, 2), ErrNotInitialised);
    // Reports success but gives just ones, a number that is not below the prime. Init has to end
    // with an error and not draw forever.
    struct : TestGenerator {
        int GetBuf(void* out, std::size_t len) override { return memset(out, 0xFF, len), 0; }
    } stuck;
    EXPECT_EQ(newSharing(128, &stuck)->Init(3, 2), ErrNotInitialised);

    // A threshold of 1 needs no random coefficient, so it works without a generator; each share
    // alone then gives the secret. The range of k is checked before the generator.
    const auto without = newSharing(128, nullptr);
    EXPECT_EQ(without->Init(3, 2), ErrNotInitialised);
    EXPECT_EQ(without->Init(3, 0), ErrOutOfRange);
    ASSERT_EQ(without->Init(3, 1), Ok);
    Bytes restored;
    ASSERT_EQ(recover(*without, 3, {split(*without, secret)[2]}, restored), Ok);
    EXPECT_EQ(restored, secret);
}

TEST(Sharing, PrimesOfTheCaller) {
    TestGenerator rng;
    const auto sharing = newSharing(256, &rng);
    Bytes longest(80), big(prime25519.rbegin(), prime25519.rend());
    // 2^264 + 1, a number longer than the 257 bits this sharing can hold, although 80 bytes are an
    // accepted length for the parameter.
    longest[33] = longest[0] = 1;
    // No prime at all, 1, the even number 256, the too long number, and 7 with seven shares, where
    // the seventh would have the number 0 modulo 7.
    for (const auto& [prime, n] : {std::pair(Bytes(), 3), std::pair(Bytes{1}, 3), std::pair(Bytes{0, 1}, 3),
                                   std::pair(longest, 3), std::pair(Bytes{7}, 7)}) {
        // Setting the parameter accepts these values; it is Init, of the sharing and of the
        // recovery alike, that refuses them. Clearing it first keeps one case from leaning on the
        // one before.
        ASSERT_EQ(sharing->SetSpecParam(0, longest.data(), 0, 0), Ok);
        ASSERT_EQ(sharing->SetSpecParam(0, prime.empty() ? longest.data() : prime.data(), prime.size(), 1),
                  Ok);
        EXPECT_EQ(sharing->Init(std::size_t(n), 2), ErrOutOfRange) << toHex(prime);
        Handle<ISecretRecovery> recovery;
        ASSERT_EQ(sharing->GetSecretRecovery(recovery.out()), Ok);
        EXPECT_EQ(recovery->Init(std::size_t(n), 2), ErrOutOfRange) << toHex(prime);
    }
    ASSERT_EQ(sharing->SetSpecParam(0, big.data(), 32, 0), Ok);
    // The prime is far larger than 2^32, so it is the number of shares itself that is limited.
    EXPECT_EQ(sharing->Init(1ul << 32, 2), ErrOutOfRange);
    ASSERT_EQ(sharing->Init(3, 2), Ok);
    const Bytes secret(9, 1);
    const auto chunks = newSet(*sharing);
    // The same prime once more changes nothing; another one needs a new polynomial.
    ASSERT_EQ(sharing->SetSpecParam(0, prime25519.data(), 32, 1), Ok);
    EXPECT_EQ(sharing->Split(secret.data(), 9, chunks.get()), Ok);
    EXPECT_EQ(sharing->Split(Bytes(81).data(), 81, chunks.get()), ErrBadLength);
    // The reversed bytes read in format 1 are a different number, so the coefficients no longer
    // fit and Split asks for a new Init.
    ASSERT_EQ(sharing->SetSpecParam(0, big.data(), 32, 1), Ok);
    EXPECT_EQ(sharing->Split(secret.data(), 9, chunks.get()), ErrNotInitialised);

    EXPECT_EQ(sharing->SetSpecParam(1, big.data(), 32, 1), ErrUnknownParam);
    EXPECT_EQ(sharing->SetSpecParam(0, nullptr, 32, 1), ErrNullPointer);
    EXPECT_EQ(sharing->SetSpecParam(0, big.data(), 32, 2), ErrZeroValue);
    EXPECT_EQ(sharing->SetSpecParam(0, big.data(), 81, 1), ErrBadLength);
}

TEST(Sharing, RefusesWhatItDoesNotOffer) {
    const struct {
        unsigned algId;
        std::size_t bits;
        int code;
    } cases[] = {{0x0C000093, 256, ErrNotOffered},
                 {0x0D000094, 8194, ErrUnknownAlgorithm},
                 {0x0D000093, 8194, ErrBadKeySize}};
    // An address that is never read through. It shows whether the factory wrote to its result: an
    // algorithm it does not offer leaves it alone, the other errors set it to null.
    ISecretSharding* const mark = reinterpret_cast<ISecretSharding*>(1);
    // The last two cases share a size above 8193 and differ in the number, which shows that the
    // algorithm is checked before the size.
    for (const auto& c : cases) {
        ISecretSharding* sharing = mark;
        EXPECT_EQ(createSecretShardingCtx(c.algId, nullptr, c.bits, &sharing), c.code);
        EXPECT_EQ(sharing, c.code == ErrNotOffered ? mark : nullptr);
    }
    const auto sharing = newSharing(0, nullptr);
    // n = k stops the process and gives no error code, so gtest runs the call in a child process
    // and looks for the text of the assertion.
    EXPECT_DEATH(sharing->Init(3, 3), "nN > nK");
}
