#include <vector>

#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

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
    for (std::string_view word; !(word = TakeWord(line)).empty();) {
      if (const auto value = LeadingHexNumber(word)) {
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
