// MLX90411 fan drivers with an EEPROM on I2C.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"EE_StartAddr", "EE_Size", "MaxBitrate"}},
                 {'B', {"ControlCode", "iFamily"}}};

  driver.controls =
      MakeI2cControls({.ppsDefault = "12000", .ppsUpTime = "50"}, {"400000", "200000", "150000"});

  const CommandMemory ee{"ee", OneRange("EE_StartAddr", "EE_Size")};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee", true),
      ConnectRow("ee"),
      Row("PROGRAM_EE", kPlainProgram, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", kPlainVerify, ee, "Verify EEPROM memory (readout method)", true),
      Row("READ_EE", {{"// Reads back memory (binary format)"}, "read"}, ee, "Read EEPROM memory"),
      // The host knows the option by another name.
      Row("READ_EE_CHKS", {{kVolatileComment, kVolatileOut, "// Reads back checksum memory"}, "read -v crc", WithSource, "chks"}, ee, "Read EEPROM memory (checksum method)"),
  };
  // clang-format on

  driver.settings = {
      {"map", {Bytes(4, {"EE_StartAddr", "EE_Size"}), Bytes(1, {"ControlCode", "iFamily"})}}};
  driver.answers = {.groups = {GroupOf(ee, {}, "8")}, .runEnd = ";", .anyNameHasRuns = true};
  driver.requirements.lines = {{"Device Memory (8-bit addr):             %08X-%08X",
                                FirstAndLast("EE_StartAddr", "EE_Size")}};
  return driver;
}

}  // namespace qz::driver
