#!/usr/bin/env python3
"""Writes src/selftest/known_answers.vec, the answers that the library compares itself with.

Inputs come from the published examples named beside each table, or are made up here where there are none. Outputs come
from Bouncy Castle, python3-cryptography, hashlib and tools/models.py. Where a standard prints a result, the script
compares with that.
"""
import hashlib
import hmac
import io
import itertools
import re

from cryptography.hazmat.primitives import poly1305
from cryptography.hazmat.primitives.asymmetric import x448, x25519
from cryptography.hazmat.primitives.ciphers import Cipher, aead, algorithms

from models import *

out = io.StringIO()
print("""\
# What the self-test compares the library with, written by tools/known_answers.py. A table belongs to a test class; a
# case begins with the identifier it runs under. Values are hexadecimal, numbers among them with the most significant
# byte first; @ names a table of the library. A case with a length has a long message, of whose encryption it knows a
# checksum.""", file=out)


def table(name, source):
    print(f"\n# {source}\ntable = {name}", file=out)


LONG = bytes(i % 251 for i in range(2048))


def checksum(data):
    """FNV-1a with 64 bits."""
    value = 0xcbf29ce484222325
    for byte in data:
        value = (value ^ byte) * 0x100000001b3 % 2**64
    return value.to_bytes(8, "big")


