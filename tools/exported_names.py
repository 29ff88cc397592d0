#!/usr/bin/env python3
"""Writes tests/vectors/exported_names.txt from what ./test.sh has built."""
import re
import subprocess
from itertools import groupby
from pathlib import Path

root = Path(__file__).parent.parent
names = subprocess.run(["nm", "-D", "-j", "--defined-only", root / "build/release/libvelkor.so"], check=True,
                       stdout=subprocess.PIPE, text=True).stdout.split()
instances = {}
for name in sorted(names):
    # Programs do not know the inner types, and what compilers add is there without the library.
    if re.match(r"\.|_ZTS|_Z(T.|Z)?N?St", name) or "6velkor" in name:
        continue
    numbers = list(dict.fromkeys(re.findall(r"(?<=L[jm])\d+", name)))
    folded = re.sub(r"(?<=L[jm])\d+", lambda number: str(numbers.index(number[0]) + 1), name)
    instances.setdefault(folded, []).append([int(n) for n in numbers])


def by_class(name):
    return instances[name] != [[]], re.sub(r"^_Z(T[ITV]|T[hv].*?_)?N?K?\d+", "", name), name


with open(root / "tests/vectors/exported_names.txt", "w") as out:
    out.write("# What programs link, written by tools/exported_names.py. c++filt makes it readable, also in a diff.\n"
              "# 1, 2 and 3 are the numbers of a template: the line above the names has those of each instance.\n")
    for numbers, group in groupby(sorted(instances, key=by_class), lambda name: sorted(instances[name])):
        out.write("\n" + " ".join(",".join(map(str, n)) for n in numbers) + "\n" * (numbers != [[]]))
        out.writelines(name + "\n" for name in group)
