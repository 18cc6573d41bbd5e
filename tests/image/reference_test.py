#!/usr/bin/env python3
"""Reads files that other tools made of known data.

reference_test.py <path of qzimgcli>
"""

import os
import random
import struct
import subprocess
import sys
import tempfile
import unittest

PROGRAM = os.path.abspath(sys.argv.pop())
DATA = random.Random(1).randbytes(0x90000)  # as text larger than the blocks that are read at once

# Format, the command that writes "source" from "data" and, where the format changes the bytes, the
# command that writes them to "expected".
SREC_CAT = "srec_cat data -binary "
CASES = (
    ("SREC", SREC_CAT + "-o source -motorola", None),
    ("SREC", SREC_CAT + "-o source -motorola -address-length=4", None),
    ("SREC", "objcopy -I binary -O srec data source", None),
    ("IHEX", SREC_CAT + "-o source -intel", None),
    ("IHEX", SREC_CAT + "-o source -intel -address-length=3", None),  # segments
    ("IHEX", "objcopy -I binary -O ihex data source", None),
    ("TRICORE", "head -c 40000 data >a; tail -c +40001 data >b;"
                "srec_cat a -binary -o source -motorola -disable=footer;"
                "srec_cat b -binary -offset 40000 -o - -intel >>source", None),
    ("SREC16LE", "truncate -s 20 data;" + SREC_CAT + "-o source -motorola",
     SREC_CAT + "-byte-swap 2 -o expected -binary"),
    ("TITEXT", SREC_CAT + "-o source -ti_txt", None),
    ("DUMP", "xxd -g1 data | cut -c1-57 >source", None),
    ("BIN_BITSWAP", "cp data source", SREC_CAT + "-bit-reverse -o expected -binary"),
    ("BIN_BYTESWAP4", "cp data source", SREC_CAT + "-byte-swap 4 -o expected -binary"),
)


class Reference(unittest.TestCase):
    def setUp(self):
        self.folder = tempfile.TemporaryDirectory(prefix="qz_reference_")
        self.addCleanup(self.folder.cleanup)
        self.addCleanup(os.chdir, os.getcwd())
        os.chdir(self.folder.name)

    def read(self, form):
        subprocess.run([PROGRAM, "-load", "FILE", "-filein", "source", "-format", form, "-generate",
                        "-fileout", "out.bin", "-format", "BIN", "-fillout", "0", "-fillmode",
                        "disable"], check=True)
        with open("out.bin", "rb") as file:
            return file.read()

    def test_formats(self):
        for form, make, expect in CASES:
            with self.subTest(form, make=make):
                with open("data", "wb") as file:
                    file.write(DATA)
                subprocess.run(make, shell=True, check=True)
                subprocess.run(expect or "cp data expected", shell=True, check=True)
                with open("expected", "rb") as file:
                    self.assertTrue(self.read(form) == file.read())

    def test_jedec(self):
        with open("data", "wb") as file:
            file.write(struct.pack(">I", 8 * 3000) + DATA[:3000])
        subprocess.run("jedutil -convert data source.jed >log", shell=True, check=True)
        os.rename("source.jed", "source")
        self.assertTrue(self.read("JED") == DATA[:3000])
        bits = bytes(byte >> bit & 1 for byte in DATA[:3000] for bit in range(8))
        self.assertTrue(self.read("JED_BIT") == bits)


unittest.main()
