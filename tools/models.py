"""What tools/known_answers.py computes answers with: Bouncy Castle behind tools/Oracle.java, and plain models of what
it does not offer."""
import hashlib
import itertools
import math
import re
import subprocess
from functools import cache
from pathlib import Path

h = bytes.fromhex
ROOT = Path(__file__).parent.parent
oracle = subprocess.Popen(["java", "-cp", "/usr/share/java/bcprov.jar", ROOT / "tools/Oracle.java"], text=True,
                          bufsize=1,
                          stdin=subprocess.PIPE, stdout=subprocess.PIPE)


@cache
def ask(*question):
    """The answer of tools/Oracle.java."""
    print(*("x" + q.hex() if isinstance(q, bytes) else q for q in question), file=oracle.stdin)
    return h(oracle.stdout.readline())


def u32(n):
    return n.to_bytes(4, "little")


def u64(n):
    return n.to_bytes(8, "little")


def xor(a, b):
    return bytes(x ^ y for x, y in zip(a, b))


def blocks(data, size):
    return [data[at:at + size] for at in range(0, len(data), size)]


# Modes over a function that encrypts blocks.

def encryptor(name, key, parameter=0):
    def encrypt(data):
        return ask("block", name, parameter, key, data)
    return encrypt


def cbc(encrypt, iv, data):
    result = b""
    for block in blocks(data, len(iv)):
        iv = encrypt(xor(block, iv))
        result += iv
    return result


def cfb(encrypt, iv, data, at_end=False):
    """at_end: data that fill no block take the last bytes of the keystream, not the first."""
    result = b""
    for block in blocks(data, len(iv)):
        keystream = encrypt(iv)
        iv = xor(block, keystream[-len(block):] if at_end else keystream)
        result += iv
    return result


def ofb(encrypt, iv, data):
    result = b""
    for block in blocks(data, len(iv)):
        iv = encrypt(iv)
        result += xor(block, iv)
    return result


