// What the "Add source file" dialog tells about each format.
#pragma once

namespace qz::help {

// The raw strings here begin with a line break right behind the opening bracket, so the texts
// start with an empty line. Line ends and blanks inside are part of the text. A closing bracket
// directly before a quote would end the string, so neither this text nor the next ones may contain
// that pair.
inline constexpr char kSRecord[] = R"(
The Motorola S-record format is a text file of records, one a line. Every record has five fields:
- Type: "S" and a digit
- Count: number of bytes that follow it in the record (2 hex characters)
- Address: 4, 6 or 8 hex characters
- Data: 2 hex characters for each byte
- Checksum: one's complement of the low byte of the sum of count, address and data

Record types:
S0: header
S1: data with a 2-byte address
S2: data with a 3-byte address
S3: data with a 4-byte address
S5: number of data records
S7: end of a file of S3 records
S8: end of a file of S2 records
S9: end of a file of S1 records)";

// Two rows of the format table show this text, so it has to describe both byte orders. Word
// address 1000 hex is byte address 2000 hex.
inline constexpr char kSRecord16[] = R"(
S-records of devices with 16-bit data, such as the TMS320F family. Addresses and counts are in words of 16 bits instead of bytes. The LE form stores the words in little-endian byte order, the BE form in big-endian byte order.)";

// The three windows move by different amounts: 4000 hex gains FD4000, 8000 gains FE0000 and C000
// gains FEC000. So C123 becomes FF8123.
inline constexpr char kS12Paged[] = R"(
Use this format for HCS12(X) devices. It is an S-record file whose unpaged addresses are moved to the paged ones:
4000-7FFF to FD8000
8000-BFFF to FE8000
C000-FFFF to FF8000)";

// In the example, 5000 hex is 1000 hex into page 1. With the window at 8000 it becomes 19000.
inline constexpr char kS08Paged[] = R"(
Use this format for S08 devices with paged memory. It is an S-record file whose linear addresses are moved to the page number and the page window 8000-BFFF: 4000-7FFF, for example, becomes page 1, 18000-1BFFF.)";

// The sum counts in its low byte alone: 01 and FF of the end record add up to 100 hex, which
// counts as 0.
inline constexpr char kIntelHex[] = R"(
The Intel HEX format is a text file of records, one a line. Example:

:10008000AF5F67F0602703E0322CFA92007780C361
:1000900089001C6B7EA7CA9200FE10D2AA00477D81
:00000001FF

Every record has these fields:
- ":" as start mark
- Number of data bytes (2 hex characters)
- Address (4 hex characters)
- Record type (2 hex characters)
- Data (2 hex characters for each byte)
- Checksum (2 hex characters): all bytes of a record add up to 0

Record types:
00: data
01: end of file
02: extended segment address
03: start segment address
04: extended linear address
05: start linear address)";

// Shown for both byte orders, as kSRecord16 is. The word 1234 hex stands as 34 12 in the LE form
// and as 12 34 in the BE form.
inline constexpr char kIntelHex16[] = R"(
Intel HEX records of devices with 16-bit data. Addresses and counts are in words of 16 bits instead of bytes. The LE form stores the words in little-endian byte order, the BE form in big-endian byte order.)";

// The offset within the segment stays: 80001000 hex becomes A0001000.
inline constexpr char kTriCore[] = R"(
Use this format for Infineon TriCore devices. The file may hold Intel HEX and S-record lines. Data of the segment from 80000000 are moved to the segment from A0000000.)";

// Because the file has no addresses, ReadBinaryFile puts its first byte at address 0.
inline constexpr char kBinary[] = R"(
The binary format is a literal image of the data. It has no addresses, no start or end codes and no checksums.)";

// The example has to agree with Mirrored in binary.cpp: EE is 11101110 in bits and becomes
// 01110111, which is 77.
inline constexpr char kBinaryBitSwap[] = R"(
This format is very similar to the Binary format, except that the bits of each byte are swapped: bit 0 with bit 7, bit 1 with bit 6 and so on. Use it also for raw programming data (.rpd) of serial configuration devices.

Example: the bytes 02 1B EE 01 FA
become 40 D8 77 80 5F)";

// The bytes 11 22 33 44 become 44 33 22 11. The reader refuses a size that is no multiple of 4.
inline constexpr char kBinaryByteSwap4[] = R"(
This format is very similar to the Binary format, except that
every 4 bytes are inverted between LSB and MSB)";

// The item holds other bytes than the file: a head, then the compressed data. For 20000 compressed
// bytes there are 2 blocks of up to 16384, so the head has 4 + 12 + 2 + 16 = 34 bytes and the data
// begin at address 34. The file may have at most 16 MiB.
inline constexpr char kEspressif[] = R"(
Use this format only for Espressif ESP32 devices. The binary file is converted, and compressed with the deflate method to shorten the programming time.)";

// The example has 13 bytes: the 12 characters of the greeting and a line feed, 0A.
inline constexpr char kHexDump[] = R"(
A hex dump is a text that people can read. Each line has an 8-character address, then the bytes with 2 hex characters each, separated by white space. Example ("Hello, World" at address 1000):

0001000 48 65 6C 6C 6F 2C 20 57 6F 72 6C 64 0A)";

