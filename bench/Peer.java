import java.math.BigInteger;
import java.security.MessageDigest;
import java.security.Provider;
import java.security.SecureRandom;
import javax.crypto.Cipher;
import javax.crypto.Mac;
import javax.crypto.spec.IvParameterSpec;
import javax.crypto.spec.SecretKeySpec;
import org.bouncycastle.asn1.ASN1ObjectIdentifier;
import org.bouncycastle.asn1.ua.DSTU4145NamedCurves;
import org.bouncycastle.crypto.AsymmetricCipherKeyPair;
import org.bouncycastle.crypto.agreement.ECDHCBasicAgreement;
import org.bouncycastle.crypto.generators.DSTU4145KeyPairGenerator;
import org.bouncycastle.crypto.params.ECDomainParameters;
import org.bouncycastle.crypto.params.ECKeyGenerationParameters;
import org.bouncycastle.crypto.signers.DSTU4145Signer;

/**
 * Prints the speed of a Bouncy Castle primitive, in bytes a second or, for a size of 0, in operations a second.
 *
 *   digest NAME SIZE
 *   mac NAME KEYBYTES SIZE
 *   sign DEGREE 0, verify DEGREE 0                  DSTU 4145-2002 on the curve over GF(2^DEGREE)
 *   agree DEGREE 0                                  Diffie-Hellman on the same curves
 *   cipher TRANSFORMATION KEYBYTES IVBYTES SIZE     for example DSTU7624-128/CTR/NoPadding 16 16 16384
 *   aead TRANSFORMATION KEYBYTES IVBYTES SIZE       the same for authenticated modes: whole messages
 */
class Peer {
    interface Operation { void run() throws Exception; }

    static final Provider bc = new org.bouncycastle.jce.provider.BouncyCastleProvider();

    static Operation operation(String[] args, byte[] data) throws Exception {
        switch (args[0]) {
        case "digest": {
            MessageDigest digest = MessageDigest.getInstance(args[1], bc);
            return () -> digest.digest(data);
        }
        case "mac": {
            Mac mac = Mac.getInstance(args[1], bc);
            mac.init(new SecretKeySpec(new byte[Integer.parseInt(args[2])], args[1]));
            return () -> mac.doFinal(data);
        }
        case "cipher": {
            Cipher cipher = Cipher.getInstance(args[1], bc);
            SecretKeySpec key = new SecretKeySpec(new byte[Integer.parseInt(args[2])], args[1].split("/")[0]);
            int iv = Integer.parseInt(args[3]);
            if (iv > 0)
                cipher.init(Cipher.ENCRYPT_MODE, key, new IvParameterSpec(new byte[iv]));
            else
                cipher.init(Cipher.ENCRYPT_MODE, key);
            byte[] out = new byte[data.length + 64];
            return () -> cipher.update(data, 0, data.length, out);
        }
        case "aead": {
            Cipher cipher = Cipher.getInstance(args[1], bc);
            SecretKeySpec key = new SecretKeySpec(new byte[Integer.parseInt(args[2])], args[1].split("/")[0]);
            byte[] iv = new byte[Integer.parseInt(args[3])], out = new byte[2 * data.length + 64];
            return () -> {
                for (int i = 0; ++iv[i] == 0; ++i) // a new one for every message
                    ;
                cipher.init(Cipher.ENCRYPT_MODE, key, new IvParameterSpec(iv));
                cipher.doFinal(data, 0, data.length, out);
            };
        }
        case "sign":
        case "verify":
        case "agree":
            return dstu4145(Integer.parseInt(args[1]), args[0]);
        default:
            throw new IllegalArgumentException(args[0]);
        }
    }

    static Operation dstu4145(int degree, String what) {
        ECDomainParameters curve = null;
        for (ASN1ObjectIdentifier oid : DSTU4145NamedCurves.getOIDs())
            if (DSTU4145NamedCurves.getByOID(oid).getCurve().getFieldSize() == degree)
                curve = DSTU4145NamedCurves.getByOID(oid);
        DSTU4145KeyPairGenerator generator = new DSTU4145KeyPairGenerator();
        generator.init(new ECKeyGenerationParameters(curve, new SecureRandom()));
        AsymmetricCipherKeyPair pair = generator.generateKeyPair();
        if (what.equals("agree")) {
            ECDHCBasicAgreement agreement = new ECDHCBasicAgreement();
            agreement.init(pair.getPrivate());
            return () -> agreement.calculateAgreement(pair.getPublic());
        }
        byte[] digest = new byte[32];
        digest[0] = 1;
        DSTU4145Signer signer = new DSTU4145Signer(), verifier = new DSTU4145Signer();
        signer.init(true, pair.getPrivate());
        verifier.init(false, pair.getPublic());
        BigInteger[] signature = signer.generateSignature(digest);
        return what.equals("sign") ? () -> signer.generateSignature(digest)
                    : () -> verifier.verifySignature(digest, signature[0], signature[1]);
    }

    public static void main(String[] args) throws Exception {
        int size = Integer.parseInt(args[args.length - 1]);
        Operation operation = operation(args, new byte[size]);
        // Best of many short spans; the first ones also let the compiler do its work.
        double best = 0;
        for (long end = System.nanoTime() + 2_000_000_000L; System.nanoTime() < end;) {
            int count = 0;
            long start = System.nanoTime(), now;
            do {
                operation.run();
                ++count;
                now = System.nanoTime();
            } while (now - start < 100_000_000L);
            best = Math.max(best, count * 1e9 / (now - start));
        }
        System.out.println(best * Math.max(size, 1));
    }
}
