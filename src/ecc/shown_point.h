#pragma once

#include <memory>

#include <velkor/status.h>

#include "common/fork_lock.h"

namespace velkor {

/// The base point as callers see it and may replace it; no key computes with it. The copies of a key share
/// it, also between threads.
template <class Point>
class ShownPoint {
public:
    explicit ShownPoint(const Point& G) : m_shared(std::make_shared<Shared>(G)) {}

    Point get() const {
        const std::lock_guard lock(m_shared->mutex);
        return m_shared->G;
    }
    /// Takes the point that make writes if that returns 0.
    template <class Make>
    int replace(Make make) {
        Point G;
        const int code = make(G);
        if (code == Ok) {
            const std::lock_guard lock(m_shared->mutex);
            m_shared->G = G;
        }
        return code;
    }

private:
    struct Shared {
        explicit Shared(const Point& P) : G(P) {}

        ForkLock mutex;
        Point G;
    };
    const std::shared_ptr<Shared> m_shared;
};

} // namespace velkor
