#pragma once

#include "common/fork_lock.h"

namespace velkor {

/// A value that several threads may read and replace at once.
template <class T>
class Guarded {
public:
    Guarded() = default;
    explicit Guarded(const T& value) : value_(value) {}

    T get() const {
        const std::lock_guard lock(mutex_);
        return value_;
    }
    void set(const T& value) {
        const std::lock_guard lock(mutex_);
        value_ = value;
    }

private:
    mutable ForkLock mutex_;
    T value_{};
};

} // namespace velkor
