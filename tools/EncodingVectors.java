import java.io.ByteArrayOutputStream;
import java.math.BigInteger;
import java.nio.ByteBuffer;
import java.nio.ByteOrder;
import java.security.SecureRandom;
import java.util.Arrays;
import java.util.HexFormat;
import java.util.Random;
import org.bouncycastle.crypto.AsymmetricBlockCipher;
import org.bouncycastle.crypto.AsymmetricCipherKeyPair;
import org.bouncycastle.crypto.CipherParameters;
import org.bouncycastle.crypto.Digest;
import org.bouncycastle.crypto.digests.*;
import org.bouncycastle.crypto.encodings.OAEPEncoding;
import org.bouncycastle.crypto.engines.RSAEngine;
import org.bouncycastle.crypto.generators.RSAKeyPairGenerator;
import org.bouncycastle.crypto.params.ParametersWithRandom;
import org.bouncycastle.crypto.params.RSAKeyGenerationParameters;
import org.bouncycastle.crypto.params.RSAKeyParameters;
import org.bouncycastle.crypto.signers.*;

/**
 * Writes tests/vectors/encoding.vec with Bouncy Castle, whose signatures and ciphertexts are opened by the bare key.
 *
 * java -cp /usr/share/java/bcprov.jar tools/EncodingVectors.java > tests/vectors/encoding.vec
 */
class EncodingVectors {
    static final Random random = new Random(1);
    static final HexFormat hex = HexFormat.of();
    /** The S-boxes of DSTU GOST 28147, appendix 1, a digit for each entry. */
    static final byte[] gostBoxes = hex.parseHex(("a9d6eb45f13c7082" + "80c4967b231f5ead" + "f658eba4c037291d" + "38d96bf025ca4e17"
        + "f8e9720dc615b43a" + "28975f0bc1dea364" + "38b564ea2c179fd0" + "123e6db8fac57904").replaceAll("(.)", "0$1"));

    static byte[] bytes(int n) {
        byte[] out = new byte[n];
        random.nextBytes(out);
        return out;
    }

    static Digest digest(int hash) {
        switch (hash) {
        case 16: return new GOST3411Digest(gostBoxes);
        case 18: return new SHA1Digest();
        case 19: return new SHA224Digest();
        case 20: return new SHA256Digest();
        case 21: return new SHA384Digest();
        case 22: return new SHA512Digest();
        case 23: return new SHA512tDigest(224);
        case 24: return new SHA512tDigest(256);
        default: return new DSTU7564Digest(256 + 128 * (hash - 25));
        }
    }

    static byte[] hash(int hash, byte[]... parts) {
        Digest d = digest(hash);
        for (byte[] part : parts)
            d.update(part, 0, part.length);
        byte[] out = new byte[d.getDigestSize()];
        d.doFinal(out, 0);
        return out;
    }

    static byte[] join(byte[]... parts) {
        ByteArrayOutputStream out = new ByteArrayOutputStream();
        for (byte[] part : parts)
            out.writeBytes(part);
        return out.toByteArray();
    }

    static byte[] length(int n) {
        return ByteBuffer.allocate(8).order(ByteOrder.LITTLE_ENDIAN).putLong(n).array();
    }

    static byte[] turned(byte[] in) {
        byte[] out = new byte[in.length];
        for (int i = 0; i < in.length; ++i)
            out[i] = in[in.length - 1 - i];
        return out;
    }

    /** A number as an encoded message of so many bytes. */
    static byte[] encoded(BigInteger m, int size) {
        byte[] bytes = m.toByteArray(), out = new byte[size];
        int from = Math.max(0, bytes.length - size);
        System.arraycopy(bytes, from, out, size - bytes.length + from, bytes.length - from);
        return turned(out);
    }

    static void print(int method, int hash, int mode, int bits, byte[] message, byte[] em, Object... params) {
        System.out.printf("%nalg = %#x%nbits = %d%n", 0x0B000000 | mode << 16 | hash << 8 | method, bits);
        for (int i = 0; i < params.length; i += 2)
            System.out.printf("param%d = %s%n", (Integer) params[i], hex.formatHex((byte[]) params[i + 1]));
        System.out.printf("message = %s%nencoded = %s%n", hex.formatHex(message), hex.formatHex(em));
    }

