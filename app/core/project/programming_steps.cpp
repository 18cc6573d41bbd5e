/*
 * Joins the driver's programming commands with the state of the project's image, and checks and
 * settles the address ranges edited for each memory area. Commands that need an image lose their
 * check mark while the project has none, and their names wait in the project until one is set.
 * FindRangeFault has to pass the edited settings first: AcceptSettings checks nothing itself and
 * turns them into the project's areas.
 */
#include "app/core/project/programming_steps.h"

#include <algorithm>

#include "app/core/drivers/programming_commands.h"
#include "app/core/project/command_lines.h"
#include "comm/core/programmer_link.h"
#include "common/text.h"

namespace qz {

namespace {

// Both ends must lie in the area before their order is compared, so an address outside is reported
// as such even when the range is also reversed. Equal start and end pass.
std::optional<RangeFault> FindFault(const MemoryArea& area, AreaStep step, RangeField start,
                                    RangeField end) {
  if (!area.HasAddresses()) return std::nullopt;  // there is no range to choose
  const AddressRange& range = area.Step(step).range;
  const std::string name = ToUpper(area.name);
  if (!area.Contains(range.start)) {
    return RangeFault{0, start, " " + name + " Start Address: Out of device memory range"};
  }
  if (!area.Contains(range.end)) {
    return RangeFault{0, end, " " + name + " End Address: Out of device memory range"};
  }
  if (range.end < range.start) {
    return RangeFault{0, end, " " + name + ": Start Address must be lower then End Address"};
  }
  return std::nullopt;
}

// Tests erase, program and read in this order and stops at the first fault. With individual
// sectors the erase range isn't looked at, because the chosen sectors take its place.
std::optional<RangeFault> FindFault(const AreaSettings& settings) {
  const MemoryArea& area = settings.area;
  if (!settings.individualSectors) {
    if (auto fault =
            FindFault(area, AreaStep::Erase, RangeField::EraseStart, RangeField::EraseEnd)) {
      return fault;
    }
  } else if (area.Step(AreaStep::Erase).sectors.empty()) {
    // Without a choice the whole range would be erased.
    return RangeFault{0, RangeField::EraseSectors,
                      " " + ToUpper(area.name) + ": Select at least one sector"};
  }
  if (auto fault =
          FindFault(area, AreaStep::Program, RangeField::ProgramStart, RangeField::ProgramEnd)) {
    return fault;
  }
  if (auto fault = FindFault(area, AreaStep::Read, RangeField::ReadStart, RangeField::ReadEnd)) {
    return fault;
  }
  // An empty name is accepted; one that is given must be usable as a value in a command.
  const std::string& file = area.Step(AreaStep::Read).fileName;
  if (!file.empty() && !IsCommandValue(file)) {
    return RangeFault{0, RangeField::ReadFile, "The filename contains invalid characters."};
  }
  return std::nullopt;
}

}  // namespace

bool CommandChoice::IsRun() const {
  return EqualsIgnoreCase(name, "run");
}

std::vector<CommandChoice> CommandChoices(const Project& project, const DriverHost& drivers) {
  std::vector<std::string> names, withImage;
  try {
    names = CommandNames(drivers);
    withImage = CommandsWithImage(drivers);
  } catch (const DriverError&) {
    return {};  // no project can be saved then, and the save tells why
  }
  std::vector<CommandChoice> choices;
  for (const std::string& name : names) {
    // Without an image such a command stays in the list and is only marked as unavailable.
    const bool needsImage = std::ranges::find(withImage, name) != withImage.end();
    choices.push_back({name, drivers.ProgCmdGetCaption(name).value_or(""),
                       drivers.ProgCmdGetCheck(name).value_or(false),
                       !needsImage || !project.programmerImagePath.empty()});
  }
  return choices;
}

void ChooseCommandsByImage(Project& project, const DriverHost& drivers) {
  if (!project.programmerImagePath.empty()) {
    for (const std::string& name : project.commandsAwaitingImage) {
      drivers.ProgCmdSetCheck(name, true);
    }
    project.commandsAwaitingImage.clear();
    return;
  }
  // Only commands that are checked now are remembered. A second call without an image finds their
  // marks off already, so no name is added twice.
  for (const std::string& name : CommandsWithImage(drivers)) {
    if (!drivers.ProgCmdGetCheck(name).value_or(false)) continue;
    drivers.ProgCmdSetCheck(name, false);
    project.commandsAwaitingImage.push_back(name);
  }
}

std::optional<RangeFault> FindRangeFault(const std::vector<AreaSettings>& settings) {
  for (std::size_t i = 0; i < settings.size(); ++i) {
    if (auto fault = FindFault(settings[i])) {
      // FindFault sees one area alone and leaves the index at 0; a fault in the third area gets 2
      // here.
      fault->area = i;
      return fault;
    }
  }
  return std::nullopt;
}

MemoryAreas AcceptSettings(const std::vector<AreaSettings>& settings) {
  MemoryAreas areas;
  for (const AreaSettings& setting : settings) {
    MemoryArea& area = areas.emplace_back(setting.area);
    area.name = ToUpper(area.name);  // as the settings showed it; the file's tags follow
    // Sectors chosen before the switch to a range would otherwise stay and take precedence over
    // it.
    if (!setting.individualSectors) area.Step(AreaStep::Erase).sectors.clear();
    if (area.Step(AreaStep::Read).fileName == kUnnamedReadFile) {
      area.Step(AreaStep::Read).fileName.clear();
    }
    // Must come after the sectors are settled, or blank check would take over a choice that was
    // just dropped.
    area.Step(AreaStep::BlankCheck).TakeSettings(area.Step(AreaStep::Erase));
    area.Step(AreaStep::Verify).TakeSettings(area.Step(AreaStep::Program));
  }
  return areas;
}

}  // namespace qz
