// What the last step of the wizard offers: the driver's commands, and for each memory area the
// ranges that they cover.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/core/drivers/driver_host.h"
#include "app/core/drivers/memory_areas.h"
#include "app/core/project/project.h"

namespace qz {

struct CommandChoice {
  std::string name;
  std::string caption;
  bool checked = false;
  bool available = true;  // false: needs an image file, and the project has none

  bool IsRun() const;
};

// The commands in the driver's order.
std::vector<CommandChoice> CommandChoices(const Project& project, const DriverHost& drivers);

// Without an image, the driver's commands that need one are no longer chosen; when it comes back,
// so does their choice. Throws DriverError.
void ChooseCommandsByImage(Project& project, const DriverHost& drivers);

// The advanced settings of one memory area, as they are edited.
struct AreaSettings {
  MemoryArea area;
  bool individualSectors = false;  // erase the chosen sectors, not the range
};

enum class RangeField {
  EraseSectors,
  EraseStart,
  EraseEnd,
  ProgramStart,
  ProgramEnd,
  ReadStart,
  ReadEnd,
  ReadFile
};

struct RangeFault {
  std::size_t area = 0;
  RangeField field = RangeField::EraseStart;
  std::string message;
};

// The first fault that keeps the settings from being accepted.
std::optional<RangeFault> FindRangeFault(const std::vector<AreaSettings>& settings);

// The project's areas from accepted settings: blank check follows erase, verify follows program.
MemoryAreas AcceptSettings(const std::vector<AreaSettings>& settings);

}  // namespace qz
