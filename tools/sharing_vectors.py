#!/usr/bin/env python3
"""Writes tests/vectors/sharing.vec: shares as Python's integers make them."""
import random
import re
from pathlib import Path

root = Path(__file__).parent.parent
texts = re.search(r"\{(.*)nullptr", (root / "src/sss/primes.cpp").read_text(), re.S)[1].split(",")
primes = [int("".join(re.findall(r"\d+", text))) for text in texts if "\"" in text]
rng = random.Random(1)

with open(root / "tests/vectors/sharing.vec", "w") as out:
    out.write("# Made by tools/sharing_vectors.py. random is what the generator delivers, own a prime set by the caller.\n")
    for bits, n, k, own in [(129, 3, 2, 0), (257, 5, 3, 0), (257, 4, 3, 2**255 - 19), (257, 9, 8, 11), (1025, 3, 2, 0),
                            (4097, 3, 2, 0)]:
        p = own or next(prime for prime in primes if prime.bit_length() == bits)
        size = bits // 8 + 1
        draws, a = [], []
        while len(a) < k - 1:
            draws.append(rng.randbytes(size))
            a += [x for x in [int.from_bytes(draws[-1], "little") % 2**p.bit_length()] if x < p]
        secret = rng.randrange(1, p)
        out.write(f"\nbits = {bits}\nn = {n}\nk = {k}\n")
        if own:
            out.write(f"own = {own.to_bytes(size, 'little').hex()}\n")
        out.write(f"random = {b''.join(draws).hex()}\n")
        out.write(f"secret = {secret.to_bytes((secret.bit_length() + 7) // 8, 'little').hex()}\n")
        for x in range(1, n + 1):
            y = (secret + sum(c * x**(j + 1) for j, c in enumerate(a))) % p
            record = x.to_bytes(4, "little") + n.to_bytes(4, "little") + y.to_bytes(size, "little")
            out.write(f"share{x} = {(record + p.to_bytes(size, 'little')).hex()}\n")
