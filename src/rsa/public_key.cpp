/*
 * Keeps n and e of an RSA public key and raises numbers to e modulo n. load goes through set,
 * which replaces numbers_ only once n has passed its test; power and modulus need a key that is
 * set.
 */
#include "rsa/public_key.h"

#include "common/bytes.h"
#include "ring/ring.h"

namespace velkor {

struct RsaPublicKey::Numbers {
    Ring ring;
    SecretNumber e;
    std::size_t exponentLimbs;
};

const Limb* RsaPublicKey::modulus() const { return numbers_->ring.modulus(); }

int RsaPublicKey::set(const SecretNumber& n, const SecretNumber& e) {
    if (n[0] % 2 == 0 || bitLength(n, n.size()) < 2)
        return ErrOutOfRange;
    // Counting the limbs that e fills spares powerPublic the zero ones above them.
    numbers_ =
        std::make_shared<const Numbers>(Numbers{Ring(n, n.size()), e, limbsFor(bitLength(e, e.size()))});
    return Ok;
}

int RsaPublicKey::load(const void* data, std::size_t len) {
    if (!data)
        return ErrNullPointer;
    if (len > 2 * bits / 8)
        return ErrBadLength;
    SecretNumber n(bits / 64), e(bits / 64);
    // Shorter input is taken as shorter numbers of len / 2 bytes each, with zeros above them; an
    // odd last byte is ignored.
    memcpy(n.data(), data, len / 2);
    memcpy(e.data(), static_cast<const unsigned char*>(data) + len / 2, len / 2);
    return set(n, e);
}

int RsaPublicKey::save(void* out, std::size_t& len) const {
    if (out && !isSet())
        return ErrNoKey;
    const std::size_t half = bits / 8;
    if (!out || len < 2 * half) {
        len = 2 * half;
        return out ? ErrBadLength : ErrNullPointer;
    }
    memcpy(out, modulus(), half);
    memcpy(static_cast<unsigned char*>(out) + half, numbers_->e.data(), half);
    len = 2 * half;
    return Ok;
}

bool RsaPublicKey::power(Limb* r, const Limb* a) const {
    const auto& [ring, e, exponentLimbs] = *numbers_;
    if (e[0] % 2 == 0 || (exponentLimbs == 1 && e[0] == 1))
        return false;
    ring.powerPublic(r, a, e, exponentLimbs);
    return true;
}

} // namespace velkor
