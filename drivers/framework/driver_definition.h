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
#include "drivers/framework/device_keys.h"
#include "drivers/framework/memory_groups.h"
#include "drivers/framework/requirements_text.h"
#include "drivers/framework/rows.h"
#include "drivers/framework/setting_lines.h"
#include "drivers/framework/standard_controls.h"

namespace qz::driver {

// What is on a connector line, for drivers that don't have it in their database.
struct Pin {
  std::string line, name, description;
};

// For SignalRule::describe: answers from a list of pins; false when the line isn't in it.
bool DescribePin(const std::vector<Pin>& pins, const std::string& line, std::string& name,
                 std::string& description);

// How QZ_DRV_CNT_GetSignal answers, where it isn't the profile's signalKey.
struct SignalRule {
  Text keyPrefix = {};  // "UART_" or "JTAG_" by protocol, say
  // The line whose key describes a line, where the user can exchange lines.
  std::function<std::string(const Device&, const std::string& line)> wiredAs = {};
  bool startsEmpty = false;  // a line without key has no name, instead of "NC"
  // Answers a line without looking at the database; false: go on as usual.
  std::function<bool(const Device&, const std::string& line, std::string& name,
                     std::string& description)>
      describe = {};
};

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
  DeviceAnswers answers = {};
  RequirementsText requirements = {};
  std::function<std::string(const Device&)> requirementsHook = {};  // a text of another form
  SignalRule signals = {};

  // Rare differences.
  bool powerIsOn = false;  // right after loading, as if the project had switched the supply on
  const char* tristateComment = "// Sets ISP lines in tristate";
  const char* powerOffComment = "// Power Supply off";
  Lines firstLines = {};      // notes at the start of the commands
  std::size_t valueSize = 0;  // longest control value plus zero; 0: the profile's text size
  Value layout = 0, maxSites = 8;
};

// Implemented by each driver; called once, when its first device is loaded.
DriverDefinition DefineDriver();

}  // namespace qz::driver
