// Fremont controllers on their in-system programming interface.
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver(
      {{'S', {"FamilyName"}}},
      {.resetTimes = false, .resetDrive = false, .ppsUpTime = "1", .protocols = {"ISP"}});
  driver.controls.push_back(BitrateList({"5000000", "2500000", "1000000", "500000", "100000"}));
  return driver;
}

}  // namespace qz::driver
