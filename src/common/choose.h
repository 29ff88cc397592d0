#pragma once

#include <velkor/status.h>

namespace velkor {

/// One row of a list of algorithms: its number in velkor::alg and the class that computes it.
template <unsigned number, class T>
struct Algorithm {};

/// A list of algorithms from which factories choose by number.
template <class... Rows>
struct AlgorithmList;

template <unsigned... numbers, class... Types>
struct AlgorithmList<Algorithm<numbers, Types>...> {
    /// make.operator()<T>() for the class T of that number; none is the answer where the list has no such
    /// row.
    template <class Make>
    static int choose(unsigned number, Make make, int none = ErrUnknownAlgorithm) {
        int code = none;
        (void)((number == numbers && (code = make.template operator()<Types>(), true)) || ...);
        return code;
    }
    static constexpr bool contains(unsigned number) { return ((number == numbers) || ...); }
};

template <class... Lists>
struct JoinLists;
template <class... Rows>
struct JoinLists<AlgorithmList<Rows...>> {
    using Type = AlgorithmList<Rows...>;
};
template <class... A, class... B, class... Rest>
struct JoinLists<AlgorithmList<A...>, AlgorithmList<B...>, Rest...>
    : JoinLists<AlgorithmList<A..., B...>, Rest...> {};

/// The rows of several lists.
template <class... Lists>
using Joined = typename JoinLists<Lists...>::Type;

} // namespace velkor
