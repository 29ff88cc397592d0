import java.io.BufferedReader;
import java.io.InputStreamReader;
import java.math.BigInteger;
import java.util.Arrays;
import org.bouncycastle.asn1.ua.DSTU4145PointEncoder;
import org.bouncycastle.crypto.BlockCipher;
import org.bouncycastle.crypto.CipherParameters;
import org.bouncycastle.crypto.ExtendedDigest;
import org.bouncycastle.crypto.Mac;
import org.bouncycastle.crypto.PBEParametersGenerator;
import org.bouncycastle.crypto.digests.*;
import org.bouncycastle.crypto.engines.*;
import org.bouncycastle.crypto.generators.*;
import org.bouncycastle.crypto.macs.*;
import org.bouncycastle.crypto.modes.GCMBlockCipher;
import org.bouncycastle.crypto.params.*;
import org.bouncycastle.math.ec.ECCurve;
import org.bouncycastle.math.ec.ECPoint;
import org.bouncycastle.util.encoders.Hex;

/**
 * Bouncy Castle for tools/known_answers.py: one question a line, one answer a line. Byte strings are hexadecimal with
 * a leading x. An S-box is one entry a byte, row after row.
 *
 *   block NAME PARAMETER KEY DATA     whole blocks, one by one; the parameter is an S-box, a number of rounds or bits
 *   gostmac SBOX KEY DATA
 *   digest NAME PARAMETER DATA COUNT  of the data, then of the digest, and so on; the parameter is an S-box or a number
 *                                     of bits
 *   hmac NAME PARAMETER KEY DATA
 *   kmac BITS KEY DATA
 *   pbkdf2 NAME PARAMETER PASSWORD SALT COUNT LENGTH
 *   gmac KEY IV DATA                  over AES
 *   multiple FIELD A B X Y K          x and y of k (x, y) on a Weierstrass curve; numbers are big-endian, the field is a
 *                                     prime or the exponents of its polynomial: 163,7,6,3
 *   packed FIELD A B X Y              (x, y) as DSTU 4145 compresses it
 */
class Oracle {
    static byte[] bytes(String text) { return Hex.decode(text.substring(1)); }

    static ExtendedDigest digest(String name, String parameter) {
        return name.equals("GOST3411") ? new GOST3411Digest(bytes(parameter))
                                       : new DSTU7564Digest(Integer.parseInt(parameter));
    }

    static byte[] blocks(String name, String parameter, byte[] key, byte[] data) {
        CipherParameters keyed = new KeyParameter(key);
        BlockCipher engine;
        switch (name) {
        case "AES": engine = AESEngine.newInstance(); break;
        case "DES": engine = new DESEngine(); break;
        case "TDES": engine = new DESedeEngine(); break;
        case "GOST28147":
            engine = new GOST28147Engine();
            keyed = new ParametersWithSBox(keyed, bytes(parameter));
            break;
        case "RC2":
            engine = new RC2Engine();
            keyed = new RC2Parameters(key);
            break;
        case "RC5-32":
        case "RC5-64":
            engine = name.equals("RC5-32") ? new RC532Engine() : new RC564Engine();
            keyed = new RC5Parameters(key, Integer.parseInt(parameter));
            break;
        default: engine = new DSTU7624Engine(Integer.parseInt(parameter));
        }
        engine.init(true, keyed);
        byte[] out = new byte[data.length];
        for (int at = 0; at < data.length; at += engine.getBlockSize())
            engine.processBlock(data, at, out, at);
        return out;
    }

    static byte[] mac(Mac mac, CipherParameters key, byte[] data) {
        mac.init(key);
        mac.update(data, 0, data.length);
        byte[] out = new byte[mac.getMacSize()];
        mac.doFinal(out, 0);
        return out;
    }

    static BigInteger number(String text) { return new BigInteger(1, bytes(text)); }

    /** The point that begins at q[1]. */
    static ECPoint point(String[] q) {
        BigInteger a = number(q[2]), b = number(q[3]);
        ECCurve curve;
        if (q[1].startsWith("x")) {
            curve = new ECCurve.Fp(number(q[1]), a, b, null, null);
        } else {
            int[] m = Arrays.stream(q[1].split(",")).mapToInt(Integer::parseInt).toArray();
            curve = m.length == 4 ? new ECCurve.F2m(m[0], m[3], m[2], m[1], a, b, null, null)
                                  : new ECCurve.F2m(m[0], m[1], a, b, null, null);
        }
        return curve.createPoint(number(q[4]), number(q[5]));
    }

    static byte[] answer(String[] q) {
        switch (q[0]) {
        case "block": return blocks(q[1], q[2], bytes(q[3]), bytes(q[4]));
        case "gostmac":
            return mac(new GOST28147Mac(), new ParametersWithSBox(new KeyParameter(bytes(q[2])), bytes(q[1])),
                       bytes(q[3]));
        case "digest": {
            ExtendedDigest digest = digest(q[1], q[2]);
            byte[] data = bytes(q[3]);
            for (int i = Integer.parseInt(q[4]); i > 0; --i) {
                digest.update(data, 0, data.length);
                data = new byte[digest.getDigestSize()];
                digest.doFinal(data, 0);
            }
            return data;
        }
        case "hmac": return mac(new HMac(digest(q[1], q[2])), new KeyParameter(bytes(q[3])), bytes(q[4]));
        case "kmac": return mac(new DSTU7564Mac(Integer.parseInt(q[1])), new KeyParameter(bytes(q[2])), bytes(q[3]));
        case "pbkdf2": {
            PBEParametersGenerator generator = new PKCS5S2ParametersGenerator(digest(q[1], q[2]));
            generator.init(bytes(q[3]), bytes(q[4]), Integer.parseInt(q[5]));
            return ((KeyParameter)generator.generateDerivedMacParameters(8 * Integer.parseInt(q[6]))).getKey();
        }
        case "gmac":
            return mac(new GMac(new GCMBlockCipher(AESEngine.newInstance())),
                       new ParametersWithIV(new KeyParameter(bytes(q[1])), bytes(q[2])), bytes(q[3]));
        case "multiple": {
            ECPoint point = point(q).multiply(number(q[6])).normalize();
            return Hex.decode(Hex.toHexString(point.getXCoord().getEncoded()) +
                              Hex.toHexString(point.getYCoord().getEncoded()));
        }
        case "packed": return DSTU4145PointEncoder.encodePoint(point(q));
        default: throw new IllegalArgumentException(q[0]);
        }
    }

    public static void main(String[] args) throws Exception {
        BufferedReader in = new BufferedReader(new InputStreamReader(System.in));
        for (String line; (line = in.readLine()) != null;)
            System.out.println(Hex.toHexString(answer(line.split(" "))));
    }
}
