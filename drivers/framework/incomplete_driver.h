// For drivers of families of which only a part is known. They write no projects, and their
// databases have no devices; driver_check reports what is missing as soon as one is added.
#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// A list that takes no value yet.
inline const Choices kUnknownChoices = [](const Device&) { return std::vector<std::string>(); };

// Commands that need these addresses fail: without them they would seem to do their work.
inline const RangeList kUnknownRanges = [](const Device& device) -> std::vector<SectorRange> {
  throw std::runtime_error(device.Text("DeviceCode") + ": The memory addresses are not known");
};

// An edit field whose limits or a command whose size would have to be guessed.
inline const Value kUnknownNumber = [](const Device& device) -> std::uint32_t {
  throw std::runtime_error(device.Text("DeviceCode") + ": This value of the device is not known");
};

// BLANKCHECK_EE, PROGRAM_EE, VERIFY_EE_READ and READ_EE; `noun` is in their captions.
inline std::vector<CommandRow> UsualRows(const std::string& suffix, const CommandMemory& memory,
                                         const std::string& noun, const Condition& when = {}) {
  return {Row("BLANKCHECK_" + suffix, kBlankCheck, memory, "Blank Check " + noun, false, when),
          Row("PROGRAM_" + suffix, kProgram, memory, "Program " + noun, false, when),
          Row("VERIFY_" + suffix + "_READ", kVerify, memory, "Verify " + noun + " (readout method)",
              false, when),
          Row("READ_" + suffix, kRead, memory, "Read " + noun, false, when)};
}

// A driver that can switch the supply on and connect.
inline DriverDefinition IncompleteDriver(const std::vector<Keys>& keys,
                                         const StandardControls& controls) {
  DriverDefinition driver;
  driver.keys = Join({{'L', {"VddMin", "VddMax", "VddDef"}}}, keys);
  driver.controls = MakeStandardControls(controls);
  driver.commands = {PowerOnRow("flash"), ConnectRow("flash")};
  driver.settingsAreKnown = false;
  return driver;
}

}  // namespace qz::driver
