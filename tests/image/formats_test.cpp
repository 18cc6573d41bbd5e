/*
 * Feeds short texts and byte strings to the readers of the source formats and compares what they
 * load, or the error they give. Tables of cases serve the formats with short inputs: Outcome turns
 * a load into one line of text, which is compared with the expected one. Other formats have tests
 * that build the input from pieces and look at single places of the image. The tables are used a
 * second time with a byte order mark in front of the text, so a new text case must hold in both
 * ways. The last test checks the table of formats itself.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <zlib.h>

#include "common/checksum.h"
#include "common/format.h"
#include "image/formats/format_table.h"
#include "load.h"

namespace qz {
namespace {

constexpr char kInvalidRecord[] = "An invalid record has been encountered while reading the file.";
constexpr char kChecksum[] = "A checksum error has been encountered during conversion.";
constexpr char kInvalidLine[] =
    "An invalid record has been encountered while reading the %ld line.";
constexpr char kBeyond[] = "The source file holds data beyond address HFFFFFFFF.";
constexpr char kTruncated[] = "The source file ends before its data is complete.";
constexpr char kNoData[] = "The source file holds no data.";

std::string InvalidLine(std::uint32_t line) {
  return Format(kInvalidLine, line);
}

// "1000:01020304 2000:AA", or the error.
std::string Outcome(std::string_view format, std::string_view contents) {
  const LoadResult result = Load(format, contents);
  if (!result.ok) return result.error;
  std::string text;
  // The runs come in the order of their addresses, not of the file, and runs at the same address
  // stay apart. So a filled area and the data laid over it both show, as in "0:FF 0:01".
  for (const auto& [address, bytes] : result.runs) {
    if (!text.empty()) text += ' ';
    text += Format("%lX:", address) + HexText(AsBytes(bytes));
  }
  return text;
}

struct Case {
  std::string_view format;
  std::string_view contents;
  std::string expected;
};

// GoogleTest finds this by its name to print a case. The contents are left to the message in
// Loads, which shows them on a failure.
void PrintTo(const Case& c, std::ostream* out) {
  *out << c.format << " to " << c.expected;
}

class FormatCases : public testing::TestWithParam<Case> {};

TEST_P(FormatCases, Loads) {
  const Case& c = GetParam();
  EXPECT_EQ(Outcome(c.format, c.contents), c.expected) << c.contents;
}

// S107100001020304DE has the count 07, the address 1000, four data bytes and the checksum DE: the
// bytes from 07 to 04 add up to 21, and DE is the complement. The SREC16 forms double the address
// to 2000, LE also swaps each pair, and a pair without its second byte is filled with FF. SREC
// skips blank lines and a bare S6, which the SREC16 forms refuse. Data after S9 still loads, while
// data after the IHEX end record :00000001FF doesn't. The checksum is tested before the type:
// :00000006FB fails by its sum, :00000006FA by its type.
const Case kRecordFiles[] = {
    {"SREC", "S107100001020304DE\r\n", "1000:01020304"},
    {"srec16le", "S107100001020304DE", "2000:02010403"},
    {"SREC16BE", "S107100001020304DE", "2000:01020304"},
    {"SREC16BE", "S106400011223353", "8000:112233FF"},
    {"SREC16LE", "S106400011223353", "8000:2211FF33"},
    {"S12PAGED", "S105C000AA553B", "FF8000:AA55"},
    {"S12PAGED", "S1054000123474", "FD8000:1234"},
    {"S12PAGED", "S1053FFF123476", "3FFF:1234"},
    {"S08PAGED", "S20701400011223351", "58000:112233"},
    {"S08PAGED", "S2060200001122C4", "20000:1122"},
    {"SREC", "S107100001020304DF", kChecksum},
    {"SREC", "S107100001020304DE trailing", "1000:01020304"},
    {"SREC", "S9030000FC\nS107100001020304DE", "1000:01020304"},
    {"SREC", "S0\n\nS6\nS107100001020304DE", "1000:01020304"},
    {"SREC16LE", "S0\nS6\nS107100001020304DE",
     "An unrecognized S-Record command has been encountered."},
    {"SREC16BE", "S0\n\nS107100001020304DE", kInvalidRecord},
    {"SREC", "S4", "An unrecognized S-Record command has been encountered."},
    {"SREC", "S", "An unrecognized S-Record command has been encountered."},
    {"SREC", "X107100001020304DE", kInvalidRecord},
    {"SREC", "S1", kInvalidRecord},
    {"SREC", "S107100001020304D", kInvalidRecord},
    {"SREC", "S1021000ED", kInvalidRecord},  // no room for the checksum
    {"SREC", "S1032000DC", kNoData},
    {"SREC", "S1032000DC\nS107100001020304DE", "1000:01020304"},  // adds no run at 2000
    {"SREC", "S307FFFFFFFF0102F9", kBeyond},
    {"SREC16BE", "S30780000000010275", kBeyond},

    {"IHEX", ":0200000480007A\n:0400100001020304E2", "80000010:01020304"},
    {"TRICORE", ":0200000480007A\n:0400100001020304E2", "A0000010:01020304"},
    {"TRICORE", "S30790000000010265\n\nS3078FFFFFFE01026A\n:00000001FF\nS107100001020304DE",
     "90000000:0102 AFFFFFFE:0102"},
    {"IHEX", ":020000021200EA\n:0400100001020304E2", "12010:01020304"},
    {"IHEX", ":0200000480007A\n:020000021200EA\n\n:0400100001020304E2", "12010:01020304"},
    {"IHEX16LE", ":0400100001020304E2", "20:02010403"},
    {"IHEX16LE", ":03010000AABBCCCB", "Odd number of bytes during conversion."},
    {"IHEX16BE", ":03010000AABBCCCB", "200:AABBCC"},
    {"IHEX", ":0400100001020304E2\n:00000001FF\n:0400200001020304D2", "10:01020304"},
    {"IHEX", ":00000006FA", kInvalidRecord},
    {"IHEX", ":00000006FB", kChecksum},
    {"IHEX", ":00000004FC", kInvalidRecord},  // a base without its value
    {"IHEX", ":0400100001020304E", kInvalidRecord},
    {"IHEX", ":", kInvalidRecord},
    {"IHEX", "S107100001020304DE", "An unrecognized Intel-Hex command has been encountered."},
    {"IHEX", ":02000004FFFFFC\n:02FFFF000102FD", kBeyond},
};
INSTANTIATE_TEST_SUITE_P(Records, FormatCases, testing::ValuesIn(kRecordFiles));

const Case kPlainFiles[] = {
    {"BIN", "\x01\x80\xFF", "0:0180FF"},
    {"BIN", "", kNoData},
    {"BIN_BITSWAP", "\x02\x1B\xEE\x01\xFA", "0:40D877805F"},
    {"BIN_BYTESWAP4", "ABCDEFGH", "0:4443424148474645"},
    {"BIN_BYTESWAP4", "ABCDEF", "Invalid binary address/size."},
    {"DUMP", "\n0001000 48 65 6C 6C 6F 2C 20 57 6F 72 6C 64 0A", "1000:48656C6C6F2C20576F726C640A"},
    {"DUMP", "10  1\t0x2 |x| 3", "10:010203"},
    {"DUMP", "20 AA BB ?? ?? CC\n30 ?? 1", "20:AABB 24:CC 31:01"},
    {"DUMP", "0: 41 42  face |AB|", "0:4142CE"},
    {"DUMP", "0: 4142 4344  ABCD", kInvalidRecord},  // groups of two bytes
    {"DUMP", "0: 0001 0002", kInvalidRecord},
    {"DUMP", "   ", kInvalidRecord},
    {"DUMP", "Offset 00 01", kInvalidRecord},
    {"DUMP", "FFFFFFFFFFFFFFFFFFFF 1", kBeyond},
    {"TITEXT", "#16\n@100\n1234 ABCD\n", "200:3412CDAB"},
    {"TITEXT", "#32\n@100\n1 2", "400:0100000002000000"},
    {"TITEXT", "@F000\n31 40\n00 03\nQ\n@10\n5\nq\n@0\n1", "10:05 F000:31400003"},
    {"TITEXT", "1234", kInvalidRecord},  // words, but no line says so
    {"TITEXT", "12\n#64\n34", kInvalidRecord},
    {"TITEXT", " ", kInvalidRecord},
    {"TITEXT", "@\n1", kInvalidRecord},
};
INSTANTIATE_TEST_SUITE_P(Plain, FormatCases, testing::ValuesIn(kPlainFiles));

constexpr char kBitCount[] =
    "An invalid number of bits (not multiple of 8) has been encountered while reading the file.";

// The first fuse is the lowest bit of a byte: 10000000 gives 01 and 00001111 gives F0. L tells the
// fuse number, so L00008 starts at byte 1, and L4 is refused. QF and F fill the area, and the rows
// lie over it. The checksum adds the resulting bytes: FFFFFFFF with 01 at 0 and 00 at 2 is 01 FF
// 00 FF, sum 1FF, so C01FF passes and C0200 fails. JED_BIT gives one byte per fuse and so takes
// rows of one or two fuses. U data goes to 100000, E data to 110000.
const Case kJedecFiles[] = {
    {"JED", "\x02\nLattice 1000\n*\nQP48*\nQF32*\nF0*\nL00008\n10000000\n0000 1111*\nC00F1*\n\x03",
     "0:00000000 1:01F0"},
    {"JED", "QF32*\nF1*\nL00016 00000000*\nL0 10000000*\nC01FF*", "0:FFFFFFFF 0:01 2:00"},
    {"JED", "QF32*\nF1*\nL00016 00000000*\nL0 10000000*\nC0200*", kChecksum},
    {"JED", "QF16*\nL0 10000000*\nF0*", kInvalidRecord},  // would cover the fuses
    {"JED", "L0 10000000*\nF0*", "0:01"},
    {"JED", "L0 1000\n0000\n*", "0:01"},  // a row over two lines
    {"JED", "L0 1000*", kBitCount},
    {"JED", "L0*", kNoData},
    {"JED", "L0\n10000000", kInvalidRecord},  // the file is cut
    {"JED", "L4 10000000*",
     "An invalid address (not multiple of 8) has been encountered while reading the file."},
    {"JED", "QF12*", kBitCount},
    {"JED", "QF16*\nF1*\nF0*\nL8 10000000*\nC1*", "0:FFFF 0:0000 1:01"},
    {"JED_BIT", "QF12*\nF1*\nL10 01*\nCFFFF*\nE00000001*", "0:010101010101010101010101 A:0001"},
    {"JED_BIT", "L0\n10000000*", "0:0100000000000000"},
    {"JED", "UH1234*\nEH12345678*", "100000:34120000 110000:78563412"},
    {"JED_BIT", "U0000000100000010*", "100000:0201"},
    {"JED", "E0000000100000010\n11110000*", "110000:0201F0"},
    {"JED", "UH123456789*", kInvalidRecord},
    {"JED", "UH*", kInvalidRecord},
    {"JED", "EH12G4*", kInvalidRecord},
    {"JED", "QF3O*", kInvalidRecord},
    {"JED", "L1O 10000000*", kInvalidRecord},
    // A heading, a note or a field ends at its "*", whatever its lines begin with.
    {"JED",
     "\x02"
     "F1 board\nL0 1 off\n*\nN erased:\nF1, L8 too*\nQF8*\nF0*\nN\nC0*",
     "0:00"},
    {"JED",
     "Bit map\nL8 00000000\n\nQF16*F0*L0 10000000*L8 01000000*C3*\x03"
     "C123",
     "0:0000 0:0102"},
    {"JED", "CUPL\n*QP24 \n*QF8 \n*F0 \n*L00000 1000\n0000\n*C0001\n*\x03", "0:00 0:01"},
    {"JED_BIT", "QF2*\nN a\nF1*\nF0*\nL0 1*L1 1*", "0:0000 0:0101"},
    {"JED", "N\nF1*\nG0*\nL0 10000000*", "0:01"},
    {"JED", "Title\nof L8 *\nF1*\nQF16*\nL0 10000000*\nC0100*", "0:01"},
    {"JED", "QF8\nF1\nL0 10000000*\nC1\n", "0:FF 0:01"},
    {"JED", "QF8*F1 erased*\nL0 10000000* First row\nC1*; sum", "0:FF 0:01"},
    {"JED_BIT", "QF2* // two\nF0*\nL0 1* row 0\nL1 1*", "0:0000 0:0101"},
    {"JED", "QF16*F0*\nL0 10000000* Row 0\nL8 01000000* Fuse row 1\nC3* Checksum\nC4*", kChecksum},
    {"JED", "QF24*F0*\nL0 10000000* ROW 0\nL8 01000000* A row\nL16 00100000* USER ROW\nC7*",
     "0:000000 0:010204"},
    {"JED", "QF8*F0*\nL0 10101111*\nCf5*\nCf6*", kChecksum},
    {"JED", "N to\nL8 1*\nV0001 01\nL8 LH\n*L0 10000000*", "0:01"},
    {"JED", "QF8*P E1 E2\nF1 F2*\nV 1 01\nL8 LH*F0*", "0:00"},
    // Behind the start mark a heading always stands, but it isn't always closed.
    {"JED", "\x02U1 GAL16V8*QF8*F0*", "0:00"},
    {"JED", "\x02L0 QF100 board\nF1*\nQF8*F0*", "0:00"},
    {"JED", "\x02U1 GAL16V8\nL0 1\nQP20*\nQF8*F0*", "0:00"},
    {"JED", "\x02U1 GAL16V8 QF8*F0*", "0:00"},
    {"JED", "Made by hand\n\x02QF8*F0*", "0:00"},
    {"JED", "* By hand *\n\x02U1\nF1 board*QF8*F0*", "0:00"},
    // Nothing that may be a fuse or a row is left out.
    {"JED", "L0\n10000000 Row 0\nRow 1\n01000000; 1\n*", "0:0102"},
    {"JED", "L0 10000000O0000000*", kInvalidRecord},
    {"JED_BIT", "L0\n1\nO1\n*", kInvalidRecord},
    {"JED", "L0 10000000\nL8 01000000*", kInvalidRecord},
    {"JED", "U00000001\n00000010*", "100000:0102"},
    {"JED", "U00000001\nL0 10000000*\nE00000010\n", "0:01 100000:01 110000:02"},
    {"JED", "QF8*\nLO 10000000*", kInvalidRecord},
    {"JED", "QF8000008*\nF0*", "The source file holds too much data."},
};
INSTANTIATE_TEST_SUITE_P(Jedec, FormatCases, testing::ValuesIn(kJedecFiles));

// Several readers store the low byte first: in E522_CFG the decimal 36 becomes 24 00, in
// E522_94_CFG 0x1204 becomes 04 12. XDPL_AHEX numbers words, so 10 lands at 20. Neighbouring
// addresses join to one run, as A0 and A1 do in PMIC_CFG. What follows a value must not look like
// more data: "2C, c" loads, "2B,2C" and "0x12;4" are refused. KEY_ECC1 and KEY_ECC2 share one
// place, so equal values pass and different ones are an error. In TDK_MICRONAS_HAL39 row 79 lands
// at 9E, and the 1 in row 0's third column at 10000.
const Case kConfigurationFiles[] = {
    {"PMIC_CFG", "DEVICE:PF\n\nADDR:A0:DATA:2B // SW1AB VOUT", "A0:2B"},
    {"PMIC_CFG", "ADDR:A0:DATA:2B// SW1AB VOUT\nADDR:A1:DATA:3;", "A0:2B03"},
    {"PMIC_CFG", "ADDR:A0:DATA:2B;c\nADDR:A1:DATA:2C, c\nADDR:A2:DATA:2D#c:d", "A0:2B2C2D"},
    {"PMIC_CFG", "ADDR:A0:DATA:;2B", kInvalidRecord},
    {"PMIC_CFG", "ADDR:A0:DATA:2B,2C", kInvalidRecord},
    {"PMIC_CFG", "ADDR:A0:DATA:2B/", kInvalidRecord},
    {"PMIC_CFG", "ADDR:A0:DATA", kInvalidRecord},
    {"PMIC_CFG", "ADDR:A0:DATA:2O", kInvalidRecord},
    {"PMIC_CFG", "ADDR", kInvalidRecord},
    {"PMIC_CFG", "ADDR:A0:VALUE:2B", kInvalidRecord},
    {"PMIC_CFG", ":", kInvalidRecord},
    {"E522_88_CFG", "0x3400;0x00030000", "3400:00000300"},
    {"E522_88_CFG", "\n0x3400;0x1\n0x3400;", InvalidLine(3)},
    {"E522_88_CFG", "0x3400;0x1;\n0x3404;0x2; on", "3400:0100000002000000"},
    {"E522_88_CFG", "0x3400;0x1;c\n0x3404;0x2, c\n0x3408;0x3#c", "3400:010000000200000003000000"},
    {"E522_88_CFG", "0x3400;0x12;4", InvalidLine(1)},
    {"E522_88_CFG", "3400;0x1", InvalidLine(1)},
    {"E522_88_CFG", "0x3400;0x12O4", InvalidLine(1)},
    {"E522_88_CFG", "0x3400;0x12 comment", "3400:12000000"},
    {"MPQ7225", "0000\t0\t02\t2\tDEV_CFG_2\t2003\t8195\n\nEND\nx", "4:0320"},
    {"MPQ7225", "0000 0 02 2 DEV_CFG_2 2003", kInvalidRecord},
    {"XDPL_AHEX", "000010 1234\n\n000011 5678", "20:34127856"},
    {"XDPL_AHEX", "100010 1234", kInvalidRecord},
    {"XDPL_AHEX", "000010 12", kInvalidRecord},
    {"XDPL_AHEX", "000010 12zz", kInvalidRecord},
    {"XDPL_AHEX", "000010 1,34", kInvalidRecord},

    {"E522_CFG", "title\nOTP_PAGE0_LPFB_PULSE_0=0\nOTP_PAGE1_LED_OPEN_THR_1=36\n\nOTP_PAGE",
     "180:0000 250:2400"},
    {"E522_59_CFG", "BUS_CONFIG_BUS_PULSE_0=0\nOTP_PAGE2_BUST_PULSE_0=513", "280:0102"},
    {"E522_CFG", "\x20\nOTP_PAGE0_LPFB_PULSE_16=1", InvalidLine(2)},
    {"E522_CFG", "OTP_PAGE0_LPFB_PULSE_0=", InvalidLine(1)},
    {"E522_CFG", "OTP_PAGE0_LPFB_PULSE_0=0x36", InvalidLine(1)},
    {"E522_CFG", "OTP_PAGE0_LPFB_PULSE_0=1F", InvalidLine(1)},
    {"E522_CFG", "OTP_PAGE0_LPFB_PULSE_0=36;", "180:2400"},
    {"E522_94_CFG", "LPFB_PULSE_0;0x1204;", "180:0412"},
    {"E522_94_CFG", "LPFB_PULSE_0;0x12O4", InvalidLine(1)},
    {"E522_CFG",
     "OTP_PAGE1_reserved_0xE6=1\nOTP_PAGE1_reserved_0xFF=2\nOTP_PAGE1_RESET_BEHAVIOR=3\n"
     "OTP_PAGE2_reserved_0xFC=4\nOTP_PAGE3_PROG_STATUS(IMM)=5\nOTP_PAGE3_reserved_0xF8=6\n"
     "OTP_PAGE2_DEVICE_INFO=7\nOTP_PAGE2_FOR_CUSTOMER_USE_1=8",
     "24C:0100 27E:0200 27E:0300 2F8:0400 2FA:07000800 370:0600 37E:0500"},
    {"E522_CFG", "OTP_PAGE1_PWMIN_CONFIG=1", InvalidLine(1)},
    {"E522_94_CFG", "LPFB_PULSE_0;0x0000\nBUST_CURRENT_10;0x0212", "180:0000 2B4:1202"},
    {"E522_94_CFG", "UART_CONFIG_EXT;0x0001", "24C:0100"},
    {"E522_94_CFG", "UART_CONFIG_EXT;0x0001\nSLEEP_CONFIG;0x0000\n\n;", "3A0:0000 3B0:0100"},
    {"E522_94_CFG", "LPFB_PULSE_0;0x1\nLPFB_PULSE_0;1234", InvalidLine(2)},
    {"E522_94_CFG", "LPFB_PULSE_0;0x1\n;", InvalidLine(2)},
    {"E522_94_CFG", "UART_DEBOUNCE;0x1\nSRAM_SEL;0x1", InvalidLine(1)},  // only in the other map

    {"MV88Q505x", "; key 1\nKEY_ECC1=0x0000025c\nKEY_ECC3 = 0x1\n\nx", "47:5C020000"},
    {"MV88Q505x",
     "KEY_DAT0=0x1f1e1d1c_1b1a1918_17161514_13121110_0f0e0d0c_0b0a0908_07060504_03020100\n"
     "KEY_SFB_DAT0=0x101",
     "0:000102030405060708090A0B0C0D0E0F101112131415161718191A1B1C1D1E1F01"},
    {"MV88Q505x", "KEY_DAT0=0x1_2_3_4_5_6_7", InvalidLine(1)},
    {"MV88Q505x", ";\nKEY_ECC0", InvalidLine(2)},
    {"MV88Q505x", "KEY_ECC0=", InvalidLine(1)},
    {"MV88Q505x", "KEY_ECC1=0x1\nKEY_ECC2=0x1", "47:01000000"},
    {"MV88Q505x", "KEY_ECC1=0x1\nKEY_ECC2=0x2",
     "KEY_ECC1 and KEY_ECC2 have the same place in the device, but other values."},

    {"TDK_MICRONAS_HAL39",
     "title\nEEPROM:\nAddrNr.\tValue\tValue (EXT)\n0\t4660\t1\n\n16\t-2\n79\t5\t0\nanything",
     "0:3412 20:FEFF 9E:0500 10000:0100"},
    {"TDK_MICRONAS_HAL39", "title\n0 1", kInvalidRecord},
    {"TDK_MICRONAS_HAL39", "title\nnumbers?", kInvalidRecord},
};
INSTANTIATE_TEST_SUITE_P(Configuration, FormatCases, testing::ValuesIn(kConfigurationFiles));

TEST(Formats, AByteOrderMarkIsNoText) {
  const std::span<const Case> tables[] = {kRecordFiles, kPlainFiles, kJedecFiles,
                                          kConfigurationFiles};
  for (const auto table : tables) {
    for (const auto& [format, contents, expected] : table) {
      // In the binary formats the three bytes of the mark would be data, so these cases are left
      // out.
      if (format.starts_with("BIN")) continue;
      EXPECT_EQ(Outcome(format, "\xEF\xBB\xBF" + std::string(contents)), expected) << contents;
    }
  }
  EXPECT_EQ(Load("OCFG", "\xFF\xFE'").error, "The source file is UTF-16 text, not plain text.");
}

TEST(Formats, AnErrorNamesTheLine) {
  const LoadResult result = Load("IHEX", ":0400100001020304E2\n\n:0400100001020304E3\n");
  EXPECT_EQ(result.error, kChecksum);
  // The place ends with the number of the third line: the blank line counts too.
  EXPECT_THAT(result.place, testing::EndsWith(", line 3"));
}

TEST(Formats, OcfgSetsBitsAndChecksum) {
  const auto image = [](std::string_view contents) {
    const LoadResult result = Load("OCFG", contents);
    EXPECT_TRUE(result.ok) << result.error;
    return result.runs.empty() ? std::string() : result.runs.begin()->second;
  };
  const std::string empty = image("");
  // Even an empty file gives the full image of 80 bytes: 40 words of two bytes, from 0x83 to 0xAA.
  EXPECT_EQ(empty.size(), 80u);
  EXPECT_EQ(empty.substr(70, 2), Hex("19 58"));

  const std::string set = image(
      "{\n'OTP_SLAVE_ID': 5,\n'OTP_SLAVE_ID': 256,\n'OTP_CH_ISET_OUT03': 255,\n"
      "'OTP_PWM_DC_GPIN0_0UT15':1,\n'OTP_CUST_SGN'\n\n'OTP_GP_WORD': 1,\n");
  // The word at address a starts at byte 2 * (a - 0x83), low byte first. OTP_SLAVE_ID is given as
  // 5 and as 256, and the bits of both remain: 0x0105. Of the 255 for OTP_CH_ISET_OUT03 just six
  // bits are kept: 0x3F moved up by 6 is 0x0FC0.
  EXPECT_EQ(set.substr(2 * (0xA5 - 0x83), 2), Hex("05 01"));
  EXPECT_EQ(set.substr(2 * (0x95 - 0x83), 2), Hex("C0 0F"));
  EXPECT_EQ(set.substr(2 * (0x92 - 0x83), 2), Hex("00 01"));
  EXPECT_EQ(set.substr(2 * (0xAA - 0x83), 2), Hex("00 00"));  // after the empty line

  EXPECT_EQ(Load("OCFG", "'OTP_SLAVE_ID': 5").error, InvalidLine(1));
  EXPECT_EQ(Load("OCFG", "\x20\n'OTP_SLAVE_ID' 5,").error, InvalidLine(2));
  EXPECT_EQ(Load("OCFG", "'OTP_SLAVE_ID': five,").error, InvalidLine(1));
}

TEST(Formats, XcfgHasObjectsAndHeader) {
  const std::string_view header =
      "[VERSION_INFO_HEADER]\nFAMILY_ID=164\nVARIANT=24\nVERSION=16\nBUILD=170\nVENDOR_ID=255\n"
      "CHECKSUM=0x1BAC2F\nINFO_BLOCK_CHECKSUM=0x6A5EEA\n";
  // The numbers stand one after another, low byte first: one byte each for 164, 24, 16 and 170,
  // two for 255, four for each checksum. The leading blank parts this run from one before it, and
  // substr(1) drops it where there is none.
  const std::string headerRun = " 10000:A41810AAFF002FAC1B00EA5E6A00";
  const std::string object(header);
  // A line gives an offset, a size and a value: from FA on, "0 1 A=3" writes 03, "1 1 B[0]=-1"
  // writes FF, and "2 5 C=258" fills five bytes with 02 01 00 00 00. A VERSION outside the
  // header's section must leave the header's 16 alone.
  EXPECT_EQ(Outcome("XCFG", object + "[T5]\nOBJECT_ADDRESS=250\nOBJECT_SIZE=7\n0 1 A=3\n"
                                     "1 1 B[0]=-1\n2 5 C=258\nVERSION=2.1.0\n"),
            "FA:03FF0201000000" + headerRun);
  EXPECT_EQ(Outcome("XCFG", object + "OBJECT_SIZE=2\n0 1 A=\n"), kInvalidRecord);
  EXPECT_EQ(Outcome("XCFG", object + "OBJECT_SIZE=2\n0 257 A=1\n"), kInvalidRecord);
  EXPECT_EQ(Outcome("XCFG", object + "[FILE_INFO_HEADER]\nVERSION=1.28\n"), headerRun.substr(1));
  EXPECT_EQ(Outcome("XCFG", "BUILD="), kInvalidRecord);
}

TEST(Formats, MicronasHalFillsABlockForEachBase) {
  std::string contents = "heading\n";
  // Each row holds its number and five values, the third of them hexadecimal. Each value column
  // fills a block of 32 words, 64 bytes, with the high byte first: 4660 is 12 34. The blocks start
  // at 0, 0x40, 0xC0, 0x100 and 0x140; the one at 0x80 stays zero, which makes 6 * 64 = 384 bytes.
  for (int row = 0; row < 32; ++row) contents += Format("%d 4660 %d AB 1 -1\n", row, row);
  const LoadResult result = Load("MICRONAS_HAL", contents);
  ASSERT_TRUE(result.ok) << result.error;
  const std::string& image = result.runs.begin()->second;
  ASSERT_EQ(image.size(), 384u);
  EXPECT_EQ(image.substr(0, 4), Hex("12 34 12 34"));
  EXPECT_EQ(image.substr(0x7C, 4), Hex("00 1E 00 1F"));
  EXPECT_EQ(image.substr(0x80, 64), std::string(64, '\0'));
  EXPECT_EQ(image.substr(0xC0, 2), Hex("00 AB"));
  EXPECT_EQ(image.substr(0x100, 2), Hex("00 01"));
  EXPECT_EQ(image.substr(0x140, 2), Hex("FF FF"));
  EXPECT_EQ(Load("MICRONAS_HAL", contents + "\n \t\n").runs, result.runs);
  // After a blank line and one of these headings, row 0 lands in the second word, so the image
  // starts with 00 00.
  for (const char* heading : {"Addr Value x\n", "Addr Data x\n", " \n"})
    EXPECT_EQ(Load("MICRONAS_HAL", "\n" + std::string(heading) + "0 4660 0 0 0 0")
                  .runs.begin()
                  ->second.substr(0, 4),
              Hex("00 00 12 34"));
  for (const char* rows : {"0 0x36 2 3 4 5", "0 1 2 3 4", "0", "0 1 2 3 4 -"})
    EXPECT_EQ(Outcome("MICRONAS_HAL", "heading\n" + std::string(rows)), kInvalidRecord) << rows;
  // The rows go from 0 to 31; row 32 has no place in the blocks.
  EXPECT_EQ(Outcome("MICRONAS_HAL", contents + "32 1 1 1 1 1"), kInvalidRecord);
  EXPECT_EQ(Load("MICRONAS_HAL", "heading\n0 1 2 3 4 5").last, 383u);
}

// Writes the low byte first: Number(0x1000, 2) gives 00 10. Bits above the given size are dropped.
std::string Number(std::uint32_t value, std::size_t size = 4) {
  std::string bytes;
  for (; size > 0; --size, value >>= 8) bytes += static_cast<char>(value);
  return bytes;
}

// A tag of two bytes, the body's length in four, then the body. The 6 bytes in front matter for
// the cuts in the test below.
std::string Packet(std::uint32_t tag, const std::string& body) {
  return Number(tag, 2) + Number(static_cast<std::uint32_t>(body.size())) + body;
}

TEST(Formats, PofTakesTheDataPackets) {
  const std::string head = "POF" + std::string(9, '\0');
  // The data starts after 12 bytes, of which the first two give the address here; the 7F filling
  // must not get into it. The packet with the tag 24 brings no address: its data goes on at 1008,
  // right after the eight bytes before.
  const std::string data = Packet(17, Number(0x1000, 2) + std::string(10, '\x7F') + "ABCDEFGH");
  const std::string more = Packet(24, std::string(12, '\x7F') + "IJKL");
  const std::string loaded = "1000:4142434445464748494A4B4C";
  EXPECT_EQ(Outcome("POF", head + Packet(1, std::string(512, 'x')) + data + more), loaded);
  // The packet with the tag 8 ends the reading, so the text after it isn't taken for a packet.
  EXPECT_EQ(Outcome("POF", head + data + more + Packet(8, "xx") + "rest"), loaded);
  constexpr char kInvalidPacket[] =
      "An invalid packet has been encountered while reading the file.";
  EXPECT_EQ(Outcome("POF", head + Packet(1, std::string(600, 'x'))), kInvalidPacket);
  EXPECT_EQ(Outcome("POF", head + Packet(4, "x")), kInvalidPacket);
  EXPECT_EQ(Outcome("POF", head + Packet(17, std::string(11, 'x'))), kInvalidPacket);
  EXPECT_EQ(Outcome("POF", "PIF" + std::string(9, '\0')),
            "An unrecognized POF file has been encountered");
  // more has 22 bytes: 1 and 5 cut through the tag and length, 20 through the body.
  for (const std::size_t cut : {1, 5, 20})
    EXPECT_EQ(Outcome("POF", head + data + more.substr(0, cut)), kTruncated) << cut;
}

TEST(Formats, RrfTakesTheSections) {
  // The filling isn't zero, so a number read from a wrong place would show as a wrong address or
  // size.
  const auto skip = [](std::size_t count) { return std::string(count, '\x55'); };
  const auto head = [&](std::uint32_t version) { return "RRF0" + Number(version, 2) + skip(512); };
  // The tail's length stands before the section, yet the tail comes after the data. With a length
  // of 0, 32 bytes must still follow: 31 are too few.
  const auto version32 = [&](std::uint32_t tail) {
    return head(32) + skip(6) + Number(tail) + skip(32) + Number(0x80) + Number(3) + "ABC";
  };
  EXPECT_EQ(Outcome("RRF", version32(0) + skip(32)), "80:414243");
  EXPECT_EQ(Outcome("RRF", version32(0) + skip(31)), kTruncated);
  EXPECT_EQ(Outcome("RRF", version32(700) + skip(700)), "80:414243");

  // The first two sections are both described before their data, AB and C, which lie next to each
  // other. The third is described after these, shortly before its own data.
  const std::string version34 = head(34) + skip(14) + Number(5) + skip(72) + Number(0x100) +
                                Number(2) + skip(36) + Number(0x200) + Number(1) + skip(4) + "AB" +
                                "C" + skip(8) + Number(0x300) + Number(4) + skip(8) + "DEFG";
  EXPECT_EQ(Outcome("RRF", version34 + skip(9)), "100:4142 200:43 300:44454647");
  EXPECT_EQ(Outcome("RRF", version34 + skip(4)), kTruncated);
  EXPECT_EQ(Outcome("RRF", version34.substr(0, 600)), kTruncated);
  EXPECT_EQ(Outcome("RRF", head(33)), "Unknown RRF version.");
  EXPECT_EQ(Outcome("RRF", "RR"), "Invalid RRF signature.");
}

TEST(Formats, EspressifIsCompressed) {
  std::string noise(40000, '\0');  // doesn't compress
  std::uint32_t state = 1;
  for (char& c : noise) c = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
  for (const std::string& raw : {std::string(), std::string(100000, 'x'), noise}) {
    const LoadResult result = Load("ESPRESSIF", raw);
    ASSERT_TRUE(result.ok) << result.error;
    ASSERT_EQ(result.runs.size(), 1u);
    const std::string& item = result.runs.begin()->second;
    const auto number = [&](std::size_t offset) {
      std::uint32_t value = 0;
      for (std::size_t i = 0; i < 4; ++i)
        value = value << 8 | static_cast<std::uint8_t>(item.at(offset + i));
      return value;
    };
    EXPECT_EQ(item.substr(0, 4), "ESPH");
    EXPECT_EQ(number(4), raw.size());
    const std::uint32_t size = number(8);
    const std::uint32_t blocks = number(12);
    // Rounds up: a stream of 40000 bytes takes 3 blocks of 16384. An item has 16 bytes of head,
    // one check byte per block, 16 bytes of digest and then the stream, hence the 32 below.
    EXPECT_EQ(blocks, (size + 16383) / 16384);
    ASSERT_EQ(item.size(), 32 + blocks + size);

    const std::string stream = item.substr(32 + blocks);
    for (std::size_t block = 0; block < blocks; ++block) {
      // Each block's check starts at EF and takes in its bytes by exclusive or; the last block may
      // be shorter, which substr allows.
      char check = '\xEF';
      for (const char c : stream.substr(block * 16384, 16384)) check ^= c;
      EXPECT_EQ(item[16 + block], check);
    }
    const Md5Digest digest = Md5::Of(AsBytes(raw));
    EXPECT_EQ(item.substr(16 + blocks, 16), std::string(digest.begin(), digest.end()));
    // One byte more than needed gives an empty input a buffer too and lets a result that is too
    // long show. uncompress needs the buffer's size on entry and puts the real size in its place.
    std::string unpacked(raw.size() + 1, '\0');
    uLongf unpackedSize = unpacked.size();
    EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &unpackedSize,
                         reinterpret_cast<const Bytef*>(stream.data()), stream.size()),
              Z_OK);
    unpacked.resize(unpackedSize);
    EXPECT_EQ(unpacked, raw);
  }
  EXPECT_EQ(Load("ESPRESSIF", std::string((16 << 20) + 1, 'x')).error,
            "The source file is larger than 16 MiB.");
}

TEST(FormatTable, NamesFormats) {
  int readers = 0;
  int offered = 0;
  for (const FormatRow& row : kFormatTable) {
    readers += row.reader != nullptr;
    offered += row.offered;
    // This holds for every row, so two rows with different codes can't share a description.
    EXPECT_EQ(FormatDescriptionToCode(row.description), row.code);
    // An offered format needs both a file filter and a help text that begins with a line break,
    // and a row with both must be offered.
    EXPECT_EQ(row.offered, !row.filter.empty() && row.help.starts_with('\n')) << row.code;
  }
  // Both totals must change along with the table when a reader or an offered format is added or
  // taken away.
  EXPECT_EQ(readers, 31);
  EXPECT_EQ(offered, 30);
  EXPECT_EQ(FormatCodeToDescription("ihex"), "Intel Hex");
  // This format is found one way only: its code gives no description, yet its description gives
  // the code.
  EXPECT_EQ(FormatCodeToDescription("PMIC_CFG"), "");
  EXPECT_EQ(FormatDescriptionToCode("nxp pmic cfg"), "PMIC_CFG");
  EXPECT_EQ(Load("QZI", "x").error, "Invalid source format.");
}

}  // namespace
}  // namespace qz
