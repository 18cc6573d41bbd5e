// The E524.14 on JTAG. It verifies a memory in two ways, one after the other.
#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"FLASH_Start", "FLASH_End", "EEPROM_Start", "EEPROM_End"}}};
  driver.accept = Ascending({{"FLASH_Start", "FLASH_End"}, {"EEPROM_Start", "EEPROM_End"}});

  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .clockMin = 100000,
                                               .ppsDefault = "12000",
                                               .protocols = {"jtag"}}),
                         {BitrateRange(100000, 7000000, "7000000")});

  const CommandMemory flash{"flash", Between("FLASH_Start", "FLASH_End")},
      ee{"ee", Between("EEPROM_Start", "EEPROM_End")},
      eeChecksum{"ee", OneRange(4, "EEPROM_Start", Length("EEPROM_Start", "EEPROM_End"))};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_FLASH", {{"// Erases FLASH memory"}, "erase", NoSource}, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", {{}, "blankcheck", NoSource}, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", {{"// Programs FLASH memory"}, "program"}, flash, "Program FLASH memory", true),
      {"VERIFY_FLASH_READ", 0, "verify", "read", kVerifyGroup, "flash", true, "Verify FLASH memory (readout method)",
       Join(On({{"// Verifies FLASH memory (verify1 method)"}, "verify -v verify1"}, flash),
            On({{"// Verifies FLASH memory (verify_word_line method)"}, "verify -v verify_wl"}, flash))},
      Row("READ_FLASH", {{"// Reads back FLASH memory"}, "read"}, flash, "Read FLASH memory"),
      {"READ_FLASH_CHKS", 1, "read", "chks", kReadGroup, "flash", false, "Read FLASH memory (checksum method)",
       Join(On({{kVolatileComment, kVolatileOut, "// Reads back Flash memory (checksum method)"}, "read -v chks", ZeroSource}, flash),
            {"// Reset dump.bin file as destination of the programming data", "#data -o set -c out -t file -f \\images\\dump.bin"})},
      Row("ERASE_EE", {{"// Erases EEPROM memory"}, "erase", NoSource}, ee, "Erase EEPROM memory"),
      Row("BLANKCHECK_EE", {{}, "blankcheck", NoSource}, ee, "Blank Check EEPROM memory"),
      Row("PROGRAM_EE", {{"// Programs EEPROM memory"}, "program"}, ee, "Program EEPROM memory"),
      {"VERIFY_EE_READ", 0, "verify", "read", kVerifyGroup, "ee", false, "Verify EEPROM memory (readout method)",
       Join(On({{"// Verifies EEPROM memory (verify0 method)"}, "verify -v verify_ee_0"}, ee),
            On({{"// Verifies EEPROM memory (verify1 method)"}, "verify -v verify_ee_1"}, ee))},
      Row("READ_EE", {{"// Reads back EEPROM memory"}, "read"}, ee, "Read EEPROM memory"),
      {"READ_EE_CHKS", 0, "read", "chks", kReadGroup, "ee", false, "Read EEPROM memory (checksum method)",
       On({{kVolatileComment, kVolatileOut, "// Reads back EEPROM memory (checksum method)"}, "read -v chks"}, eeChecksum)},
  };
  // clang-format on

  driver.settings = {
      {"mem0", {Bytes(4, {"FLASH_Start", "FLASH_End", "EEPROM_Start", "EEPROM_End"})}}};
  driver.answers = {.groups = {GroupOf(flash), GroupOf(ee)}, .runEnd = ";"};
  // Every line begins with a blank, the rule too.
  driver.requirements = {.title = " Quazel! Image File Requirements for %s Device",
                         .ruleLength = 0,
                         .lines = {{" " + Repeat("\u00AF", 96)},
                                   {" Device FLASH:\t%08X-%08X", {"FLASH_Start", "FLASH_End"}},
                                   {" Device EEPROM:\t%08X-%08X", {"EEPROM_Start", "EEPROM_End"}}}};
  return driver;
}

}  // namespace qz::driver
