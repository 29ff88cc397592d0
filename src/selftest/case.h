#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

#include <velkor/export.h>

/// A test class: knows the answers of an algorithm and compares them with what the library computes.
class VELKOR_API IAlgVerifier {
public:
    virtual bool VerifyAll() = 0;

protected:
    ~IAlgVerifier() = default;
};

namespace velkor {

using Bytes = std::span<const unsigned char>;

/// One known answer, a list of named values. Numbers have their most significant byte first.
class Case {
public:
    struct Field {
        std::string_view name;
        Bytes value;
    };

    /// Reads the case at the given place of a table and goes on to the next one.
    explicit Case(const char*& table);

    auto begin() const { return m_fields.begin(); }
    auto end() const { return m_fields.end(); }
    /// Empty if the case has no such value.
    Bytes operator[](std::string_view name) const;
    std::uint32_t number(std::string_view name, std::uint32_t otherwise = 0) const;
    /// The identifier under which the case runs.
    unsigned algId() const { return number("alg"); }

private:
    std::vector<Field> m_fields;
};

/// Runs the cases of the tables in order, up to the first that fails.
bool pass(std::initializer_list<const char*> tables);

} // namespace velkor
