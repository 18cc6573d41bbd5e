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

// The fields of a file: a letter, then text up to a "*", in one line or in several.
class JedecFields {
 public:
  // Skips the heading, which may hold anything and isn't always closed by a "*": the fields begin
  // with the first "Q", or with any other one at the start of the file or behind a "*".
  explicit JedecFields(SourceFile& file) : file_(file) {
    for (bool anyField = true; FindText() && !StartsFields(anyField); anyField = ended_) Line();
  }

  // The letter of the next field; 0 behind the last one.
  char Next() {
    if (!FindText() || rest_[0] == kEndOfText) return 0;
    const char letter = rest_[0];
    rest_.remove_prefix(1);
    ended_ = false;
    return letter;
  }

  // What the current line still has of the field.
  std::string_view Line() {
    const std::size_t end = std::min(rest_.find('*'), rest_.size());
    const std::string_view text = rest_.substr(0, end);
    ended_ = end < rest_.size();
    rest_.remove_prefix(end);
    return text;
  }

  // Takes the field's next line; false behind its "*" and, as an error, at the end of the file.
  bool NextLine(std::string_view& text) {
    if (ended_) return false;
    if (!NextLine()) return file_.FailRecord();
    text = Line();
    return true;
  }

  void Skip() {
    while (!ended_) {
      Line();
      if (!ended_ && !NextLine()) return;
    }
  }

 private:
  static constexpr char kEndOfText = '\x03';  // only a checksum of the transmission follows

  bool NextLine() { return file_.ReadLine(rest_); }

  bool FindText() {
    do {
      rest_.remove_prefix(std::min(rest_.find_first_not_of("* \t\x02"), rest_.size()));
    } while (rest_.empty() && NextLine());
    return !rest_.empty();
  }

  bool StartsFields(bool anyField) const {
    const auto isNumber = [](std::string_view value) {
      return !value.empty() && (HexDigit(value[0]) < 10 || value[0] == 'H');
    };
    const std::string_view field = Trim(rest_.substr(0, rest_.find('*')));
    if (field.starts_with("QF") || field.starts_with("QP")) return isNumber(field.substr(2));
    switch (anyField && !field.empty() ? field[0] : 0) {
      case 'F':
      case 'G':
        return field.size() == 2 && isNumber(field.substr(1));
      case 'L':
      case 'E':
      case 'U':
        return isNumber(field.substr(1));
      case 'N':
        return field.size() == 1 || field[1] == ' ';
    }
    return false;
  }

  SourceFile& file_;
  std::string_view rest_;  // of the current line
  bool ended_ = false;
};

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

bool AppendHexNumber(SourceFile& file, std::uint64_t address, std::string_view field) {
  const auto value = HexNumber(field);
  return value && *value <= 0xFFFFFFFF ? AppendNumber(file, address, *value, 4) : file.FailRecord();
}

bool ReadUserSignature(SourceFile& file, std::string_view field) {
  std::uint64_t address = kUserSignatureAddress;
  return field.starts_with('H') ? AppendHexNumber(file, address, field.substr(1))
                                : AppendBinaryNumber(file, address, field);
}

bool ReadElectricalField(SourceFile& file, JedecFields& fields) {
  std::uint64_t address = kElectricalAddress;
  std::string_view text = fields.Line();
  if (text.starts_with('H')) return AppendHexNumber(file, address, text.substr(1));
  do {
    if (!AppendBinaryNumber(file, address, text)) return false;
  } while (fields.NextLine(text));
  return file.Error().empty();
}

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
  JedecFields fields(file);
  while (const char letter = fields.Next()) {
    switch (letter) {
      case 'Q': {
        const std::string_view text = fields.Line();
        if (!text.starts_with('F')) break;
        const auto count = DecimalNumber(text.substr(1));
        if (!count) return file.FailRecord();
        mapSize = static_cast<std::uint64_t>(*count);
        if (mapSize % fusesInByte != 0) return file.Fail(kInvalidBitCount);
        mapSize /= fusesInByte;
        break;
      }
      case 'F': {
        const std::string_view value = Trim(fields.Line());
        if (!value.empty() && value[0] >= 'A') break;  // a remark: it must not cover the fuses
        if (value.starts_with('1')) unprogrammed = byteForEachFuse ? 1 : 0xFF;
        if (!file.ItemAppendFill(0, unprogrammed, mapSize)) return false;
        break;
      }
      case 'L': {
        std::string_view text = fields.Line();
        const std::string_view number = TakeWord(text);
        const auto first = DecimalNumber(number);
        if (!first) return file.FailRecord();
        const auto fuse = static_cast<std::uint64_t>(*first);
        if (fuse % fusesInByte != 0)
          return file.Fail(
              "An invalid address (not multiple of 8) has been encountered while reading the "
              "file.");
        const std::uint64_t address = fuse / fusesInByte;
        fuses.clear();
        do {
          TakeFuses(text, fuses);
        } while (fields.NextLine(text));
        if (!byteForEachFuse && !Pack(file, fuses, packed)) return false;
        const Fuses& bytes = byteForEachFuse ? fuses : packed;
        if (!file.ItemAppendData(address, bytes)) return false;
        sum += gap(address);
        for (const std::uint8_t byte : bytes) sum += byte;
        rowEnd = address + bytes.size();
        break;
      }
      case 'C':
        if (const auto checksum = HexNumber(fields.Line());
            !byteForEachFuse && checksum.value_or(0) != ((sum + gap(mapSize)) & 0xFFFF))
          return file.FailChecksum();
        break;
      case 'E':
        if (byteForEachFuse) {
          fields.Skip();
        } else if (!ReadElectricalField(file, fields)) {
          return false;
        }
        break;
      case 'U':
        if (!ReadUserSignature(file, fields.Line())) return false;
        break;
      case 'G':
        fields.Line();
        break;
      default:
        if (letter >= 'A' && letter <= 'Z') {
          fields.Skip();
        } else {
          fields.Line();  // a remark, that may have no end of its own
        }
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
