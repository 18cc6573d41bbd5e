// HVC motor controllers on SWD. Their reset line is not used.
#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  enum Slot { kFlash, kNvram, kEeprom };
  StandardControls controls = SwdControls(kClockSix);
  controls.resetTimes = controls.resetDrive = false;
  controls.entryModes = {"hotplug", "por"};
  DriverDefinition driver = CortexMDriver({.eraseTimeout = true},
                                          {{"FLASH", "flash", kFlash, "FLASH memory"},
                                           {"NVRAM", "nvram", kNvram, "NVRAM memory"},
                                           {"NVR", "nvr", kNvram, "NVR memory"},
                                           {"EEPROM", "eeprom", kEeprom, "EEPROM memory"}},
                                          ClockControls(), controls);
  const std::string flash =
      "PPS_ON CONNECT* ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* "
      "READ_FLASH ";
  driver.commandTables = {
      {KeyIs("DrvOP_ID", {0x100}), flash + "PROGRAM_NVRAM VERIFY_NVRAM_READ READ_NVRAM RUN"},
      {KeyIs("DrvOP_ID", {0x200}),
       flash + "ERASE_EEPROM* BLANKCHECK_EEPROM* PROGRAM_EEPROM* VERIFY_EEPROM_READ* READ_EEPROM "
               "ERASE_NVR* BLANKCHECK_NVR* PROGRAM_NVR VERIFY_NVR_READ READ_NVR RUN"}};
  return driver;
}

}  // namespace qz::driver
