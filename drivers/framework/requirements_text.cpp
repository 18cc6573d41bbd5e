#include "drivers/framework/requirements_text.h"

#include "common/format.h"
#include "common/text.h"

namespace qz::driver {
namespace {

std::vector<SectorRange> RangesOf(const std::vector<SectorRun>& runs) {
  std::vector<SectorRange> ranges;
  for (const SectorRun& run : runs) {
    ranges.push_back({run.start, run.start, run.start + run.blocks * run.blockSize - 1});
  }
  return ranges;
}

// First and last addresses that a memory is listed with.
std::vector<SectorRange> ListedRanges(const RequirementsText& text, std::size_t slot,
                                      const Device& device) {
  if (slot < text.runs.size()) return RangesOf(text.runs[slot](device));
  if (text.per == RequirementsText::Run) return RangesOf(SlotRuns(slot)(device));
  if (text.per == RequirementsText::Total) return RangesOf(SlotTotal(slot)(device));
  std::vector<SectorRange> blocks = Blocks(device.Slot(slot).Target());
  if (text.per == RequirementsText::WholeArea && !blocks.empty()) {
    return {{blocks.front().start, blocks.front().start, blocks.back().end}};
  }
  return blocks;
}

// Puts the numbers in place of the "%08X" of a format, one after the other.
std::string Fill(std::string format, const std::vector<Value>& values, const Device& device) {
  std::size_t position = 0;
  for (const Value& value : values) {
    const std::size_t start = format.find('%', position);
    const std::size_t end = format.find('X', start);
    if (start == std::string::npos || end == std::string::npos) break;
    const std::string placeholder = format.substr(start, end - start + 1);
    const std::string number = Format(placeholder.c_str(), value(device));
    format.replace(start, placeholder.size(), number);
    position = start + number.size();
  }
  return format;
}

}  // namespace

std::vector<Value> FirstAndLast(Value start, Value size) {
  return {start, [=](const Device& device) { return start(device) + size(device) - 1; }};
}

std::string BuildMemoryInfoText(const RequirementsText& text, const Device& device) {
  if (!text.IsGiven()) return {};
  if (text.build) return text.build(device);
  const std::string rule = Repeat(text.ruleCharacter, text.ruleLength);
  std::vector<std::string> lines = {Format(text.title, device.Text("DeviceCode"))};
  if (text.ruleLength > 0) lines.push_back(rule);
  for (std::size_t slot = text.firstSlot; slot < text.firstSlot + text.slots; ++slot) {
    const Memory& memory = device.Slot(slot);
    for (const SectorRange& range : ListedRanges(text, slot, device)) {
      lines.push_back(Format(text.slotFormat, ToUpper(memory.name), range.start, range.end));
    }
  }
  for (const RequirementsLine& line : text.lines) {
    if (Holds(line.when, device)) lines.push_back(Fill(line.format, line.values, device));
  }
  if (text.closingRule) lines.push_back(rule);
  std::string joined;
  for (const std::string& line : lines) joined += line + "\r\n";
  if (!text.lastLineEnds) joined.resize(joined.size() - 2);
  return joined;
}

}  // namespace qz::driver
