#!/usr/bin/env bash
# Builds everything and runs the tests. An argument names another preset: ./test.sh sanitize
set -euo pipefail
cd "$(dirname "$0")"
preset=${1:-release}
tools/packages.sh g++ cmake ninja-build libgtest-dev libbenchmark-dev pkg-config
cmake --preset "$preset" >/dev/null
cmake --build --preset "$preset"
ctest --preset "$preset"
