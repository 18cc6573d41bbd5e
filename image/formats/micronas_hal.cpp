/*
 * Reads two kinds of text tables of 16-bit words. The first reader collects up to 32 rows in a
 * zeroed image, placed by their order, and appends it in one piece at the end. The second appends
 * word by word, at addresses worked out from the number that begins each line. Both drop the first
 * line as a heading and fail on a number that they need but can't read.
 */
#include <array>

#include "common/number_text.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::size_t kRows = 32;
constexpr std::size_t kBlocks = 6;  // one of 16-bit words for each base of the memory

// The columns after the address. Base 2 isn't in the file and stays 0.
struct Column {
  std::size_t base;
  bool hexadecimal = false;
};
constexpr Column kColumns[] = {{0}, {1}, {3, true}, {4}, {5}};

constexpr std::string_view kHal39Heading = "AddrNr.\tValue\tValue (EXT)";
constexpr std::int64_t kHal39LastAddress = 79;
constexpr std::int64_t kHal39LastExtended = 15;
constexpr std::uint64_t kHal39ExtendedArea = 0x10000;

// Gives decimal columns the type of the hexadecimal one. A negative number keeps its two's
// complement: -2 is stored as FF FE.
std::optional<std::uint64_t> Unsigned(std::optional<std::int64_t> number) {
  if (!number) return std::nullopt;
  return static_cast<std::uint64_t>(*number);
}

}  // namespace

bool ReadMicronasHalFile(SourceFile& file) {
  std::array<std::uint8_t, kBlocks * kRows * 2> image{};
  std::size_t row = 0;
  std::string_view line;
  file.ReadLine(line);  // heading
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    const std::string_view address = TakeWord(line);
    // Behind the last row, lines of blanks are harmless; a line with a word is one row too many.
    if (row == kRows && address.empty()) continue;
    if (row == kRows) return file.FailRecord();
    // Counted before the row is looked at, so that a row without numbers still takes its place.
    // The address in the file doesn't matter.
    const std::size_t position = 2 * row++;
    // A line of blanks or of text still is a row, of zeros.
    if (address.empty() || HexDigit(address[0]) >= 10) continue;
    for (const Column& column : kColumns) {
      const std::string_view word = TakeWord(line);
      const auto value = column.hexadecimal ? HexNumber(word) : Unsigned(DecimalNumber(word));
      if (!value) return file.FailRecord();
      // A block has 64 bytes: the fourth row of base 4 goes to 2 * 4 * 32 + 6 = 262, high byte
      // first.
      std::uint8_t* const bytes = &image[2 * column.base * kRows + position];
      bytes[0] = static_cast<std::uint8_t>(*value >> 8);
      bytes[1] = static_cast<std::uint8_t>(*value);
    }
  }
  // Without rows nothing is appended; with fewer than 32, the rest of each block is 0.
  return row == 0 || file.ItemAppendData(0, image);
}

// Lines of an address number, its value and its extended value.
bool ReadMicronasHal39File(SourceFile& file) {
  std::string_view line;
  file.ReadLine(line);  // heading
  while (file.ReadLine(line)) {
    if (line.empty() || line == "EEPROM:" || line == kHal39Heading) continue;
    const auto number = DecimalNumber(TakeWord(line));
    const auto value = DecimalNumber(TakeWord(line));
    const auto extended = DecimalNumber(TakeWord(line));
    if (!number || *number < 0 || !value) return file.FailRecord();
    const std::uint64_t address = 2 * static_cast<std::uint64_t>(*number);
    if (!AppendNumber(file, address, static_cast<std::uint64_t>(*value), 2)) return false;
    // Only these numbers must have an extended value. Number 15 has its value at 30 and the
    // extended one at 0x1001E.
    if (*number <= kHal39LastExtended) {
      if (!extended) return file.FailRecord();
      if (!AppendNumber(file, kHal39ExtendedArea + address, static_cast<std::uint64_t>(*extended),
                        2))
        return false;
    }
    if (*number == kHal39LastAddress) return true;
  }
  return true;
}

}  // namespace qz
