// RS9116 radio modules.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return {.groups = {}, .settingsAreKnown = false};
}

}  // namespace qz::driver
