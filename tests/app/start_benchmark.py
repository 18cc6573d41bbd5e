#!/usr/bin/env python3
"""Time from the start of the main program to its window, on a virtual screen.

start_benchmark.py <path of QZ_ProjGen>       needs xvfb and xdotool
"""

import os
import subprocess
import sys
import tempfile
import time

RUNS = 5

if "--on-screen" not in sys.argv:
    screen = "-noreset -screen 0 1280x1024x24"  # a reset between two runs would refuse the second
    os.execvp("xvfb-run", ["xvfb-run", "-a", "-s", screen, sys.executable, *sys.argv, "--on-screen"])

with tempfile.TemporaryDirectory() as home:
    environment = {**os.environ, "HOME": home, "XDG_CONFIG_HOME": home, "QT_QPA_PLATFORM": "xcb"}
    for run in range(RUNS):
        start = time.monotonic()
        program = subprocess.Popen([os.path.abspath(sys.argv[1])], env=environment)
        search = ["xdotool", "search", "--onlyvisible", "--pid", str(program.pid)]
        while subprocess.run(search, capture_output=True).returncode != 0:
            if program.poll() is not None:
                sys.exit("the program has ended")
        print(f"start {run + 1}: {(time.monotonic() - start) * 1000:.0f} ms")
        program.terminate()
        program.wait()
