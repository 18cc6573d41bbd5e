/*
 * Describes the file formats in one constant table and searches it. A row ties the code of a
 * format to the text shown for it, the reader that loads it, the filter of the file dialog and its
 * help. One function gives the whole row for a code, and the other two translate between code and
 * description; they go through the rows in order, ignore case and stop at the first match. A new
 * format therefore needs a row here, with a code and a description that no other row has, and a
 * reader with the signature that the table expects.
 */
#include "image/formats/format_table.h"

#include "common/text.h"
#include "image/formats/format_help.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

// Set for the two JEDEC rows alone; the other rows leave `maximumData` at its default.
constexpr std::uint64_t kMaximumJedecData = 1'000'000;

// A reader with its parameter.
template <bool (*read)(SourceFile&, bool), bool option>
bool With(SourceFile& file) {
  // The other readers in the table take just the file. Making the flag a template argument gives a
  // function of that same form, which can stand in a constexpr row: With<ReadBinaryFile, true>
  // calls ReadBinaryFile(file, true), and With<ReadBinaryFile, false> is a separate function.
  return read(file, option);
}

// Designated initializers must follow the order of the fields in FormatRow, and fields left out
// take their defaults. A filter is made of pairs of a label and a pattern, divided by "|" and
// closed by "||". For the 16-bit formats the flag true goes with the LE row and false with the BE
// row; for ReadBinaryFile true mirrors the bits. E522_59_CFG shares its reader with E522_CFG but
// isn't offered. The last row names no reader, filter or help, so code that walks the table must
// be ready for rows without them.
constexpr FormatRow kRows[] = {
    {.code = "IHEX",
     .description = "Intel Hex",
     .reader = ReadIntelHexFile,
     .filter = "Intel-Hex file (*.hex)|*.hex|All files (*.*)|*.*||",
     .help = help::kIntelHex},
    {.code = "SREC",
     .description = "Motorola S-Rec",
     .reader = ReadSRecordFile,
     .filter = "Motorola S-Rec file (*.s19)|*.s19|All files (*.*)|*.*||",
     .help = help::kSRecord},
    {.code = "BIN",
     .description = "Binary",
     .reader = With<ReadBinaryFile, false>,
     .filter = "Binary file (*.bin)|*.bin|All files (*.*)|*.*||",
     .help = help::kBinary},
    {.code = "TRICORE",
     .description = "Infineon Tricore Hex",
     .reader = ReadTriCoreHexFile,
     .filter =
         "Intel-Hex file (*.hex)|*.hex|Motorola S-Rec file (*.s19)|*.s19|All files (*.*)|*.*||",
     .help = help::kTriCore},
    {.code = "SREC16LE",
     .description = "Motorola S-Rec16LE",
     .reader = With<ReadSRecord16File, true>,
     .filter = "Motorola S-Rec file (*.s19)|*.s19|All files (*.*)|*.*||",
     .help = help::kSRecord16},
    {.code = "SREC16BE",
     .description = "Motorola S-Rec16BE",
     .reader = With<ReadSRecord16File, false>,
     .filter = "Motorola S-Rec file (*.s19)|*.s19|All files (*.*)|*.*||",
     .help = help::kSRecord16},
    {.code = "S12PAGED",
     .description = "Motorola S12X PAGED S-Rec",
     .reader = ReadS12PagedFile,
     .filter = "Motorola S12(X) Paged S-Rec file (*.s19)|*.s19|All files (*.*)|*.*||",
     .help = help::kS12Paged},
    {.code = "S08PAGED",
     .description = "Motorola S08 PAGED S-Rec",
     .reader = ReadS08PagedFile,
     .filter = "Motorola S08 Paged S-Rec file (*.s19)|*.s19|All files (*.*)|*.*||",
     .help = help::kS08Paged},
    {.code = "IHEX16LE",
     .description = "Intel Hex16LE",
     .reader = With<ReadIntelHex16File, true>,
     .filter = "Intel-Hex16 file (*.hex)|*.hex|All files (*.*)|*.*||",
     .help = help::kIntelHex16},
    {.code = "IHEX16BE",
     .description = "Intel Hex16BE",
     .reader = With<ReadIntelHex16File, false>,
     .filter = "Intel-Hex16 file (*.hex)|*.hex|All files (*.*)|*.*||",
     .help = help::kIntelHex16},
    {.code = "BIN_BITSWAP",
     .description = "Binary BitSwap",
     .reader = With<ReadBinaryFile, true>,
     .filter = "Binary file (*.bin)|*.bin|Raw Programming Data (*.rpd)|*.rpd|All files (*.*)|*.*||",
     .help = help::kBinaryBitSwap},
    {.code = "BIN_BYTESWAP4",
     .description = "Binary ByteSwap4",
     .reader = ReadByteSwappedFile,
     .filter = "Binary file (*.bin)|*.bin|All files (*.*)|*.*||",
     .help = help::kBinaryByteSwap4},
    {.code = "JED",
     .description = "JEDEC",
     .reader = ReadJedecFile,
     .filter = "jed file (*.jed)|*.jed|All files (*.*)|*.*||",
     .help = help::kJedec,
     .maximumData = kMaximumJedecData},
    {.code = "JED_BIT",
     .description = "JEDEC Bit",
     .reader = ReadJedecBitFile,
     .filter = "jed file (*.jed)|*.jed|All files (*.*)|*.*||",
     .help = help::kJedecBit,
     .maximumData = kMaximumJedecData},
    {.code = "POF",
     .description = "POF",
     .reader = ReadPofFile,
     .filter = "POF file (*.pof)|*.pof|All files (*.*)|*.*||",
     .help = help::kPof},
    {.code = "DUMP",
     .description = "HEX Dump",
     .reader = ReadHexDumpFile,
     .filter = "ASCII-HEX file (*.asc)|*.asc|All files (*.*)|*.*||",
     .help = help::kHexDump},
    {.code = "ESPRESSIF",
     .description = "Espressif Binary",
     .reader = ReadEspressifFile,
     .filter = "Binary file (*.bin)|*.bin|All files (*.*)|*.*||",
     .help = help::kEspressif},
    {.code = "TITEXT",
     .description = "TI Text",
     .reader = ReadTiTextFile,
     .filter = "TI TEXT file (*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kTiText},
    {.code = "XCFG",
     .description = "Atmel XCFG",
     .reader = ReadXcfgFile,
     .filter = "XCFG file (*.xcf)|*.xcfg|All files (*.*)|*.*||",
     .help = help::kXcfg},
    {.code = "OCFG",
     .description = "Infineon TLD7002 OCFG",
     .reader = ReadOcfgFile,
     .filter = "OCFG file (*.ocfg)|*.ocfg|All files (*.*)|*.*||",
     .help = help::kOcfg},
    {.code = "PMIC_CFG",
     .description = "NXP PMIC CFG",
     .reader = ReadPmicCfgFile,
     .filter = "CFG file (*.cfg)|*.cfg|All files (*.*)|*.*||",
     .help = help::kPmicCfg,
     .described = false},
    {.code = "E522_CFG",
     .description = "Elmos E522.48/49 CFG",
     .reader = ReadE522CfgFile,
     .filter = "Elmos E522 CFG file (*.cfg)|*.cfg|All files (*.*)|*.*||",
     .help = help::kE522Cfg,
     .described = false},
    {.code = "E522_88_CFG",
     .description = "Elmos E522.88 TXT",
     .reader = ReadE522_88CfgFile,
     .filter = "Elmos E522.88 TXT file (*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kE522_88,
     .described = false},
    {.code = "E522_94_CFG",
     .description = "Elmos E522.94/59 TXT",
     .reader = ReadE522_94CfgFile,
     .filter = "Elmos E522.94 TXT file (*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kE522_94,
     .described = false},
    {.code = "XDPL_AHEX",
     .description = "XDPL AHEX",
     .reader = ReadXdplAhexFile,
     .filter = "AHEX file (*.ahex)|*.ahex|All files (*.*)|*.*||",
     .help = help::kXdplAhex,
     .described = false},
    {.code = "MICRONAS_HAL",
     .description = "TDK/Micronas HAL 37xy",
     .reader = ReadMicronasHalFile,
     .filter = "TDK/Micronas HAL37xy file (*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kMicronasHal},
    {.code = "TDK_MICRONAS_HAL39",
     .description = "TDK/Micronas HAL 39xy",
     .reader = ReadMicronasHal39File,
     .filter = "TDK/Micronas HAL39xy file (*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kMicronasHal39},
    {.code = "RRF",
     .description = "Richtek ROM File",
     .reader = ReadRrfFile,
     .filter = "Richtek ROM File(*.rrf)|*.rrf|All files (*.*)|*.*||",
     .help = help::kRrf},
    {.code = "MPQ7225",
     .description = "MPS MPQ7225",
     .reader = ReadMpq7225File,
     .filter = "MPQ7225 File(*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kMpq7225,
     .described = false},
    {.code = "MV88Q505x",
     .description = "Marvell MV88Q505x",
     .reader = ReadMv88q505xFile,
     .filter = "Marvell 88Q505x File(*.txt)|*.txt|All files (*.*)|*.*||",
     .help = help::kMv88q505x},
    {.code = "E522_59_CFG",
     .description = "Elmos E522.59 CFG",
     .reader = ReadE522CfgFile,
     .offered = false,
     .described = false},
    {.code = "QZI", .description = "Quazel! Image", .offered = false},
};

}  // namespace

// A view of kRows, which lives as long as the program. constinit makes the compiler reject an
// initialization at run time, so other units can use the table even while their own static objects
// are being built.
constinit const std::span<const FormatRow> kFormatTable = kRows;

// "ihex" finds the row IHEX. The pointer leads into the table, stays valid for the whole run and
// must not be freed; for an unknown code it is null, so callers have to test it.
const FormatRow* FindFormat(std::string_view code) {
  // The row has to be a reference: the address of a copy would dangle after the return.
  for (const FormatRow& row : kFormatTable)
    if (EqualsIgnoreCase(row.code, code)) return &row;
  return nullptr;
}

// An unknown code and a row with `described` set to false both give an empty text, so a caller
// can't tell them apart here and needs FindFormat for that.
std::string_view FormatCodeToDescription(std::string_view code) {
  const FormatRow* row = FindFormat(code);
  // The null test must come first, since FindFormat gives no row for an unknown code.
  return row && row->described ? row->description : std::string_view();
}

// Doesn't look at `described` or `offered`, so it isn't the exact reverse of
// FormatCodeToDescription: the description of PMIC_CFG leads to its code, while that code gives an
// empty description. An unknown description gives an empty code.
std::string_view FormatDescriptionToCode(std::string_view description) {
  for (const FormatRow& row : kFormatTable)
    if (EqualsIgnoreCase(row.description, description)) return row.code;
  return {};
}

}  // namespace qz
