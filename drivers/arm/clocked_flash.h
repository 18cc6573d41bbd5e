// What the drivers for controllers with a counted flash memory in the first slot share. Those for
// Toshiba, Nations and SiM3 controllers have clock settings too, which a host reaches by name only.
#pragma once

#include <vector>

#include "drivers/arm/clock_settings.h"
#include "drivers/arm/swd_drivers.h"

namespace qz::driver {

inline DriverDefinition CountedFlashDriver(const StructuredSettings& settings,
                                           const StandardControls& controls) {
  DriverDefinition driver = DriverWithMemoryCount(settings, controls);
  const CommandMemory flash{"flash", 0};
  const MemoryStep readChecksum{{"// Reads %s memory (Checksum method)"}, "read -v chks"};
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash"),
      Row("ERASE_FLASH", kEraseThis, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerifyReadout, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
  };
  driver.answers.groups = {
      {.name = "flash", .runs = SlotRuns(0), .description = "FLASH memory", .bitSize = "8"}};
  driver.requirements = {.ruleLength = 79,
                         .slots = 4,
                         .per = RequirementsText::Total,
                         .slotFormat = "%10s:\t\th%08X-h%08X"};
  return driver;
}

inline DriverDefinition ClockedFlashDriver(const StandardControls& controls = SwdControls()) {
  DriverDefinition driver = CountedFlashDriver({}, controls);
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.controls = Join(driver.controls, ClockControls({"12000000", "16000000"}));
  // Their own lines of a plain read have always read by checksum too.
  Find(driver.commands, "READ_FLASH").lines = Find(driver.commands, "READ_FLASH_CHKS").lines;
  driver.answers.anyNameHasRuns = true;
  return driver;
}

}  // namespace qz::driver
