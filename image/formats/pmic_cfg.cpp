#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

// Lines "ADDR:hh:DATA:hh", after one that names the device.
bool ReadPmicCfgFile(SourceFile& file) {
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    const std::string_view kind = TakeWord(line, ":");
    if (kind == "DEVICE") continue;
    const auto address = HexNumber(TakeWord(line, ":"));
    const std::string_view data = TakeWord(line, ":");
    const auto value = HexNumber(WithoutComment(TakeWord(line, ":")));
    if (kind != "ADDR" || !address || data != "DATA" || !value) return file.FailRecord();
    if (!AppendNumber(file, *address, *value, 1)) return false;
  }
  return true;
}

}  // namespace qz
