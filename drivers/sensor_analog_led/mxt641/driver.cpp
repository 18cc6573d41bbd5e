// ATmxT641T touch controllers: their object table.
#include "drivers/sensor_analog_led/text_image.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver =
      TextImageDriver({"h4A", "h4B"},
                      "For chip programming, an .xcfg file is needed,\r\n"
                      "The .xcfg data format is text/based and provides a sample mapping\r\n"
                      "to the individual object table elements.\r\n");
  driver.keys.push_back({'B', {"ChipAddress"}});
  return driver;
}

}  // namespace qz::driver
