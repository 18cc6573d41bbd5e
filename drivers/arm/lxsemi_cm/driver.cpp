// LX Semicon LX61101 on SWD.
#include "drivers/arm/single_flash.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = SingleFlashDriver("Flash memory", SwdControls());
  driver.groups.push_back({"Lock Settings"});
  driver.controls = Join(
      driver.controls, {{"Lock Settings", "lock_password", "Lock Password", Password()},
                        {"Lock Settings", "lock_xLIN", "xLIN Lock", OneOf({"disable", "enable"})}});
  driver.commands.push_back(ProtectRow(Command("protect")));
  driver.commandTables = {{.rows = "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_F* PROGRAM_F* "
                                   "VERIFY_F_READ* READ_F READ_F_CRC PROTECT"}};
  return driver;
}

}  // namespace qz::driver