    public static void main(String[] args) throws Exception {
        System.out.println("# Message encodings: Bouncy Castle 1.72, by tools/EncodingVectors.java.");
        for (int bits : new int[] {1030, 1536, 2048}) {
            RSAKeyPairGenerator generator = new RSAKeyPairGenerator();
            SecureRandom seeded = SecureRandom.getInstance("SHA1PRNG");
            seeded.setSeed(bits);
            generator.init(new RSAKeyGenerationParameters(BigInteger.valueOf(65537), seeded, bits, 64));
            AsymmetricCipherKeyPair pair = generator.generateKeyPair();
            RSAKeyParameters open = (RSAKeyParameters) pair.getPublic(), secret = (RSAKeyParameters) pair.getPrivate();
            BigInteger n = open.getModulus();
            int k = (bits + 7) / 8;
            for (int hash = 16; hash <= 27; ++hash) {
                if (hash == 17)
                    continue;
                int h = digest(hash).getDigestSize();
                boolean sha = hash >= 18 && hash <= 24;
                byte[] message = bytes(100), salt = bytes(h), label = bytes(9);
                if (bits >= 16 * h + 16) {
                    PSSSigner pss = new PSSSigner(new RSAEngine(), digest(hash), salt);
                    pss.init(true, new ParametersWithRandom(secret));
                    pss.update(message, 0, message.length);
                    BigInteger s = new BigInteger(1, pss.generateSignature());
                    print(137, hash, 0, bits, message, encoded(s.modPow(open.getExponent(), n), k), 1, salt);

                    byte[] text = bytes(Math.min(20, k - 2 * h - 2));
                    final byte[] seed = bytes(h);
                    OAEPEncoding oaep = new OAEPEncoding(new RSAEngine(), digest(hash), digest(hash), label);
                    oaep.init(true, new ParametersWithRandom(open, new SecureRandom() {
                        @Override public void nextBytes(byte[] out) { System.arraycopy(seed, 0, out, 0, out.length); }
                    }));
                    if (text.length > 0) {
                        BigInteger c = new BigInteger(1, oaep.processBlock(text, 0, text.length));
                        print(142, hash, 0, bits, text, encoded(c.modPow(secret.getExponent(), n), k), 1, seed, 2, label);
                    }
                }
                if (sha) {
                    RSADigestSigner signer = new RSADigestSigner(digest(hash));
                    signer.init(true, secret);
                    signer.update(message, 0, message.length);
                    BigInteger s = new BigInteger(1, signer.generateSignature());
                    print(136, hash, 0, bits, message, encoded(s.modPow(open.getExponent(), n), k));
                }
                // The standard's trailers; this library's for truncated SHA-512 and GOST are other ones.
                if (hash >= 18 && hash <= 22 && bits % 8 == 0) {
                    X931Signer signer = new X931Signer(new RSAEngine(), digest(hash));
                    signer.init(true, secret);
                    signer.update(message, 0, message.length);
                    BigInteger m = new BigInteger(1, signer.generateSignature()).modPow(open.getExponent(), n);
                    print(135, hash, 0, bits, message, encoded(m.testBit(0) ? n.subtract(m) : m, k));
                }
                if (bits == 1536) {
                    byte[] inside = bytes(7), extra = bytes(5), digest;
                    digest = hash(hash, length(7), length(100), inside, message, extra);
                    print(138, hash, 0, bits, message, turned(join(digest, inside)), 1, inside, 5, extra);
                    print(134, hash, 0, 8 * h, message, turned(hash(hash, message)));
                }
            }
        }
        int[][] sets = {{32, 4}, {48, 8}, {64, 8}, {96, 16}};
        for (int hash = 25; hash <= 27; hash += 2)
            for (int set = 0; set < 4; ++set) {
                int size = sets[set][0], check = sets[set][1], room = size - check - 3;
                for (int len : new int[] {0, 9, room}) {
                    byte[] message = bytes(len);
                    byte[] hashed = join(new byte[] {(byte) (8 * len >> 8), (byte) (8 * len)}, new byte[room - len], message);
                    byte[] digest = hash(hash, hashed);
                    byte[] end = Arrays.copyOfRange(digest, digest.length - check, digest.length);
                    print(143, hash, 34 + set, 8 * size, message, join(new byte[] {1}, end, hashed));
                }
            }
    }
}
