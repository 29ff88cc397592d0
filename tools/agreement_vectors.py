#!/usr/bin/env python3
"""Writes tests/vectors/agreement.vec: for each curve the keys of two parties, and what each scheme makes of them.

The schemes are computed from their formulas (IEEE P1363-2000, 7.2) on a plain model of affine points. Where openssl
knows the curve it computes the Diffie-Hellman secrets, too, and PARI/GP does so for the others; the script stops when
they disagree.
"""
import random
import subprocess
import tempfile
from pathlib import Path

ROOT = Path(__file__).parent.parent
FAMILIES = {"DSTU4145": 17, "FIPS1863F2m": 19, "FIPS1863Fp": 20, "RFC5639FpT": 21, "RFC5639FpR": 38, "SEC2": 39}
NAMES = {"FIPS1863F2m": {163: "sect163r2", 233: "sect233r1", 283: "sect283r1", 409: "sect409r1", 571: "sect571r1"},
         "FIPS1863Fp": {192: "prime192v1", 224: "secp224r1", 256: "prime256v1", 384: "secp384r1", 521: "secp521r1"},
         "SEC2": {192: "secp192k1", 224: "secp224k1", 256: "secp256k1"}}


class PrimeField:
    def __init__(self, p):
        self.p = p

    def add(self, x, y): return (x + y) % self.p
    def sub(self, x, y): return (x - y) % self.p
    def mul(self, x, y): return x * y % self.p
    def inverse(self, x): return pow(x, -1, self.p)


class BinaryField:
    """Polynomials over GF(2), a bit for each coefficient."""
    def __init__(self, p):
        self.p, self.m = p, p.bit_length() - 1

    def add(self, x, y): return x ^ y

    def mul(self, x, y):
        r = 0
        while y:
            r ^= x if y & 1 else 0
            x, y = x << 1, y >> 1
            x ^= self.p if x >> self.m else 0
        return r

    def inverse(self, x):
        u, v, g, h = x, self.p, 1, 0
        while u != 1:
            shift = u.bit_length() - v.bit_length()
            if shift < 0:
                u, v, g, h, shift = v, u, h, g, -shift
            u, g = u ^ v << shift, g ^ h << shift
        return g


