// STM8 controllers on SWIM.
#include "drivers/other_controllers/one_value.h"
#include "drivers/other_controllers/option_bytes.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      IncompleteDriver({{'L',
                         {"FLASH_START_ADDR", "FLASH_END_ADDR", "EEPROM_START_ADDR",
                          "EEPROM_END_ADDR", "OB_START_ADDR", "OB_END_ADDR"}}},
                       {.protocols = {"swim"}});
  driver.controls =
      Join(driver.controls, {OneValue("bit_speed", "high"), OneValue("swim_freq", "default"),
                             OneValue("swim_pullup", "enable")});
  const CommandMemory flash{"flash", Between("FLASH_START_ADDR", "FLASH_END_ADDR")},
      eeprom{"ee", Between("EEPROM_START_ADDR", "EEPROM_END_ADDR")},
      optionBytes{"opb", Between("OB_START_ADDR", "OB_END_ADDR")};
  driver.commands = Join(driver.commands, UsualRows("FLASH", flash, "FLASH memory"),
                         UsualRows("EE", eeprom, "EEPROM memory"), OptionByteRows(optionBytes));
  driver.answers.groups = {GroupOf(flash, "FLASH Memory"), GroupOf(eeprom, "EEPROM Memory"),
                           GroupOf(optionBytes, "Option Bytes")};
  driver.requirements.lines = {
      {"FLASH Memory:              %08X-%08X", {"FLASH_START_ADDR", "FLASH_END_ADDR"}},
      {"EEPROM Memory:             %08X-%08X", {"EEPROM_START_ADDR", "EEPROM_END_ADDR"}},
      {"Option Bytes:              %08X-%08X", {"OB_START_ADDR", "OB_END_ADDR"}}};
  return driver;
}

}  // namespace qz::driver
