// HAL30xy Hall sensors.
#include "drivers/sensor_analog_led/hal.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"EEPROM_Start", "EEPROM_End"}},
                 {'W', {"iFamily", "DieNumber"}}};
  driver.accept = Ascending({{"EEPROM_Start", "EEPROM_End"}});

  driver.controls = Join(HalControls(kSxL04Drive, kSxL04Frequency, {"10000", "4000"}),
                         {{kCommunication, "overcurrent_pattern", "Overcurrent pattern",
                           OneOf({"simple", "complex"})}});

  const CommandMemory ee{"ee", Between("EEPROM_Start", "EEPROM_End")};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee", true),
      ConnectRow("ee"),
      Row("PROGRAM_EE", {{}, "program"}, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", {{"// Verify EEPROM memory (readout method)"}, "verify -v read"}, ee, "Verify EEPROM memory (Readout method)", true),
      Row("READ_EE", {{}, "read"}, ee, "Read EEPROM memory"),
      {"LOCK", 0, "lock", "-", kEveryGroup, "ee", false, "Lock", {"// Lock", Command("lock")}},
  };
  // clang-format on

  driver.settings = {{"mem0", {Bytes(4, {"EEPROM_Start", "EEPROM_End"})}},
                     {"par0", {Bytes(2, {"iFamily", "DieNumber"})}}};
  driver.answers.groups = {GroupOf(ee, "EEPROM memory", "16")};
  driver.requirements = HalRequirements();
  return driver;
}

}  // namespace qz::driver