class Curve:
    """y^2 = x^3 + ax + b, or y^2 + xy = x^3 + ax^2 + b over a binary field. The neutral point is None."""
    def __init__(self, family, bits, a, b, h, x, y, n, p):
        self.family, self.bits, self.h, self.n = family, int(bits), int(h), int(n, 16)
        self.binary = family in ("DSTU4145", "FIPS1863F2m")
        p = int(p, 16)
        self.field = BinaryField(p) if self.binary else PrimeField(p)
        self.a = int(a, 16) if family == "RFC5639FpR" else int(a) if self.binary else int(a) % p
        self.b = int(b) if family == "SEC2" else int(b, 16)
        self.G = int(x, 16), int(y, 16)

    def add(self, P, Q):
        if P is None or Q is None:
            return P or Q
        f, (x1, y1), (x2, y2) = self.field, P, Q
        if self.binary:
            if x1 == x2:
                if y1 != y2 or x1 == 0:
                    return None
                s = f.add(x1, f.mul(y1, f.inverse(x1)))
                x = f.mul(s, s) ^ s ^ self.a
            else:
                s = f.mul(y1 ^ y2, f.inverse(x1 ^ x2))
                x = f.mul(s, s) ^ s ^ x1 ^ x2 ^ self.a
            return x, f.mul(s, x1 ^ x) ^ x ^ y1
        if x1 == x2:
            if f.add(y1, y2) == 0:
                return None
            s = f.mul(f.add(3 * x1 * x1, self.a), f.inverse(2 * y1))
        else:
            s = f.mul(f.sub(y2, y1), f.inverse(x2 - x1))
        x = f.sub(f.mul(s, s), x1 + x2)
        return x, f.sub(f.mul(s, x1 - x), y1)

    def mul(self, k, P):
        R = None
        for bit in bin(k)[2:]:
            R = self.add(R, R)
            if bit == "1":
                R = self.add(R, P)
        return R

    def mqv(self, d, u, V, other_static, other_session, top_bit):
        half = (self.n.bit_length() + 1) // 2
        t = lambda P: P[0] % 2**half + top_bit * 2**half
        e = (t(V) * d + u) % self.n
        S = self.add(other_session, self.mul(t(other_session), other_static))
        return self.mul(self.h * e, S)

    def show(self, P):
        """The compressed point as GetSecret writes it."""
        bit = self.field.mul(P[1], self.field.inverse(P[0])) & 1 if self.binary else P[1] & 1
        return (bytes([2 + bit]) + P[0].to_bytes((self.bits + 7) // 8, "little")).hex()


def der(tag, *parts):
    body = b"".join(parts)
    length = bytes([len(body)]) if len(body) < 128 else bytes([0x81, len(body)])
    return bytes([tag]) + length + body


def openssl_secret(curve, name, d, Q, cofactor):
    """The x that openssl agrees on with the holder of Q."""
    size, bits = (curve.bits + 7) // 8, lambda P: der(3, b"\0\4", *(c.to_bytes(size, "big") for c in P))
    oid = subprocess.run(["openssl", "ecparam", "-name", name, "-outform", "DER"], capture_output=True, check=True)
    key = der(0x30, der(2, b"\1"), der(4, d.to_bytes((curve.n.bit_length() + 7) // 8, "big")), der(0xA0, oid.stdout),
              der(0xA1, bits(curve.mul(d, curve.G))))
    peer = der(0x30, der(0x30, bytes.fromhex("06072a8648ce3d0201"), oid.stdout), bits(Q))
    with tempfile.NamedTemporaryFile() as own, tempfile.NamedTemporaryFile() as other:
        Path(own.name).write_bytes(key)
        Path(other.name).write_bytes(peer)
        secret = subprocess.run(["openssl", "pkeyutl", "-derive", "-inkey", own.name, "-keyform", "DER", "-peerkey",
                                 other.name, "-peerform", "DER", "-pkeyopt", f"ecdh_cofactor_mode:{int(cofactor)}"],
                                capture_output=True, check=True).stdout
    return int.from_bytes(secret, "big")


def pari_secret(curve, k, Q):
    field = lambda x: f"subst(Pol(binary({x})), x, z)"
    program = f"""z = ffgen(Mod(1, 2) * Pol(binary({curve.field.p})), 'z);
E = ellinit([1, {curve.a}, 0, 0, {field(curve.b)}] * z^0);
P = ellmul(E, [{field(Q[0])}, {field(Q[1])}], {k});
print(subst(lift(P[1].pol), 'z, 2))"""
    program = program.replace("\n", " ")
    out = subprocess.run(["gp", "-q", "-f"], input=program, capture_output=True, text=True, check=True).stdout
    return int(out)


def check(curve, d, Q):
    name = NAMES.get(curve.family, {}).get(curve.bits)
    if curve.family.startswith("RFC5639"):
        name = f"brainpoolP{curve.bits}{curve.family[-1].lower().replace('r', 'r1').replace('t', 't1')}"
    for h in {1, curve.h}:
        expected = openssl_secret(curve, name, d, Q, h > 1) if name else pari_secret(curve, h * d, Q)
        assert curve.mul(h * d, Q)[0] == expected, (curve.family, curve.bits, h)


def main():
    rng = random.Random(1363)
    lines = ["# Made by tools/agreement_vectors.py. d and u: static and session key of one party, D and U: of the other,",
             "# all little-endian. The secrets are compressed points. EGU: first party initiates; so in MQV1U.", ""]
    for row in (ROOT / "src/curve/weierstrass_curves.tsv").read_text().splitlines():
        if row.startswith("#"):
            continue
        curve = Curve(*row.split("\t")[:9])
        G, h = curve.G, curve.h
        d, u, D, U = (rng.randrange(1, curve.n) for _ in range(4))
        V, W, otherV, otherW = (curve.mul(k, G) for k in (u, d, U, D))
        check(curve, d, otherW)
        secrets = {
            "DH": curve.mul(h * d, otherW),
            "DHwithoutCofactor": curve.mul(d, otherW),
            "uU": curve.mul(h * u, otherV),
            "uD": curve.mul(h * u, otherW),
            "dU": curve.mul(h * d, otherV),
            "MQV1": curve.mqv(d, u, V, otherW, otherV, True),
            "MQV1U": curve.mqv(d, u, V, otherW, otherW, False),
            "MQV2U": curve.mqv(d, u, V, otherW, otherV, False),
        }
        size = (curve.n.bit_length() + 7) // 8
        lines += [f"curves = {FAMILIES[curve.family]}", f"bits = {curve.bits}"]
        lines += [f"{name} = {k.to_bytes(size, 'little').hex()}" for name, k in dict(d=d, u=u, D=D, U=U).items()]
        lines += [f"{name} = {curve.show(P)}" for name, P in secrets.items()] + [""]
    (ROOT / "tests/vectors/agreement.vec").write_text("\n".join(lines))


if __name__ == "__main__":
    main()
