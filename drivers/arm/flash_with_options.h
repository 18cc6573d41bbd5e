// What the drivers for controllers with flash memory, option bytes and, in some devices, OTP memory
// share.
#pragma once

#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

inline DriverDefinition FlashWithOptionsDriver() {
  enum Slot { kFlash, kOption, kOtp };
  DriverDefinition driver =
      CortexMDriver({.eraseTimeout = true},
                    {{"FLASH", "flash", kFlash, "FLASH memory"},
                     {"OPT", "option", kOption, "OPTION memory", "Option Bytes memory"},
                     {"OTP", "otp", kOtp, "OTP memory"}},
                    ClockControls());
  driver.answers.groups.push_back({.name = "data", .description = "Data memory"});
  return driver;
}

inline const Condition kHasOtp = HasInSlot(2, "OTP");

}  // namespace qz::driver
