// What the drivers for Flagchip and Yuntu controllers share: flash memory for the program and, in
// most devices, for data.
#pragma once

#include <string>

#include "drivers/arm/cortex_m.h"

namespace qz::driver {

// `crc` is the way in which a driver has always written the name of its checksum.
inline DriverDefinition ProgramAndDataFlashDriver(const std::string& crc) {
  DriverDefinition driver = DriverWithFiveMemories();
  driver.groups.push_back({"Advanced"});
  driver.controls.push_back(SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"})));

  const CommandMemory pflash{"pflash", 0}, dflash{"dflash", 1};
  const Condition hasData = SlotIs(1, "DFLASH");
  const std::string method = " memory (" + crc + " method)";
  const MemoryStep verifyCrc{{"// Verifies %s" + method}, "verify -v chks", WithSource, "crc"};
  const MemoryStep readCrc{{"// Reads %s" + method}, "read -v crc"};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_PFLASH", kErase, pflash, "Erase PFLASH memory", true),
      Row("BLANKCHECK_PFLASH", kBlankCheck, pflash, "Blank Check PFLASH memory", true),
      Row("PROGRAM_PFLASH", kProgram, pflash, "Program PFLASH memory", true),
      Row("VERIFY_PFLASH_READ", kVerify, pflash, "Verify PFLASH memory (readout method)", true),
      Row("VERIFY_PFLASH_CRC", verifyCrc, pflash, "Verify PFLASH" + method),
      Row("READ_PFLASH", kRead, pflash, "Read PFLASH memory"),
      Row("READ_PFLASH_CRC", readCrc, pflash, "Read PFLASH" + method),
      Row("ERASE_DFLASH", kErase, dflash, "Erase DFLASH memory", false, hasData),
      Row("BLANKCHECK_DFLASH", kBlankCheck, dflash, "Blank Check DFLASH memory", false, hasData),
      Row("PROGRAM_DFLASH", kProgram, dflash, "Program DFLASH memory", false, hasData),
      Row("VERIFY_DFLASH_READ", kVerify, dflash, "Verify DFLASH memory (readout method)", false, hasData),
      Row("VERIFY_DFLASH_CRC", verifyCrc, dflash, "Verify DFLASH" + method, false, hasData),
      Row("READ_DFLASH", kRead, dflash, "Read DFLASH memory", false, hasData),
  };
  // clang-format on
  driver.answers.groups = {PlacedMemory("pflash", 0, "PFLASH memory"),
                           PlacedMemory("dflash", 1, "DFLASH memory")};
  return driver;
}

}  // namespace qz::driver
