#include <algorithm>
#include <vector>

#include "common/number_text.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::uint64_t kUserSignatureAddress = 0x100000;
constexpr std::uint64_t kElectricalAddress = 0x110000;
constexpr char kInvalidBitCount[] =
    "An invalid number of bits (not multiple of 8) has been encountered while reading the file.";

using Fuses = std::vector<std::uint8_t>;  // 0 or 1 each

// The run of "0" and "1" at the start of `text`, in which blanks may stand.
void TakeFuses(std::string_view text, Fuses& fuses) {
  for (const char c : text) {
    if (c == ' ' || c == '\t') continue;
    if (c != '0' && c != '1') return;
    fuses.push_back(c == '1');
  }
}

bool EndsField(std::string_view line) {
  return line.find('*') != line.npos;
}

// The first fuse is the least significant bit of the first byte.
bool Pack(SourceFile& file, const Fuses& fuses, std::vector<std::uint8_t>& bytes) {
  if (fuses.size() % 8 != 0) return file.Fail(kInvalidBitCount);
  bytes.assign(fuses.size() / 8, 0);
  for (std::size_t i = 0; i < fuses.size(); ++i)
    bytes[i / 8] = static_cast<std::uint8_t>(bytes[i / 8] | fuses[i] << i % 8);
  return true;
}

// The digits of one line as a binary number, least significant byte first.
bool AppendBinaryNumber(SourceFile& file, std::uint64_t& address, std::string_view digits) {
  Fuses fuses;
  TakeFuses(digits, fuses);
  std::ranges::reverse(fuses);
  std::vector<std::uint8_t> bytes;
  if (!Pack(file, fuses, bytes) || !file.ItemAppendData(address, bytes)) return false;
  address += bytes.size();
  return true;
}

// The text of a field that stands in one line.
std::string_view WithoutEnd(std::string_view field) {
  return field.substr(0, field.find('*'));
}

bool AppendHexNumber(SourceFile& file, std::uint64_t address, std::string_view field) {
  const auto value = HexNumber(WithoutEnd(field));
  return value && *value <= 0xFFFFFFFF ? AppendNumber(file, address, *value, 4) : file.FailRecord();
}

bool ReadUserSignature(SourceFile& file, std::string_view field) {
  std::uint64_t address = kUserSignatureAddress;
  return field.starts_with('H') ? AppendHexNumber(file, address, field.substr(1))
                                : AppendBinaryNumber(file, address, field);
}

bool ReadElectricalField(SourceFile& file, std::string_view field) {
  std::uint64_t address = kElectricalAddress;
  if (field.starts_with('H')) return AppendHexNumber(file, address, field.substr(1));
  while (AppendBinaryNumber(file, address, field)) {
    if (EndsField(field)) return true;
    if (!file.ReadLine(field)) return file.FailRecord();
  }
  return false;
}

// The fuses of an "L" field, from the text after its fuse number to the line with its "*".
bool ReadFuseRows(SourceFile& file, std::string_view text, Fuses& fuses) {
  fuses.clear();
  for (;;) {
    TakeFuses(text, fuses);
    if (EndsField(text)) return true;
    if (!file.ReadLine(text)) return file.FailRecord();
  }
}

// A field begins with its letter at the start of a line and ends with "*".
bool ReadFields(SourceFile& file, bool byteForEachFuse) {
  const std::uint64_t fusesInByte = byteForEachFuse ? 1 : 8;
  std::uint64_t mapSize = 0;  // in bytes of the item
  std::uint8_t unprogrammed = 0;
  std::uint32_t sum = 0;     // of the bytes before rowEnd
  std::uint64_t rowEnd = 0;  // after the last fuse row
  // As a checksum counts them. Rows may stand in any order: going back subtracts.
  const auto gap = [&](std::uint64_t end) {
    return static_cast<std::uint32_t>(unprogrammed * (end - rowEnd));
  };
  Fuses fuses;
  std::vector<std::uint8_t> packed;
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    std::string_view field = line.substr(1);
    switch (line[0]) {
      case 'Q': {
        if (!field.starts_with('F')) break;
        const auto count = DecimalNumber(WithoutEnd(field.substr(1)));
        if (!count) return file.FailRecord();
        mapSize = static_cast<std::uint64_t>(*count);
        if (mapSize % fusesInByte != 0) return file.Fail(kInvalidBitCount);
        mapSize /= fusesInByte;
        break;
      }
      case 'F':
        if (field.starts_with('1')) unprogrammed = byteForEachFuse ? 1 : 0xFF;
        if (!file.ItemAppendFill(0, unprogrammed, mapSize)) return false;
        break;
      case 'L': {
        const std::string_view number = TakeWord(field);
        const auto first = DecimalNumber(WithoutEnd(number));
        if (!first && HexDigit(number.empty() ? ' ' : number[0]) < 10) return file.FailRecord();
        if (!first) break;  // a line of the heading, such as a company's name
        const auto fuse = static_cast<std::uint64_t>(*first);
        if (fuse % fusesInByte != 0)
          return file.Fail(
              "An invalid address (not multiple of 8) has been encountered while reading the "
              "file.");
        const std::uint64_t address = fuse / fusesInByte;
        if (!ReadFuseRows(file, EndsField(number) ? number.substr(number.find('*')) : field, fuses))
          return false;
        if (!byteForEachFuse && !Pack(file, fuses, packed)) return false;
        const Fuses& bytes = byteForEachFuse ? fuses : packed;
        if (!file.ItemAppendData(address, bytes)) return false;
        sum += gap(address);
        for (const std::uint8_t byte : bytes) sum += byte;
        rowEnd = address + bytes.size();
        break;
      }
      case 'C':
        if (!byteForEachFuse &&
            HexNumber(WithoutEnd(field)).value_or(0) != ((sum + gap(mapSize)) & 0xFFFF))
          return file.FailChecksum();
        break;
      case 'E':
        if (!byteForEachFuse && !ReadElectricalField(file, field)) return false;
        break;
      case 'U':
        if (!ReadUserSignature(file, field)) return false;
        break;
    }
  }
  return true;
}

}  // namespace

bool ReadJedecFile(SourceFile& file) {
  return ReadFields(file, false);
}

bool ReadJedecBitFile(SourceFile& file) {
  return ReadFields(file, true);
}

}  // namespace qz