def ctr(encrypt, iv, data):
    size, first = len(iv), int.from_bytes(iv, "big")
    counters = b"".join((first + i).to_bytes(size, "big") for i in range(-(-len(data) // size)))
    return xor(data, encrypt(counters))


def library_table(file, name):
    """A table of bytes as the source has it."""
    source = (ROOT / file).read_text()
    rows = re.search(rf" {name}(?:\[\w+\])+ = \{{(.*?)\}};", source, re.S)[1]
    return bytes(int(n, 0) for n in re.findall(r"\b(?:0x[0-9a-fA-F]+|\d+)\b", rows))


def gamming(encrypt, iv, data):
    """GOST 28147-89, section 3."""
    low, high = (int.from_bytes(half, "little") for half in blocks(encrypt(iv), 4))
    counters = b""
    for _ in range(-(-len(data) // 8)):
        low = (low + 0x01010101) % 2**32
        high += 0x01010104
        high = high % 2**32 + high // 2**32
        counters += u32(low) + u32(high)
    return xor(data, encrypt(counters))


def rc4(key, data):
    s, j = list(range(256)), 0
    for i in range(256):
        j = (j + s[i] + key[i % len(key)]) % 256
        s[i], s[j] = s[j], s[i]
    i = j = 0
    result = []
    for byte in data:
        i = (i + 1) % 256
        j = (j + s[i]) % 256
        s[i], s[j] = s[j], s[i]
        result.append(byte ^ s[(s[i] + s[j]) % 256])
    return bytes(result)


# DSTU 7624:2014

FIELD = {16: 0x87, 32: 0x425, 64: 0x125}  # x^(8 size) as a polynomial of lower degree


def leading(data, bits):
    """The data with only so many bits of their last byte."""
    return data[:-1] + bytes([data[-1] & 0xff00 >> bits & 255]) if bits % 8 else data


def completed(data, size, bits=8):
    """A 1 bit after the data, unless they are whole blocks, and zeros."""
    if len(data) % size == 0 and bits == 8:
        return data
    data = leading(data, bits)
    data = data + b"\x80" if bits == 8 else data[:-1] + bytes([data[-1] | 0x80 >> bits])
    return data + bytes(-len(data) % size)


def number(data):
    return int.from_bytes(data, "little")


def multiply(a, b, size):
    result = 0
    for i in range(8 * size):
        if b >> i & 1:
            result ^= a
        a = (a << 1) ^ (a >> 8 * size - 1) * (1 << 8 * size | FIELD[size])
    return result


def polynomial(point, data):
    """The blocks of the data as a polynomial at the point."""
    value = 0
    for block in blocks(data, len(point)):
        value = multiply(value ^ number(block), number(point), len(point))
    return value


def kctr(encrypt, iv, data):
    size, first = len(iv), number(encrypt(iv))
    counters = range(first + 1, first + 1 - -len(data) // size)
    return xor(data, encrypt(b"".join((n % 2**(8 * size)).to_bytes(size, "little") for n in counters)))


def kcfb(encrypt, iv, data):
    return cfb(encrypt, iv, data, at_end=True)


def kxts(encrypt, iv, data):
    size, tweak = len(iv), number(encrypt(iv))
    tweaks = b""
    for _ in range(len(data) // size):
        tweak = multiply(tweak, 2, size)
        tweaks += tweak.to_bytes(size, "little")
    return xor(encrypt(xor(data, tweaks)), tweaks)


def kcbc(encrypt, iv, data):
    return cbc(encrypt, iv, completed(data, len(iv)))


def kmac(encrypt, size, data, bits, flag):
    filled = completed(data, size, bits)
    mask = encrypt(bytes([flag or filled != data]) + bytes(size - 1))
    return cbc(encrypt, bytes(size), filled[:-size] + xor(filled[-size:], mask))[-size:]


def kgmac(encrypt, size, data, bits):
    length = 8 * len(data) - (8 - bits)
    value = polynomial(encrypt(bytes(size)), completed(data, size, bits))
    return encrypt((value ^ length).to_bytes(size, "little"))


def kgcm(encrypt, iv, data, text):
    size = len(iv)
    result = kctr(encrypt, iv, text)
    point = encrypt(bytes(size))
    lengths = 8 * len(data) | 8 * len(text) << 4 * size
    tag = polynomial(point, completed(data, size) + completed(result, size)) ^ lengths
    tag = tag.to_bytes(size, "little")
    return result, tag if len(text) % size else encrypt(tag)


def kccm(encrypt, iv, data, text, length, field):
    size, width = len(iv), (field - 4) // 8 + 1
    code = 2 if length == 8 else length // 16 + 2
    first = iv[:size - 1 - width] + len(text).to_bytes(width, "little") + bytes([width - 1 | code << 4 | 0x80])
    head = len(data) % size if len(data) % size <= size - width else 0  # shares the block of the length
    second = len(data).to_bytes(width, "little") + bytes(size - width - head) + data[:head]
    rest = data[head:] + bytes(-len(data[head:]) % size)
    mac = cbc(encrypt, bytes(size), first + second + rest + completed(text, size))[-size:]
    return kctr(encrypt, iv, text + mac[:length])


def kwrap(encrypt, size, data):
    parts = blocks(data, size // 2)
    for step in range(1, 6 * (len(parts) - 1) + 1):
        block = encrypt(parts[0] + parts[1])
        second = (number(block[size // 2:]) ^ step).to_bytes(size // 2, "little")
        parts = [second] + parts[2:] + [block[:size // 2]]
    return b"".join(parts)


def with_length(data, size, bits):
    """The message as bits, its length, a 1 bit, and zeros to the end of the next block but one."""
    length = 8 * len(data) - (8 - bits)
    text = f"{int.from_bytes(data, 'big') >> 8 - bits:0{length}b}"
    text += f"{int.from_bytes(length.to_bytes(size // 2, 'little'), 'big'):0{4 * size}b}1"
    text += "0" * (-len(text) % (8 * size) + 8 * size)
    return int(text, 2).to_bytes(len(text) // 8, "big")


DEFAULT_SBOX = library_table("src/cipher/gost28147.cpp", "g_gost28147_sbox_default")
SBOXES = blocks(library_table("src/cipher/dstu7624_tables.cpp", "g_dstu7624_sbox_enc_default"), 256)


def vectors(file):
    """The cases of a file of tests/vectors."""
    for block in re.split(r"\n\n+", (ROOT / "tests/vectors" / file).read_text()):
        fields = dict(re.findall(r"^(\w+) = *(.*)$", block, re.M))
        if fields:
            yield fields


@cache
def layers(column, first=0):
    """The S-boxes, from the given one on, and the matrix of DSTU 7624 on one column."""
    column = [SBOXES[(first + i) % 4][b] for i, b in enumerate(column)]
    result = bytearray(8)
    for row, i in itertools.product(range(8), range(8)):
        result[row] ^= multiply8([1, 1, 5, 1, 8, 6, 7, 4][(i - row) % 8], column[i])
    return bytes(result)


def strumok(key, iv, data, first=0):
    """DSTU 8845:2019 with the S-boxes from the given one on."""
    ones, f = 2**64 - 1, h("0400005e12043fd7")  # y^8, lowest coefficient first

    def overflow(top):
        return number(bytes(multiply8(top, c) for c in f))

    def times_y(word):
        return word << 8 & ones ^ overflow(word >> 56)

    def over_y(word):
        top = next(b for b in range(256) if multiply8(b, f[0]) == word & 255)
        return (word ^ overflow(top)) >> 8 | top << 56

    def clock(r1, r2):
        """The next word of the register without the machine, and the machine's next words."""
        return (times_y(s[0]) ^ over_y(s[11]) ^ s[13],
                (r2 + s[13]) & ones, number(layers(r1.to_bytes(8, "little"), first)))

    k, v = ([number(word) for word in blocks(words, 8)] for words in (key, iv))
    n = [word ^ ones for word in k]
    s = [k[3] ^ v[0], k[2], k[1] ^ v[1], k[0] ^ v[2], k[3], k[2] ^ v[3], n[1], n[0],
         k[3], k[2], n[1], k[0], k[3], n[2], k[1], n[0]] if len(k) == 4 else \
        [k[7] ^ v[0], k[6], k[5], k[4] ^ v[1], k[3], k[2] ^ v[2], k[1], n[0],
         k[4] ^ v[3], n[6], k[5], n[7], k[3], k[2], n[1], k[0]]
    r1 = r2 = 0
    for _ in range(32):
        fed_back = (s[15] + r1 & ones) ^ r2
        word, r1, r2 = clock(r1, r2)
        s = s[1:] + [word ^ fed_back]
    keystream = b""
    while len(keystream) < len(data):
        word, r1, r2 = clock(r1, r2)
        s = s[1:] + [word]
        keystream += u64((s[15] + r1 & ones) ^ r2 ^ s[0])
    return xor(data, keystream)


def kupyna(bits, message, last):
    """DSTU 7564:2014, for messages that Bouncy Castle does not take."""
    columns = 8 if bits == 256 else 16
    size, rounds = 8 * columns, 10 if columns == 8 else 14

    def permute(state, add):
        for r in range(rounds):
            if add:
                constants = (0x00f0f0f0f0f0f0f3 | ((columns - 1 - j) * 16 ^ r) << 56 for j in range(columns))
                state = b"".join(u64((number(column) + constant) % 2**64)
                                 for column, constant in zip(blocks(state, 8), constants))
            else:
                state = bytes(b ^ (i // 8 * 16 ^ r if i % 8 == 0 else 0) for i, b in enumerate(state))
            shifted = bytearray(size)
            for i, b in enumerate(state):
                row, shift = i % 8, 11 if i % 8 == 7 and columns == 16 else i % 8
                shifted[(i // 8 + shift) % columns * 8 + row] = b
            state = b"".join(map(layers, blocks(bytes(shifted), 8)))
        return state

    length = 8 * len(message) - (8 - last)
    message = leading(message, last)
    message = message + b"\x80" if last == 8 else message[:-1] + bytes([message[-1] | 0x80 >> last])
    message += bytes((-len(message) - 12) % size) + length.to_bytes(12, "little")
    state = bytes([size]) + bytes(size - 1)
    for block in blocks(message, size):
        state = xor(xor(permute(xor(state, block), False), permute(block, True)), state)
    return xor(permute(state, False), state)[-bits // 8:]


@cache
def multiply8(a, b):
    """In GF(2^8) modulo x^8 + x^4 + x^3 + x^2 + 1."""
    result = 0
    for i in range(8):
        result ^= (a << i) * (b >> i & 1)
    for i in reversed(range(8, 16)):
        result ^= (0x11d << i - 8) * (result >> i & 1)
    return result


def pkcs12(password, salt, count, purpose, length):
    def repeated(data):
        return (data * 64)[:-(-len(data) // 64) * 64]

    salt, password = repeated(salt), repeated(password.decode().encode("utf-16-be") + b"\0\0")
    result = b""
    while len(result) < length:
        a = bytes([purpose]) * 64 + salt + password
        for _ in range(count):
            a = hashlib.sha1(a).digest()
        result += a
        b = int.from_bytes((a * 4)[:64], "big") + 1
        salt, password = (b"".join(((int.from_bytes(block, "big") + b) % 2**512).to_bytes(64, "big")
                                   for block in blocks(data, 64)) for data in (salt, password))
    return result[:length]


class Curve:
    """y^2 = x^3 + a x + b modulo p, or y^2 + xy = x^3 + a x^2 + b modulo the polynomial p, with a base point of
    order n."""

    def __init__(self, bits, a, b, h, x, y, n, p):
        self.bits, self.a, self.b, self.h, self.n, self.p = bits, a, b, h, n, p
        self.size = (bits + 7) // 8
        self.base = x, y

    def question(self):
        degree = self.p.bit_length() - 1
        field = big(self.p) if degree < self.bits else \
            ",".join(str(i) for i in range(degree, 0, -1) if self.p >> i & 1)
        return field, big(self.a % self.p), big(self.b)

    def multiple(self, k, point=None):
        x, y = point or self.base
        answer = ask("multiple", *self.question(), big(x), big(y), big(k))
        return tuple(int.from_bytes(half, "big") for half in blocks(answer, len(answer) // 2))

    def little(self, *numbers):
        return b"".join(n.to_bytes(self.size, "little") for n in numbers)


def big(n):
    return n.to_bytes((n.bit_length() + 7) // 8 or 1, "big")


def library_curves():
    for line in (ROOT / "src/curve/weierstrass_curves.tsv").read_text().splitlines():
        if line[0] != "#":
            name, bits, a, b, h, x, y, n, p, _ = line.split("\t")
            small = [int(v, 10 if len(v) < 3 else 16) for v in (a, b)]
            yield (name, int(bits)), Curve(int(bits), *small, int(h), *(int(v, 16) for v in (x, y, n, p)))


CURVES = dict(library_curves())


# Message encodings, most significant byte first.

SHA1_INFO = h("3021300906052b0e03021a05000414")


def mgf(seed, length):
    return b"".join(hashlib.sha1(seed + i.to_bytes(4, "big")).digest() for i in range(length // 20 + 1))[:length]


def emsa2(message, size, name="sha1", trailer=0x33):
    """ANSI X9.31."""
    digest = hashlib.new(name, message).digest()
    return b"\x6b" + b"\xbb" * (size - len(digest) - 4) + b"\xba" + digest + bytes([trailer, 0xcc])


def emsa3(message, size, name="sha1"):
    """RFC 8017, 9.2."""
    oid = {"sha1": SHA1_INFO, "sha224": h("302d300d06096086480165030402040500041c"),
           "sha256": h("3031300d060960864801650304020105000420")}[name]
    info = oid + hashlib.new(name, message).digest()
    return b"\0\1" + b"\xff" * (size - len(info) - 3) + b"\0" + info


def pss(message, size, salt, recoverable=None):
    """RFC 8017, 9.1, with SHA-1; with message recovery after IEEE P1363a: EMSR3."""
    head = bytes(8) if recoverable is None else u64(len(recoverable)) + recoverable
    digest = hashlib.sha1(head + hashlib.sha1(message).digest() + salt).digest()
    data = b"\1" + (recoverable or b"") + salt
    masked = bytearray(xor(data.rjust(size - 21, b"\0"), mgf(digest, size - 21)))
    masked[0] &= 0x7f
    return bytes(masked) + digest + b"\xbc"


def oaep(message, size, seed, label=b""):
    """RFC 8017, 7.1.1, with SHA-1."""
    data = hashlib.sha1(label).digest() + (b"\1" + message).rjust(size - 41, b"\0")
    masked = xor(data, mgf(seed, len(data)))
    return b"\0" + xor(seed, mgf(masked, 20)) + masked


def eme1(message, size, padding):
    """RFC 8017, 7.2.1."""
    assert len(padding) == size - len(message) - 3
    return b"\0\2" + padding + b"\0" + message


def dstu9041_encoding(message, bits):
    size, digest_size = {256: (25, 4), 384: (37, 8), 512: (53, 8)}[bits]
    block = (8 * len(message)).to_bytes(2, "big") + message.rjust(size, b"\0")
    return b"\1" + ask("digest", "DSTU7564", 256, block, 1)[-digest_size:] + block


class Rsa:
    def __init__(self, n, p, e):
        n, p = int(n, 16), int(p, 16)
        q = n // p
        self.n, self.e, self.d, self.size = n, e, pow(e, -1, math.lcm(p - 1, q - 1)), (n.bit_length() + 7) // 8
        self.private, self.public = self.little(self.n, self.d), self.little(self.n, self.e)

    def little(self, *numbers):
        return b"".join(n.to_bytes(self.size, "little") for n in numbers)


class EdwardsCurve:
    """x^2 + a y^2 = 1 + d x^2 y^2 modulo 2^bits - c."""

    def __init__(self, bits):
        for line in (ROOT / "src/curve/edwards_curves.tsv").read_text().splitlines():
            if line.startswith(f"DSTU9041\t{bits}\t1\t"):
                _, _, _, self.a, self.d, c, _, x, y, n, *_ = line.split("\t")
                self.a, self.d, self.p, self.n = int(self.a), int(self.d), 2**bits - int(c), int(n, 16)
                self.base = int(x, 16), int(y, 16)

    def add(self, first, second):
        (x, y), (u, v) = first, second
        t = self.d * x * u * y * v
        return ((x * u - self.a * y * v) * pow(1 - t, -1, self.p) % self.p,
                (x * v + u * y) * pow(1 + t, -1, self.p) % self.p)

    def multiple(self, k, point):
        result = 1, 0
        for bit in f"{k:b}":
            result = self.add(result, result)
            if bit == "1":
                result = self.add(result, point)
        return result


def dstu9041_encrypt(bits, public, random, message):
    curve, size, block = EdwardsCurve(bits), bits // 8, 32 if bits < 512 else 64
    k = pow(random, -1, curve.n)
    key = curve.multiple(k, public)[0].to_bytes(size, "little")[:block][::-1]
    text = message + bytes(block) if size == block else with_length(message, block, 8)
    return curve.multiple(k, curve.base)[0].to_bytes(size, "big") + kwrap(encryptor("DSTU7624", key, 8 * block), block,
                                                                          text)
