#pragma once

/// Marks what the shared library exports; everything else stays inside.
#define VELKOR_API __attribute__((visibility("default")))
