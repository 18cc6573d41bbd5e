// The programming commands that the loaded driver offers.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/drivers/driver_host.h"
#include "app/core/drivers/memory_areas.h"

namespace qz {

// How the program writes a command itself: "#prog -o cmd -c <keyword> ...".
struct CommandTag {
  bool byDriver = false;  // the driver writes the lines; the texts below may then be empty
  std::string keyword = {};
  std::string option = {};  // "-": none
  std::string memoryGroup = {};
};

// The command names of an operation group ("PROGRAM", ...; empty: all) in the driver's order. A
// driver answers an empty name for a command that the device lacks, with more commands after it.
// Throws DriverError.
std::vector<std::string> CommandNames(const DriverHost& drivers, std::string_view group = {});

// Nothing when the answer is incomplete; drivers without device information have no tags at all.
// Throws DriverError.
std::optional<CommandTag> GetCommandTag(const DriverHost& drivers, std::string_view command);

// The project lines of a command that the driver writes itself. Throws DriverError.
std::string DriverLines(const DriverHost& drivers, std::string_view command);

// The memory areas of the loaded device, with each step on its whole range; empty when the driver
// describes none and writes all commands itself. Throws DriverError.
MemoryAreas ExpandMemoryAreas(const DriverHost& drivers);

// Reads the areas again after a change of the configuration; what was set for the steps of an
// unchanged area stays. Throws DriverError.
void UpdateMemoryAreas(MemoryAreas& areas, const DriverHost& drivers);

}  // namespace qz
