// KF32 controllers.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return {.groups = {}, .settingsAreKnown = false};
}

}  // namespace qz::driver
