#!/usr/bin/env python3
"""Runs qzimgcli as a user does and checks its files without using any of its code.

console_test.py <path of qzimgcli>
"""

import binascii
import hashlib
import os
import struct
import subprocess
import sys
import tempfile
import unittest

PROGRAM = os.path.abspath(sys.argv.pop())


def run(*arguments):
    done = subprocess.run([PROGRAM, *arguments], capture_output=True, text=True)
    return done.returncode, done.stdout


def read_image(path):
    """Checks the whole structure of an image file; answers its name and its records."""
    with open(path, "rb") as file:
        image = file.read()
    magic, version, length, crc, md5 = struct.unpack_from("<4sIII16s", image)
    body = image[512:]
    assert (magic, version, length) == (b".QZI", 0x10000, len(body)), "header"
    assert crc == binascii.crc32(body), "CRC-32"
    assert md5 == hashlib.md5(body).digest(), "MD5"
    assert not any(image[68:512]), "rest of the header"
    records, offset = [], 512
    for _ in range(struct.unpack_from("<I", image, 64)[0]):
        kind, start, size, zero, value, marker, following = struct.unpack_from(
            "<BIIBIII", image, offset)
        assert (zero, marker) == (0, 0x55AA55AA) and not any(image[offset + 22:offset + 512])
        count = {0: size, 3: 1}.get(kind, 0)
        data = image[offset + 512:offset + 512 + count]
        assert following == offset + 512 + (count + 511) // 512 * 512, "next record"
        assert len(data) == count and not any(image[offset + 512 + count:following]), "padding"
        records.append((kind, start, size, value, data))
        offset = following
    assert offset == len(image), "bytes behind the last record"
    return image[32:64].rstrip(b"\0"), records


GENERATE = "-generate -fileout out.qzi -format QZI -fillout HFF -fillmode enable".split()


class Console(unittest.TestCase):
    def setUp(self):
        self.folder = tempfile.TemporaryDirectory(prefix="qz console ")
        self.addCleanup(self.folder.cleanup)
        self.addCleanup(os.chdir, os.getcwd())
        os.chdir(self.folder.name)

    def write(self, name, data):
        with open(name, "wb") as file:
            file.write(data)

    def check(self, arguments, code=0, text=""):
        self.assertEqual(run(*arguments), (code, text), arguments)

    def test_every_item_kind(self):
        hex_data, binary = bytes(range(200)), os.urandom(3000)
        self.write("raw.bin", hex_data)
        subprocess.run("srec_cat raw.bin -binary -offset 0x8000 -o my.hex -intel", shell=True,
                       check=True)
        self.write("my data.bin", binary)
        self.check(["-load", "FILE", "-filein", "my.hex", "-format", "IHEX",
                    "-load", "FILE", "-filein", os.path.abspath("my data.bin"), "-format", "bin",
                    "-src_range", "H10-H7FF", "-out_offs", "H9000",
                    "-load", "CONST", "-data", "1, H2,$3", "-out_range", "H8004-H8007",
                    "-load", "VAR", "-offs", "H20", "-out_range", "HA000-HA00F",
                    "-load", "EXCLUDE", "-out_range", "HA008-HA008", *GENERATE, "-report", "ON"])
        name, records = read_image("out.qzi")
        self.assertEqual(name, b"out")
        self.assertEqual(records, [
            (3, 0, 0x8000, 1, b"\xff"),
            (0, 0x8000, 200, 0, hex_data[:4] + b"\1\2\3\1" + hex_data[8:]),
            (3, 0x80C8, 0xF38, 1, b"\xff"),
            (0, 0x9000, 0x7F0, 0, binary[0x10:0x800]),
            (3, 0x97F0, 0x810, 1, b"\xff"),
            (1, 0xA000, 8, 0x20, b""),
            (2, 0xA008, 1, 0, b""),
            (1, 0xA009, 7, 0x29, b""),
        ])
        with open("out.TXT") as report:
            self.assertIn("\nVariable:  0000A009 - 0000A00F, Source Offset Address 00000029",
                          report.read())

    def test_binary_output_is_that_of_srec_cat(self):
        self.write("raw.bin", os.urandom(5000))
        subprocess.run(
            "srec_cat raw.bin -binary -offset 0x123 -o a.s19 -motorola -execution-start-address 0 &&"
            "srec_cat raw.bin -binary -crop 0 700 -o b.hex -intel &&"
            "srec_cat '(' a.s19 -motorola -exclude 0x200 0x280 0x1000 0x12BC"
            " -generate 0x200 0x280 -repeat-data 7 8 9 b.hex -intel -offset 0x1000 ')'"
            " -fill 0xA5 0 0x14AB -o expected -binary",
            shell=True, check=True)
        self.check(["-load", "FILE", "-filein", "a.s19", "-format", "SREC",
                    "-load", "CONST", "-data", "7 8 9", "-out_range", "H200-H27F",
                    "-load", "FILE", "-filein", "b.hex", "-format", "IHEX", "-out_offs", "H1000",
                    "-generate", "-fileout", "out.bin", "-format", "BIN", "-fillout", "HA5",
                    "-fillmode", "disable"])
        with open("out.bin", "rb") as ours, open("expected", "rb") as expected:
            self.assertEqual(ours.read(), expected.read())

    def test_messages_and_exit_codes(self):
        self.write("a.hex", b":0400100001020304E3\n")
        wrong = "Command line arguments error: %s\n"
        failed = "Image file creation error: %s\n"
        exclude = ["-load", "EXCLUDE", "-out_range", "0-1"]
        missing_format = ["-load", "FILE", "-filein", "none"]

        def generate(name="x.bin", form="BIN", fill="HFF"):
            return [*exclude, "-generate", "-fileout", name, "-format", form, "-fillout", fill,
                    "-fillmode", "yes"]

        for arguments, code, text in (
                ([], 3, failed % "You must specify a valid filename"),
                (["-help"], 3, failed % "You must specify a valid filename"),
                (GENERATE, 3, failed % "No Items Added"),
                ([" ".join(exclude + GENERATE)], 2, wrong % "Invalid parameter"),
                ([*exclude, "-generate", "-fileout"], 2, wrong % "Missing parameter"),
                (generate(name='x" -report on "y'), 2, wrong % "Invalid parameter"),
                (generate(name='x"y'), 2, wrong % "Invalid parameter"),
                (missing_format, 2, wrong % "Missing mandatory option"),
                ([*GENERATE, "-generate", "-format", "BIN"], 2, wrong % "Missing mandatory option"),
                ([*missing_format, "-format", "BIN"], 2, wrong % "none: Source file not found."),
                ([*missing_format[:3], "a.hex", "-format", "IHEX"], 2,
                 wrong % "A checksum error has been encountered during conversion."),
                (generate(fill="0xFF"), 3, wrong % "Invalid number"),
                (generate(form="SREC"), 3, failed % "Invalid output format."),
                (generate(name="no/x"), 3, failed % "Output file creation"),
                (generate(fill="256"), 0, "")):
            self.check(arguments, code, text)
        with open("x.bin", "rb") as file:
            self.assertEqual(file.read(), b"\0\0")
        place = subprocess.run([PROGRAM, *missing_format[:3], "a.hex", "-format", "IHEX"],
                               capture_output=True, text=True).stderr
        self.assertEqual(place, "In a.hex, line 1\n")


unittest.main()
