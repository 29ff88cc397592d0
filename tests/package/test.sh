#!/usr/bin/env bash
# Installs the build in the given directory, then builds a program against the package, once with CMake and once with
# pkg-config, and compares what it says with sha256sum.
set -euo pipefail
build=$1
here=$(cd "$(dirname "$0")" && pwd)
root=$(mktemp -d)
trap 'rm -rf "$root"' EXIT

cmake --install "$build" --prefix "$root/installed" >/dev/null
expected=$(sha256sum <"$here/hash_file.cpp")

cmake -S "$here" -B "$root/cmake" -G Ninja -DCMAKE_PREFIX_PATH="$root/installed" >/dev/null
cmake --build "$root/cmake" >/dev/null
[ "$("$root/cmake/hash_file" "$here/hash_file.cpp")  -" = "$expected" ]

export PKG_CONFIG_PATH=$root/installed/lib/pkgconfig
# shellcheck disable=SC2046
"${CXX:-c++}" "$here/hash_file.cpp" -o "$root/hash_file" $(pkg-config --cflags --libs velkor)
[ "$(LD_LIBRARY_PATH=$root/installed/lib "$root/hash_file" "$here/hash_file.cpp")  -" = "$expected" ]
