// Novosense NSUC1610 on SWD.
#include "drivers/arm/single_flash.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  StandardControls controls = SwdControls();
  controls.resetTimes = controls.resetDrive = false;
  controls.entryModes = {"hotplug", "por"};
  DriverDefinition driver = SingleFlashDriver("Flash memory", controls);
  driver.commandTables = {{.rows = "PPS_ON* CONNECT* ERASE_F* PROGRAM_F* VERIFY_F_READ* READ_F"}};
  return driver;
}

}  // namespace qz::driver
