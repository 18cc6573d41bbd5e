// What the drivers for Toshiba, Nations and SiM3 controllers share: the flash memory in the first
// slot, and the clock settings, which a host reaches by name only.
#pragma once

#include <vector>

#include "drivers/arm/clock_settings.h"
#include "drivers/arm/swd_drivers.h"

namespace qz::driver {

inline std::vector<CommandRow> ClockedFlashRows() {
  const CommandMemory flash{"flash", 0};
  const MemoryStep readChecksum{{"// Reads %s memory (Checksum method)"}, "read -v chks"};
  MemoryStep read = readChecksum;  // the driver's own lines read by checksum here too
  read.option = "-";
  return {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash"),
      Row("ERASE_FLASH", kEraseThis, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerifyReadout, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", read, flash, "Read FLASH memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
  };
}

inline DriverDefinition ClockedFlashDriver(const StandardControls& controls = SwdControls()) {
  DriverDefinition driver = DriverWithMemoryCount(OlderSections, controls);
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.controls = Join(driver.controls, ClockControls({"12000000", "16000000"}));
  driver.commands = ClockedFlashRows();
  driver.answers.groups = {
      {.name = "flash", .runs = SlotRuns(0), .description = "FLASH memory", .bitSize = "8"}};
  driver.answers.anyNameHasRuns = true;
  driver.requirements = {.ruleLength = 79,
                         .slots = 4,
                         .per = RequirementsText::Total,
                         .slotFormat = "%10s:\t\th%08X-h%08X"};
  return driver;
}

}  // namespace qz::driver
