#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

// Lines of a 6-digit word address, a separator and a 4-digit word.
bool ReadXdplAhexFile(SourceFile& file) {
  constexpr std::size_t kLineLength = 11;
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    if (line[0] != '0' || line.size() < kLineLength) return file.FailRecord();
    const auto address = HexNumber(line.substr(0, 6));
    const auto high = HexNumber(line.substr(7, 2)), low = HexNumber(line.substr(9, 2));
    if (!address || !high || !low) return file.FailRecord();
    if (!AppendNumber(file, 2 * *address, *high << 8 | *low, 2)) return false;
  }
  return true;
}

}  // namespace qz
