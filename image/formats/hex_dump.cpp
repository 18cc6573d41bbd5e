#include <algorithm>
#include <array>
#include <vector>

#include "common/number_text.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

// HexDigit of every character, as large files are made of them.
constexpr std::array<std::uint8_t, 256> kDigits = [] {
  std::array<std::uint8_t, 256> digits{};
  for (unsigned c = 0; c < digits.size(); ++c)
    digits[c] = static_cast<std::uint8_t>(HexDigit(static_cast<char>(c)));
  return digits;
}();

// Takes the words of two digits that the line begins with: all of them, in most lines.
void TakeBytes(std::string_view& line, std::vector<std::uint8_t>& data) {
  while (line.size() >= 2 && (line.size() == 2 || line[2] == ' ')) {
    const unsigned high = kDigits[static_cast<std::uint8_t>(line[0])];
    const unsigned low = kDigits[static_cast<std::uint8_t>(line[1])];
    if ((high | low) >= kNoDigit) return;
    data.push_back(static_cast<std::uint8_t>(high << 4 | low));
    line.remove_prefix(std::min<std::size_t>(3, line.size()));
  }
}

// Bytes written in groups, of which only the last one would be taken.
bool IsGroup(std::string_view word, std::uint64_t value) {
  return value > 0xFF ||
         (word.size() > 2 && HexDigit(word[1]) < kNoDigit && HexDigit(word[2]) < kNoDigit);
}

}  // namespace

// Lines of an address and the bytes there. "??" is a byte that only the programmer knows, as our
// own dumps write it: it adds nothing, but keeps its address.
bool ReadHexDumpFile(SourceFile& file) {
  std::vector<std::uint8_t> data;
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    auto address = LeadingHexNumber(TakeWord(line));
    if (!address) return file.FailRecord();
    data.clear();
    for (;;) {
      TakeBytes(line, data);
      const std::string_view word = TakeWord(line);
      if (word.empty()) break;
      if (const auto value = LeadingHexNumber(word)) {
        // Behind the first byte it may be a word of a text column.
        if (data.empty() && IsGroup(word, *value)) return file.FailRecord();
        data.push_back(static_cast<std::uint8_t>(*value));
      } else if (word == "??") {
        if (!file.ItemAppendData(*address, data)) return false;
        *address += data.size() + 1;
        data.clear();
      }
    }
    if (!file.ItemAppendData(*address, data)) return false;
  }
  return true;
}

}  // namespace qz
