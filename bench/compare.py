#!/usr/bin/env python3
"""Compares this library with its peers on this machine, one primitive a line.

    bench/compare.py [-r ROUNDS] [PATTERN]

Runs every benchmark of peers.txt whose name matches PATTERN in turn with its peer, ROUNDS times, and takes the best of
each. To add a primitive, add a benchmark to bench/*.cpp and a line to peers.txt. Build with the preset "release" first;
the peers are openssl with the processor's extensions off, and Bouncy Castle. Installs them if they are missing.
"""
import argparse
import json
import os
import re
import subprocess
import time
from pathlib import Path

HERE = Path(__file__).parent
BENCH = HERE.parent / "build/release/bench/velkor_bench"
# Without SSSE3, AVX, AES, PCLMULQDQ and everything of leaf 7 (AVX2, BMI, ADX, SHA): what this library uses.
BASELINE = {**os.environ, "OPENSSL_ia32cap": "~0x1200020200000000:0x0"}


def output(*command, **options):
    return subprocess.run(command, check=True, capture_output=True, text=True, **options).stdout


def velkor(name):
    """Best speed of a benchmark, in bytes a second or, if it counts none, in operations, and whether it is bytes."""
    report = output(BENCH, f"--benchmark_filter=^{name}$", "--benchmark_min_time=0.1", "--benchmark_repetitions=5",
                    "--benchmark_format=json")
    runs = [run for run in json.loads(report)["benchmarks"] if run["run_type"] == "iteration"]
    in_bytes = "bytes_per_second" in runs[0]
    second = {"ns": 1e9, "us": 1e6, "ms": 1e3, "s": 1}
    return max(run["bytes_per_second"] if in_bytes else second[run["time_unit"]] / run["real_time"]
               for run in runs), in_bytes


def peer(kind, *args):
    if kind == "bc":
        return float(output("java", "-cp", "/usr/share/java/bcprov.jar", HERE / "Peer.java", *args))
    if args[0] == "generate":
        start = time.monotonic()
        for _ in range(30):
            output("openssl", "genpkey", "-algorithm", "RSA", "-pkeyopt", f"rsa_keygen_bits:{args[1]}", env=BASELINE)
        return 30 / (time.monotonic() - start)
    column = {"sign": -2, "verify": -1}.get(args[0])
    report = output("openssl", "speed", "-mr", "-seconds", "1", *args[1 if column else 0:], env=BASELINE)
    figures = next(line for line in report.splitlines() if line.startswith("+F"))
    return float(figures.split(":")[column or 3])


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("-r", "--rounds", type=int, default=3)
    parser.add_argument("pattern", nargs="?", default="")
    arguments = parser.parse_args()

    subprocess.run([HERE.parent / "tools/packages.sh", "openssl", "default-jdk-headless", "libbcprov-java"], check=True)
    known = output(BENCH, "--benchmark_list_tests").split()
    print(f"{'primitive':32}{'velkor':>14}{'peer':>14}{'ratio':>8}")
    for line in (HERE / "peers.txt").read_text().splitlines():
        if not line or line.startswith("#") or not re.search(arguments.pattern, line.split()[0]):
            continue
        name, *command = line.split()
        if name not in known:
            print(f"{name:32}  no such benchmark")
            continue
        ours = theirs = 0
        for _ in range(arguments.rounds):
            speed, in_bytes = velkor(name)
            ours = max(ours, speed)
            theirs = max(theirs, peer(*command))
        show = (lambda x: f"{x / 1e6:.1f} MB/s") if in_bytes else (lambda x: f"{x:.0f} /s")
        print(f"{name:32}{show(ours):>14}{show(theirs):>14}{ours / theirs:8.2f}", flush=True)


if __name__ == "__main__":
    main()
