/*
 * Reads a vector file line by line, gathering pairs in one current block that a blank line or the
 * end of the file appends to the result. A file that cannot be opened or a line without '='
 * throws.
 */
#include "vectors.h"

#include <fstream>
#include <stdexcept>

const std::string vectorDirectory = VECTOR_DIR;

std::vector<Vector> readVectors(const std::string& file) {
    std::ifstream in(vectorDirectory + "/" + file);
    if (!in)
        throw std::runtime_error("no vector file " + file);
    std::vector<Vector> all;
    Vector current;
    std::string line;
    auto finish = [&] {
        if (!current.values.empty())
            all.push_back(current);
        current.values.clear();
    };
    for (int number = 1; std::getline(in, line); ++number) {
        if (line.empty()) {
            finish();
            continue;
        }
        if (line[0] == '#')
            continue;
        const auto equals = line.find('=');
        if (equals == std::string::npos)
            throw std::runtime_error(file + ":" + std::to_string(number) + ": no '='");
        // For "k = ab", equals is 2, last 0 and first 4, giving "k" and "ab"; trailing spaces of a
        // value stay.
        const auto last = line.find_last_not_of(' ', equals - 1);
        const auto first = line.find_first_not_of(' ', equals + 1);
        if (current.values.empty())
            current.where = file + ":" + std::to_string(number);
        current.values[line.substr(0, last + 1)] = first == std::string::npos ? "" : line.substr(first);
    }
    finish();
    return all;
}
