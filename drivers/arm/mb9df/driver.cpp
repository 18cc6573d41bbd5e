// MB9DF controllers on JTAG.
#include "drivers/arm/jtag.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = JtagDriver();
  driver.keys.push_back({'K', {"PKC_Filename"}});
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200});
  driver.groups = Join(kStandardGroups, {{"Clock Settings", "Target Clock Settings"}});
  driver.controls =
      Join(JtagControls(), {{"Clock Settings", "ext_osc", "External oscillator frequency (Hz)",
                             OneOfOrFirst({"8000000", "16000000"})}});

  driver.commands = JtagFlashRows();
  driver.commandTables = {{.rows = "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* BLANKCHECK_FLASH* "
                                   "PROGRAM_FLASH* VERIFY_FLASH_READ* READ_FLASH RUN"}};
  driver.answers = {.groups = {{.name = "flash", .runs = SlotRuns(0)}}, .anyNameHasRuns = true};
  return driver;
}

}  // namespace qz::driver
