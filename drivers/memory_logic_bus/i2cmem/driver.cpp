// Dual-interface memories on I2C: a user memory, a system memory for the configuration and, in some
// devices, a password.
#include "drivers/memory_logic_bus/address_pins.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  const Condition hasPassword = KeyIs("PasswSize", {4});

  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"MemorySize", "SysMemorySize"}},
                 {'W', {"PageSize"}},
                 {'B', {"DeviceId", "ChipAddress", "PasswSize"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}}};

  driver.groups = Join(kStandardGroups, {{"Password", {}, hasPassword}});
  driver.controls =
      Join(MakeI2cControls({.ppsUpTime = "10", .ppsDownTime = "10"}, I2cRates("MaxBitrate")),
           AddressPins("Aux pins drive", "Aux pins value"),
           {{"Password", "psw_cur", "Current I2C password", Password()},
            {"Password", "psw_new", "New I2C password", Password()}});

  const CommandMemory ee{"ee", OneRange(0, "MemorySize")},
      system{"sys", OneRange(0x10000, 0, "SysMemorySize")};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee"),
      ConnectRow("ee"),
      Row("ERASE_EE", {{"// Erases memory"}, "erase", NoSource}, ee, "Erase EEPROM memory (optional)"),
      Row("BLANKCHECK_EE", kPlainBlankCheck, ee, "Blank Check EEPROM memory (optional)"),
      Row("PROGRAM_EE", kPlainProgram, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", kPlainVerify, ee, "Verify EEPROM memory (readout method)", true),
      Row("PROGRAM_SYS", {{"// Programs system memory"}, "program"}, system, "Program System memory"),
      Row("VERIFY_SYS_READ", {{"// Verifies system memory"}, "verify -v read"}, system, "Verify System memory"),
      {"PROGRAM_PSW", 1, "chg_psw", "-", kProgramGroup, "sys", false, "Program I2C password", {"// Change Password", Command("chg_psw")}, hasPassword},
      Row("READ_EE", kPlainRead, ee, "Read EEPROM memory"),
      Row("READ_SYS", {{"// Reads back System memory"}, "read"}, system, "Read System memory"),
  };
  // clang-format on

  driver.settings = {{"map",
                      {Bytes(4, {"MemorySize", "SysMemorySize"}), Bytes(2, {"PageSize"}),
                       Bytes(1, {"DeviceId", "ChipAddress", "PasswSize"})}}};
  driver.answers = {.groups = {GroupInImage(ee, "User memory"),
                               GroupInImage(system, "System Configuration memory")},
                    .runEnd = ";"};
  driver.requirements.lines = {
      {"Device EEPROM Memory (8-bit addr):             %08X-%08X", FirstAndLast(0, "MemorySize")},
      {"Device System Memory (8-bit addr):             %08X-%08X",
       FirstAndLast(0, "SysMemorySize")},
      {"Buffer EEPROM Memory (8-bit addr):             %08X-%08X", FirstAndLast(0, "MemorySize")},
      {"Buffer System Memory (8-bit addr):             %08X-%08X",
       FirstAndLast(0x10000, "SysMemorySize")}};
  return driver;
}

}  // namespace qz::driver
