// What the drivers for controllers with a one-wire background debug interface share.
#pragma once

#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

inline CommandRow EraseEverythingRow() {
  return EraseAllRow("flash", "Unprotect and Erase all memories", true,
                     "// Unprotect and Erase all memories");
}

// The lines for the programming kernel.
inline std::vector<SettingBlock> KernelSettings() {
  const std::vector<std::string> addresses = KernelKeys("PKC");
  return {{"pkca", {Hex({addresses.begin(), addresses.end()})}},
          {"pkc1", {Chars("PKC_Filename", 9)}}};
}

}  // namespace qz::driver
