// Everything that makes up one target driver, as data. A driver's source file implements
// DefineDriver; qz_add_driver (add_driver.cmake) builds its library from that file and its device
// database. What a driver shares with others of its kind stands in profiles.cpp.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drivers/framework/commands.h"
#include "drivers/framework/controls.h"
#include "drivers/framework/device.h"
#include "drivers/framework/device_answers.h"
#include "drivers/framework/device_keys.h"
#include "drivers/framework/requirements_text.h"
#include "drivers/framework/rows.h"
#include "drivers/framework/setting_lines.h"
#include "drivers/framework/signals.h"
#include "drivers/framework/standard_controls.h"

namespace qz::driver {

struct DriverDefinition {
  // Reading a device, in this order. A device that `accept` refuses can't be loaded.
  std::vector<Keys> keys = {};
  MemoryKeys memories = {};
  std::function<bool(Device&)> accept = {};  // may derive further values with Device::Set

  std::vector<ControlGroup> groups = kStandardGroups;
  std::vector<Control> controls = {};

  std::vector<CommandRow> commands = {};
  std::vector<CommandTable> commandTables = {};  // a device without one can't be loaded

  std::vector<SettingBlock> settings = {};
  int settingDigits = 1;         // "h1f" has at least so many digits
  bool settingsAreKnown = true;  // false: projects can't be written yet
  DeviceAnswers answers = {};
  RequirementsText requirements = {};
  SignalRule signals = {};

  // Rare differences.
  bool powerIsOn = false;  // right after loading, as if the project had switched the supply on
  const char* tristateComment = "// Sets ISP lines in tristate";
  const char* powerOffComment = "// Power Supply off";
  Lines firstLines = {};  // notes at the start of the commands
  Value layout = 0, maxSites = 8;
};

// Implemented by each driver; called once, when its first device is loaded.
DriverDefinition DefineDriver();

}  // namespace qz::driver
