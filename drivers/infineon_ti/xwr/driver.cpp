// xWR radar sensors.
#include "common/text.h"
#include "drivers/infineon_ti/ti.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = TiDriver({}, {.clockDriveCaption = kSxL04Drive,
                                          .clockFrequencyCaption = kSxL04Frequency,
                                          .entryModes = kUnknownChoices});

  const CommandMemory flash = LinearMemory("flash", 0);
  driver.commands = Join(driver.commands, {Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory")},
                         UsualRows("FLASH", flash, "FLASH memory"), {RunRow("flash")});
  driver.commandTables = {
      {[](const Device& device) {
         return !device.Text("Protocol2_Name").empty() &&
                EqualsIgnoreCase(device.Conf("protocol"), device.Text("Protocol2_Name"));
       },
       "PPS_ON CONNECT* ERASE_FLASH BLANKCHECK_FLASH PROGRAM_FLASH VERIFY_FLASH_READ READ_FLASH "
       "RUN"},
      {{}, "PPS_ON CONNECT* ERASE_FLASH PROGRAM_FLASH"}};
  driver.commandsFollowControls = false;

  driver.requirements = {
      .ruleLength = 79, .slots = 1, .per = RequirementsText::Run, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
