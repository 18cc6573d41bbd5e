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
  // The protocol that a project begins with decides; the user's choice changes nothing.
  const Condition startsWithSecond = [](const Device& device) {
    const auto protocols = UsedNames({"Protocol1_Name", "Protocol2_Name"})(device);
    return !protocols.empty() && EqualsIgnoreCase(protocols.front(), device.Text("Protocol2_Name"));
  };
  driver.commandTables = {
      {startsWithSecond,
       "PPS_ON CONNECT* ERASE_FLASH BLANKCHECK_FLASH PROGRAM_FLASH VERIFY_FLASH_READ READ_FLASH "
       "RUN"},
      {{}, "PPS_ON CONNECT* ERASE_FLASH PROGRAM_FLASH"}};

  driver.requirements = {
      .ruleLength = 79, .slots = 1, .per = RequirementsText::Run, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
