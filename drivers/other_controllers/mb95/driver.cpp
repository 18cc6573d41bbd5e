// MB95 controllers.
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return IncompleteDriver({}, {.clockDrive = kClockTwo, .protocols = kUnknownChoices});
}

}  // namespace qz::driver
