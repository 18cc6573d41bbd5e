// Zhixin Z20K automotive controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  enum Slot { kFlash, kData, kIfr };
  StandardControls controls = SwdControls(kClockSix);
  controls.entryModes = {"reset", "por", "hotplug"};
  DriverDefinition driver = CortexMDriver({},
                                          {{"FLASH", "flash", kFlash, "FLASH memory"},
                                           {"DATA", "data", kData, "DATA memory"},
                                           {"IFR", "ifr", kIfr, "IFR memory"}},
                                          {}, controls);
  driver.accept = KeyIs("DrvOP_ID", {0x100});

  Find(driver.commands, "CONNECT_TEST").caption = "Test Communication with device";
  Find(driver.commands, "ERASE_ALL") = EraseAllRow("flash", "Unprotect and Erase all memories",
                                                   true, "// Unprotect and Erase all memories");
  // clang-format off
  driver.commands = Join(driver.commands, {
      Row("READ_FLASH_CHKS", kReadChecksum, {"flash", kFlash}, "Read FLASH memory (checksum method)"),
      Row("READ_DATA_CHKS", kReadChecksum, {"data", kData}, "Read DATA memory (checksum method)"),
      Row("READ_IFR_CHKS", kReadChecksum, {"ifr", kIfr}, "Read IFR memory (checksum method)"),
  });
  // clang-format on
  driver.commandTables = {
      {{},
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH ERASE_DATA BLANKCHECK_DATA* PROGRAM_DATA* VERIFY_DATA_READ* "
       "READ_DATA ERASE_IFR BLANKCHECK_IFR PROGRAM_IFR VERIFY_IFR_READ READ_IFR READ_FLASH_CHKS "
       "READ_DATA_CHKS READ_IFR_CHKS"}};

  driver.answers.runEnd = ";";
  driver.answers.anyNameHasRuns = true;
  return driver;
}

}  // namespace qz::driver
