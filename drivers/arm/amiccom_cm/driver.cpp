// Amiccom A81C31F810 on SWD.
#include "drivers/arm/single_flash.h"

namespace qz::driver {

// Takes the shared definition for a single flash memory and replaces only its command tables, with
// one unconditional list.
DriverDefinition DefineDriver() {
  DriverDefinition driver = SingleFlashDriver("Flash SPI memory", SwdControls());
  driver.commandTables = {{.rows = "PPS_ON* CONNECT* ERASE_F* BLANKCHECK_F* PROGRAM_F* "
                                   "VERIFY_F_READ* READ_F READ_F_CRC"}};
  return driver;
}

}  // namespace qz::driver
