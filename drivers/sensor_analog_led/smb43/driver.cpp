// SMB431 and SMB437 sensors: their EEPROM on JTAG.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"EEPROM_Start", "EEPROM_End"}}};
  driver.accept = Ascending({{"EEPROM_Start", "EEPROM_End"}});

  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .clockMin = 100000,
                                               .ppsDefault = "5000",
                                               .protocols = {"jtag"}}),
                         {BitrateList({"1000000", "500000", "125000"})});

  const CommandMemory ee{"ee", OneRange(0, "EEPROM_Start", Length("EEPROM_Start", "EEPROM_End"))};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee"),
      ConnectRow("ee"),
      Row("PROGRAM_EE", {{"// Programs EEPROM memory"}, "program"}, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", {{"// Verifies EEPROM memory (readout method)"}, "verify -v read"}, ee, "Verify EEPROM memory (readout method)", true),
      Row("READ_EE", {{"// Reads back EEPROM memory"}, "read"}, ee, "Read EEPROM memory"),
      {"IS_PROTECTED", 0, "protect", "-", kEveryGroup, "ee", false, "Verify locking of the device", {"// Verify locking of the device", Command("is_locked")}},
  };
  // clang-format on

  driver.settings = {{"mem0", {Bytes(4, {"EEPROM_Start", "EEPROM_End"})}}};
  driver.answers = {.groups = {GroupOf(ee)}, .runEnd = ";"};
  driver.requirements.lines = {{"Device EEPROM:\t%08X-%08X", {"EEPROM_Start", "EEPROM_End"}}};
  return driver;
}

}  // namespace qz::driver
