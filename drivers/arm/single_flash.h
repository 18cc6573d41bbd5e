// What the drivers of the makers with a single device share: all their steps work on one flash
// memory. Each driver picks its rows with a command table.
#pragma once

#include "drivers/arm/swd_drivers.h"

namespace qz::driver {

inline DriverDefinition SingleFlashDriver(const char* description, StandardControls controls) {
  controls.entryNotes = std::string(kEntryNotes) + "\n";
  DriverDefinition driver = DriverWithMemoryCount(NewerSections(), controls);
  Find(driver.controls, "bitrate").initial = "10000000";

  const CommandMemory flash{"flash", 0};
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      EraseAllRow("flash", "Mass Erase"),
      Row("ERASE_F", kEraseThis, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_F", kBlankCheck, flash, "Blank Check FLASH memory"),
      Row("PROGRAM_F", kProgram, flash, "Program FLASH memory"),
      Row("VERIFY_F_READ", kVerifyReadout, flash, "Verify FLASH memory (readout method)"),
      Row("READ_F", kRead, flash, "Read FLASH memory"),
      Row("READ_F_CRC", kReadCrc, flash, "Read FLASH memory (crc method)"),
  };
  driver.answers.groups = {
      {.name = "flash", .runs = SlotRuns(0), .description = description, .bitSize = "8"}};
  driver.answers.anyNameHasRuns = true;
  return driver;
}

}  // namespace qz::driver
