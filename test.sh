#!/usr/bin/env bash
# Builds everything and runs the tests. An argument names another preset, CXX another compiler:
# CXX=clang++ ./test.sh sanitize
set -euo pipefail
cd "$(dirname "$0")"
preset=${1:-release}
build=build/$preset${CXX:+-$(basename "$CXX")}
case ${CXX:-} in *clang*) compiler="clang libclang-rt-dev libomp-dev" ;; *) compiler=g++ ;; esac
tools/packages.sh $compiler cmake ninja-build libgtest-dev libbenchmark-dev pkg-config
cmake --preset "$preset" -B "$build" >/dev/null
cmake --build "$build"
ctest --test-dir "$build" --output-on-failure --no-tests=error -j "$(nproc)"
