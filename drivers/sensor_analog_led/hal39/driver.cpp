// HAL39xy Hall sensors.
#include "drivers/sensor_analog_led/hal.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"EEPROM_Start", "EEPROM_End", "EXT_EEPROM_Start", "EXT_EEPROM_End"}},
                 {'W', {"iFamily", "DieNumber"}}};
  driver.accept =
      Ascending({{"EEPROM_Start", "EEPROM_End"}, {"EXT_EEPROM_Start", "EXT_EEPROM_End"}});

  driver.controls = HalControls("SxL04 mode", kSxL04Frequency, {"20000", "10000", "4000", "1000"});

  // The image has the extended memory at word h8000.
  constexpr std::uint32_t kExtended = 0x8000;
  const CommandMemory ee{"ee", Between("EEPROM_Start", "EEPROM_End")},
      extended{"ext_ee", OneRange(kExtended, "EXT_EEPROM_Start",
                                  Length("EXT_EEPROM_Start", "EXT_EEPROM_End"))};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee"),
      ConnectRow("ee"),
      Row("PROGRAM_EE", {{}, "program"}, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", {{"// Verify EEPROM memory (readout method)"}, "verify -v read"}, ee, "Verify EEPROM memory (Readout method)", true),
      Row("READ_EE", {{"// Read back EEPROM memory"}, "read"}, ee, "Read EEPROM memory"),
      Row("PROGRAM_EXT_EE", {{"// Programs EXT EEPROM memory"}, "program"}, extended, "Program EXT EEPROM memory", true),
      Row("VERIFY_EXT_EE_READ", {{"// Verify EXT EEPROM memory (readout method)"}, "verify -v read"}, extended, "Verify EXT EEPROM memory (Readout method)", true),
      Row("READ_EXT_EE", {{}, "read"}, extended, "Read EXT EEPROM memory"),
      {"IS_LOCKED", 0, "is_locked", "-", kEveryGroup, "ee", false, "Verify locking of the device",
       {"// Verify locking of the device", Command("is_locked")}},
  };
  // clang-format on

  driver.settings = {
      {"mem0", {Bytes(4, {"EEPROM_Start", "EEPROM_End", "EXT_EEPROM_Start", "EXT_EEPROM_End"})}},
      {"par0", {Bytes(2, {"iFamily", "DieNumber"})}}};
  driver.answers.groups = {GroupOf(ee, "EEPROM", "16"), GroupInImage(extended, "EXT EEPROM", "16")};
  driver.requirements = HalRequirements();
  driver.requirements.lines.push_back(
      {"EXT EEPROM:\t%08X-%08X\t%08X-%08X",
       {"EXT_EEPROM_Start", "EXT_EEPROM_End", 2 * kExtended,
        [](const Device& device) { return 2 * kExtended + 2 * device["EXT_EEPROM_End"] + 1; }}});
  return driver;
}

}  // namespace qz::driver
