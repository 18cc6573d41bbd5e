// LPC55 controllers on SWD.
#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      CortexMDriver({}, {{"FLASH", "flash", 0, "FLASH memory"}}, ClockControls());
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  Find(driver.controls, "skip_erase_if_blank").rule = OneOf({"enable", "disable"});

  driver.commandTables = {{{},
                           "PPS_ON CONNECT* CONNECT_TEST ERASE_FLASH* BLANKCHECK_FLASH* "
                           "PROGRAM_FLASH* VERIFY_FLASH_READ* READ_FLASH RUN"}};
  driver.requirements = {
      .ruleLength = 79, .slots = 4, .per = RequirementsText::Run, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
