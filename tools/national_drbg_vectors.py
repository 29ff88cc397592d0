#!/usr/bin/env python3
"""Writes tests/vectors/national_drbg.vec: the generator of DSTU 4145-2002, annex A, over the ciphers of
tools/models.py, and the hash chain."""
from models import *


class Dstu4145:
    """Each step makes X = E(I + S) and S = E(X + I), and its bit is the lowest of X."""

    def __init__(self, encrypt, seed, date, more):
        self.encrypt, self.more = encrypt, more
        self.s = xor(seed, date)
        self.i = encrypt(self.s)

    def step(self, more=b""):
        x = self.encrypt(xor(self.i, xor(self.s, more) if more else self.s))
        self.s = self.encrypt(xor(x, self.i))
        return x[0] & 1

    def stir(self):
        self.step()
        if self.more:
            self.step(self.more)

    def generate(self, length):
        self.stir()
        result = bytes(sum(self.step() << 7 - bit for bit in range(8)) for _ in range(length))
        self.stir()
        return result

    def reseed(self, encrypt, i):
        self.encrypt, self.i = encrypt, i
        self.stir()


class Chain:
    """What goes out is another hash of V than the next V."""

    def __init__(self, digest, entropy, more):
        self.hash, self.more = digest, more
        self.v = digest(entropy)

    def generate(self, length):
        result = b""
        while len(result) < length:
            result += self.hash(self.v + b"\2")
            self.v = self.hash(self.v)
        self.v = self.hash(self.v + b"\0" + self.more)
        return result[:length]

    def reseed(self, entropy):
        self.v = self.hash(self.v + b"\0" + entropy + self.more)


def stream(key):
    """DSTU 8845 in place of a block cipher: each block takes the next keystream."""
    keystream = strumok(key[:-32], key[-32:], bytes(1 << 17))
    at = itertools.count(step=128)
    return lambda data: xor(data, keystream[next(at):])


def random(length, counter=itertools.count()):
    return hashlib.shake_128(u32(next(counter))).digest(length)


with open(ROOT / "tests/vectors/national_drbg.vec", "w") as out:
    out.write("# Made by tools/national_drbg_vectors.py. Three calls for 20 bytes each, or 50 from the hash chain, the last one\n"
              "# after reseeding. Over a cipher the nonce is the seed and the personalization D.\n")
    for cipher, size, key_size, encryptor_of in \
            (3, 8, 32, lambda key: encryptor("GOST28147", key, DEFAULT_SBOX)), \
            (4, 16, 16, lambda key: encryptor("AES", key)), \
            (10, 32, 64, lambda key: encryptor("DSTU7624", key, 256)), \
            (12, 128, 32 + 32, stream):
        for more in b"", random(size):
            seed, date, first, i, second = (random(n) for n in (size, size, key_size, size, key_size))
            generator = Dstu4145(encryptor_of(first), seed, date, more)
            result = generator.generate(20) + generator.generate(20)
            generator.reseed(encryptor_of(second), i)
            result += generator.generate(20)
            out.write(f"\nkind = 97\nover = {cipher}\nentropy = {(first + i + second).hex()}\nnonce = {seed.hex()}\n")
            out.write(f"personalization = {date.hex()}\nadditional = {more.hex()}\nout = {result.hex()}\n")
    for digest, of in (16, lambda data: ask("digest", "GOST3411", DEFAULT_SBOX, data, 1)), \
            (20, lambda data: hashlib.sha256(data).digest()):
        for text, more in (b"", b""), (b"name", b"more"):
            first, second = random(32), random(32)
            generator = Chain(of, first + text, more)
            result = generator.generate(50) + generator.generate(50)
            generator.reseed(second)
            result += generator.generate(50)
            out.write(f"\nkind = 96\nover = {digest}\nentropy = {(first + second).hex()}\n")
            out.write(f"personalization = {text.hex()}\nadditional = {more.hex()}\nout = {result.hex()}\n")