def case(alg, **values):
    """Values are bytes, numbers, or names of tables; what is empty or 0 is left out. p2_11 becomes param2.11; t0
    becomes table0. Of the text LONG only the length is stored, and a checksum of its encryption."""
    if values.get("text") == LONG:
        values = {"length" if name == "text" else name: len(value) if name == "text" else
                  checksum(value) if name == "out" and len(value) >= len(LONG) else value
                  for name, value in values.items()}
    print(f"\nalg = {alg:08x}", file=out)
    for name, value in values.items():
        name = re.sub(r"^([pt])(\d+)(?:_(\d+))?$", lambda m: {"p": "param", "t": "table"}[m[1]] + m[2] +
                      (f".{m[3]}" if m[3] else ""), name)
        if isinstance(value, int):
            value = value.to_bytes((value.bit_length() + 7) // 8, "big")
        if value:
            print(f"{name} = @{value}" if isinstance(value, str) else f"{name} = {value.hex()}", file=out)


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
        for key, text in plain + [(bytes(range(len(key))), example), (key, LONG)]:
            case(0x01010000 + alg, key=key, pad=4, text=text, out=encryptor("AES", key)(text))
    assert encryptor("AES", KEYS[4])(TEXT).hex().endswith("7b0c785e27e8ad3f8223207104725dd4")

    for mode, name, run, iv, source in (2, "ofb", ofb, IV, "F.4"), (3, "cfb", cfb, IV, "F.3"), (4, "cbc", cbc, IV,
                                                                                                "F.2"), \
            (5, "ctr", ctr, bytes(range(0xf0, 0x100)), "F.5"):
        table(f"CCryptTestAes::s_{name}TCase", f"SP 800-38A, {source}")
        for alg, key in KEYS.items():
            for text in TEXT, LONG:
                case(0x01000000 + (mode << 16) + alg, key=key, iv=iv, pad=4 if mode == 4 else 0, text=text,
                     out=run(encryptor("AES", key), iv, text))

    table("CMacTestAes::s_macTCase", "the last blocks of SP 800-38A, F.2")
    for alg, key in KEYS.items():
        for text in TEXT, LONG:
            case(0x03070000 + alg, key=key, iv=IV, text=text, tag=cbc(encryptor("AES", key), IV, text)[-16:])

    table("CMacTestAes::s_gmacTCase", "test cases 1, 7 and 13 of the GCM specification, and tags of other lengths")
    for alg, iv, data, length in (4, 12, 0, 16), (4, 1, 48, 15), (4, 1, 48, 4), (5, 12, 0, 16), (5, 12, 16, 16), \
            (5, 12, 16, 4), (6, 12, 0, 16), (6, 12, 0, 4), (6, 12, 16, 14), (6, 1, 90, 8):
        key = bytes(len(KEYS[alg])) if length == 16 and not data else KEYS[alg]
        iv, data = bytes(iv), bytes(range(data))
        case(0x03090000 + alg, p1=data, p3=u32(length), key=key, iv=iv, tag=ask("gmac", key, iv, data)[:length])

    table("CCCMCryptTestAes::s_ccmTCase",
          "SP 800-38C, examples 1 to 3, and other keys. Two cases for each message: the tag, then its encryption and\n"
          "# that of the message.")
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
        case(ids, key=key, iv=nonce, text=LONG, out=ctr(encryptor("AES", key), counter, LONG))

    table("GCMCryptTestAes::s_gcmTCase", "test cases 2 to 6, 8 to 12 and 14 to 18 of the GCM specification")
    key = h("feffe9928665731c6d6a8f9467308308")
    text = h("d9313225f88406e5a55909c5aff5269a86a7a9531534f7da2e4c303d8a318a72"
             "1c3c0c95956809532fcf0e2449a6b525b16aedf5aa0de657ba637b391aafd255")
    iv = h("cafebabefacedbaddecaf888")
    long = h("9313225df88406e555909c5aff5269aa6a7a9538534f7da1e4c303d2a318a728"
             "c3c0c95156809539fcf0e2429a6b525416aedbf5a0de6a57a637b39b")
    data = h("feedfacedeadbeeffeedfacedeadbeefabaddad2")
    for alg, key in (4, key), (5, key + key[:8]), (6, key + key):
        for k, n, t, a in (bytes(len(key)), bytes(12), bytes(16), b""), (key, iv, text, b""), (key, iv, text[:60],
                                                                                               data), \
                (key, iv[:8], text[:60], data), (key, long, text[:60], data), (key, iv, LONG, data):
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
    for key, text in inputs + [(FIPS81_KEY, NOW), (FIPS81_KEY, LONG)]:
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
    texts = h("0011223344556677") * 3 + b"\x5a\xa5", h("0011223344556677") * 4 + b"\x5a", LONG
    tables("CCryptTestDes", 1, "DES", key, ("ofb", "ctr"), texts, iv)

    table("CCryptTestTDes::s_ecbTCase", "SP 800-67")
    key3 = h("0123456789abcdef23456789abcdef01456789abcdef0123")
    text = b"The qufck brown fox jump"
    answer = encryptor("TDES", key3)(text)
    assert answer.hex().startswith("a826fd8ce53b855f")
    case(0x01010002, key=key3, pad=4, text=text, out=answer)
    key3 = key + h("99aabbccddeeff0021436587a9cbed0f")
    tables("CCryptTestTDes", 2, "TDES", key3, ("ofb", "ctr", "cfb", "cbc"), texts, iv)

    inputs = [(key, v, t, 8) for t in (b"8 bytes!", b"fifteen letters") for v in (iv, b"")]
    fips81 = [(FIPS81_KEY, v, b"message " + NOW[:20], 4) for v in (FIPS81_IV, b"")]
    for cls, alg, name, cases in ("CMacTestDes", 1, "DES", fips81 + inputs), \
            ("CMacTestTDes", 2, "TDES", [(key3, *rest) for _, *rest in inputs]):
        table(f"{cls}::s_macTCase", "with and without IV, whole blocks and others")
        for k, v, text, length in cases:
            filled = text + bytes(-len(text) % 8)
            tag = cbc(encryptor(name, k), v or bytes(8), filled)[-8:]
            case(0x03070000 + alg, key=k, iv=v, text=text, tag=tag[:length])


# The test parameter set of GOST R 34.11-94 (RFC 5831), row after row.
TEST_SBOX = bytes([
    4, 10, 9, 2, 13, 8, 0, 14, 6, 11, 1, 12, 7, 15, 5, 3, 14, 11, 4, 12, 6, 13, 15, 10, 2, 3, 8, 1, 0, 7, 5, 9,
    5, 8, 1, 13, 10, 3, 4, 2, 14, 15, 12, 7, 6, 0, 9, 11, 7, 13, 10, 1, 0, 8, 9, 15, 14, 4, 6, 12, 11, 2, 5, 3,
    6, 12, 7, 1, 5, 15, 13, 8, 4, 10, 9, 14, 0, 3, 11, 2, 4, 11, 10, 0, 7, 2, 1, 13, 3, 6, 8, 5, 9, 12, 15, 14,
    13, 11, 4, 1, 3, 15, 5, 9, 0, 10, 14, 7, 6, 8, 2, 12, 1, 15, 13, 0, 5, 7, 10, 4, 9, 2, 3, 14, 6, 11, 8, 12])
# Powers modulo 17.
OWN_SBOX = bytes(pow(i + 1, e, 17) - 1 for e in (3, 5, 7, 9, 11, 13, 15, 3) for i in range(16))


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

    def merged(low, high):
        return bytes(a | b << 4 for a, b in zip(low, high))

    def striped(sbox):
        return b"".join(merged(rows[:16], rows[16:]) for rows in blocks(sbox, 32))

    for pack, form in (lambda sbox: merged(sbox[::2], sbox[1::2]), 4), (striped, 2):
        case(0x01010003, **{f"p0_{form}": pack(OWN_SBOX)}, key=keys[0], pad=4, text=text,
             out=encryptor("GOST28147", keys[0], OWN_SBOX)(text))
        case(0x01010003, **{f"p0_{form}": pack(TEST_SBOX)}, key=h(example[0]), text=bytes(8), out=h(results[0]))

    case(0x01010003, key=keys[0], text=LONG, out=encryptor("GOST28147", keys[0], DEFAULT_SBOX)(LONG))

    inputs = [(key, ivs[0], text) for key in keys]
    for name, alg, run, more in ("ctr", 5, gamming, [(keys[4], ivs[1], text), (keys[4], ivs[1], other)]), \
            ("cfb", 3, cfb, [(keys[4], ivs[1], other)]):
        table(f"CCryptTestGost28147::s_{name}TCase", "own keys")
        for key, iv, message in inputs + more:
            case(0x01000003 + (alg << 16), p0=OWN_SBOX, key=key, iv=iv, text=message,
                 out=run(encryptor("GOST28147", key, OWN_SBOX), iv, message))
        case(0x01000003 + (alg << 16), key=keys[0], iv=ivs[0], text=LONG,
             out=run(encryptor("GOST28147", keys[0], DEFAULT_SBOX), ivs[0], LONG))

    table("CMacTestGost28147::s_macTCase", "own keys; the S-box that the library starts with")
    for key in keys:
        case(0x03070003, p0=OWN_SBOX, key=key, text=text, tag=ask("gostmac", OWN_SBOX, key, text))
    for message in other, text + other, LONG:
        case(0x03070003, key=h(example[3]), text=message, tag=ask("gostmac", DEFAULT_SBOX, h(example[3]), message))


def rc():
    table("CCryptTestRC2::s_cbcTCase", "own keys, enough to use every entry of the S-box")
    text = b"a text of thirty-two characters."
    for i in range(12):
        key = hashlib.sha1(bytes([i])).digest()[:10]
        case(0x0104000e, key=key, iv=FIPS81_IV, text=text, out=cbc(encryptor("RC2", key), FIPS81_IV, text))
        text = text[:8] if i < 10 else LONG

    table("CCryptTestRC4::s_streamTCase", "the key and the text of FIPS 81")
    for piece in *blocks(NOW, 8), LONG:
        case(0x011c0094, key=FIPS81_KEY, text=piece, out=rc4(FIPS81_KEY, piece))

    table("CCryptTestRC5::s_cbcTCase", "RFC 2040, 9; words of 64 bits")
    for alg, name, key, rounds, iv, text, result in \
            (149, "RC5-32", "00", 0, "0000000000000000", "0000000000000000", "7a7bba4d79111d1e"), \
            (149, "RC5-32", "01020304050607081020304050607080", 8, "0102030405060708", "1020304050607080",
             "c533771cd0110e63"), \
            (150, "RC5-64", "00", 0, IV.hex(), "00" * 16, ""), (150, "RC5-64", "00", 0, IV.hex(), "ff" * 16, ""), \
            (149, "RC5-32", IV.hex(), 12, FIPS81_IV.hex(), LONG.hex(), ""), \
            (150, "RC5-64", IV.hex(), 12, IV.hex(), LONG.hex(), ""):
        answer = cbc(encryptor(name, h(key), rounds), h(iv), h(text))
        assert answer.hex().startswith(result)
        case(0x01040000 + alg, p0=b"" if rounds == 12 else u32(rounds), key=h(key), iv=h(iv), text=h(text), out=answer)


# RFC 8439

SUNSCREEN = (b"Ladies and Gentlemen of the class of '99: If I could offer you only one tip for the future, "
             b"sunscreen would be it.")
IETF = (b"Any submission to the IETF intended by the Contributor for publication as all or part of an "
        b"IETF Internet-Draft or RFC and any statement made within the context of an IETF activity is "
        b'considered an "IETF Contribution". Such statements include oral statements in IETF sessions, '
        b"as well as written and electronic communications made at any time or place, which are "
        b"addressed to")
DRAFTS = ("Internet-Drafts are draft documents valid for a maximum of six months and may be updated, "
          "replaced, or obsoleted by other documents at any time. It is inappropriate to use "
          "Internet-Drafts as reference material or to cite them other than as "
          "/\u201cwork in progress./\u201d").encode()
BRILLIG = (b"'Twas brillig, and the slithy toves\nDid gyre and gimble in the wabe:\nAll mimsy were the "
           b"borogoves,\nAnd the mome raths outgrabe.")
Z = h("1c9240a5eb55d38af333888604f6b5f0473917c1402b80099dca5cbc207075c0")


def chacha():
    table("CCryptTestCHACHA20::s_streamTCase", "RFC 8439, 2.4.2 and A.2")
    one, two = bytes(31) + b"\1", bytes(11) + b"\2"
    for key, nonce, counter, text in (bytes(range(32)), bytes(7) + h("4a00000000"), 1, SUNSCREEN), \
            (bytes(32), bytes(12), 0, bytes(64)), (one, two, 1, IETF), (Z, two, 1, LONG), (Z, two, 42, BRILLIG):
        answer = Cipher(algorithms.ChaCha20(key, u32(counter) + nonce), None).encryptor().update(text)
        case(0x011c000f, p1=u32(counter), key=key, iv=nonce, text=text, out=answer)
    assert answer.hex().startswith("62e6347f95ed87a45ffae7426f27a1df")

    table("CAEADTestChacha20Poly1305::s_aeadTCase",
          "RFC 8439, 2.8.2 and A.5; shorter messages, also without associated data")
    key, nonce = bytes(range(0x80, 0xa0)), h("070000004041424344454647")
    data = h("50515253c0c1c2c3c4c5c6c7")
    for key, nonce, data, text, tag in (key, nonce, data, SUNSCREEN, "1ae10b594f09e26a7e902ecbd0600691"), \
            (Z, h("000000000102030405060708"), h("f33388860000000000004e91"), DRAFTS,
             "eead9d67890cbb22392336fea1851f38"), \
            (key, nonce, data, SUNSCREEN[:32], ""), (one, two, b"", IETF[:64], ""), (one, two, b"ad", IETF[:64], ""), \
            (one, two, b"ad", LONG, ""):
        answer = aead.ChaCha20Poly1305(key).encrypt(nonce, text, data)
        assert answer.hex().endswith(tag)
        case(0x0c29900f, p0=data, p1=u32(1), key=key, iv=nonce, text=text, out=answer)

    table("CMacTestPoly1305::s_macTCase", "RFC 8439, 2.5.2 and A.3")
    s = h("36e5f6b5c5e06070f0efca96227a863e")
    arrays = {}
    for i, (key, text) in enumerate([(h("85d6be7857556d337f4452fe42d506a80103808afb0db2fd4abff6af4149f51b"),
                                      b"Cryptographic Forum Research Group"),
                                     (bytes(32), bytes(64)), (bytes(16) + s, IETF), (s + bytes(16), IETF),
                                     (Z, BRILLIG)]):
        tag = poly1305.Poly1305.generate_tag(key, text)
        case(0x03290090, key=key, text=text, tag=tag)
        pt = f"_pt{i - (i > 2)}"  # two cases share a message
        arrays |= {f"_key256_{i}": key, pt: text, f"_poly1305{pt}_key256_{i}": tag}
    case(0x03290090, key=Z, text=LONG, tag=poly1305.Poly1305.generate_tag(Z, LONG))
    print("\n# The same values as arrays, which programs link by name", file=out)
    for name, value in arrays.items():
        print(f"{name} = {value.hex()}", file=out)


# DSTU 7624:2014 and DSTU 8845:2019. Inputs are counting bytes, as in the examples of the standard: the key, then the
# IV, the associated data and the text, each going on where the last one stopped.

VARIANTS = {7: (16, 16), 8: (16, 32), 9: (32, 32), 10: (32, 64), 11: (64, 64)}  # bytes of the block and the key
SBOXES = {"t0": "dstu7624_sbox_enc"}
HASH_TABLES = SBOXES | {"t1": "dstu7624_mds_mtx"}
CIPHER_TABLES = SBOXES | {"t1": "dstu7624_sbox_dec", "t2": "dstu7624_mds_mtx", "t3": "dstu7624_mds_mtx_inv"}


def counting(*sizes):
    result, at = [], 0
    for size in sizes:
        result.append(bytes(i % 256 for i in range(at, at + size)))
        at += size
    return result


def dstu7624():
    cls = "CCryptTestDSTU76242014"

    def encrypts(alg, key):
        return encryptor("DSTU7624", key, 8 * VARIANTS[alg][0])

    table(f"{cls}::s_ecbTCase", "DSTU 7624:2014, examples")
    for alg, (size, key_size) in VARIANTS.items():
        key, text = counting(key_size, size)
        case(0x01010000 + alg, **CIPHER_TABLES, key=key, text=text, out=encrypts(alg, key)(text))
        case(0x01010000 + alg, key=key, text=LONG, out=encrypts(alg, key)(LONG))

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
            case((0x0100 + mode << 16) + alg, key=key, iv=iv, text=LONG, out=run(encrypts(alg, key), iv, LONG))

    table("CCryptWrapTestDSTU76242014::s_kwTCase", "DSTU 7624:2014, examples")
    for mode, texts in (13, {7: (16, 8), 8: (48, 8), 9: (96, 8), 10: (96, 8), 11: (128, 8)}), \
            (14, {7: (18, 8), 8: (40, 2), 9: (81, 8), 10: (81, 8), 11: (161, 8)}):
        for alg, (length, bits) in texts.items():
            size, key_size = VARIANTS[alg]
            key, text = counting(key_size, length)
            text = leading(text, bits)
            wrapped = kwrap(encrypts(alg, key), size, text + bytes(size) if mode == 13 else with_length(text, size,
                                                                                                        bits))
            case((0x0100 + mode << 16) + alg, **CIPHER_TABLES, key=key, text=text, bits=bits % 8, pad=6, out=wrapped)
            if mode == 14:
                case((0x0100 + mode << 16) + alg, key=key, text=LONG, pad=6,
                     out=kwrap(encrypts(alg, key), size, with_length(LONG, size, 8)))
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
        case(0x030c0000 + alg, p4=u32(1) if flag else b"", key=key, text=LONG,
             tag=kmac(encrypts(alg, key), size, LONG, 8, flag))

    table("CMacTestDSTU76242014::s_gmacTCase",
          "DSTU 7624:2014, examples. The last byte of the first message counts one bit more than it has.")
    for alg, length, tag_size in (7, 18, 16), (8, 16, 16), (9, 32, 16), (9, 32, 32), (10, 32, 32), (11, 64, 64):
        size, key_size = VARIANTS[alg]
        key, text = counting(key_size, length)
        text, bits = (text[:-1] + b"\xe0", 3) if alg == 7 else (text, 8)
        case(0x03090000 + alg, **CIPHER_TABLES, p4=u32(1) if alg == 7 else b"", key=key, text=text,
             bits=2 if alg == 7 else 0,
             tag=kgmac(encrypts(alg, key), size, text, bits)[:tag_size])
        case(0x03090000 + alg, key=key, text=LONG, tag=kgmac(encrypts(alg, key), size, LONG, 8)[:tag_size])

    table("CCCMTestDSTU76242014::s_ccmTCase", "DSTU 7624:2014, examples")
    for alg, data, length, tag_size, field in (7, 16, 16, 16, 35), (8, 12, 15, 16, 35), (9, 32, 64, 16, 35), \
            (10, 32, 64, 32, 46), (11, 64, 64, 64, 64):
        size, key_size = VARIANTS[alg]
        key, iv, data, text = counting(key_size, size, data, length)
        answer = kccm(encrypts(alg, key), iv, data, text, tag_size, field)
        assert alg != 7 or answer.hex() == "b91a7b8790bbcfcfe65d04e5538e98e2704454c9dd39adace0b19d03f6aab07e"
        case(0x0c0b0000 + 0x101 * alg, p5=data, p6=u64(length), p7=u32(tag_size), p8=u64(field), key=key, iv=iv,
             text=text,
             out=answer)
        case(0x0c0b0000 + 0x101 * alg, p5=data, p6=u64(len(LONG)), p7=u32(tag_size), p8=u64(field), key=key, iv=iv,
             text=LONG, out=kccm(encrypts(alg, key), iv, data, LONG, tag_size, field))

    table("CGCMTestDSTU76242014::s_gcmTCase", "a message that ends inside a block; DSTU 7624:2014, examples")
    for alg, data, length, tag_size in (7, 24, 20, 0), (8, 16, 32, 16), (9, 32, 64, 16), (10, 32, 64, 32), (11, 64, 64,
                                                                                                            64):
        size, key_size = VARIANTS[alg]
        key, iv, data, text = counting(key_size, size, data, length)
        answer, tag = kgcm(encrypts(alg, key), iv, data, text)
        case(0x0c0a0000 + 0x101 * alg, p5=data, p7=u32(tag_size) if tag_size else b"", key=key, iv=iv, text=text, pad=6,
             out=answer + tag[:tag_size or size])
        case(0x0c0a0000 + 0x101 * alg, p5=data, key=key, iv=iv, text=LONG,
             out=b"".join(kgcm(encrypts(alg, key), iv, data, LONG)))
    key, iv, data, text = counting(16, 16, 16, 32)
    assert kgcm(encrypts(7, key), iv, data, text)[1].hex() == "c8310571cd60f9584b45c1b4ece179af"


def dstu8845():
    table("CCryptTestDSTU88452019::s_streamTCase", "DSTU 8845:2019, examples")
    for v in itertools.islice(vectors("cipher_dstu8845.vec"), 8):
        alg, (key, iv, text, answer) = int(v["alg"], 16), (h(v[name]) for name in ("key", "iv", "in", "out"))
        assert strumok(key, iv, text) == answer
        case(alg, **HASH_TABLES, key=key, iv=iv, text=text, out=answer)
    for alg, key_size in (12, 32), (13, 64):
        key, iv = counting(key_size, 32)
        case(0x011c0000 + alg, key=key, iv=iv, text=LONG, out=strumok(key, iv, LONG))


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
    table("CHashTestGOST3431195::s_hash256TCase",
          "RFC 5831, 7.3, and others with its S-box; the S-box that the library starts with")
    messages = [b"", b"a", b"abc", b"message digest", FOX, LETTERS, DIGITS, b"U" * 128,
                b"This is message, length=32 bytes",
                b"Suppose the original message has length = 50 bytes", FOX[:-3] + b"cog"]
    for message in messages:
        case(0x02000010, p0=TEST_SBOX, text=message, out=gost_hash(message))
    for message in FOX, LONG:
        case(0x02000010, text=message, out=gost_hash(message, sbox=DEFAULT_SBOX))
    assert gost_hash(messages[8]).hex() == "b1c466d37519b82e8319819ff32595e047a28cb6f83eff1c6916a815a637fffa"

    table("CHashTestSHA1::s_hash160TCase", "FIPS 180-4, and others")
    for message in b"", b"a", b"abc", b"message digest", FOX, LETTERS, DIGITS, LONG:
        case(0x02000012, text=message, out=hashlib.sha1(message).digest())

    short = [b"", b"a", b"abc", b"message digest", b"abcdefghijklmnopqrstuvwxyz", FIPS448, LETTERS, DIGITS, LONG]
    for alg, name, messages in (19, "224", short + [FOX]), (20, "256", short + [FOX]), (21, "384", short), (22, "512",
                                                                                                            short), \
            (23, "512_224", [b"abc", FIPS896, LONG]), (24, "512_256", [b"abc", FIPS896, LONG]):
        table(f"CHashTestSHA2::s_hash{name.replace('_', '')}TCase", "FIPS 180-4, and others")
        for message in messages:
            case(0x02000000 + alg, text=message, out=hashlib.new(f"sha{name}", message).digest())

    for alg, bits in (28, 224), (29, 256), (30, 384), (31, 512):
        table(f"CHashTestSHA3::s_hash{bits}TCase", "FIPS 202")
        for message in b"abc", b"", FIPS448, FIPS896, LONG:
            case(0x02000000 + alg, text=message, out=hashlib.new(f"sha3_{bits}", message).digest())
    for alg, bits in (145, 128), (146, 256):
        table(f"CHashTestSHA3::s_shake{bits}TCase", "FIPS 202")
        for message in b"", FOX, LONG:
            case(0x02000000 + alg, text=message, out=hashlib.new(f"shake_{bits}", message).digest(bits // 8))

    long, = counting(256)
    messages = {256: [long[:64], long[:128], long, b"\xff", long[:95], b"", (long[:63] + b"\x3c", 6),
                      (long[:81] + b"\x50", 7)],
                384: [long[:95], (h("0000ff0004"), 1), (b"\x80", 1)],
                512: [long[:64], long[:128], long, b"\xff", long[:192], b"", (long[:63] + b"\x3c", 6),
                      (long[:81] + b"\x50", 7)]}
    for alg, bits in (25, 256), (26, 384), (27, 512):
        table(f"CHashTestDSTU75642014::s_hash{bits}TCase", "DSTU 7564:2014, examples")
        for message in messages[bits]:
            message, last = message if isinstance(message, tuple) else (message, 0)
            digest = kupyna(bits, message, last or 8)
            assert last or digest == ask("digest", "DSTU7564", bits, message, 1)
            case(0x02000000 + alg, **HASH_TABLES, text=message, bits=last, out=digest)
            if bits == 256 and message == long[:64]:  # a shorter digest is the end of the long one
                case(0x02000000 + alg, **HASH_TABLES, text=message, out=digest[-6:])
        case(0x02000000 + alg, text=LONG, out=kupyna(bits, LONG, 8))


def macs():
    table("CHMacTestGOST3431195::s_hmac256TCase", "own key")
    key, text = counting(32, 128)
    for length in 32, 64, 128, 60, 96:
        case(0x03080010, t0="gost28147_sbox", key=key, text=text[:length],
             tag=ask("hmac", "GOST3411", DEFAULT_SBOX, key, text[:length]))

    jefe = (b"Jefe", b"what do ya want for nothing?")
    others = [(b"\xaa" * 20, b"\xdd" * 50), (bytes(range(1, 26)), b"\xcd" * 50),
              (b"\x0c" * 20, b"Test With Truncation")]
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
        for shared in b"", b"shared":
            case(0x08001200 + alg, p2=shared, secret=secret,
                 key=b"".join(sha1((n + secret if counter_first else secret + n) + shared) for n in counters)[:32])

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
        case(0x0800127f, p2=s, p3=u32(count), secret=password,
             key=hashlib.pbkdf2_hmac("sha1", password, s, count, length))
    for password, s, count in (b"password", b"salt", 1), (b"password", b"salt", 2), (b"password", b"salt", 4096), \
            (b"password", b"salt", 10000), (long, salt, 4096), (long, salts[0], 4096), (b"password", salts[1], 10000), \
            (b"password", salts[2], 10000):
        case(0x0800107f, t0="gost28147_sbox", p2=s, p3=u32(count), secret=password, key=gost_pbkdf2(password, s, count))

    table("CPBKDFTestPBKDF2Pfx::m_asTestData", "RFC 7292, B.2")
    for password, count, *hex_salts in (b"smeg", 1, "0a58cf64530d823f", "642b99ab44fb4b1f", "3d83c0e4546ac140"), \
            (b"queeg", 1000, "05dec959acff72f7", "1682c0fc5b3f7ec5", "263216fcc2fab31c"):
        first, second, third = map(h, hex_salts)
        for purpose, length, s in (1, 24, first), (2, 8, first), (1, 24, second), (2, 8, second), (3, 20, third):
            case(0x082b1281, p1=s, p2=u32(count), p3=u32(purpose), secret=password,
                 key=pkcs12(password, s, count, purpose, length))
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
    for password, size, count, length in (b"password", 32, 10000, 907), (b"password", 8, 1000, 32), (b"password", 12,
                                                                                                     2000, 64), \
            (b"password", 16, 4096, 128), (b"password", 24, 10000, 60), (long, 32, 4096, 96):
        s, text = counting(size, length)
        key = gost_pbkdf2(password, s, count)
        case(0x09031083, **tables, p4=s, p5=u32(count), p6=u32(32), password=password, iv=iv, text=text,
             out=cfb(encryptor("GOST28147", key, DEFAULT_SBOX), iv, text))

    table("CPBMACTestPBMAC1::m_asTestData", "PKCS #5, 7.1, with the same")
    for password, size, count, length in (b"password", 8, 1000, 32), (b"password", 12, 2000, 64), (b"password", 16,
                                                                                                   4096, 128), \
            (b"password", 24, 10000, 60), (long, 32, 4096, 96), (long + salt[:16], 32, 4096, 2):
        s, text = counting(size, length)
        key = gost_pbkdf2(password, s, count)
        case(0x0a7f0384, **tables, p4=s, p5=u32(count), p6=u32(32), password=password, text=text,
             tag=ask("gostmac", DEFAULT_SBOX, key, text))


def signature(alg, curve, params, d, k, digest, r, s, public, packed):
    """Without params, for the curve as the library knows it."""
    x, y = curve.base
    if params:
        params = params | dict(p1_1=curve.little(curve.n), p2_11=curve.little(x), p2_12=curve.little(y))
    case(alg, bits=curve.bits, **params, random=curve.little(pow(d, -1, curve.n), k), private=curve.little(d),
         public=curve.little(*public), packed=packed, digest=digest, signature=curve.little(r, s))


def ecdsa(alg, curve, params, d, k, digest, answer=None):
    e = number(digest) >> max(0, 8 * len(digest) - curve.n.bit_length())
    r = curve.multiple(k)[0] % curve.n
    s = (e + r * d) * pow(k, -1, curve.n) % curve.n
    assert answer in (None, (r, s))
    x, y = public = curve.multiple(d)
    signature(alg, curve, params, d, k, digest, r, s, public, (2 * x + y % 2).to_bytes(curve.size + 1, "little"))


def signatures():
    table("CDSTestDSTU41452002::s_signTCase", "DSTU 4145-2002, annex B")
    for v in itertools.islice(vectors("dstu4145.vec"), 2):
        n = {name: int(value, 16) for name, value in v.items()}
        curve, params = CURVES["DSTU4145", 163], {}
        if "Gx" in n:
            curve = Curve(163, 1, curve.b, 2, n["Gx"], n["Gy"], curve.n, curve.p)
            params = dict(p7=u32(163), p8=u32(7), p9=u32(6), p10=u32(3), p3=u32(1), p4=u32(1),
                          p5_1=curve.little(curve.b))
        packed = ask("packed", *curve.question(), big(n["x"]), big(n["y"]))[::-1] + b"\0"
        signature(0x04110020, curve, params, n["d"], n["k"], h(v["digest"]), n["r"], n["s"], (n["x"], n["y"]), packed)

    table("CDSTestECDSA::s_signTCase", "ANSI X9.62; the implementers' guide of Suite B; own keys")
    text = b"This is only a test message. It is 48 bytes long"
    for bits, d, k, digest, r, s in \
            (192, 0x1A8D598FC15BF0FD89030B5CB1111AEB92AE8BAF5EA475FB,
             0xFA6DE29746BBEB7F8BB1E761F85F7DFB2983169D82FA2F4E,
             hashlib.sha1(b"abc"), 0x885052380FF147B734C330C43D39B2C4A89F29B0F749FEAD,
             0xE9ECC78106DEF82BF1070CF1D4D804C3CB390046951DF686), \
            (256, 0x70A12C2DB16845ED56FF68CFC21A472B3F04D7D6851BF6349F2D7D5B3452B38A,
             0x580EC00D856434334CEF3F71ECAED4965B12AE37FA47055B1965C7B134EE45D0, hashlib.sha256(text),
             0x7214BC9647160BBD39FF2F80533F5DC6DDD70DDF86BB815661E805D5D4E6F27C,
             0x7D1FF961980F961BDAA3233B6209F4013317D3E3F9E1493592DBEAA1AF2BC367), \
            (384, 0xC838B85253EF8DC7394FA5808A5183981C7DEEF5A69BA8F4F2117FFEA39CFCD90E95F6CBC854ABACAB701D50C1F3CF24,
             0xDC6B44036989A196E39D1CDAC000812F4BDD8B2DB41BB33AF51372585EBD1DB63F0CE8275AA1FD45E2D2A735F8749359,
             hashlib.sha384(text),
             0xA0C27EC893092DEA1E1BD2CCFED3CF945C8134ED0C9F81311A0F4A05942DB8DBED8DD59F267471D5462AA14FE72DE856,
             0x20AB3F45B74F10B6E11F96A2C8EB694D206B9DDA86D3C7E331C26B22C987B7537726577667ADADF168EBBE803794A402):
        curve = CURVES["FIPS1863Fp", bits]
        params = dict(p0_1=curve.little(curve.p), p3=u32(1), p4=u32(2**32 - 3), p5_1=curve.little(curve.b))
        ecdsa(0x04140021, curve, params, d, k, digest.digest()[::-1], (r, s))
        ecdsa(0x04140021, curve, {}, d, k, digest.digest()[::-1], (r, s))
    for bits, digest in (224, b"\xff" * 64), (224, hashlib.sha256(text).digest()), (256, hashlib.sha256(text).digest()):
        curve = CURVES["SEC2", bits]
        curve = Curve(bits + (bits == 224), 0, curve.b, 1, *curve.base, curve.n, curve.p)  # the order has a bit more
        params = dict(p0_1=curve.little(curve.p), p3=u32(1), p4=u32(curve.b))
        d, k = (number(hashlib.sha256(bytes([bits // 8, i])).digest()) % curve.n for i in range(2))
        ecdsa(0x04270021, curve, params, d, k, digest[::-1])
        curve.bits = bits
        ecdsa(0x04270021, curve, {}, d, k, digest[::-1])

    table("CDSTestECGDSA::s_signTCase", "BSI TR-03111, 4.2.2, on a curve of its own with a cofactor of 4")
    curve = Curve(160, 1, 271017426913648491124982781130324654119349180567, 4,
                  429864877112660403657915129710085245390233533424, 220365565230780924834934575701761245530163623289,
                  275826621082529548298061026402100740064402794287, 1103306484330118193192243310360355273470860120183)
    params = dict(p0_1=curve.little(curve.p), p3=u32(4), p4=u32(1), p5_1=curve.little(curve.b))
    digest = hashlib.sha1(b"abc").digest()[::-1]
    d, k = (number(hashlib.sha256(bytes([160, i])).digest()) % curve.n for i in range(2))
    r = curve.multiple(k)[0] % curve.n
    s = (k * r - number(digest)) * d % curve.n
    x, y = public = curve.multiple(pow(d, -1, curve.n))
    signature(0x04150022, curve, params, d, k, digest, r, s, public, (2 * x + y % 2).to_bytes(21, "little"))

    table("CESTestRFC8032::s_signTCase", "RFC 8032, 7")
    for v in vectors("eddsa.vec"):
        case(0x0420162a, bits=int(v["bits"]), p1=u32(int(v["variant"])), p2=h(v.get("context", "")),
             private=h(v["key"]),
             public=h(v["public"]), text=h(v["message"]), signature=h(v["signature"]))


# Key agreement

def agreements():
    table("CKASTestECKASDH1::s_kasTCase",
          "the ECC CDH primitive of NIST; RFC 7027, A; other curves with keys made up here")
    published = {(int(v["curves"]), int(v["bits"])): v for v in vectors("agreement_published.vec")}
    for family, name, sizes, leave in (17, "DSTU4145", (163, 431), 0), (20, "FIPS1863Fp", (192, 224, 256), 0), \
            (38, "RFC5639FpR", (224, 256, 320, 384, 512), 1), (21, "RFC5639FpT", (192, 224, 384, 512), 1):
        for bits in sizes:
            curve, v = CURVES[name, bits], published.get((family, bits), {})
            d, other = (int(v[key], 16) if key in v else number(hashlib.sha512(bytes([family,
                                                                                      i])).digest()) % (curve.n // 4)
                        for i, key in enumerate("dD"))
            peer = (int(v["x"], 16), int(v["y"], 16)) if "x" in v else curve.multiple(other)
            own, secret = curve.multiple(d), curve.multiple(d * (1 if leave else curve.h), peer)[0]
            assert int(v.get("secret", "0"), 16) in (0, secret)
            if family == 17:  # public keys are negative
                own, peer = ((x, x ^ y) for x, y in (own, peer))
            case(0x06000040 + (family << 16), bits=bits, p0=u32(leave), p4=u32(family == 17), private=curve.little(d),
                 public=curve.little(*own), peer=curve.little(*peer), secret=curve.little(secret))

    table("CKASTestEdCKASDH1::s_kasTCase", "RFC 7748, 6")
    for bits, private, public, key, peer, answer in \
            (255, x25519.X25519PrivateKey, x25519.X25519PublicKey,
             "5dab087e624a8a4b79e17f8b83800ee66f3bb1292618b6fd1c2f8b27ff88e0eb",
             "8520f0098930a754748b7ddcb43ef75a0dbf3a0d26381af4eba4a98eaa9b4e6a", "4a5d9d5b"), \
            (448, x448.X448PrivateKey, x448.X448PublicKey,
             "9a8f4925d1519f5775cf46b04b5800d4ee9ee8bae8bc5565d498c28dd9c9baf574a9419744897391006382a6f127ab1d"
             "9ac2d8c0a598726b",
             "3eb7a829b0cd20f5bcfc0b599b6feccf6da4627107bdb0d4f345b43027d8b972fc3e34fb4232a13ca706dcb57aec3dae"
             "07bdc1c67bf33609",
             "07fff418"):
        key, peer = private.from_private_bytes(h(key)), h(peer)
        secret = key.exchange(public.from_public_bytes(peer))
        assert secret.hex().startswith(answer)
        case(0x062a0049, bits=bits, private=key.private_bytes_raw(), public=key.public_key().public_bytes_raw(),
             peer=peer, secret=secret)


def sharings():
    table("CSSSTestShamir::s_sssTCase", "two of three shares restore a secret; own secrets")
    source = re.search(r"g_sLargeModules.*?};", (ROOT / "src/sss/primes.cpp").read_text(), re.S)[0]
    primes = [int("".join(re.findall(r'"(\d+)"', row))) for row in source.split(",")[:11]]
    for bits in 512, 1024, 4096:
        size = bits // 8 + 1
        prime, = (p for p in primes if p.bit_length() == bits + 1)
        secret, slope = (number(hashlib.shake_256(bytes([i])).digest(bits // 8)) for i in range(2))
        shares = b"".join(u32(x) + u32(3) + ((secret + slope * x) % prime).to_bytes(size, "little") +
                          prime.to_bytes(size, "little") for x in (1, 2, 3))
        case(0x0d000093, bits=bits, p0_1=prime.to_bytes(size, "little"), random=slope.to_bytes(size, "little"),
             secret=secret.to_bytes(bits // 8, "little"), shares=shares)


PSS_KEY = Rsa(
    "a2ba40ee07e3b2bd2f02ce227f36a195024486e49c19cb41bbbdfbba98b22b0e577c2eeaffa20d883a76e65e394c69d4"
    "b3c05a1e8fadda27edb2a42bc000fe888b9b32c22d15add0cd76b3e7936e19955b220dd17d4ea904b1ec102b2e4de775"
    "1222aa99151024c7cb41cc5ea21d00eeb41f7c800834d2c6e06bce3bce7ea9a5",
    "d17f655bf27c8b16d35462c905cc04a26f37e2a67fa9c0ce0dced472394a0df743fe7f929e378efdb368eddff453cf00"
    "7af6d948e0ade757371f8a711e278f6b",
    65537)
PSS_SALT = h("e3b5d5d002c1bce50c2b65ef88a188d83bce7e61")
PSS_TEXT = h("859eef2fd78aca00308bdc471193bf55bf9d78db8f8a672b484634f3c9c26e6478ae10260fe0dd8c082e53a5293af217"
             "3cd50c6d5d354febf78b26021c25c02712e78cd4694c9f469777e451e7f8e9e04cd3739c6bbfedae487fb55644e9ca74"
             "ff77a53cb729802f6ed4a5ffa8ba159890fc")
OAEP_KEY = Rsa(
    "bbf82f090682ce9c2338ac2b9da871f7368d07eed41043a440d6b6f07454f51fb8dfbaaf035c02ab61ea48ceeb6fcd48"
    "76ed520d60e1ec4619719d8a5b8b807fafb8e0a3dfc737723ee6b4b7d93a2584ee6a649d060953748834b2454598394e"
    "e0aab12d7b61a51f527a9a41f6c1687fe2537298ca2a8f5946f8e5fd091dbdcb",
    "eecfae81b1b9b3c908810b10a1b5600199eb9f44aef4fda493b81a9e3d84f632124ef0236e5d1e3b7e28fae7aa040a2d"
    "5b252176459d1f397541ba2a58fb6599",
    17)
OAEP_SEED = h("aafd12f659cae63489b479e5076ddec2f06cb58f")
OAEP_TEXT = h("d436e99569fd32a7c8a05bbc90d32c49")
PADDING = bytes(range(1, 110))


def encodings():
    def encoding(cls, alg, source, text, answer, wrong, bits=1024, **values):
        """wrong: an encoded message that does not belong to the text."""
        table(f"{cls}::m_asTestData" if cls[1:4] == "EMS" else f"{cls}::s_EMETCase", source)
        case(alg, bits=bits, **values, text=text, out=answer[::-1], wrong=wrong[::-1])

    encoding("CEMSATestEMSA1", 0x0b001286, "IEEE P1363, 12.1.1", b"abc", *(hashlib.sha1(text).digest()
                                                                           for text in (b"abc", b"abd")), 160)
    encoding("CEMSATestEMSA2", 0x0b001287, "ANSI X9.31", b"abc", emsa2(b"abc", 128), emsa2(b"abd", 128))
    encoding("CEMSATestEMSA3", 0x0b001288, "RFC 8017, 9.2", b"abc", emsa3(b"abc", 128), emsa3(b"abd", 128))
    answer = pss(PSS_TEXT, 128, PSS_SALT)
    assert answer.hex().startswith("66e4672e836ad121")
    encoding("CEMSATestEMSA4", 0x0b001289, "the worked example of the PKCS #1 v2.1 vectors", PSS_TEXT, answer,
             pss(b"abc", 128, PSS_SALT), p1=PSS_SALT)
    first, text = PSS_TEXT[8:13], PSS_TEXT[:8]
    answer = hashlib.sha256(u64(5) + u64(8) + first + text + text).digest() + first
    assert answer[::-1].hex() == "1147dc8b30c126b4e037bd36938c0117a90521a8e0c07b15efa75fba6d5c3126c9fe01f2a8"
    encoding("CEMSRTestEMSR1", 0x0b00148a, "IEEE P1363a", text, answer, answer[:-1] + b"\0", p1=first, p5=text, rest=2,
             recovered=first)
    first = bytes(range(8))
    encoding("CEMSRTestEMSR3", 0x0b00128c, "IEEE P1363a", PSS_TEXT, pss(PSS_TEXT, 128, PSS_SALT, first),
             pss(b"abc", 128, PSS_SALT, first), p2=first, p1=PSS_SALT, rest=3, recovered=first)
    answer = eme1(OAEP_TEXT, 128, PADDING)
    encoding("CEMETestEME1", 0x0b00008d, "RFC 8017, 7.2.1", OAEP_TEXT, answer, b"\0\1" + answer[2:], p0=PADDING,
             recovered=OAEP_TEXT)
    encoding("CEMETestEME2", 0x0b00128e, "the worked example of the PKCS #1 v2.1 vectors; another label", OAEP_TEXT,
             oaep(OAEP_TEXT, 128, OAEP_SEED), oaep(OAEP_TEXT, 128, OAEP_SEED, b"label"), p1=OAEP_SEED,
             recovered=OAEP_TEXT)
    table("CEMETestDSTU90412020::s_EMETCase", "DSTU 9041:2020")
    for alg, bits, length in (0x0b22198f, 256, 16), (0x0b23198f, 384, 32), (0x0b24198f, 512, 32):
        text, = counting(length)
        answer = dstu9041_encoding(text, bits)
        case(alg, bits=bits, text=text, out=answer, wrong=answer[:-1] + b"\0", recovered=text)


def rsa():
    def signature_case(alg, encoding, text, encoded, **values):
        s = pow(int.from_bytes(encoded, "big"), PSS_KEY.d, PSS_KEY.n)
        if alg == 0x04000028:
            s = min(s, PSS_KEY.n - s)
        case(alg, bits=1024, private=PSS_KEY.private, public=PSS_KEY.public, encoding=encoding, **values, text=text,
             signature=PSS_KEY.little(s))
        return f"{s:0256x}"

    long, = counting(128)
    table("CDSTestRSA1S::s_signTCase", "RFC 8017, 8.2")
    for hash_id, name in (0x12, "sha1"), (0x13, "sha224"), (0x14, "sha256"):
        signature_case(0x04000027, 0x0b000088 + (hash_id << 8), long, emsa3(long, 128, name))
    table("CDSTestRSA2S::s_signTCase", "ANSI X9.31")
    for encoding, text, *hashed in (0x0b001287, b"abc"), (0x0b001287, long), (0x0b001487, long, "sha256", 0x34):
        signature_case(0x04000028, encoding, text, emsa2(text, 128, *hashed))
    table("CDSTestRSAPSS::s_signTCase", "the worked example of the PKCS #1 v2.1 vectors; other messages")
    for text, salt in (PSS_TEXT, PSS_SALT), (long, PSS_SALT), (b"abc", bytes(20)):
        result = signature_case(0x04000027, 0x0b001289, text, pss(text, 128, salt), p1=salt)
        assert text != PSS_TEXT or result.startswith("8daa627d3de7595d")

    def encryption_case(encoding, text, encoded, **values):
        answer = pow(int.from_bytes(encoded, "big"), OAEP_KEY.e, OAEP_KEY.n)
        case(0x05000029, bits=1024, private=OAEP_KEY.private, public=OAEP_KEY.public, encoding=encoding, **values,
             text=text,
             out=OAEP_KEY.little(answer))
        return f"{answer:0256x}"

    table("CDSTestRSAE_PKCS1_15::s_cryptTCase", "RFC 8017, 7.2")
    encryption_case(0x0b00008d, OAEP_TEXT, eme1(OAEP_TEXT, 128, PADDING), p0=PADDING)
    table("CESTestRSAOAEP::s_cryptTCase", "the worked example of the PKCS #1 v2.1 vectors; other messages")
    for text, seed in (OAEP_TEXT, OAEP_SEED), (long[:86], OAEP_SEED), (b"abc", bytes(20)):
        result = encryption_case(0x0b00128e, text, oaep(text, 128, seed), p1=seed)
        assert text != OAEP_TEXT or result.startswith("1253e04dc0a5397b")


def dstu9041():
    v = next(vectors("dstu9041.vec"))
    x, y = (number(half) for half in blocks(h(v["public"]), 32))
    assert dstu9041_encrypt(256, (x, y), number(h(v["random"])), h(v["message"])).hex() == v["ciphertext"]
    table("CESTestDSTU9041::s_cryptTCase", "DSTU 9041:2020 with own keys")
    for alg, bits, encoding, length in (0x050d0932, 256, 0x0b22198f, 16), (0x050e0932, 384, 0x0b23198f, 32), \
            (0x050d0b32, 512, 0x0b24198f, 32):
        curve, (text, random) = EdwardsCurve(bits), counting(length, bits // 8)
        public = curve.multiple(5, curve.base)
        case(alg, bits=bits, random=random, private=b"\5", public=b"".join(n.to_bytes(bits // 8,
                                                                                      "little") for n in public),
             encoding=encoding, text=text, out=dstu9041_encrypt(bits, public, number(random),
                                                                dstu9041_encoding(text, bits)))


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
signatures()
agreements()
sharings()
encodings()
rsa()
dstu9041()
(ROOT / "src/selftest/known_answers.vec").write_text(out.getvalue())
