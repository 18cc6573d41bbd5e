// PF0100 power management ICs: their one-time programmable registers.
#include "drivers/sensor_analog_led/text_image.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  return TextImageDriver({"h08", "h09", "h0A", "h0B", "h0C", "h0D", "h0E", "h0F"},
                         "For chip programming, an .cfg file is needed,\r\n"
                         "The .cfg data format is text/based and provides a sample mapping\r\n"
                         "to the OTP registers. \r\n"
                         "Line format: ADDR:<address>:DATA:<value> \r\n"
                         "Example: ADDR:A8:DATA:2B // SW1C VOUT\r\n");
}

}  // namespace qz::driver
