// What the drivers for PIC controllers share: ICSP, and memories that only some devices have.
#pragma once

#include <string>

#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

// A memory with the keys "eedata_start" and "eedata_end" has the name "eedata" here.
inline Keys PicMemoryKeys(const std::vector<std::string>& memories) {
  Keys keys;
  for (const std::string& memory : memories) {
    keys.names.insert(keys.names.end(), {memory + "_start", memory + "_end"});
  }
  return keys;
}

inline Condition HasRange(const std::string& memory) {
  return [=](const Device& device) { return device[memory + "_start"] != device[memory + "_end"]; };
}

// A memory may be a single word, but not at address 0.
inline Condition HasWords(const std::string& memory) {
  return [=](const Device& device) {
    return HasRange(memory)(device) || device[memory + "_start"] != 0;
  };
}

inline CommandMemory PicMemory(const char* word, const std::string& memory) {
  return {word, Between(memory + "_start", memory + "_end")};
}

inline const CommandMemory kPicFlash{"flash", kUnknownRanges};

inline std::vector<CommandRow> UserIdRows(const Condition& when) {
  return UsualRows("ID", PicMemory("id", "userid"), "User ID", when);
}

inline std::vector<CommandRow> EepromRows(const Condition& when = HasRange("eedata")) {
  return UsualRows("EE", PicMemory("ee", "eedata"), "EEPROM memory", when);
}

inline CommandRow EraseChipRow(Condition when = {}) {
  CommandRow row = EraseAllRow("flash", "Unprotect and Erase FLASH memory", false);
  row.when = std::move(when);
  return row;
}

inline DriverDefinition PicDriver(const std::vector<Keys>& keys, StandardControls controls,
                                  const Choices& bitrates, const Text& bitrate) {
  controls.resetDrive = false;
  controls.clockMin = 100000;
  controls.protocols = {"ICSP"};
  DriverDefinition driver = IncompleteDriver(keys, controls);
  InsertAfter(driver.controls, "protocol", BitrateList(bitrates, bitrate, "Bitrate (Hz)"));
  return driver;
}

}  // namespace qz::driver
