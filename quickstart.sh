#!/usr/bin/env bash
# Builds the library and runs the example.
set -euo pipefail
cd "$(dirname "$0")"
tools/packages.sh g++ cmake ninja-build
cmake -S . -B build/quickstart -G Ninja -DCMAKE_BUILD_TYPE=Release -DVELKOR_EXAMPLES=ON >/dev/null
cmake --build build/quickstart
build/quickstart/examples/quickstart
