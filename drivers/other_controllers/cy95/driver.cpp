// CY95 controllers on their serial interface.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return {.keys = {{'L', {"Flash1_Start", "Flash1_End", "Flash2_Start", "Flash2_End"}}},
          .groups = {},
          .settingsAreKnown = false,
          .requirements = {.lines = {{"Device Flash 1 (8-bit addr):              %08X-%08X",
                                      {"Flash1_Start", "Flash1_End"}},
                                     {"Device Flash 2 (8-bit addr):              %08X-%08X",
                                      {"Flash2_Start", "Flash2_End"}}},
                           .lastLineEnds = false}};
}

}  // namespace qz::driver
