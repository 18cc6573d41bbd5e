// Any JTAG device: supplies it, and leaves the commands to the user.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}}};
  driver.controls = Join(MakeStandardControls({.protocols = {"JTAG"}}),
                         {BitrateRange(100000, 20000000, "1000000", "Bitrate (Hz)")});
  driver.commands = {PowerOnRow("flash")};
  return driver;
}

}  // namespace qz::driver
