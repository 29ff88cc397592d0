/*
 * Decodes tables of known answers and hands each case to the procedure for its sort of algorithm.
 * The loop in pass goes through a table by letting the constructor of Case move its pointer on,
 * and run picks the procedure by the class of the identifier. A procedure reports a wrong answer
 * by throwing, which pass turns into false.
 */
#include "selftest/case.h"

#include <algorithm>
#include <stdlib.h>

#include <velkor/algorithm.h>

#include "common/identifier.h"
#include "selftest/run.h"

namespace velkor {

Case::Case(const char*& table) {
    // A field is a name, a space, the length in decimal, one separating character and that many
    // raw bytes, so values may hold zeros. A zero in place of a name ends the case, and a second
    // one the table. Fields only point into the table, which must outlive the case.
    while (*table) {
        char* end;
        const std::string_view name(table, std::string_view(table).find(' '));
        const std::size_t len = strtoul(table + name.size(), &end, 10);
        m_fields.push_back({name, Bytes(reinterpret_cast<unsigned char*>(end) + 1, len)});
        table = end + 1 + len;
    }
    ++table;
}

Bytes Case::operator[](std::string_view name) const {
    const auto field = std::ranges::find(m_fields, name, &Field::name);
    return field == m_fields.end() ? Bytes() : field->value;
}

// Bytes 01 02 give 258; of more than four bytes the last four remain. A value of length zero
// counts as absent.
std::uint32_t Case::number(std::string_view name, std::uint32_t otherwise) const {
    const Bytes value = (*this)[name];
    std::uint32_t number = value.empty() ? otherwise : 0;
    for (const unsigned char byte : value)
        number = number << 8 | byte;
    return number;
}

/// How the cases of an identifier run.
static void run(const Case& c) {
    switch (classOf(c.algId())) {
    case Class::Cipher:
        return runCipher(c);
    case Class::Aead: // AES has two objects for CCM, of which one computes the tag
        return c["tag"].empty() ? runCipher(c) : runMac(c);
    case Class::Hash:
        return runHash(c);
    case Class::Mac:
        return runMac(c);
    case Class::Signature:
        return !c["encoding"].empty()                 ? runRsaSignature(c)
               : algorithmOf(c.algId()) == alg::EDDSA ? runEdDsa(c)
                                                      : runSignature(c);
    case Class::Encryption:
        return runEncryption(c);
    case Class::Agreement:
        return runAgreement(c);
    case Class::Sharing:
        return runSharing(c);
    case Class::Kdf:
        return runDerivation(c);
    case Class::Pbes:
        return runPasswordEncryption(c);
    case Class::PbMac:
        return runPasswordMac(c);
    case Class::Encoding:
        return runEncoding(c);
    case Class::Rng:
        break;
    }
    throw Failure();
}

bool pass(std::initializer_list<const char*> tables) {
    try {
        for (const char* table : tables)
            while (*table)
                run(Case(table));
        return true;
    } catch (const std::exception&) { // a Failure, or no memory
        return false;
    }
}

} // namespace velkor
