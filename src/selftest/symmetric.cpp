#include <velkor/algorithm.h>
#include <velkor/cipher.h>
#include <velkor/hash.h>
#include <velkor/kdf.h>
#include <velkor/mac.h>
#include <velkor/password.h>

#include "cipher/dstu7624_tables.h"
#include "cipher/gost28147.h"
#include "common/identifier.h"
#include "selftest/run.h"

namespace velkor {

Bytes defaultTable(std::string_view name) {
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

void runCipher(const Case& c) {
    const auto cipher = make<ISymCipher>(createSymCipherCtx, c.algId(), 0);
    require(cipher->GetAlgId() == c.algId());
    setParams(*cipher, c);

    const Bytes key = c["key"], iv = c["iv"], text = c["text"], encrypted = c["out"];
    const unsigned padType = c.number("pad"), mode = modeOf(c.algId());
    const std::size_t size = cipher->GetBlockSize();
    // Whole blocks first, but none that belong to the padding or the tag.
    const std::size_t blocks = std::min(text.size(), encrypted.size()) / size;
    const std::size_t written = mode == mode::KW || mode == mode::KW_P ? 0 : blocks * size;

    const auto process = [&](bool encrypt, Bytes in, std::size_t lastBits) {
        must(cipher->SetKey(key.data(), 8 * key.size(), encrypt));
        must(cipher->Init(iv.data(), iv.size()));
        std::vector<unsigned char> out(in.size() + 4 * size);
        must(cipher->ProcessBlocks(out.data(), in.data(), blocks));
        std::size_t len = out.size() - written;
        in = in.subspan(blocks * size);
        must(cipher->FinalBytes(out.data() + written, len, in.data(), in.size(), lastBits, padType));
        out.resize(written + len);
        return out;
    };
    const std::size_t lastBits = c.number("bits", 8);
    equal(process(true, text, lastBits), encrypted);

    auto decrypted = process(false, encrypted, text.size() == encrypted.size() ? lastBits : 8);
    std::size_t len = decrypted.size(), bits = 8;
    must(cipher->RemovePadding(len, bits, decrypted.data(), decrypted.size(), padType));
    decrypted.resize(std::min(len, decrypted.size()));
    equal(decrypted, text);
}

/// The message goes in by two pieces; bits of the case belong to its last byte, all of them if it does not
/// tell.
static void runDigest(auto& digest, const Case& c, Bytes expected) {
    const Bytes iv = c["iv"], message = c["text"];
    const std::size_t bits = c.number("bits"), whole = message.size() - (bits > 0), half = whole / 2;
    must(digest.Init(iv.data(), iv.size()));
    must(digest.Update(message.data(), half));
    must(digest.Update(message.data() + half, whole - half));
    must(bits > 0 ? digest.FinishBits(message[whole], bits) : digest.Finish());
    std::vector<unsigned char> computed(expected.size());
    must(digest.GetDigest(computed.data(), computed.size()));
    equal(computed, expected);
}

void runHash(const Case& c) {
    const auto hash = make<IHash>(createHashCtx, c.algId());
    require(hash->GetAlgId() == c.algId());
    setParams(*hash, c);
    runDigest(*hash, c, c["out"]);
    must(hash->Verify(c["out"].data(), c["out"].size()));
}

void runMac(const Case& c) {
    const auto mac = make<IKeyedDigest>(createKeyedDigestCtx, c.algId());
    require(mac->GetAlgId() == c.algId());
    setParams(*mac, c);
    must(mac->SetKey(c["key"].data(), 8 * c["key"].size()));
    runDigest(*mac, c, c["tag"]);
    must(mac->Verify(c["tag"].data(), c["tag"].size()));
}

void runDerivation(const Case& c) {
    const auto kdf = make<IKDF>(createKDFCtx, c.algId());
    require(kdf->GetAlgId() == c.algId());
    setParams(*kdf, c);
    std::vector<unsigned char> key(c["key"].size());
    must(kdf->DeriveKey(c["secret"].data(), c["secret"].size(), key.data(), key.size()));
    equal(key, c["key"]);
}

void runPasswordEncryption(const Case& c) {
    const auto pbes = make<IPBES>(createPBESCtx, c.algId());
    require(pbes->GetAlgId() == c.algId());
    setParams(*pbes, c);
    const Bytes text = c["text"], encrypted = c["out"];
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
    require(mac->GetAlgId() == c.algId());
    setParams(*mac, c);
    must(mac->SetPassword(c["password"].data(), c["password"].size()));
    must(mac->Init());
    must(mac->Update(c["text"].data(), c["text"].size()));
    must(mac->Finish());
    std::vector<unsigned char> tag(c["tag"].size());
    must(mac->GetDigest(tag.data(), tag.size()));
    equal(tag, c["tag"]);
}

} // namespace velkor
