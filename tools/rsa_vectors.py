#!/usr/bin/env python3
"""Makes tests/vectors/rsa.vec: keys that openssl generated and what it computes with them.

    tools/rsa_vectors.py [bits ...] > tests/vectors/rsa.vec
"""
import subprocess
import sys
import tempfile

from cryptography.hazmat.primitives.serialization import load_pem_private_key


def openssl(*args, data=None):
    return subprocess.run(["openssl", *args], input=data, stdout=subprocess.PIPE, check=True).stdout


# The last one is shorter than the 3072 bits of the object that takes it.
sizes = [int(arg) for arg in sys.argv[1:]] or [512, 1024, 1536, 2048, 3072, 4096, 2688]

print("# RSA keys made by openssl genpkey; numbers are big-endian.")
print("# signature = message^d mod n by openssl pkeyutl without padding; signature2 is the smaller of that and n - it,")
print("# as X9.31 asks of messages that are 12 modulo 16; ciphertext = message^e mod n.")
for i, bits in enumerate(sizes):
    e = 65537 if i % 2 == 0 else 3
    pem = openssl("genpkey", "-quiet", "-algorithm", "RSA", "-pkeyopt", f"rsa_keygen_bits:{bits}",
                  "-pkeyopt", f"rsa_keygen_pubexp:{e}")
    key = load_pem_private_key(pem, None, unsafe_skip_rsa_key_validation=True).private_numbers()
    n = key.public_numbers.n
    size = bits // 8
    message = bytes([1 + j * 37 % 255 for j in range(size - 1)]) + b"\x3c"
    message = (int.from_bytes(message, "big") % n & ~15 | 12).to_bytes(size, "big")
    with tempfile.NamedTemporaryFile() as file:
        file.write(pem)
        file.flush()
        raw = ["-inkey", file.name, "-pkeyopt", "rsa_padding_mode:none"]
        signature = openssl("pkeyutl", "-decrypt", *raw, data=message)
        ciphertext = openssl("pkeyutl", "-encrypt", *raw, data=message)
    s = int.from_bytes(signature, "big")
    numbers = {"n": n, "e": e, "d": key.d, "p": key.p, "q": key.q, "dP": key.dmp1, "dQ": key.dmq1, "qInv": key.iqmp}
    print(f"\nbits = {bits}")
    for name, x in numbers.items():
        print(f"{name} = {x.to_bytes((x.bit_length() + 7) // 8, 'big').hex()}")
    print(f"message = {message.hex()}")
    print(f"signature = {signature.hex()}")
    print(f"signature2 = {min(s, n - s).to_bytes(size, 'big').hex()}")
    print(f"ciphertext = {ciphertext.hex()}")
