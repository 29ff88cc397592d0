#!/usr/bin/env python3
"""Writes tests/vectors/numbers.vec: what Python's integers say about the big-number operations.

Operands come from the generator that tests/hostile.h also has; the file holds, for each size, one digest of all
results of an operation. With a size and an operation as arguments the script prints the operands and results of
that digest instead: number_vectors.py 256 add
"""
import math
import sys
from pathlib import Path

M64 = 2**64 - 1
CURVES = [160, 163, 167, 173, 179, 191, 192, 224, 225, 233, 255, 256, 257, 283, 307, 320, 367, 384, 409, 431, 448, 512,
          521, 571, 768]
RSA = [256, 512, 768, 1024, 1536, 2048, 3072, 3584, 3840, 4096, 7168, 7680, 8192, 15360, 16384]
SHARING = [129, 257, 513, 1025, 2049, 3073, 4097, 5121, 6145, 7169, 8193]
OTHERS = [64, 96, 128, 130, 288, 352, 416, 456]
EXPORTED = [64, 128, 192, 256, 320, 384, 448, 512, 1024, 1536, 2048, 3072, 3584, 3840, 4096, 7168, 8192, 15360, 16384]
NIST = {
    192: 2**192 - 2**64 - 1,
    224: 2**224 - 2**96 + 1,
    256: 2**256 - 2**224 + 2**192 + 2**96 - 1,
    384: 2**384 - 2**128 - 2**96 + 2**32 - 1,
    521: 2**521 - 1,
}
NEAR = {
    256: [435, 587, 923, 1299, 1539],
    384: [2147, 3819, 4283, 7275, 7467],
    512: [875, 1827, 3459, 4475, 6579],
    768: [9659, 10923, 12963, 15963, 22467],
    255: [19],
    130: [5],
}
CASES = 12


class Hostile:
    def __init__(self, seed):
        self.state = seed

    def next(self):
        self.state = (self.state + 0x9E3779B97F4A7C15) & M64
        z = self.state
        z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9 & M64
        z = (z ^ z >> 27) * 0x94D049BB133111EB & M64
        return z ^ z >> 31

    def below(self, n):
        return self.next() % n

    def number(self, n):
        kind, bits = self.below(5), 64 * n
        start, count = 0, 1
        if kind < 3:
            if kind > 0:
                start = self.below(bits)
            if kind != 1:
                count = self.below(bits - start) + 1
            return (2**count - 1) << start
        x = 0
        for i in range(n):
            end = self.below(6) if kind == 3 else 5
            x |= ([0, 1, M64, M64 - 1, 2**63][end] if end < 5 else self.next()) << 64 * i
        return x


class Results:
    """Digests by operation, in the order in which they first appear."""

    def __init__(self, title, wanted):
        self.title, self.wanted, self.digests = title, wanted, {}

    def add(self, name, words, *operands):
        value = self.digests.get(name, 0xCBF29CE484222325)
        for word in words:
            value = (value ^ word) * 0x100000001B3 & M64
        self.digests[name] = value
        if self.wanted == name:
            print(name, *(hex(x) for x in operands), "->", [hex(word) for word in words])

    def number(self, name, value, limbs, *operands):
        value %= 2**(64 * limbs)
        self.add(name, [value >> 64 * i & M64 for i in range(limbs)], *operands)

    def write(self, out):
        print(self.title, *(f"{name} = {value:#018x}" for name, value in self.digests.items()), "", sep="\n", file=out)


def text(x, radix):
    digits = []
    while x:
        x, digit = divmod(x, radix)
        digits.append(digit + (48 if digit < 10 else 55))
    return digits[::-1]


