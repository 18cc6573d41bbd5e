// Nations N32L4xx controllers on SWD.
#include "drivers/arm/single_flash.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = ClockedFlashDriver();
  const CommandMemory option{"opt", 1};
  driver.commands = Join(
      driver.commands,
      {Row("PROGRAM_OPTION", kProgram, option, "Program Option bytes"),
       Row("VERIFY_OPTION_READ", kVerifyReadout, option, "Verify Option bytes (Readout method)"),
       Row("READ_OPTION", kRead, option, "Read Option bytes")});
  MoveAfter(driver.commands, "READ_FLASH_CHKS", "READ_OPTION");
  driver.answers.groups.push_back(
      {.name = "opt", .runs = SlotRuns(1), .description = "Option bytes", .bitSize = "8"});
  return driver;
}

}  // namespace qz::driver
