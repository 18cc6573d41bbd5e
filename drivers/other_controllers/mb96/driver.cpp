// MB96 controllers on their serial interface.
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver(
      {}, {.clockDrive = kClockTwo, .protocols = {"UART"}, .entryModes = {"reset"}});
  driver.memories = {.slots = MemoryKeys::EverySlot, .areasOnly = true, .slotCapacity = 1};
  const char* operation = "Operation Options";
  driver.groups.push_back({operation});
  driver.controls =
      Join(driver.controls, {BitrateList({"100000", "250000", "500000", "750000", "1000000"}),
                             SkipEraseIfBlank(operation)});
  driver.controls.back().caption = "Blank check before erase";
  driver.commands = Join(driver.commands, UsualRows("FLASH", {"flash", 0}, "FLASH memory"));
  return driver;
}

}  // namespace qz::driver