def register(bits, wanted):
    """Operations on registers: single width s, double width d."""
    r, hostile = Results(f"register = {bits}", wanted), Hostile(bits)
    n = (bits + 63) // 64
    s, d = n + 1, 2 * n + 1
    for _ in range(CASES):
        a, b, x = hostile.number(s), hostile.number(s), hostile.number(d)
        word, count, radix = hostile.next(), hostile.below(64 * d + 70), 2 + hostile.below(62)
        value = 2**(64 * n)
        r.number("add", a + b, s, a, b)
        r.number("sub", a - b, s, a, b)
        r.number("addSmall", a + word, s, a, word)
        r.number("subSmall", a - word, s, a, word)
        r.add("cmp", [((a > b) - (a < b)) & M64], a, b)
        r.number("shl", a << count, s, a, count)
        r.number("shr", a >> count, s, a, count)
        r.number("shl2", x << count, d, x, count)
        r.number("shr2", x >> count, d, x, count)
        r.number("double", x << 1, d, x)
        r.number("half", x >> 1, d, x)
        r.add("MSB", [a.bit_length() - 1 & M64, x.bit_length() - 1 & M64], a, x)
        r.number("mul", (a % value) * (b % value), d, a, b)
        r.number("sqr", (a % value)**2, d, a)
        r.number("quotient", a // b if b else 0, s, a, b)
        r.number("mod", a % b if b else 0, s, a, b)
        r.number("div2", x // b if b else 0, d, x, b)
        r.number("mod2", x % b if b else 0, s, x, b)
        r.number("gcd", math.gcd(a, b), s, a, b)
        r.number("lcm", math.lcm(a % value, b % value), d, a, b)
        r.number("reverseBytes", int.from_bytes(a.to_bytes((a.bit_length() + 7) // 8, "little"), "big"), s, a)
        r.add("toString", text(a, radix), a, radix)
    return r


def reducer(title, bits, xBits, moduli, wanted):
    """Remainders: of any number of up to xBits, and of multiples of the modulus and their neighbours."""
    r, hostile = Results(title + (f"\nmodulus = {moduli[0]:x}" if moduli[0] else ""), wanted), Hostile(bits)
    n = (bits + 63) // 64
    for modulus in moduli:
        m = modulus or hostile.number(n) or 1
        for i in range(2 * CASES):
            x = hostile.number(2 * n)
            if i % 2:
                x += [0, 1, m - 1][hostile.below(3)] - x % m
            r.number("Reduce", x % 2**xBits % m, n + 1, x, m)
    return r


def exported(bits, wanted):
    """The objects of createBigNum, as their hexadecimal text."""
    r, hostile = Results(f"exported = {bits}", wanted), Hostile(bits)
    n = bits // 64
    for _ in range(CASES):
        a, b, m = hostile.number(n + 1), hostile.number(n + 1), hostile.number(n + 1)
        e = hostile.number(min(n + 1, 9 if bits <= 1024 else 2))
        count, radix = hostile.below(bits + 70), 2 + hostile.below(62)
        value, width = 2**bits, 2**(bits + 64)
        product = (a % value) * (b % value)
        r.add("Add", text((a + b) % width, 16), a, b)
        r.add("Sub", text((a - b) % width, 16), a, b)
        r.add("Inc", text((a + 1) % width, 16), a)
        r.add("Dec", text((a - 1) % width, 16), a)
        r.add("Shl", text((a << count) % width, 16), a, count)
        r.add("Shr", text(a >> count, 16), a, count)
        r.add("Cmp", [((a > b) - (a < b)) & M64], a, b)
        r.add("Mul", text(product % width, 16), a, b)
        r.add("Sqr", text((a % value)**2 % width, 16), a)
        r.add("Mod", text(a % m if m else a, 16), a, m)
        r.add("MulMod", text(product % m if m else product % width, 16), a, b, m)
        r.add("Pow", text(1 if e == 0 else pow(a % value, e, m) if m else 0, 16), a, e, m)
        r.add("ToString", text(a, radix), a, radix)
        r.add("FromString", text(a % value, 16), a, radix)
    return r


def main():
    size, wanted = (sys.argv[1:] + [None, None])[:2]
    blocks = [register(bits, wanted) for bits in sorted({*CURVES, *RSA, *SHARING, *OTHERS}) if size in (None, str(bits))]
    for name, sizes in ("TBigNum", CURVES), ("TLargeNum", sorted(RSA + SHARING)):
        blocks += [reducer(f"barrett = {name} {bits}", bits, 128 * ((bits + 63) // 64), [None] * 8, wanted)
                   for bits in sizes if size in (None, str(bits))]
    special = [(f"{bits} {c}", bits, 2**bits - c) for bits in NEAR for c in NEAR[bits]]
    special += [("448 0", 448, 2**448 - 2**224 - 1)]
    special += [(f"{bits} nist", bits, p) for bits, p in NIST.items()]
    blocks += [reducer(f"mersenne = {name}", bits, 2 * bits, [p] * 4, wanted) for name, bits, p in special
               if size in (None, str(bits))]
    blocks += [exported(bits, wanted) for bits in EXPORTED if size in (None, str(bits))]
    if not size:
        with open(Path(__file__).parent.parent / "tests/vectors/numbers.vec", "w") as out:
            print("# Digests of the big-number operations, written by tools/number_vectors.py.\n", file=out)
            for block in blocks:
                block.write(out)


if __name__ == "__main__":
    main()
