// Silicon Labs SiM3 controllers on SWD. A word where the biggest flash memory ends protects the
// flash of every device.
#include "drivers/arm/single_flash.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = ClockedFlashDriver(StructuredControls());
  driver.commands.push_back(ProtectRow(Ranges("program", "lock_word", OneRange(0x3FFFC, 4))));
  driver.requirements.lines = {{" LOCK WORD:\t\th%08X-h%08X", {0x3FFFC, 0x3FFFF}}};
  return driver;
}

}  // namespace qz::driver
