// Telink radio controllers.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return {.keys = {{'L', {"FLASH_START_ADDR", "FLASH_END_ADDR"}}},
          .groups = {},
          .settingsAreKnown = false,
          .requirements = {.lines = {{"FLASH Memory:              %08X-%08X",
                                      {"FLASH_START_ADDR", "FLASH_END_ADDR"}}}}};
}

}  // namespace qz::driver
