#include <vector>

#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

// "@" and an address, lines of data, "q" at the end. "#" and a number of bits sets the width of the
// data words, and of what addresses count.
bool ReadTiTextFile(SourceFile& file) {
  std::vector<std::uint8_t> data;
  std::uint64_t address = 0;
  std::uint64_t width = 8;
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    std::string_view word = TakeWord(line);
    if (word.empty()) return file.FailRecord();
    switch (word[0]) {
      case '@': {
        const auto number = LeadingHexNumber(word.substr(1));
        if (!number) return file.FailRecord();
        address = *number * (width / 8);
        continue;
      }
      case '#':
        width = static_cast<std::uint32_t>(DecimalNumber(word.substr(1)).value_or(0));
        continue;
      case 'q':
        return true;
    }
    const bool knownWidth = width == 8 || width == 16 || width == 32;
    data.clear();
    for (; !word.empty(); word = TakeWord(line)) {
      const auto value = LeadingHexNumber(word);
      if (!value) break;
      // Also refused: words in a file without its "#" line.
      if (!knownWidth || *value >> width != 0) return file.FailRecord();
      for (unsigned shift = 0; shift < width; shift += 8)
        data.push_back(static_cast<std::uint8_t>(*value >> shift));
    }
    if (!file.ItemAppendData(address, data)) return false;
    address += data.size();
  }
  return true;
}

}  // namespace qz
