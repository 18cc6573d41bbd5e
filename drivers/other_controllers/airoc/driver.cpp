// AIROC radio controllers. An image holds the data and, at an address that no memory has, the
// program that writes them.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  constexpr std::uint32_t kMinidriver = 0x10000000;
  return {
      .keys = {{'L', {"FlashStartAddr", "FlashSize"}}},
      .groups = {},
      .settingsAreKnown = false,
      .requirements = {
          .lines = {{"Buffer Flash:                   %08X-%08X",
                     FirstAndLast("FlashStartAddr", "FlashSize")},
                    {"Minidriver virtual address:     %08X", {kMinidriver}},
                    {""},
                    {"Load the programming file."},
                    {"Load the minidriver file adding the virtual offset h%08X ", {kMinidriver}},
                    {"Then specify in \"Advanced\" tab the mindiriver start address."}}}};
}

}  // namespace qz::driver
