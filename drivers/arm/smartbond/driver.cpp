// SmartBond Bluetooth controllers on SWD, each together with the serial flash memory at its pins.
#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

std::vector<Control> OwnControls() {
  const char *converter = "DCDC converter", *memory = "SPI Flash Memory";
  const ValueRule pin = Range(0, 11);
  return {
      {converter,
       "dcdc_voltage",
       "DCDC voltage (mV)",
       OneOf({"0", "2425", "2450", "2475", "2500", "2575", "2600", "2925", "2950", "2975", "3000"}),
       {},
       "Specify the voltage based on the hardware configuration: \n"
       "- Buck or bypass mode: set this value to 0V (the DCDC converter is bypassed) since VBAT "
       "HIGH is powered by an external supply. \n"
       "- Boost mode: VBAT HIGH is supplied by the DCDC converter (typically 2.5V)."},
      {memory, "clk_pin", "CLK pin", pin, "4",
       "Specify the GPIO P0_x pin value corresponding to the CLK signal."},
      {memory, "miso_pin", "MISO pin", pin, "3",
       "Specify the GPIO P0_x pin value corresponding to the MISO signal."},
      {memory, "mosi_pin", "MOSI pin", pin, "0",
       "Specify the GPIO P0_x pin value corresponding to the MOSI signal."},
      {memory, "cs_pin", "CS pin", pin, "1",
       "Specify the GPIO P0_x pin value corresponding to CS signal."}};
}

}  // namespace

DriverDefinition DefineDriver() {
  enum Slot { kOtp, kSpiFlash };
  StandardControls controls = SwdControls(kClockSix);
  controls.entryDefault = "hotplug";
  DriverDefinition driver =
      CortexMDriver({.eraseTimeout = true},
                    {{"OTP", "otp", kOtp, "OTP memory"},
                     {"SPI_FLASH", "spi_flash", kSpiFlash, "SPI FLASH memory"}},
                    Join(ClockControls(), OwnControls()), controls);
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.groups = Join(kStandardGroups, {{"DCDC converter"}, {"SPI Flash Memory"}});

  Find(driver.commands, "RUN").memory = "otp";
  driver.commandTables = {
      {{},
       "PPS_ON CONNECT* BLANKCHECK_OTP* PROGRAM_OTP* VERIFY_OTP_READ* READ_OTP READ_OTP_CRC "
       "ERASE_SPI_FLASH* BLANKCHECK_SPI_FLASH* PROGRAM_SPI_FLASH* VERIFY_SPI_FLASH_READ* "
       "READ_SPI_FLASH READ_SPI_FLASH_CRC RUN"}};
  return driver;
}

}  // namespace qz::driver
