#pragma once

#include <memory>

#include <velkor/status.h>

#include "common/fork_lock.h"

namespace velkor {

/// One for all of them, as fork takes every lock.
inline ForkLock& shownPointsLock = *new ForkLock;

/// The base point as callers see it and may replace it; no key computes with it. The copies of a key share
/// it, also between threads.
template <class Point>
class ShownPoint {
public:
    explicit ShownPoint(const Point& G) : m_shared(std::make_shared<Point>(G)) {}

    Point get() const {
        const std::lock_guard lock(shownPointsLock);
        return *m_shared;
    }
    /// Takes the point that make writes if that returns 0.
    template <class Make>
    int replace(Make make) {
        Point G;
        const int code = make(G);
        if (code == Ok) {
            const std::lock_guard lock(shownPointsLock);
            *m_shared = G;
        }
        return code;
    }

private:
    const std::shared_ptr<Point> m_shared;
};

} // namespace velkor
