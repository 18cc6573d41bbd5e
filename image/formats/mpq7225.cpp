#include <array>

#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

// A table of seven columns, of which the third holds the register and the sixth its value.
bool ReadMpq7225File(SourceFile& file) {
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    if (line.starts_with("END")) return true;
    std::array<std::string_view, 7> words;
    for (std::string_view& word : words) word = TakeWord(line);
    const auto reg = HexNumber(words[2]);
    const auto value = HexNumber(words[5]);
    if (words.back().empty() || !reg || !value) return file.FailRecord();
    if (!AppendNumber(file, *reg * 2, *value, 2)) return false;
  }
  return true;
}

}  // namespace qz
