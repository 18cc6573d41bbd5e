#include <vector>

#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

// Lines of an address and the bytes there.
bool ReadHexDumpFile(SourceFile& file) {
  std::vector<std::uint8_t> data;
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    const auto address = HexNumber(TakeWord(line));
    if (!address) return file.FailRecord();
    data.clear();
    for (std::string_view word; !(word = TakeWord(line)).empty();)
      if (const auto value = HexNumber(word)) data.push_back(static_cast<std::uint8_t>(*value));
    if (!file.ItemAppendData(*address, data)) return false;
  }
  return true;
}

}  // namespace qz
