#!/usr/bin/env python3
"""Writes src/selftest/known_answers.vec, the answers that the library compares itself with.

Inputs come from the published examples named beside each table, or are made up here where there are none. Outputs come
from other implementations: Bouncy Castle (tools/Oracle.java), python3-cryptography, and the modes below over their
block ciphers. Where a standard prints a result, the script compares with that.
"""
import hashlib
import hmac
import re
import subprocess
from functools import cache
from pathlib import Path

from cryptography.hazmat.primitives import poly1305
from cryptography.hazmat.primitives.ciphers import Cipher, aead, algorithms

ROOT = Path(__file__).parent.parent
oracle = subprocess.Popen(["java", "-cp", "/usr/share/java/bcprov.jar", ROOT / "tools/Oracle.java"], text=True, bufsize=1,
                          stdin=subprocess.PIPE, stdout=subprocess.PIPE)


@cache
def ask(*question):
    """The answer of tools/Oracle.java."""
    print(*("x" + q.hex() if isinstance(q, bytes) else q for q in question), file=oracle.stdin)
    return h(oracle.stdout.readline())


h = bytes.fromhex
out = open(ROOT / "src/selftest/known_answers.vec", "w")
print("""# What the self-test compares the library with, written by tools/known_answers.py. A table belongs to a test class and
# begins its cases with their identifiers. Values are hexadecimal, numbers among them with the most significant byte
# first; @ names a table of the library.""", file=out)


def table(name, source):
    print(f"\n# {source}\ntable = {name}", file=out)