// The first section of the example has 16 + 12 bytes and fills F000 to F01B. The bytes 00 F0 at
// FFFE are the reset vector, low byte first, and point back to F000.
inline constexpr char kTiText[] = R"(
The TI-TXT format is used for MSP430 devices. "@" begins a section with its address, "q" ends the file. Example:

@F000
31 40 00 03 B2 40 80 5A 20 01 D2 D3 22 00 D2 E3
21 00 3F 40 E8 FD 1F 83 FE 23 F9 3F
@FFFE
00 F0
q

An optional line sets the width of the data and of what addresses count:
#8: data byte
#16: data word
#32: data longword)";

inline constexpr char kXcfg[] = R"(
Configuration file of Atmel touch controllers such as the ATMXT641T. Example:

FAMILY_ID=164
VARIANT=24
OBJECT_ADDRESS=250
OBJECT_SIZE=2
0 1 CTRL=3
1 1 CFG=0)";

inline constexpr char kOcfg[] = R"(
OTP configuration file of the Infineon TLD7002 LED driver.)";

inline constexpr char kPmicCfg[] = R"(
Configuration file of NXP power management devices. Example:

ADDR:A0:DATA:2B // SW1AB VOUT
ADDR:A1:DATA:2B)";

// The names in the example must stay known to FindE522OtpRegister, or a user who copies them gets
// an error. They are registers C0 and 128 hex.
inline constexpr char kE522Cfg[] = R"(
Configuration file of the Elmos E522.48 and E522.49 LED drivers. Example:

OTP_PAGE0_LPFB_PULSE_0=0
OTP_PAGE1_LED_OPEN_THR_1=36)";

// The reader takes these addresses as byte addresses: the first line puts 00 00 03 00 at 3400 hex.
inline constexpr char kE522_88[] = R"(
Register file of the Elmos E522.88 device, with an address and a value on each line. Example:

0x3400;0x00030000
0x3404;0x00000001)";

// BUST_CURRENT_10 is register 150 hex + 10 = 15A, so its value is stored as 12 02 at 2B4 hex.
inline constexpr char kE522_94[] = R"(
Register file of the Elmos E522.94 and E522.59 LED drivers. Example:

LPFB_PULSE_0;0x0000
BUST_CURRENT_10;0x0212)";

inline constexpr char kXdplAhex[] = R"(
Word file of XDPL devices, with a word address and a 16-bit word on each line. Example:

000010 1234
000011 5678)";

// A macro and not a constant, because the compiler joins adjacent string literals but not arrays.
#define QZ_JEDEC_ROW \
  "11111111111111111111111111111111111111111111111111111111111111111111111111111111\n"
// In these ordinary literals \n is a line break; in a raw string it would show as two characters.
#define QZ_JEDEC_EXAMPLE \
  "\nQP48*\nQF17200*\nG0*\nF0*\nL00000\n" QZ_JEDEC_ROW QZ_JEDEC_ROW QZ_JEDEC_ROW "...*\nCF5F2*"

// The raw part ends with a line break and the example begins with one, so an empty line separates
// them.
inline constexpr char kJedec[] = R"(
The JEDEC format holds the fuses of programmable logic devices. The file begins with the STX character (02), goes on with fields that end with "*", and ends with the ETX character (03) and the checksum of the transmission. Example:
)" QZ_JEDEC_EXAMPLE;

// QF17200 in the example declares 17200 fuses. At one byte each they take 17200 bytes, where
// packed bits would take 2150.
inline constexpr char kJedecBit[] = R"(
The JEDEC Bit format is for the Lattice LA4032V. The file is the same as that of the JEDEC format, but each fuse becomes one byte of data: fields that end with "*" between the characters STX (02) and ETX (03), then the checksum of the transmission. Example:
)" QZ_JEDEC_EXAMPLE;

#undef QZ_JEDEC_EXAMPLE
#undef QZ_JEDEC_ROW

inline constexpr char kPof[] = R"(
The programmable object file holds the data of Altera/Intel devices: a header and a list of packets.)";

// There is no column for base 2: the third value of a line belongs to base 3 and is the
// hexadecimal one, so 1F means 31.
inline constexpr char kMicronasHal[] = R"(
EEPROM table of the TDK/Micronas HAL 37xy sensors: a heading, then a line for each address with the values of the bases 0, 1, 3 (hexadecimal), 4 and 5. Example:

0 100 200 1F 300 400
1 101 201 20 301 401)";

inline constexpr char kMicronasHal39[] = R"(
EEPROM table of the TDK/Micronas HAL 39xy sensors, with an address number, its value and its extended value on each line. Example:

0 1234 0
1 5678 0)";

inline constexpr char kRrf[] = R"(
Richtek ROM File is a format for Richtek devices.)";

// The last two columns of the example show one value twice: 2003 hex is 8195.
inline constexpr char kMpq7225[] = R"(
Register list of the MPS MPQ7225 device, in seven columns. Example:

0000 0 02 2 DEV_CFG_2 2003 8195
END)";

inline constexpr char kMv88q505x[] = R"(
eFuse key file of the Marvell 88Q505x devices. Example:

; key 1
KEY_ECC1=0x0000025c
KEY_SFB_ECC1=0x01)";

}  // namespace qz::help
