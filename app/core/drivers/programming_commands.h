// The programming commands that the loaded driver offers.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/core/drivers/driver_host.h"
#include "app/core/drivers/memory_areas.h"

namespace qz {

// How the program writes a command itself: "#prog -o cmd -c <keyword> ...".
struct CommandTag {
  bool byDriver = false;  // the driver writes the lines; the texts below may then be empty
  std::string keyword;
  std::string option;  // "-": none
  std::string memoryGroup;

  // "program" and "verify" need an image file.
  bool NeedsImage() const;
};

// All command names in the driver's order. A driver answers an empty name for a command that the
// device lacks, with more commands after it.
std::vector<std::string> CommandNames(const DriverHost& drivers);

// Nothing when the answer is incomplete; drivers without device information have no tags at all.
std::optional<CommandTag> GetCommandTag(const DriverHost& drivers, std::string_view command);

// The memory areas of the loaded device, with each step on its whole range; empty when the driver
// describes none and writes all commands itself.
MemoryAreas ExpandMemoryAreas(const DriverHost& drivers);

// Reads the areas again after a change of the configuration; what was set for the steps of an
// unchanged area stays.
void UpdateMemoryAreas(MemoryAreas& areas, const DriverHost& drivers);

}  // namespace qz
