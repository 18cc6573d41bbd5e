// TMS320 controllers.
#include "common/text.h"
#include "drivers/infineon_ti/ti.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = TiDriver(
      {{'L', {"FamilyID"}}},
      {.entryModes = {"reset", "hotplug"},
       .entryNotes = "reset: use the XRS line\nhotplug: not use and not drive the XRS line"});

  const CommandMemory flash = LinearMemory("flash", 0), otp = LinearMemory("otp", 1);
  driver.commands =
      Join(driver.commands, {Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory")},
           UsualRows("FLASH", flash, "FLASH memory"),
           {Row("READ_FLASH_CHKS", {{"// Reads back %s memory (checksum method)"}, "read -v chks"},
                flash, "Read FLASH memory (checksum method)")},
           UsualRows("OTP", otp, "OTP memory"));

  const Condition onJtag = [](const Device& device) {
    return EqualsIgnoreCase(device.Text("Protocol2_Name"), "JTAG");
  };
  const std::string base =
      "PPS_ON CONNECT* ERASE_FLASH BLANKCHECK_FLASH PROGRAM_FLASH VERIFY_FLASH_READ";
  driver.commandTables = {
      {Both(onJtag, KeyIs("Mem_N", {2})),
       base + " READ_FLASH BLANKCHECK_OTP PROGRAM_OTP VERIFY_OTP_READ READ_OTP"},
      {onJtag, base + " READ_FLASH"},
      {KeyIs("FamilyID", {3}), base + " READ_FLASH_CHKS"},
      {{}, base}};
  return driver;
}

}  // namespace qz::driver
