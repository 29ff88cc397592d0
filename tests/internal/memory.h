#pragma once

#include <atomic>
#include <climits>

constexpr long plenty = LONG_MAX;

/// Allocations that succeed before all others fail.
extern std::atomic<long> allocationsLeft;
