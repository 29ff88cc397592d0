#pragma once

#include <cstddef>

namespace velkor {

/// The factory that serves a number of the identifier.
template <class Factory>
struct Route {
    unsigned number;
    Factory* factory;
};

/// Null if no route has the number.
template <class Factory, std::size_t n>
constexpr Factory* findRoute(const Route<Factory> (&routes)[n], unsigned number) {
    for (const auto& route : routes)
        if (route.number == number)
            return route.factory;
    return nullptr;
}

} // namespace velkor