def case(alg, **values):
    """Values are bytes, numbers, or names of tables. p2_11 becomes param2.11; t0 becomes table0."""
    print(f"\nalg = {alg:08x}", file=out)
    for name, value in values.items():
        name = re.sub(r"^([pt])(\d+)(?:_(\d+))?$", lambda m: {"p": "param", "t": "table"}[m[1]] + m[2] +
                      (f".{m[3]}" if m[3] else ""), name)
        if isinstance(value, int):
            value = value.to_bytes(max(1, (value.bit_length() + 7) // 8), "big")
        value = f"@{value}" if isinstance(value, str) else value.hex()
        if value:
            print(f"{name} = {value}", file=out)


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


def cfb(encrypt, iv, data, tail=0):
    """tail: which byte of the keystream block the last bytes of the data begin with, from its end."""
    result = b""
    for block in blocks(data, len(iv)):
        keystream = encrypt(iv)
        iv = xor(block, keystream[-len(block):] if tail else keystream)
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


# AES

KEYS = {4: h("2b7e151628aed2a6abf7158809cf4f3c"),
        5: h("8e73b0f7da0e6452c810f32b809079e562f8ead2522c6b7b"),
        6: h("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4")}
TEXT = h("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51"
         "30c81c46a35ce411e5fbc1191a0a52eff69f2445df4f9b17ad2b417be66c3710")
IV = bytes(range(16))


def aes():
    table("CCryptTestAes::s_ecbTCase", "SP 800-38A, F.1; FIPS 197, B and C")
    example = h("00112233445566778899aabbccddeeff")
    for alg, key in KEYS.items():
        plain = [(key, TEXT)] + [(key, h("3243f6a8885a308d313198a2e0370734"))] * (alg == 4)
        for key, text in plain + [(bytes(range(len(key))), example)]:
            case(0x01010000 + alg, key=key, pad=4, text=text, out=encryptor("AES", key)(text))
    assert encryptor("AES", KEYS[4])(TEXT).hex().endswith("7b0c785e27e8ad3f8223207104725dd4")

    for mode, name, run, iv, source in (2, "ofb", ofb, IV, "F.4"), (3, "cfb", cfb, IV, "F.3"), (4, "cbc", cbc, IV, "F.2"), \
            (5, "ctr", ctr, bytes(range(0xf0, 0x100)), "F.5"):
        table(f"CCryptTestAes::s_{name}TCase", f"SP 800-38A, {source}")
        for alg, key in KEYS.items():
            case(0x01000000 + (mode << 16) + alg, key=key, iv=iv, pad=4 if mode == 4 else 0, text=TEXT,
                 out=run(encryptor("AES", key), iv, TEXT))

    table("CMacTestAes::s_macTCase", "the last blocks of SP 800-38A, F.2")
    for alg, key in KEYS.items():
        case(0x03070000 + alg, key=key, iv=IV, text=TEXT, tag=cbc(encryptor("AES", key), IV, TEXT)[-16:])

    table("CMacTestAes::s_gmacTCase", "test cases 1, 7 and 13 of the GCM specification, and tags of other lengths")
    for alg, iv, data, length in (4, 12, 0, 16), (4, 1, 48, 15), (4, 1, 48, 4), (5, 12, 0, 16), (5, 12, 16, 16), \
            (5, 12, 16, 4), (6, 12, 0, 16), (6, 12, 0, 4), (6, 12, 16, 14), (6, 1, 90, 8):
        key = bytes(len(KEYS[alg])) if length == 16 and not data else KEYS[alg]
        iv, data = bytes(iv), bytes(range(data))
        case(0x03090000 + alg, p1=data, p3=u32(length), key=key, iv=iv, tag=ask("gmac", key, iv, data)[:length])

    table("CCCMCryptTestAes::s_ccmTCase",
          "SP 800-38C, examples 1 to 3, and other keys. Two cases for each message: the tag, then its encryption and that\n"
          "# of the message.")
    key40 = bytes(range(0x40, 0x50))
    for alg, key in (4, key40), (5, KEYS[5]), (6, KEYS[6]):
        for nonce, data, size, length in (7, 8, 4, 4), (8, 16, 16, 6), (12, 20, 24, 8), (7, 0, 64, 4), (7, 64, 0, 4):
            nonce = bytes(range(0x10, 0x10 + nonce))
            data, text = bytes(range(data)), bytes(range(0x20, 0x20 + size))
            sealed = aead.AESCCM(key, tag_length=length).encrypt(nonce, text, data)
            counter = bytes([14 - len(nonce)]) + nonce + bytes(15 - len(nonce))
            keystream = encryptor("AES", key)(counter)
            tag = xor(sealed[size:], keystream)
            block = tag + bytes(16 - length)
            ids = 0x0c0b0000 + alg * 0x101
            case(ids, p1=data, p2=u64(size), p3=u32(length), p4=u32(15 - len(nonce)), key=key, iv=nonce,
                 text=text, tag=tag)
            case(ids, key=key, iv=nonce, text=block + text, out=xor(block, keystream) + sealed[:size])

    table("GCMCryptTestAes::s_gcmTCase", "test cases 2 to 6, 8 to 12 and 14 to 18 of the GCM specification")
    key = h("feffe9928665731c6d6a8f9467308308")
    text = h("d9313225f88406e5a55909c5aff5269a86a7a9531534f7da2e4c303d8a318a72"
             "1c3c0c95956809532fcf0e2449a6b525b16aedf5aa0de657ba637b391aafd255")
    iv = h("cafebabefacedbaddecaf888")
    long = h("9313225df88406e555909c5aff5269aa6a7a9538534f7da1e4c303d2a318a728"
             "c3c0c95156809539fcf0e2429a6b525416aedbf5a0de6a57a637b39b")
    data = h("feedfacedeadbeeffeedfacedeadbeefabaddad2")
    for alg, key in (4, key), (5, key + key[:8]), (6, key + key):
        for k, n, t, a in (bytes(len(key)), bytes(12), bytes(16), b""), (key, iv, text, b""), (key, iv, text[:60], data), \
                (key, iv[:8], text[:60], data), (key, long, text[:60], data):
            case(0x0c0a0000 + alg * 0x101, p1=a, p3=u32(16), key=k, iv=n, text=t, out=aead.AESGCM(k).encrypt(n, t, a))


# DES, GOST 28147-89 and the RC ciphers

NOW = b"Now is the time for all "
FIPS81_KEY, FIPS81_IV = h("0123456789abcdef"), h("1234567890abcdef")


def odd(key):
    """Each byte with its lowest bit such that its parity is odd."""
    return bytes(b & 254 | (b >> 1).bit_count() + 1 & 1 for b in key)


def des():
    table("CCryptTestDes::s_ecbTCase", "SP 800-17: each bit of the text, then of the key; FIPS 81")
    weak = h("0101010101010101")
    inputs = [(h("8001010101010101"), bytes(8))]
    inputs += [(weak, (1 << bit).to_bytes(8, "big")) for bit in reversed(range(64))]
    inputs += [(odd((1 << bit).to_bytes(8, "big")), bytes(8)) for bit in reversed(range(64)) if bit % 8]
    for key, text in inputs + [(FIPS81_KEY, NOW)]:
        case(0x01010001, key=key, text=text, out=encryptor("DES", key)(text))
    assert encryptor("DES", FIPS81_KEY)(NOW).hex().startswith("3fa40e8a984d4815")

    def tables(cls, alg, name, key, orders, texts, iv):
        modes = {"ofb": (2, ofb), "cfb": (3, cfb), "cbc": (4, cbc), "ctr": (5, ctr)}
        for mode in orders:
            number, run = modes[mode]
            table(f"{cls}::s_{mode}TCase", "messages that end inside a block" if mode != "cbc" else "whole blocks")
            for text in texts:
                text = text[:len(text) // 8 * 8] if mode == "cbc" else text
                case(0x01000000 + (number << 16) + alg, key=key, iv=iv, text=text,
                     out=run(encryptor(name, key), iv, text))

    table("CCryptTestDes::s_cfbTCase", "FIPS 81")
    case(0x01030001, key=FIPS81_KEY, iv=FIPS81_IV, text=NOW, out=cfb(encryptor("DES", FIPS81_KEY), FIPS81_IV, NOW))
    table("CCryptTestDes::s_cbcTCase", "FIPS 81; a message without IV")
    for iv, text in (FIPS81_IV, NOW), (b"", b"message " + NOW[:16]):
        case(0x01040001, key=FIPS81_KEY, iv=iv, text=text, out=cbc(encryptor("DES", FIPS81_KEY), iv or bytes(8), text))
    key, iv = h("1122334455667788"), h("f0e1d2c3b4a59687")
    texts = h("0011223344556677") * 3 + b"\x5a\xa5", h("0011223344556677") * 4 + b"\x5a"
    tables("CCryptTestDes", 1, "DES", key, ("ofb", "ctr"), texts, iv)

    table("CCryptTestTDes::s_ecbTCase", "SP 800-67")
    key3 = h("0123456789abcdef23456789abcdef01456789abcdef0123")
    text = b"The qufck brown fox jump"
    answer = encryptor("TDES", key3)(text)
    assert answer.hex().startswith("a826fd8ce53b855f")
    case(0x01010002, key=key3, pad=4, text=text, out=answer)
    key3 = key + h("99aabbccddeeff0021436587a9cbed0f")
    tables("CCryptTestTDes", 2, "TDES", key3, ("ofb", "ctr", "cfb", "cbc"), texts, iv)

    second = h("0f1e2d3c4b5a6978")
    inputs = [(v, t) for t in (b"8 bytes!", b"fifteen letters") for v in (iv, b"")]
    for cls, alg, name, key, messages in ("CMacTestDes", 1, "DES", key, inputs + [(second, b"8 bytes!"), (b"", NOW)]), \
            ("CMacTestTDes", 2, "TDES", key3, inputs):
        table(f"{cls}::s_macTCase", "with and without IV, whole blocks and others")
        for v, text in messages:
            filled = text + bytes(-len(text) % 8)
            case(0x03070000 + alg, key=key, iv=v, text=text, tag=cbc(encryptor(name, key), v or bytes(8), filled)[-8:])


# The test parameter set of GOST R 34.11-94 (RFC 5831), row after row.
TEST_SBOX = bytes([
    4, 10, 9, 2, 13, 8, 0, 14, 6, 11, 1, 12, 7, 15, 5, 3, 14, 11, 4, 12, 6, 13, 15, 10, 2, 3, 8, 1, 0, 7, 5, 9,
    5, 8, 1, 13, 10, 3, 4, 2, 14, 15, 12, 7, 6, 0, 9, 11, 7, 13, 10, 1, 0, 8, 9, 15, 14, 4, 6, 12, 11, 2, 5, 3,
    6, 12, 7, 1, 5, 15, 13, 8, 4, 10, 9, 14, 0, 3, 11, 2, 4, 11, 10, 0, 7, 2, 1, 13, 3, 6, 8, 5, 9, 12, 15, 14,
    13, 11, 4, 1, 3, 15, 5, 9, 0, 10, 14, 7, 6, 8, 2, 12, 1, 15, 13, 0, 5, 7, 10, 4, 9, 2, 3, 14, 6, 11, 8, 12])
# Powers modulo 17.
OWN_SBOX = bytes(pow(i + 1, e, 17) - 1 for e in (3, 5, 7, 9, 11, 13, 15, 3) for i in range(16))


def library_table(file, name):
    """A table of bytes as the source has it."""
    source = (ROOT / file).read_text()
    rows = re.search(rf" {name}(?:\[\w+\])+ = \{{(.*?)\}};", source, re.S)[1]
    return bytes(int(n, 0) for n in re.findall(r"\b(?:0x[0-9a-fA-F]+|\d+)\b", rows))


DEFAULT_SBOX = library_table("src/cipher/gost28147.cpp", "g_gost28147_sbox_default")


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


def gost():
    keys = [bytes((17 * i + 29 * n) % 256 for i in range(32)) for n in range(1, 6)]
    text, other = b"sixteen letters.", b"another message!"
    ivs = h("0102030405060708"), h("a1b2c3d4e5f60718")
    # The four keys of the first step of the first example.
    example = ["546d203368656c326973652073736e62206167796967747473656865202c3d73",
               "2033394d6c320d0965201a166e62001d6779410674740e136865160d3d730c11",
               "39b213f5f209a13f1ae9ba3aff1d0c6241f9e1c7f113008516f20d73f311b180",
               "ec0a8ba15ec004a8bac50cac0c621deee1c7b8e7007ae2ecf2731bff4e80e2a0"]
    results = ["1b0bbc32cebcab42", "fdcf9b5dc8eb0352", "280eff009958348d", "2d562a0d190486e7"]

    table("CCryptTestGost28147::s_ecbTCase", "own keys; RFC 5831, 7.3.1; the S-boxes in other formats")
    for key in keys:
        case(0x01010003, p0=OWN_SBOX, key=key, pad=4, text=text, out=encryptor("GOST28147", key, OWN_SBOX)(text))
    for key, result in zip(example, results):
        assert encryptor("GOST28147", h(key), TEST_SBOX)(bytes(8)).hex() == result
        case(0x01010003, p0=TEST_SBOX, key=h(key), text=bytes(8), out=h(result))
    for pack, form in (lambda s: bytes(a | b << 4 for a, b in zip(s[::2], s[1::2])), 4), \
            (lambda s: b"".join(bytes(a | b << 4 for a, b in zip(s[r:r + 16], s[r + 16:r + 32])) for r in range(0, 128, 32)), 2):
        case(0x01010003, **{f"p0_{form}": pack(OWN_SBOX)}, key=keys[0], pad=4, text=text,
             out=encryptor("GOST28147", keys[0], OWN_SBOX)(text))
        case(0x01010003, **{f"p0_{form}": pack(TEST_SBOX)}, key=h(example[0]), text=bytes(8), out=h(results[0]))

    inputs = [(key, ivs[0], text) for key in keys]
    for name, alg, run, more in ("ctr", 5, gamming, [(keys[4], ivs[1], text), (keys[4], ivs[1], other)]), \
            ("cfb", 3, cfb, [(keys[4], ivs[1], other)]):
        table(f"CCryptTestGost28147::s_{name}TCase", "own keys")
        for key, iv, message in inputs + more:
            case(0x01000003 + (alg << 16), p0=OWN_SBOX, key=key, iv=iv, text=message,
                 out=run(encryptor("GOST28147", key, OWN_SBOX), iv, message))

    table("CMacTestGost28147::s_macTCase", "own keys")
    for key in keys:
        case(0x03070003, p0=OWN_SBOX, key=key, text=text, tag=ask("gostmac", OWN_SBOX, key, text))


def rc():
    table("CCryptTestRC2::s_cbcTCase", "own key")
    key, text = h("00112233445566778899"), b"a text of thirty-two characters."
    case(0x0104000e, key=key, iv=FIPS81_IV, text=text, out=cbc(encryptor("RC2", key), FIPS81_IV, text))

    table("CCryptTestRC4::s_streamTCase", "the key and the text of FIPS 81")
    for piece in blocks(NOW, 8):
        case(0x011c0094, key=FIPS81_KEY, text=piece, out=rc4(FIPS81_KEY, piece))

    table("CCryptTestRC5::s_cbcTCase", "RFC 2040, 9; words of 64 bits")
    for alg, name, key, rounds, iv, text, result in \
            (149, "RC5-32", "00", 0, "0000000000000000", "0000000000000000", "7a7bba4d79111d1e"), \
            (149, "RC5-32", "01020304050607081020304050607080", 8, "0102030405060708", "1020304050607080", "c533771cd0110e63"), \
            (150, "RC5-64", "00", 0, IV.hex(), "00" * 16, ""), (150, "RC5-64", "00", 0, IV.hex(), "ff" * 16, ""):
        answer = cbc(encryptor(name, h(key), rounds), h(iv), h(text))
        assert answer.hex().startswith(result)
        case(0x01040000 + alg, p0=u32(rounds), key=h(key), iv=h(iv), text=h(text), out=answer)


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


# RFC 8439

SUNSCREEN = (b"Ladies and Gentlemen of the class of '99: If I could offer you only one tip for the future, sunscreen would be it.")
IETF = (b'Any submission to the IETF intended by the Contributor for publication as all or part of an IETF Internet-Draft or '
        b'RFC and any statement made within the context of an IETF activity is considered an "IETF Contribution". Such '
        b'statements include oral statements in IETF sessions, as well as written and electronic communications made at any '
        b'time or place, which are addressed to')
DRAFTS = ("Internet-Drafts are draft documents valid for a maximum of six months and may be updated, replaced, or obsoleted by "
          "other documents at any time. It is inappropriate to use Internet-Drafts as reference material or to cite them "
          "other than as /\u201cwork in progress./\u201d").encode()
BRILLIG = (b"'Twas brillig, and the slithy toves\nDid gyre and gimble in the wabe:\nAll mimsy were the borogoves,\nAnd the mome "
           b"raths outgrabe.")
Z = h("1c9240a5eb55d38af333888604f6b5f0473917c1402b80099dca5cbc207075c0")


def chacha():
    table("CCryptTestCHACHA20::s_streamTCase", "RFC 8439, 2.4.2 and A.2")
    one, two = bytes(31) + b"\1", bytes(11) + b"\2"
    for key, nonce, counter, text in (bytes(range(32)), bytes(7) + h("4a00000000"), 1, SUNSCREEN), \
            (bytes(32), bytes(12), 0, bytes(64)), (one, two, 1, IETF), (Z, two, 42, BRILLIG):
        answer = Cipher(algorithms.ChaCha20(key, u32(counter) + nonce), None).encryptor().update(text)
        case(0x011c000f, p1=u32(counter), key=key, iv=nonce, text=text, out=answer)
    assert answer.hex().startswith("62e6347f95ed87a45ffae7426f27a1df")

    table("CAEADTestChacha20Poly1305::s_aeadTCase", "RFC 8439, 2.8.2 and A.5; shorter, with and without associated data")
    key, nonce = bytes(range(0x80, 0xa0)), h("070000004041424344454647")
    data = h("50515253c0c1c2c3c4c5c6c7")
    for key, nonce, data, text, tag in (key, nonce, data, SUNSCREEN, "1ae10b594f09e26a7e902ecbd0600691"), \
            (Z, h("000000000102030405060708"), h("f33388860000000000004e91"), DRAFTS, "eead9d67890cbb22392336fea1851f38"), \
            (key, nonce, data, SUNSCREEN[:32], ""), (one, two, b"", IETF[:64], ""), (one, two, b"ad", IETF[:64], ""):
        answer = aead.ChaCha20Poly1305(key).encrypt(nonce, text, data)
        assert answer.hex().endswith(tag)
        case(0x0c29900f, p0=data, p1=u32(1), key=key, iv=nonce, text=text, out=answer)

    table("CMacTestPoly1305::s_macTCase", "RFC 8439, 2.5.2 and A.3")
    s = h("36e5f6b5c5e06070f0efca96227a863e")
    for key, text in (h("85d6be7857556d337f4452fe42d506a80103808afb0db2fd4abff6af4149f51b"), b"Cryptographic Forum Research Group"), \
            (bytes(32), bytes(64)), (bytes(16) + s, IETF), (s + bytes(16), IETF), (Z, BRILLIG):
        case(0x03290090, key=key, text=text, tag=poly1305.Poly1305.generate_tag(key, text))



# DSTU 7624:2014 and DSTU 8845:2019. Inputs are counting bytes, as in the examples of the standard: the key, then the IV,
# the associated data and the text, each going on where the last one stopped.

VARIANTS = {7: (16, 16), 8: (16, 32), 9: (32, 32), 10: (32, 64), 11: (64, 64)}  # bytes of the block and the key
FIELD = {16: 0x87, 32: 0x425, 64: 0x125}  # x^(8 size) as a polynomial of lower degree
SBOXES = {"t0": "dstu7624_sbox_enc"}
HASH_TABLES = SBOXES | {"t1": "dstu7624_mds_mtx"}
CIPHER_TABLES = SBOXES | {"t1": "dstu7624_sbox_dec", "t2": "dstu7624_mds_mtx", "t3": "dstu7624_mds_mtx_inv"}


def counting(*sizes):
    result, at = [], 0
    for size in sizes:
        result.append(bytes(i % 256 for i in range(at, at + size)))
        at += size
    return result


def leading(data, bits):
    """The data with only so many bits of their last byte."""
    return data[:-1] + bytes([data[-1] & 0xff00 >> bits & 255]) if bits % 8 else data


def completed(data, size, bits=8):
    """A 1 bit behind the data, unless they are whole blocks, and zeros."""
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
    counters = range(first + 1, first + 2 - -len(data) // size)
    return xor(data, encrypt(b"".join((n % 2**(8 * size)).to_bytes(size, "little") for n in counters)))


def kcfb(encrypt, iv, data):
    return cfb(encrypt, iv, data, tail=True)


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


def dstu7624():
    cls = "CCryptTestDSTU76242014"

    def encrypts(alg, key):
        return encryptor("DSTU7624", key, 8 * VARIANTS[alg][0])

    table(f"{cls}::s_ecbTCase", "DSTU 7624:2014, examples")
    for alg, (size, key_size) in VARIANTS.items():
        key, text = counting(key_size, size)
        case(0x01010000 + alg, **CIPHER_TABLES, key=key, text=text, out=encrypts(alg, key)(text))

    for name, mode, run, texts, check in \
            ("ofb", 2, ofb, {7: (48, 8), 8: (20, 2), 9: (81, 8), 10: (81, 8), 11: (97, 8)}, ""), \
            ("cbc", 4, kcbc, {7: (48, 8), 8: (46, 8), 9: (96, 8), 10: (96, 8), 11: (128, 8)}, "a73625d7be994e85"), \
            ("cfb", 3, kcfb, {7: (48, 8), 10: (81, 8), 11: (97, 8)}, ""), \
            ("ctr", 5, kctr, {7: (41, 8), 8: (33, 3), 9: (81, 1), 10: (81, 3), 11: (97, 2)}, "a90a6b9780abdfdf"), \
            ("xts", 6, kxts, {7: (32, 8), 8: (32, 8), 9: (96, 8), 10: (96, 8), 11: (128, 8)}, "b3e431b3fbaf3110"):
        table(f"{cls}::s_{name}TCase", "DSTU 7624:2014, examples")
        for alg, (length, bits) in texts.items():
            size, key_size = VARIANTS[alg]
            key, iv, text = counting(key_size, size, length)
            text = leading(text, bits)
            answer = leading(run(encrypts(alg, key), iv, text), bits)
            assert alg != 7 or answer.hex().startswith(check), name
            case((0x0100 + mode << 16) + alg, **CIPHER_TABLES, key=key, iv=iv, text=text, bits=bits % 8,
                 pad=6 if name == "cbc" and length % size else 0, out=answer)

    table("CCryptWrapTestDSTU76242014::s_kwTCase", "DSTU 7624:2014, examples")
    for mode, texts in (13, {7: (16, 8), 8: (48, 8), 9: (96, 8), 10: (96, 8), 11: (128, 8)}), \
            (14, {7: (18, 8), 8: (40, 2), 9: (81, 8), 10: (81, 8), 11: (161, 8)}):
        for alg, (length, bits) in texts.items():
            size, key_size = VARIANTS[alg]
            key, text = counting(key_size, length)
            text = leading(text, bits)
            wrapped = kwrap(encrypts(alg, key), size, text + bytes(size) if mode == 13 else with_length(text, size, bits))
            case((0x0100 + mode << 16) + alg, **CIPHER_TABLES, key=key, text=text, bits=bits % 8, pad=6, out=wrapped)
            if (mode, alg) == (13, 7):
                assert wrapped.hex() == "1dc91dc6e52575f6dbed25adda95a1b6ad3e15056e489738972c199fb9ee2913"

    table("CMacTestDSTU76242014::s_cmacTCase", "DSTU 7624:2014, examples")
    for alg, length, bits in (7, 48, 0), (8, 94, 0), (9, 72, 2), (10, 34, 1), (11, 128, 0):
        size, key_size = VARIANTS[alg]
        key, text = counting(key_size, length)
        text, flag = leading(text, bits), alg in (8, 9, 10)
        tag = kmac(encrypts(alg, key), size, text, bits or 8, flag)
        assert alg != 7 or tag.hex() == "cbdf0fe10436d8631b32ac7e6914b59c"
        case(0x030c0000 + alg, **CIPHER_TABLES, p4=u32(1) if flag else b"", key=key, text=text, bits=bits, tag=tag[:16])

    table("CMacTestDSTU76242014::s_gmacTCase",
          "DSTU 7624:2014, examples. The last byte of the first message counts one bit more than it has.")
    for alg, length, tag_size in (7, 18, 16), (8, 16, 16), (9, 32, 16), (9, 32, 32), (10, 32, 32), (11, 64, 64):
        size, key_size = VARIANTS[alg]
        key, text = counting(key_size, length)
        text, bits = (text[:-1] + b"\xe0", 3) if alg == 7 else (text, 8)
        case(0x03090000 + alg, **CIPHER_TABLES, p4=u32(1) if alg == 7 else b"", key=key, text=text, bits=2 if alg == 7 else 0,
             tag=kgmac(encrypts(alg, key), size, text, bits)[:tag_size])

    table("CCCMTestDSTU76242014::s_ccmTCase", "DSTU 7624:2014, examples")
    for alg, data, length, tag_size, field in (7, 16, 16, 16, 35), (8, 12, 15, 16, 35), (9, 32, 64, 16, 35), \
            (10, 32, 64, 32, 46), (11, 64, 64, 64, 64):
        size, key_size = VARIANTS[alg]
        key, iv, data, text = counting(key_size, size, data, length)
        answer = kccm(encrypts(alg, key), iv, data, text, tag_size, field)
        assert alg != 7 or answer.hex() == "b91a7b8790bbcfcfe65d04e5538e98e2704454c9dd39adace0b19d03f6aab07e"
        case(0x0c0b0000 + 0x101 * alg, p5=data, p6=u64(length), p7=u32(tag_size), p8=u64(field), key=key, iv=iv, text=text,
             out=answer)

    table("CGCMTestDSTU76242014::s_gcmTCase", "a message that ends inside a block; DSTU 7624:2014, examples")
    for alg, data, length, tag_size in (7, 24, 20, 0), (8, 16, 32, 16), (9, 32, 64, 16), (10, 32, 64, 32), (11, 64, 64, 64):
        size, key_size = VARIANTS[alg]
        key, iv, data, text = counting(key_size, size, data, length)
        answer, tag = kgcm(encrypts(alg, key), iv, data, text)
        case(0x0c0a0000 + 0x101 * alg, p5=data, p7=u32(tag_size) if tag_size else b"", key=key, iv=iv, text=text, pad=6,
             out=answer + tag[:tag_size or size])
    key, iv, data, text = counting(16, 16, 16, 32)
    assert kgcm(encrypts(7, key), iv, data, text)[1].hex() == "c8310571cd60f9584b45c1b4ece179af"


def vectors(file):
    """The cases of a file of tests/vectors."""
    for block in re.split(r"\n\n+", (ROOT / "tests/vectors" / file).read_text()):
        fields = dict(re.findall(r"^(\w+) = *(.*)$", block, re.M))
        if fields:
            yield fields


def dstu8845():
    table("CCryptTestDSTU88452019::s_streamTCase", "DSTU 8845:2019, examples")
    for v in vectors("cipher_dstu8845.vec"):
        if set(v["in"]) == {"0"}:
            case(int(v["alg"], 16), **HASH_TABLES, key=h(v["key"]), iv=h(v["iv"]), text=h(v["in"]), out=h(v["out"]))


# Hashes, and what is built on them

FOX = b"The quick brown fox jumps over the lazy dog"
LETTERS = bytes(range(65, 91)) + bytes(range(97, 123)) + b"0123456789"
DIGITS = b"1234567890" * 8
FIPS448 = b"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"
FIPS896 = (b"abcdefghbcdefghicdefghijdefghijkefghijklfghijklmghijklmn"
           b"hijklmnoijklmnopjklmnopqklmnopqrlmnopqrsmnopqrstnopqrstu")


def gost_hash(data, count=1, sbox=TEST_SBOX):
    return ask("digest", "GOST3411", sbox, data, count)


def hashes():
    table("CHashTestGOST3431195::s_hash256TCase", "RFC 5831, 7.3, and others with its S-box")
    messages = [b"", b"a", b"abc", b"message digest", FOX, LETTERS, DIGITS, b"U" * 128, b"This is message, length=32 bytes",
                b"Suppose the original message has length = 50 bytes", FOX[:-3] + b"cog"]
    for message in messages:
        case(0x02000010, p0=TEST_SBOX, text=message, out=gost_hash(message))
    assert gost_hash(messages[8]).hex() == "b1c466d37519b82e8319819ff32595e047a28cb6f83eff1c6916a815a637fffa"

    table("CHashTestSHA1::s_hash160TCase", "FIPS 180-4, and others")
    for message in b"", b"a", b"abc", b"message digest", FOX, LETTERS, DIGITS:
        case(0x02000012, text=message, out=hashlib.sha1(message).digest())

    short = [b"", b"a", b"abc", b"message digest", b"abcdefghijklmnopqrstuvwxyz", FIPS448, LETTERS, DIGITS]
    for alg, name, messages in (19, "224", short + [FOX]), (20, "256", short + [FOX]), (21, "384", short), (22, "512", short), \
            (23, "512_224", [b"abc", FIPS896]), (24, "512_256", [b"abc", FIPS896]):
        table(f"CHashTestSHA2::s_hash{name.replace('_', '')}TCase", "FIPS 180-4, and others")
        for message in messages:
            case(0x02000000 + alg, text=message, out=hashlib.new(f"sha{name}", message).digest())

    for alg, bits in (28, 224), (29, 256), (30, 384), (31, 512):
        table(f"CHashTestSHA3::s_hash{bits}TCase", "FIPS 202")
        for message in b"abc", b"", FIPS448, FIPS896:
            case(0x02000000 + alg, text=message, out=hashlib.new(f"sha3_{bits}", message).digest())
    for alg, bits in (145, 128), (146, 256):
        table(f"CHashTestSHA3::s_shake{bits}TCase", "FIPS 202")
        for message in b"", FOX:
            case(0x02000000 + alg, text=message, out=hashlib.new(f"shake_{bits}", message).digest(bits // 8))

    long, = counting(256)
    messages = {256: [long[:64], long[:128], long, b"\xff", long[:95], b"", (long[:63] + b"\x3c", 6), (long[:81] + b"\x50", 7)],
                384: [long[:95], (h("0000ff0004"), 1), (b"\x80", 1)],
                512: [long[:64], long[:128], long, b"\xff", long[:192], b"", (long[:63] + b"\x3c", 6), (long[:81] + b"\x50", 7)]}
    for alg, bits in (25, 256), (26, 384), (27, 512):
        table(f"CHashTestDSTU75642014::s_hash{bits}TCase", "DSTU 7564:2014, examples")
        for message in messages[bits]:
            message, last = message if isinstance(message, tuple) else (message, 0)
            digest = kupyna(bits, message, last or 8)
            assert last or digest == ask("digest", "DSTU7564", bits, message, 1)
            case(0x02000000 + alg, **HASH_TABLES, text=message, bits=last, out=digest)
            if bits == 256 and message == long[:64]:  # a shorter digest is the end of the long one
                case(0x02000000 + alg, **HASH_TABLES, text=message, out=digest[-6:])


def kupyna(bits, message, last):
    """DSTU 7564:2014, for messages that Bouncy Castle does not take."""
    columns = 8 if bits == 256 else 16
    size, rounds = 8 * columns, 10 if columns == 8 else 14
    sboxes = blocks(library_table("src/cipher/dstu7624_tables.cpp", "g_dstu7624_sbox_enc_default"), 256)
    matrix = [1, 1, 5, 1, 8, 6, 7, 4]
    product = {(a, b): multiply8(a, b) for a in set(matrix) for b in range(256)}

    def permute(state, add):
        for r in range(rounds):
            if add:
                state = b"".join(u64((number(column) + (0x00f0f0f0f0f0f0f3 | ((columns - 1 - j) * 16 ^ r) << 56)) % 2**64)
                                 for j, column in enumerate(blocks(state, 8)))
            else:
                state = bytes(b ^ (i // 8 * 16 ^ r if i % 8 == 0 else 0) for i, b in enumerate(state))
            shifted = bytearray(size)
            for i, b in enumerate(state):
                row, shift = i % 8, 11 if i % 8 == 7 and columns == 16 else i % 8
                shifted[(i // 8 + shift) % columns * 8 + row] = sboxes[row % 4][b]
            state = b""
            for column in blocks(shifted, 8):
                for row in range(8):
                    value = 0
                    for i in range(8):
                        value ^= product[matrix[(i - row) % 8], column[i]]
                    state += bytes([value])
        return state

    length = 8 * len(message) - (8 - last)
    message = leading(message, last)
    message = message + b"\x80" if last == 8 else message[:-1] + bytes([message[-1] | 0x80 >> last])
    message += bytes((-len(message) - 12) % size) + length.to_bytes(12, "little")
    state = bytes([size]) + bytes(size - 1)
    for block in blocks(message, size):
        state = xor(xor(permute(xor(state, block), False), permute(block, True)), state)
    return xor(permute(state, False), state)[-bits // 8:]


def multiply8(a, b):
    """In GF(2^8) modulo x^8 + x^4 + x^3 + x^2 + 1."""
    result = 0
    for i in range(8):
        result ^= (a << i) * (b >> i & 1)
    for i in reversed(range(8, 16)):
        result ^= (0x11d << i - 8) * (result >> i & 1)
    return result


def macs():
    table("CHMacTestGOST3431195::s_hmac256TCase", "own key")
    key, text = counting(32, 128)
    for length in 32, 64, 128, 60, 96:
        case(0x03080010, t0="gost28147_sbox", key=key, text=text[:length],
             tag=ask("hmac", "GOST3411", DEFAULT_SBOX, key, text[:length]))

    jefe = (b"Jefe", b"what do ya want for nothing?")
    others = [(b"\xaa" * 20, b"\xdd" * 50), (bytes(range(1, 26)), b"\xcd" * 50), (b"\x0c" * 20, b"Test With Truncation")]
    table("CHMacTestSHA1::s_hmac160TCase", "RFC 2202")
    for key, text in [jefe, (b"\x0b" * 20, b"Hi There"), *others,
                      (b"\xaa" * 80, b"Test Using Larger Than Block-Size Key - Hash Key First"),
                      (b"\xaa" * 80, b"Test Using Larger Than Block-Size Key and Larger Than One Block-Size Data")]:
        case(0x03080012, key=key, text=text, tag=hmac.digest(key, text, "sha1"))
    for alg, bits in (19, 224), (20, 256), (21, 384), (22, 512):
        table(f"CHMacTestSHA2::s_hmac{bits}TCase", "RFC 4231")
        for key, text in [(b"\x0b" * 20, b"Hi There"), jefe, *others]:
            tag = hmac.digest(key, text, f"sha{bits}")
            case(0x03080000 + alg, key=key, text=text, tag=tag[:16] if "Trunc" in str(text) else tag)

    for alg, bits in (25, 256), (26, 384), (27, 512):
        table(f"CKMacTestDSTU75642014::s_kmac{bits}TCase", "own key")
        text, key = counting(31, bits // 8)
        case(0x03100000 + alg, **HASH_TABLES, key=key, text=text, tag=ask("kmac", bits, key, text))


def derivations():
    secret = b"a secret"

    def sha1(data):
        return hashlib.sha1(data).digest()

    for alg, first, counter_first in (120, 0, False), (121, 1, False), (122, 0, True):
        table(f"CKDFTestKDF{alg - 119}::m_asTestData", "ISO 18033-2" if alg < 122 else "the counter first")
        counters = [i.to_bytes(4, "big") for i in (first, first + 1)]
        case(0x08001200 + alg, secret=secret,
             key=b"".join(sha1(n + secret if counter_first else secret + n) for n in counters)[:32])

    table("CPBKDFTestPBKDF1::m_asTestData", "PKCS #5, 5.1")
    key = b"passwordsaltsalt"
    for _ in range(1000):
        key = sha1(key)
    case(0x0800127e, p2=b"saltsalt", p3=u32(1000), secret=b"password", key=key[:16])

    def gost_pbkdf2(password, salt, count, length=32):
        return ask("pbkdf2", "GOST3411", DEFAULT_SBOX, password, salt, count, length)

    long, salt = b"passwordPASSWORDpassword", b"saltSALTsaltSALTsaltSALTsaltSALTsalt"
    salts = counting(32, 32, 32)
    table("CPBKDFTestPBKDF2::m_asTestData", "RFC 6070; the same with GOST 34.311-95")
    for password, s, count, length in (b"password", b"saltsalt", 2048, 24), (b"password", b"salt", 1, 20), \
            (b"password", b"salt", 2, 20), (b"password", b"salt", 4096, 20), (long, salt, 4096, 25):
        case(0x0800127f, p2=s, p3=u32(count), secret=password, key=hashlib.pbkdf2_hmac("sha1", password, s, count, length))
    for password, s, count in (b"password", b"salt", 1), (b"password", b"salt", 2), (b"password", b"salt", 4096), \
            (b"password", b"salt", 10000), (long, salt, 4096), (long, salts[0], 4096), (b"password", salts[1], 10000), \
            (b"password", salts[2], 10000):
        case(0x0800107f, t0="gost28147_sbox", p2=s, p3=u32(count), secret=password, key=gost_pbkdf2(password, s, count))

    table("CPBKDFTestPBKDF2Pfx::m_asTestData", "RFC 7292, B.2")
    for password, count, uses in (b"smeg", 1, ((1, 24, "0a58cf64530d823f"), (2, 8, "0a58cf64530d823f"),
                                               (1, 24, "642b99ab44fb4b1f"), (2, 8, "642b99ab44fb4b1f"), (3, 20, "3d83c0e4546ac140"))), \
            (b"queeg", 1000, ((1, 24, "05dec959acff72f7"), (2, 8, "05dec959acff72f7"), (1, 24, "1682c0fc5b3f7ec5"),
                              (2, 8, "1682c0fc5b3f7ec5"), (3, 20, "263216fcc2fab31c"))):
        for purpose, length, s in uses:
            case(0x082b1281, p1=h(s), p2=u32(count), p3=u32(purpose), secret=password,
                 key=pkcs12(password, h(s), count, purpose, length))
    assert pkcs12(b"smeg", h("0a58cf64530d823f"), 1, 1, 24).hex() == "8aaae6297b6cb04642ab5b077851284eb7128f1a2a7fbca3"

    def stretched(data):
        return (data * 32)[:len(data) // 32 * 32 + 32]

    table("CPBKDFTestPBKDFUAPfx::m_asTestData", "the national counterpart of PKCS #12")
    odd18, odd50, odd20 = (bytes(range(n, 256, 5))[:n] for n in (18, 50, 20))
    for password, s, count in (b"password", b"salt", 1), *((odd18, salts[0], n) for n in (1000, 2000, 4096, 10000)), \
            (odd50, salts[1], 4096), (odd20, salts[2], 4096):
        case(0x082b1080, t0="gost28147_sbox", p2=s, p3=u32(count), secret=password,
             key=gost_hash(b"\3" * 32 + stretched(s) + stretched(password), count, DEFAULT_SBOX))

    tables = {"t0": "gost28147_sbox", "t1": "gost28147_sbox"}
    table("CPBESTestPBES2::m_asTestData", "PKCS #5, 6.2, with GOST 28147-89 and GOST 34.311-95")
    iv = h("0102030405060708")
    for password, size, count, length in (b"password", 32, 10000, 907), (b"password", 8, 1000, 32), (b"password", 12, 2000, 64), \
            (b"password", 16, 4096, 128), (b"password", 24, 10000, 60), (long, 32, 4096, 96):
        s, text = counting(size, length)
        key = gost_pbkdf2(password, s, count)
        case(0x09031083, **tables, p4=s, p5=u32(count), p6=u32(32), password=password, iv=iv, text=text,
             out=cfb(encryptor("GOST28147", key, DEFAULT_SBOX), iv, text))

    table("CPBMACTestPBMAC1::m_asTestData", "PKCS #5, 7.1, with the same")
    for password, size, count, length in (b"password", 8, 1000, 32), (b"password", 12, 2000, 64), (b"password", 16, 4096, 128), \
            (b"password", 24, 10000, 60), (long, 32, 4096, 96), (long + salt[:16], 32, 4096, 2):
        s, text = counting(size, length)
        key = gost_pbkdf2(password, s, count)
        case(0x0a7f0384, **tables, p4=s, p5=u32(count), p6=u32(32), password=password, text=text,
             tag=ask("gostmac", DEFAULT_SBOX, key, text))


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


aes()
des()
gost()
rc()
chacha()
dstu7624()
dstu8845()
hashes()
macs()
derivations()
out.close()
