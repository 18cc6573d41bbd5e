#include "drivers/framework/memory_groups.h"

#include "common/format.h"

namespace qz::driver {

namespace {

bool IsUsed(const Memory& memory) {
  return !memory.name.empty() && memory.name != "-" && memory.name != "NONE";
}

}  // namespace

Choices SlotNames(std::size_t count) {
  return [count](const Device& device) {
    std::vector<std::string> names;
    for (std::size_t slot = 0; slot < count; ++slot) {
      if (IsUsed(device.Slot(slot))) names.push_back(device.Slot(slot).name);
    }
    return names;
  };
}

std::vector<MemoryGroup> SlotGroups(std::size_t count) {
  std::vector<MemoryGroup> groups;
  for (std::size_t slot = 0; slot < count; ++slot) {
    groups.push_back({.name = [slot](const Device& device) { return device.Slot(slot).name; },
                      .runs = SlotRuns(slot),
                      .when = [slot](const Device& device) { return IsUsed(device.Slot(slot)); }});
  }
  return groups;
}

Text HexText(Value value) {
  return [value](const Device& device) { return Format("h%X", value(device)); };
}

}  // namespace qz::driver
