// The eFuses of S32G3 vehicle network processors on SWD.
#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      CortexMDriver({.eraseTimeout = true}, {{"EFUSE", "efuse", 0, "EFUSE memory"}},
                    ClockControls(), SwdControls());
  driver.groups = kStandardGroups;
  driver.commandTables = {
      {KeyIs("DrvOP_ID", {0x100}), "PPS_ON CONNECT* PROGRAM_EFUSE VERIFY_EFUSE_READ READ_EFUSE"}};
  Find(driver.settings, "pkc1").when = [](const Device& device) {
    return device.Text("PKC_Filename") != "-";
  };
  return driver;
}

}  // namespace qz::driver
