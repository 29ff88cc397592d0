#!/usr/bin/env bash
# Installs the library in the given directory, then builds a program against its packages, with CMake and with
# pkg-config, and compares what it says with sha256sum.
set -euo pipefail
build=$1
here=$(cd "$(dirname "$0")" && pwd)
root=$(mktemp -d)
trap 'rm -rf "$root"' EXIT
expected=$(sha256sum <"$here/hash_file.cpp")

# Takes the name of a folder for it all, and options that say where in there the parts go.
check() {
    local place=$root/$1
    cmake -S "$here/around" -B "$place/build" -G Ninja "${@:2}" >/dev/null
    cp -a "$build"/libvelkor.so* "$place/build/velkor"
    cmake --install "$place/build" --prefix "$place/installed" >/dev/null
    PKG_CONFIG_PATH=$(dirname "$(find "$place/installed" -name velkor.pc)")
    local libraries=${PKG_CONFIG_PATH%/pkgconfig}
    export PKG_CONFIG_PATH

    cmake -S "$here" -B "$place/cmake" -G Ninja -Dvelkor_DIR="$libraries/cmake/velkor" \
        -Daround_DIR="$libraries/cmake/around" -DVERSION="$(pkg-config --modversion velkor)" >/dev/null
    cmake --build "$place/cmake" >/dev/null
    for package in velkor around; do
        [ "$("$place/cmake/${package}_hash_file" "$here/hash_file.cpp")  -" = "$expected" ]
    done

    # shellcheck disable=SC2046
    "${CXX:-c++}" "$here/hash_file.cpp" -o "$place/hash_file" $(pkg-config --cflags --libs velkor)
    [ "$(LD_LIBRARY_PATH=$libraries "$place/hash_file" "$here/hash_file.cpp")  -" = "$expected" ]
}

check moved # for it was configured for another prefix
check chosen -DCMAKE_INSTALL_PREFIX="$root/chosen/installed" \
    -DCMAKE_INSTALL_LIBDIR="$root/chosen/installed/lib/deep" -DCMAKE_INSTALL_INCLUDEDIR=include/velkor-2
