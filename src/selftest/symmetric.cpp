/*
 * Runs the known answers of ciphers, digests, key derivation and password schemes against the
 * library. Each procedure makes the object through its factory, lets prepare check it and set its
 * parameters, and only then gives it key or password and data. Ciphers are run in both directions
 * and with two ways of feeding data, and hashes and MACs share runDigest. A step that fails or a
 * result that differs leaves the procedure as a Failure.
 */
#include <array>

#include <velkor/algorithm.h>
#include <velkor/cipher.h>
#include <velkor/hash.h>
#include <velkor/kdf.h>
#include <velkor/mac.h>
#include <velkor/password.h>

#include "cipher/dstu7624_tables.h"
#include "cipher/gost28147.h"
#include "common/bytes.h"
#include "common/identifier.h"
#include "selftest/run.h"

namespace velkor {

Bytes defaultTable(std::string_view name) {
    // Takes the table by reference, so that the size is that of the whole table and the view
    // points at the global itself, not at a copy that is gone on return.
    const auto bytes = [](const auto& table) {
        return Bytes(reinterpret_cast<const unsigned char*>(&table), sizeof table);
    };
    if (name == "gost28147_sbox")
        return bytes(g_gost28147_sbox_default);
    if (name == "dstu7624_sbox_enc")
        return bytes(g_dstu7624_sbox_enc_default);
    if (name == "dstu7624_sbox_dec")
        return bytes(g_dstu7624_sbox_dec_default);
    if (name == "dstu7624_mds_mtx")
        return bytes(g_dstu7624_mds_mtx_default);
    require(name == "dstu7624_mds_mtx_inv");
    return bytes(g_dstu7624_mds_mtx_inv_default);
}

/// The message of a case, which for a long one has only the length. Long messages take other ways through the
/// library than short ones.
static std::vector<unsigned char> message(const Case& c) {
    const Bytes text = c["text"];
    std::vector<unsigned char> bytes(text.begin(), text.end());
    // Follows the text, if there is any. With a length of 300 the byte at 250 is 250, the next one
    // is 0 and the last one 299 - 251 = 48.
    for (unsigned i = 0, len = c.number("length"); i < len; ++i)
        bytes.push_back(static_cast<unsigned char>(i % 251));
    return bytes;
}

/// FNV-1a with 64 bits, most significant byte first.
static std::array<unsigned char, 8> checksum(Bytes data) {
    std::uint64_t value = 0xcbf29ce484222325;
    // The product wraps modulo 2^64, as the algorithm wants.
    for (const unsigned char byte : data)
        value = (value ^ byte) * 0x100000001b3;
    std::array<unsigned char, 8> bytes;
    storeBig(bytes.data(), value);
    return bytes;
}

void runCipher(const Case& c) {
    const auto cipher = make<ISymCipher>(createSymCipherCtx, c.algId(), 0);
    prepare(*cipher, c);

    const std::vector<unsigned char> text = message(c);
    const Bytes key = c["key"], iv = c["iv"];
    const unsigned padType = c.number("pad"), mode = modeOf(c.algId());
    const std::size_t size = cipher->GetBlockSize(), lastBits = c.number("bits", 8);
    const bool wraps = mode == mode::KW || mode == mode::KW_P;

    // All whole blocks of the text at once, or pieces of growing length.
    const auto process = [&](bool encrypt, Bytes in, std::size_t bits, bool inPieces) {
        // Key and initial value are set anew for each run, so that nothing is left of the run
        // before, which may have gone the other way or failed.
        must(cipher->SetKey(key.data(), 8 * key.size(), encrypt));
        must(cipher->Init(iv.data(), iv.size()));
        // The final step may write more than it reads, such as padding or a tag; the surplus is
        // cut off below.
        std::vector<unsigned char> out(in.size() + 4 * size);
        std::size_t written = 0, len;
        if (inPieces) {
            // Pieces have 1, 6, 11 and more bytes as long as something is left after them. Of 20
            // bytes the pieces take 1, 6 and 11, and the last 2 go to FinalBytes. The rest has to
            // be taken by the old n before n grows.
            for (std::size_t n = 1; n < in.size(); in = in.subspan(n), n += 5, written += len)
                must(cipher->ProcessBytes(&out[written], len, in.data(), n));
        } else {
            // Counted from the text even when decrypting, since the encrypted data may be longer.
            // With blocks of 16, a text of 20 bytes and 36 encrypted ones, one block goes in here
            // and 20 bytes are left for the final step.
            const std::size_t whole = text.size() / size * size;
            must(cipher->ProcessBlocks(out.data(), in.data(), whole / size));
            in = in.subspan(whole);
            written = wraps ? 0 : whole; // key wrap writes at the end
        }
        len = out.size() - written;
        must(cipher->FinalBytes(&out[written], len, in.data(), in.size(), bits, padType));
        out.resize(written + len);
        return out;
    };
    const auto decrypt = [&](Bytes encrypted, bool inPieces) {
        // Only output as long as the text can end in a part of a byte; with padding or a tag
        // behind it the last byte is a whole one.
        auto out = process(false, encrypted, text.size() == encrypted.size() ? lastBits : 8, inPieces);
        std::size_t len = out.size(), bits = 8;
        must(cipher->RemovePadding(len, bits, out.data(), out.size(), padType));
        // A length beyond the buffer must not make it grow.
        out.resize(std::min(len, out.size()));
        return out;
    };
    for (const bool inPieces : {false, true}) {
        const auto encrypted = process(true, text, lastBits, inPieces);
        // For a long message the case holds the checksum of the output. The array it comes in
        // lives until equal returns, so a view of it will do.
        equal(c["length"].empty() ? Bytes(encrypted) : checksum(encrypted), c["out"]);
        equal(decrypt(encrypted, inPieces), text);
        // Only key wrap and modes that append a tag can notice a changed bit; elsewhere the data
        // would just decrypt to another text.
        if (wraps || (classOf(c.algId()) == Class::Aead && encrypted.size() > text.size()))
            refuses([&] { decrypt(changed(encrypted), inPieces); });
    }
}

/// The message goes in by two pieces. With "bits" in the case its last byte has only so many.
static void runDigest(auto& digest, const Case& c, Bytes expected) {
    const Bytes iv = c["iv"];
    const std::vector<unsigned char> text = message(c);
    // With 10 bytes and 3 bits the pieces have 3 and 6 bytes, and the tenth goes to FinishBits. A
    // case with bits therefore needs a message of at least one byte.
    const std::size_t bits = c.number("bits"), whole = text.size() - (bits > 0), first = whole / 3;
    must(digest.Init(iv.data(), iv.size()));
    must(digest.Update(text.data(), first));
    must(digest.Update(text.data() + first, whole - first));
    must(bits > 0 ? digest.FinishBits(text[whole], bits) : digest.Finish());
    std::vector<unsigned char> computed(expected.size());
    must(digest.GetDigest(computed.data(), computed.size()));
    equal(computed, expected);
    must(digest.Verify(expected.data(), expected.size()));
    // A Verify that accepted everything would pass the step before; this one tells.
    refuses([&] { must(digest.Verify(changed(expected).data(), expected.size())); });
}

void runHash(const Case& c) {
    const auto hash = make<IHash>(createHashCtx, c.algId());
    prepare(*hash, c);
    runDigest(*hash, c, c["out"]);
}

void runMac(const Case& c) {
    const auto mac = make<IKeyedDigest>(createKeyedDigestCtx, c.algId());
    prepare(*mac, c);
    must(mac->SetKey(c["key"].data(), 8 * c["key"].size()));
    runDigest(*mac, c, c["tag"]);
}

void runDerivation(const Case& c) {
    const auto kdf = make<IKDF>(createKDFCtx, c.algId());
    prepare(*kdf, c);
    // The known key decides how many bytes are derived.
    std::vector<unsigned char> key(c["key"].size());
    must(kdf->DeriveKey(c["secret"].data(), c["secret"].size(), key.data(), key.size()));
    equal(key, c["key"]);
}

void runPasswordEncryption(const Case& c) {
    const auto pbes = make<IPBES>(createPBESCtx, c.algId());
    prepare(*pbes, c);
    const Bytes text = c["text"], encrypted = c["out"];
    // Text and encrypted data have to be of the same length, as one size serves both directions.
    std::vector<unsigned char> out(text.size());
    for (const bool encrypt : {true, false}) {
        must(pbes->SetPassword(c["password"].data(), c["password"].size(), encrypt));
        must(pbes->Init(c["iv"].data(), c["iv"].size()));
        must(pbes->Process(out.data(), (encrypt ? text : encrypted).data(), out.size()));
        equal(out, encrypt ? encrypted : text);
    }
}

void runPasswordMac(const Case& c) {
    const auto mac = make<IPBKeyedDigest>(createPBKeyedDigestCtx, c.algId());
    prepare(*mac, c);
    must(mac->SetPassword(c["password"].data(), c["password"].size()));
    must(mac->Init());
    must(mac->Update(c["text"].data(), c["text"].size()));
    must(mac->Finish());
    std::vector<unsigned char> tag(c["tag"].size());
    must(mac->GetDigest(tag.data(), tag.size()));
    equal(tag, c["tag"]);
}

} // namespace velkor
