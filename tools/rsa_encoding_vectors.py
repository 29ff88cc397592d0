#!/usr/bin/env python3
"""Makes tests/vectors/rsa_encoding.vec: messages encoded and signed or encrypted by others.

    tools/rsa_encoding_vectors.py DIRECTORY > tests/vectors/rsa_encoding.vec

DIRECTORY holds the examples of PKCS #1 v2.1, pss-vect.txt and oaep-vect.txt. The rest comes from openssl, whose salts
and seeds are read from its results.
"""
import re
import subprocess
import sys
import tempfile
from hashlib import new
from pathlib import Path

from cryptography.hazmat.primitives import hashes, serialization
from cryptography.hazmat.primitives.asymmetric import padding, rsa

HASHES = {18: "sha1", 20: "sha256", 21: "sha384", 22: "sha512"}


def mask(name, seed, data):
    h = len(new(name).digest())
    stream = b"".join(new(name, seed + i.to_bytes(4, "big")).digest() for i in range(len(data) // h + 1))
    return bytes(a ^ b for a, b in zip(data, stream))


def examples(file):
    """The key and the first case of each example: lists of values by title."""
    for text in re.split(r"# Example \d+: ", (Path(sys.argv[1]) / file).read_text())[1:]:
        parts = re.findall(r"^# ([\w ]+):\s*\n((?:[0-9a-f]{2} ?)+(?:\n(?:[0-9a-f]{2} ?)+)*)", text, re.M)
        values = {}
        for name, value in parts:
            values.setdefault(name, []).append("".join(value.split()))
        yield values


def show(method, hash_number, **values):
    print(f"\nalg = {0x0B000000 | hash_number << 8 | method:#x}")
    for name, value in values.items():
        if value is not None:
            print(f"{name} = {value if isinstance(value, str) else value.hex()}")


print("# Made by tools/rsa_encoding_vectors.py. Numbers are big-endian; a key serves until the next one.")
for method, file, result, random in [(137, "pss-vect.txt", "Signature", "Salt"),
                                     (142, "oaep-vect.txt", "Encryption", "Seed")]:
    for v in examples(file):
        # For 8k + 1 bits PSS leaves the highest byte out, which this library keeps.
        if method == 142 or int(v["Modulus"][0], 16).bit_length() % 8 != 1:
            message = v["Message to be signed" if method == 137 else "Message"][0]
            show(method, 18, n=v["Modulus"][0], e=v["Exponent"][0], d=v["Exponent"][1], message=message,
                 param1=v[random][0], result=v[result][0])

key = rsa.generate_private_key(65537, 2048)
numbers = key.private_numbers()
n, e, d = numbers.public_numbers.n, 65537, numbers.d
shown = {"n": n.to_bytes(256, "big"), "e": "010001", "d": d.to_bytes(256, "big")}
message = b"To be signed or encrypted"
for number, name in HASHES.items():
    algorithm = getattr(hashes, name.upper())()
    h = algorithm.digest_size
    signature = key.sign(message, padding.PSS(padding.MGF1(algorithm), h), algorithm)
    em = pow(int.from_bytes(signature, "big"), e, n).to_bytes(256, "big")
    salt = mask(name, em[-1 - h:-1], em[:-1 - h])[-h:]
    show(137, number, **shown, message=message, param1=salt, result=signature)
    shown = {}
    show(136, number, message=message, result=key.sign(message, padding.PKCS1v15(), algorithm))
    with tempfile.NamedTemporaryFile() as file:
        file.write(key.private_bytes(serialization.Encoding.PEM, serialization.PrivateFormat.PKCS8,
                                     serialization.NoEncryption()))
        file.flush()
        signature = subprocess.run(["openssl", "pkeyutl", "-sign", "-inkey", file.name, "-pkeyopt", f"digest:{name}",
                                    "-pkeyopt", "rsa_padding_mode:x931"], input=new(name, message).digest(),
                                   stdout=subprocess.PIPE, check=True).stdout
    show(135, number, message=message, result=signature)
    for label in [None, b"a label"]:
        ciphertext = key.public_key().encrypt(message, padding.OAEP(padding.MGF1(algorithm), algorithm, label))
        em = pow(int.from_bytes(ciphertext, "big"), d, n).to_bytes(256, "big")
        seed = mask(name, em[1 + h:], em[1:1 + h])
        show(142, number, message=message, param1=seed, param2=label, result=ciphertext)
