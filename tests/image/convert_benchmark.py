#!/usr/bin/env python3
"""Time and peak memory of qzimgcli beside srec_cat and objcopy on the same 64 MiB of data.

convert_benchmark.py <path of qzimgcli> [size in MiB]

qzimgcli writes an image file, with its checksums; the others write the plain binary.
"""

import os
import subprocess
import sys
import tempfile
import time

PROGRAM = os.path.abspath(sys.argv[1])
SIZE = int(sys.argv[2] if len(sys.argv) > 2 else 64) << 20
RUNS = 3


def measure(command):
    """The shortest time in seconds, and the peak memory in MiB."""
    seconds, peak = [], 0
    for _ in range(RUNS):
        start = time.monotonic()
        process = subprocess.Popen(command, stderr=subprocess.DEVNULL)
        _, status, usage = os.wait4(process.pid, 0)
        process.returncode = os.waitstatus_to_exitcode(status)
        if process.returncode != 0:
            sys.exit(f"failed: {' '.join(command)}")
        seconds.append(time.monotonic() - start)
        peak = max(peak, usage.ru_maxrss / 1024)
    return min(seconds), peak


with tempfile.TemporaryDirectory() as folder:
    os.chdir(folder)
    with open("data.bin", "wb") as file:
        for _ in range(SIZE >> 20):  # a child's peak starts at what this process holds
            file.write(os.urandom(1 << 20))
    for name, form in (("data.hex", "-intel"), ("data.s19", "-motorola")):
        subprocess.run(["srec_cat", "data.bin", "-binary", "-o", name, form], check=True)
    print(f"{'':8}{'qzimgcli':>18}{'srec_cat':>18}{'objcopy':>18}{'ratios':>14}")
    for name, ours, theirs, bfd in (("data.hex", "IHEX", "-intel", "ihex"),
                                    ("data.s19", "SREC", "-motorola", "srec"),
                                    ("data.bin", "BIN", "-binary", "binary")):
        results = [
            measure([PROGRAM, "-load", "FILE", "-filein", name, "-format", ours, "-generate",
                     "-fileout", "out.qzi", "-format", "QZI", "-fillout", "HFF", "-fillmode",
                     "enable"]),
            measure(["srec_cat", name, theirs, "-o", "out.bin", "-binary"]),
            measure(["objcopy", "-I", bfd, "-O", "binary", name, "out.bin"]),
        ]
        cells = "".join(f"{seconds:9.2f} s {peak:4.0f} M" for seconds, peak in results)
        ratios = " ".join(f"{seconds / results[0][0]:6.1f}" for seconds, _ in results[1:])
        print(f"{ours:8}{cells} {ratios}")
