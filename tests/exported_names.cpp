/*
 * Reads a list of mangled names and looks them up in the loaded library, so that a name that
 * disappears fails the test. A line that starts with a digit sets the groups of numbers for the
 * names after it. Each name is then tried with one group after another, and the first one missing
 * is enough to report it.
 */
#include <cxxabi.h>
#include <dlfcn.h>
#include <fstream>
#include <gtest/gtest.h>
#include <memory>
#include <sstream>
#include <vector>

#include "vectors.h"

namespace {

/// The name with the numbers of one instance, such as 256,1,435, in place of 1, 2 and 3.
std::string instance(const std::string& folded, const std::string& numbers) {
    std::vector<std::string> n;
    std::istringstream in(numbers);
    for (std::string number; std::getline(in, number, ',');)
        n.push_back(number);
    // Only a character right after Lm or Lj, a mangled unsigned template argument, is an index:
    // with 256,1,435 Lm1E becomes Lm256E, while other digits stay.
    std::string name;
    for (const char c : folded)
        name += name.ends_with("Lm") || name.ends_with("Lj") ? n.at(c - '1') : std::string{c};
    return name;
}

std::string readable(const std::string& name) {
    // The demangler returns memory from malloc, or null for a name it can't read.
    const std::unique_ptr<char, decltype(&free)> text(
        abi::__cxa_demangle(name.c_str(), nullptr, nullptr, nullptr), free);
    return text ? text.get() : name;
}

} // namespace

TEST(ExportedNames, StayForProgramsThatLinkThem) {
    // RTLD_NOLOAD finds the library only if this process has it loaded already, so no other copy
    // gets tested.
    void* const library = dlopen("libvelkor.so.2.5.10", RTLD_NOW | RTLD_NOLOAD);
    ASSERT_TRUE(library) << "Programs ask for SOVERSION 2.5.10. If names had to go, it changes here, too.";
    std::ifstream in(vectorDirectory + "/exported_names.txt");
    ASSERT_TRUE(in);
    std::string gone, instances = "-"; // at first one, without numbers
    for (std::string line; std::getline(in, line);) {
        if (line.empty() || line[0] == '#')
            continue;
        if (isdigit(line[0])) {
            instances = line;
            continue;
        }
        std::istringstream each(instances);
        for (std::string numbers; each >> numbers;) {
            const std::string name = instance(line, numbers);
            if (!dlsym(library, name.c_str())) {
                gone += readable(name) + '\n';
                break;
            }
        }
    }
    EXPECT_TRUE(gone.empty())
        << "These names are gone, and those of templates perhaps in more sizes:\n"
        << gone
        << "Programs that link them no longer start, so that SOVERSION would have to change.\n"
           "If it does, or if no program can know them, tools/exported_names.py writes the list anew.";
}
