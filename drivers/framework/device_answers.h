// What QZ_DRV_PROG_CMD_GetDeviceInfo answers: the memories that the host can choose, and all that
// it wants to know about them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "drivers/framework/commands.h"
#include "drivers/framework/device.h"
#include "drivers/framework/ranges.h"

namespace qz::driver {

struct MemoryGroup {
  Text name;  // as the command rows write it: "flash"
  RunList runs = {};
  Text description = {};
  Text sourceAddress = {};                           // "h100000"; see HexText
  Text bitSize = {};                                 // "16"
  Text checksum = {};                                // "1 1 FF"
  std::optional<Text> runEnd = {}, lastRunEnd = {};  // not given: those of DeviceAnswers
  Condition when = {};  // whether the device lists it; questions by name are answered anyway
};

struct DeviceAnswers {
  std::vector<MemoryGroup> groups;
  Choices names = {};                   // not given: the names of the listed groups
  Text runEnd = " ";                    // after each run: " ", ";" or ""
  std::optional<Text> lastRunEnd = {};  // after the last one; not given: as after the others
  bool anyNameHasRuns = false;     // an unknown name is answered with the runs of the first group
  bool anyNameHasBitSize = false;  // likewise for the word width
  const char* otherChecksum = "";  // for a group without one of its own, and for unknown names
  bool commandLines = true;        // whether EXE_TAG_PROGCMD is answered
  bool none = false;               // no question at all is answered, the command tags included
};

// A command memory as the host chooses it.
MemoryGroup GroupOf(const CommandMemory& memory, Text description = {}, Text bitSize = {});
// The same, with the address at which an image file holds the memory.
MemoryGroup GroupInImage(const CommandMemory& memory, Text description = {}, Text bitSize = {});
// The names of the used slots 0 to count - 1 as the database spells them.
Choices SlotNames(std::size_t count);
// Where an image file holds the first range; nothing when the device has none.
Text SourceAddress(RangeList ranges);
// A number as "h1F".
Text HexText(Value value);

}  // namespace qz::driver
