#include "app/core/drivers/programming_commands.h"

#include <algorithm>

#include "common/number_text.h"
#include "common/text.h"

namespace qz {

namespace {

std::uint32_t ReadHex(std::string_view text) {
  if (!text.empty() && ToLower(text.front()) == 'h') text.remove_prefix(1);
  return ReadDigits(text, 16);
}

void ReadArea(MemoryArea& area, const DriverHost& drivers) {
  const auto ask = [&](const char* query) {
    return Need(drivers.ProgCmdGetDeviceInfo(query, area.name), drivers);
  };

  const std::string runs = ask("GET_MEM_AREA_SECTOR_RANGE");
  const auto numbers = Tokens(runs, " ;");
  for (std::size_t i = 0; i + 4 <= numbers.size(); i += 4) {  // the fourth number has no use
    area.runs.push_back({ReadHex(numbers[i]), ReadHex(numbers[i + 1]), ReadHex(numbers[i + 2])});
  }
  if (!area.runs.empty()) area.source = area.runs.front().start;

  const std::string source = ask("GET_MEM_AREA_SOURCE_ADDRESS");
  if (const auto items = Tokens(source, " ;"); !items.empty()) area.source = ReadHex(items[0]);

  const std::string bitSize = ask("GET_MEM_AREA_BITSIZE");
  if (const auto items = Tokens(bitSize, " ;"); !items.empty()) {
    area.bitSize = ReadDigits(items[0], 10);
  }

  const std::string checksum = ask("GET_MEM_AREA_CHECKSUM");
  const auto items = Tokens(checksum, " ;");
  if (items.size() > 0) area.checksumKind = static_cast<std::uint8_t>(ReadDigits(items[0], 10));
  if (items.size() > 1) area.checksumSize = static_cast<std::uint8_t>(ReadDigits(items[1], 10));
  if (items.size() > 2) area.blankValue = ReadHex(items[2]);
}

}  // namespace

std::vector<std::string> CommandNames(const DriverHost& drivers, std::string_view group) {
  constexpr int kMostHiddenInARow = 39;  // more than any driver hides
  std::vector<std::string> names;
  for (int index = 0, hidden = 0; hidden < kMostHiddenInARow; ++index) {
    std::string name = Need(drivers.ProgCmdGetCmdListFromOpGroup(group, index), drivers);
    if (name.empty()) {
      ++hidden;
    } else {
      hidden = 0;
      names.push_back(std::move(name));
    }
  }
  return names;
}

std::optional<CommandTag> GetCommandTag(const DriverHost& drivers, std::string_view command) {
  const std::string answer =
      Need(drivers.ProgCmdGetDeviceInfo("GET_TAG_PROGCMD", command), drivers);
  const auto fields = Tokens(answer, ";");
  if (fields.empty()) return std::nullopt;
  const bool byDriver = fields[0].front() == '0';
  if (fields.size() >= 4) {
    return CommandTag{byDriver, std::string(fields[1]), std::string(fields[2]),
                      std::string(fields[3])};
  }
  if (byDriver) return CommandTag{.byDriver = true};
  return std::nullopt;
}

std::string DriverLines(const DriverHost& drivers, std::string_view command) {
  return Need(drivers.ProgCmdGetDeviceInfo("EXE_TAG_PROGCMD", command), drivers);
}

MemoryAreas ExpandMemoryAreas(const DriverHost& drivers) {
  MemoryAreas areas;
  const std::string names = Need(drivers.ProgCmdGetDeviceInfo("GET_MEM_AREA_NAME", ""), drivers);
  for (const std::string_view name : Tokens(names, ";")) {
    MemoryArea& area = areas.emplace_back();
    area.name = name;
    ReadArea(area, drivers);
    area.ResetSteps();
  }
  if (areas.empty()) return areas;

  for (const std::string& command : CommandNames(drivers)) {
    const auto tag = GetCommandTag(drivers, command);
    if (!tag) continue;
    const auto step = StepFromKeyword(tag->keyword);
    MemoryArea* area = FindMemoryArea(areas, tag->memoryGroup);
    if (step && area) area->Step(*step).hasCommand = true;
  }
  return areas;
}

void UpdateMemoryAreas(MemoryAreas& areas, const DriverHost& drivers) {
  MemoryAreas fresh = ExpandMemoryAreas(drivers);
  for (MemoryArea& area : fresh) {
    const MemoryArea* old = FindMemoryArea(areas, area.name);
    if (!old || !area.SameMemory(*old)) continue;
    area.name = old->name;  // in the letter case of the project file
    for (const AreaStep step : kAreaSteps) area.Step(step).TakeSettings(old->Step(step));
  }
  areas = std::move(fresh);
}

}  // namespace qz
