#!/usr/bin/env python3
"""Completes tests/vectors/dstu9041.vec: for each key, random and message the public key and the ciphertext.

Points are multiplied with the affine formulas of the standard; the DSTU 7624 key wrap is Bouncy Castle's
(apt-get install libbcprov-java default-jdk-headless).
"""
import subprocess
import tempfile
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
VECTORS = ROOT / 'tests/vectors/dstu9041.vec'
WRAP = '''
class Wrap {
    public static void main(String[] arguments) {
        for (String line : new java.util.Scanner(System.in).useDelimiter("\\\\A").next().split("\\n")) {
            byte[] key = java.util.HexFormat.of().parseHex(line.split(" ")[0]);
            byte[] data = java.util.HexFormat.of().parseHex(line.split(" ")[1]);
            var engine = new org.bouncycastle.crypto.engines.DSTU7624WrapEngine(8 * key.length);
            engine.init(true, new org.bouncycastle.crypto.params.KeyParameter(key));
            System.out.println(java.util.HexFormat.of().formatHex(engine.wrap(data, 0, data.length)));
        }
    }
}
'''


def wrap_all(requests):
    with tempfile.TemporaryDirectory() as directory:
        source = Path(directory) / 'Wrap.java'
        source.write_text(WRAP)
        command = ['java', '-cp', '/usr/share/java/bcprov.jar', str(source)]
        text = '\n'.join(f'{key.hex()} {data.hex()}' for key, data in requests)
        return subprocess.run(command, input=text, capture_output=True, text=True, check=True).stdout.split()


class Curve:
    """x^2 + a y^2 = 1 + d x^2 y^2; the neutral element is (1, 0)."""

    def __init__(self, row):
        _, _, _, a, d, _, _, x, y, n, p = row
        self.a, self.d = int(a), int(d)
        self.x, self.y, self.n, self.p = (int(number, 16) for number in (x, y, n, p))
        assert self.contains((self.x, self.y)) and self.mul(self.n, (self.x, self.y)) == (1, 0)

    def contains(self, point):
        x, y = point
        return (x * x + self.a * y * y - 1 - self.d * x * x * y * y) % self.p == 0

    def add(self, P, Q):
        (x, y), (u, v) = P, Q
        t = self.d * x * u * y * v
        return ((x * u - self.a * y * v) * pow(1 - t, -1, self.p) % self.p,
                (x * v + y * u) * pow(1 + t, -1, self.p) % self.p)

    def mul(self, k, P):
        R = 1, 0
        for bit in bin(k)[2:]:
            R = self.add(R, R)
            if bit == '1':
                R = self.add(R, P)
        return R


def main():
    rows = [line.split('\t') for line in (ROOT / 'src/curve/edwards_curves.tsv').read_text().splitlines()]
    curves = {(row[1], row[2]): Curve(row) for row in rows if row[0] == 'DSTU9041'}
    head, *blocks = VECTORS.read_text().strip().split('\n\n')
    vectors = [dict(line.split(' = ') for line in block.split('\n')) for block in blocks]
    requests = []
    for vector in vectors:
        bits, curve = int(vector['bits']), curves[vector['bits'], vector['set']]
        size, block = bits // 8, 32 if bits < 512 else 64
        G = curve.x, curve.y
        Q = curve.mul(int.from_bytes(bytes.fromhex(vector['key']), 'little'), G)
        vector['public'] = b''.join(number.to_bytes(size, 'little') for number in Q).hex()
        drawn = int.from_bytes(bytes.fromhex(vector['random']), 'little') % 2**curve.n.bit_length()
        k = pow(drawn, -1, curve.n)
        vector['ciphertext'] = curve.mul(k, G)[0].to_bytes(size, 'big').hex()
        # The message ends within a block: its length fills that, and a 1 bit starts another one.
        message = bytes.fromhex(vector['message'])
        if size % block:
            message += bits.to_bytes(block // 2, 'little') + b'\x80' + bytes(block - 1)
        requests.append((curve.mul(k, Q)[0].to_bytes(size, 'big')[-block:], message))
    for vector, wrapped in zip(vectors, wrap_all(requests)):
        vector['ciphertext'] += wrapped
    body = ['\n'.join(f'{name} = {value}' for name, value in vector.items()) for vector in vectors]
    VECTORS.write_text('\n\n'.join([head, *body]) + '\n')


if __name__ == '__main__':
    main()
