// What the drivers for controllers of smaller makers share, which have little more to program than
// one flash memory.
#pragma once

#include <string>
#include <vector>

#include "drivers/arm/cortex_m.h"

namespace qz::driver {

inline CommandRow ProtectRow(CommandLines step) {
  return {"PROTECT",
          0,
          "protect",
          "-",
          kEveryGroup,
          "flash",
          false,
          "Protect FLASH memory",
          {"// Protect Flash memory", std::move(step)}};
}

// For Amiccom, LX Semicon and Novosense controllers. Each driver picks its rows with a command
// table.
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

// For indie controllers, and the next ones.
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

// For Nations, SiM3 and Toshiba controllers. They have clock settings too, which a host reaches by
// name only.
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
