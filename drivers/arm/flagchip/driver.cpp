// Flagchip FC4150 automotive controllers on SWD.
#include "drivers/arm/swd_drivers.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  enum Slot { kProgramFlash, kDataFlash, kNvr };
  DriverDefinition driver = DriverWithFiveMemories();
  driver.groups.push_back({"Advanced"});
  driver.controls.push_back(SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"})));

  const CommandMemory pflash{"pflash", kProgramFlash}, dflash{"dflash", kDataFlash},
      nvr{"nvr", kNvr};
  const Condition hasData = SlotIs(kDataFlash, "DFLASH");
  const MemoryStep verifyCrc{
      {"// Verifies %s memory (crc method)"}, "verify -v chks", WithSource, "crc"};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_PFLASH", kErase, pflash, "Erase PFLASH memory", true),
      Row("BLANKCHECK_PFLASH", kBlankCheck, pflash, "Blank Check PFLASH memory", true),
      Row("PROGRAM_PFLASH", kProgram, pflash, "Program PFLASH memory", true),
      Row("VERIFY_PFLASH_READ", kVerify, pflash, "Verify PFLASH memory (readout method)", true),
      Row("VERIFY_PFLASH_CRC", verifyCrc, pflash, "Verify PFLASH memory (crc method)"),
      Row("READ_PFLASH", kRead, pflash, "Read PFLASH memory"),
      Row("READ_PFLASH_CRC", kReadCrc, pflash, "Read PFLASH memory (crc method)"),
      Row("ERASE_DFLASH", kErase, dflash, "Erase DFLASH memory", false, hasData),
      Row("BLANKCHECK_DFLASH", kBlankCheck, dflash, "Blank Check DFLASH memory", false, hasData),
      Row("PROGRAM_DFLASH", kProgram, dflash, "Program DFLASH memory", false, hasData),
      Row("VERIFY_DFLASH_READ", kVerify, dflash, "Verify DFLASH memory (readout method)", false, hasData),
      Row("VERIFY_DFLASH_CRC", verifyCrc, dflash, "Verify DFLASH memory (crc method)", false, hasData),
      Row("READ_DFLASH", kRead, dflash, "Read DFLASH memory", false, hasData),
      Row("ERASE_NVR", kErase, nvr, "Erase NVR memory"),
      Row("BLANKCHECK_NVR", kBlankCheck, nvr, "Blank Check NVR memory"),
      Row("PROGRAM_NVR", kProgram, nvr, "Program NVR memory"),
      Row("VERIFY_NVR_READ", kVerify, nvr, "Verify NVR memory (readout method)"),
      Row("READ_NVR", kRead, nvr, "Read NVR memory"),
      RunRow("flash"),
  };
  // clang-format on

  driver.answers.groups = {PlacedMemory("pflash", kProgramFlash, "PFLASH memory"),
                           PlacedMemory("dflash", kDataFlash, "DFLASH memory"),
                           PlacedMemory("nvr", kNvr, "NVR memory")};
  return driver;
}

}  // namespace qz::driver
