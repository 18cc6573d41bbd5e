// NXP NCJ29D6 ultra-wideband controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = DriverWithFiveMemories();
  const char* group = "Software Update Host Interface";
  driver.groups.push_back({group});
  driver.controls = Join(
      driver.controls,
      {{group, "hif_executed_from", "Host Interface executed from", OneOf({"flash", "ram"})},
       {group, "swup_mode", "Software Update mode", OneOf({"default", "skip_special_components"})},
       {group, "select_key_store", "Select key store", OneOf({"disable", "enable"})},
       {group, "key_store_addr", "Key store address", Range(0, 0xFFFFFFFF), "h00000000"}});

  const CommandMemory flash{"flash", 0};
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      {"SWUP_HIF",
       1,
       "software_update_hostif",
       "-",
       kEveryGroup,
       "flash",
       false,
       "Software Update Program SWD Host Interface",
       {"// Software Update Program SWD Host Interface", Command("software_update_hostif")}},
      Row("ERASE_FLASH", kEraseThis, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (readout method)", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      RunRow("flash"),
  };
  driver.answers.groups = {PlacedMemory("flash", 0, "FLASH memory")};
  driver.requirements = RequirementsWithSoftwareUpdate();
  return driver;
}

}  // namespace qz::driver
