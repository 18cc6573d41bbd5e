// HAL37xy and HAR37xy Hall sensors.
#include "drivers/sensor_analog_led/hal.h"

namespace qz::driver {
namespace {

// The signal path and the set points. The image has them at fixed words.
std::vector<SectorRange> Eeprom(const Device& device) {
  return {{0, device["EEPROM_1_Start"], device["EEPROM_1_End"]},
          {0x100, device["EEPROM_2_Start"], device["EEPROM_2_End"]}};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"EEPROM_1_Start", "EEPROM_1_End", "EEPROM_2_Start", "EEPROM_2_End"}},
                 {'L', {"NVRAM_Start", "NVRAM_End"}}};
  driver.accept = Ascending({{"EEPROM_1_Start", "EEPROM_1_End"},
                             {"EEPROM_2_Start", "EEPROM_2_End"},
                             {"NVRAM_Start", "NVRAM_End"}});

  driver.controls = HalControls("Clock I/O drive mode", "Clock I/O frequency (Hz)",
                                {"auto", "1000", "4000"}, "6000");

  const CommandMemory ee{"ee", Eeprom},
      nvram{"nvram", OneRange(0xF0, "NVRAM_Start", Length("NVRAM_Start", "NVRAM_End"))};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee"),
      ConnectRow("ee"),
      Row("PROGRAM_EE", {{"// Programs EEPROM memory"}, "program"}, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", {{"// Verifies EEPROM memory (readout method)"}, "verify -v read"}, ee, "Verify EEPROM memory (Readout method)", true),
      Row("READ_EE", {{"// Reads back EEPROM memory"}, "read"}, ee, "Read EEPROM memory"),
      Row("PROGRAM_NVRAM", {{"// Programs NVRAM memory"}, "program"}, nvram, "Program NVRAM memory", true),
      Row("VERIFY_NVRAM_READ", {{"// Verifies NVRAM memory (readout method)"}, "verify -v read"}, nvram, "Verify NVRAM memory (Readout method)", true),
      Row("READ_NVRAM", {{"// Reads back NVRAM memory"}, "read"}, nvram, "Read NVRAM memory"),
      {"IS_PROTECTED", 0, "protect", "-", kEveryGroup, "ee", false, "Verify locking of the device",
       {"// Verify locking of the device", Command("is_locked")}},
  };
  // clang-format on

  driver.settings = {{"mem0",
                      {Bytes(4, {"EEPROM_1_Start", "EEPROM_1_End", "EEPROM_2_Start", "EEPROM_2_End",
                                 "NVRAM_Start", "NVRAM_End"})}}};
  driver.answers = {.groups = {GroupOf(ee, "EEPROM", "16"), GroupOf(nvram, "NVRAM register", "16")},
                    .lastRunEnd = ""};
  driver.requirements.lines = {
      {"Device EEPROM SIGNAL PATH (16-bit addr):   %08X-%08X", {"EEPROM_1_Start", "EEPROM_1_End"}},
      {"Device EEPROM SETPOINTS (16-bit addr):     %08X-%08X", {"EEPROM_2_Start", "EEPROM_2_End"}},
      {"Device NVRAM (16-bit addr):                %08X-%08X", {"NVRAM_Start", "NVRAM_End"}}};
  return driver;
}

}  // namespace qz::driver
