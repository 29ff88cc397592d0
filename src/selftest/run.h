#pragma once

#include <algorithm>
#include <exception>
#include <functional>
#include <stdlib.h>

#include <velkor/status.h>

#include "common/object.h"
#include "selftest/case.h"

/// One procedure for each sort of case. It uses the library as a caller does and throws a Failure when an
/// answer is not the known one.
namespace velkor {

struct Failure : std::exception {};

void runCipher(const Case&);
void runHash(const Case&);
void runMac(const Case&);
void runDerivation(const Case&);
void runPasswordEncryption(const Case&);
void runPasswordMac(const Case&);
void runSignature(const Case&);
void runEdDsa(const Case&);
void runAgreement(const Case&);
void runSharing(const Case&);
void runEncoding(const Case&);
void runRsaSignature(const Case&);
void runEncryption(const Case&);

inline void require(bool holds) {
    if (!holds)
        throw Failure();
}

/// A step has to succeed, unless the object does not support it.
inline void must(int code) { require(code == Ok || code == ErrNotSupported); }

inline void equal(Bytes computed, Bytes expected) { require(std::ranges::equal(computed, expected)); }

/// The same with one bit in the middle changed.
inline std::vector<unsigned char> changed(Bytes bytes) {
    std::vector<unsigned char> copy(bytes.begin(), bytes.end());
    copy[copy.size() / 2] ^= 1;
    return copy;
}

/// The steps fail, as those with changed data must.
template <class Steps>
void refuses(Steps steps) {
    try {
        steps();
    } catch (const Failure&) {
        return;
    }
    throw Failure();
}

/// What a factory, or an operation that creates, hands out through its last argument.
template <class I, class Factory, class... Args>
Owned<I> make(Factory factory, Args... args) {
    I* object = nullptr;
    const int code = std::invoke(factory, args..., &object);
    Owned<I> owned(object);
    require(code == Ok && object);
    return owned;
}

/// The S-boxes and matrices that the library starts with, by the name in a case.
Bytes defaultTable(std::string_view name);

/// Sets the parameters of a case in its order: param2.11 is number 2 in format 11, table0 is number 0
/// from a table of the library. An object that tells how many it has must count them all.
void setParams(auto& object, const Case& c) {
    for (const auto& [name, value] : c) {
        const bool table = name.starts_with("table");
        if (!table && !name.starts_with("param"))
            continue;
        char* end;
        const auto number = unsigned(strtoul(name.data() + 5, &end, 10));
        if constexpr (requires { object.GetSpecParamCount(); })
            require(number < object.GetSpecParamCount());
        const auto format = *end == '.' ? unsigned(strtoul(end + 1, nullptr, 10)) : 0;
        const Bytes set =
            table ? defaultTable({reinterpret_cast<const char*>(value.data()), value.size()}) : value;
        must(object.SetSpecParam(number, set.data(), set.size(), format));
    }
}

/// Makes an object ready for a case, if it reports the identifier of the case and key lengths that go
/// together. The key of the case may have another: HMAC and RC5 take more than they report.
void prepare(auto& object, const Case& c) {
    require(object.GetAlgId() == c.algId());
    if constexpr (requires(std::size_t * bits) { object.GetKeyBitLens(bits, bits, bits); }) {
        std::size_t min = 0, max = 0, step = 0;
        object.GetKeyBitLens(&min, &max, &step);
        require(min <= max && (step == 0 || (min < max && (max - min) % step == 0)));
    }
    setParams(object, c);
}

} // namespace velkor
