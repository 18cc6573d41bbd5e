// indie Semiconductor controllers on SWD.
#include "drivers/arm/single_flash.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  const Condition hasReset = KeyIs("DrvOP_ID", {0x100});
  StandardControls controls = SwdControls();
  controls.ppsDefault = Either(hasReset, Decimal("DevPAR_VddDef"), "12000");
  controls.entryModes = Either(hasReset, {"reset", "hotplug", "por"}, {"hotplug", "por"});
  controls.entryNotes = std::string(kEntryNotes) + "\n";
  DriverDefinition driver = CountedFlashDriver({.eraseTimeout = true}, controls);
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200, 0x300});

  for (const char* name : {"rstup_time", "rstdw_time", "rstio_drive"}) {
    Find(driver.controls, name).when = hasReset;
  }
  driver.groups.push_back({"Advanced options"});
  driver.controls.push_back(SkipEraseIfBlank("Advanced options", OneOf({"disable", "enable"})));

  driver.commandTables = {{{},
                           "PPS_ON* CONNECT* ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
                           "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS"}};
  return driver;
}

}  // namespace qz::driver
