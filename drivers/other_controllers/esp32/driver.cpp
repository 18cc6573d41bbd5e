// ESP32 radio controllers on their serial interface.
#include "drivers/other_controllers/one_value.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver({{'L', {"Flash_Start", "Flash_End"}}},
                                             {.resetTimes = false,
                                              .resetDrive = false,
                                              .clockDriveCaption = kSxL04Drive,
                                              .clockFrequencyCaption = kSxL04Frequency,
                                              .clockMin = 100000,
                                              .protocols = {"uart"}});
  driver.controls =
      Join(driver.controls,
           {BitrateList({"4000000", "2000000", "1500000", "921600", "420800", "115200", "9600"},
                        "2000000"),
            OneValue("deflate_compression", "disable")});

  const CommandMemory flash{"flash", Between("Flash_Start", "Flash_End")};
  const MemoryStep verifyDigest{{"// Verifies %s memory (MD5 method)"}, "verify -v md5"};
  driver.commands =
      Join(driver.commands,
           {Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory"),
            Row("VERIFY_FLASH_MD5", verifyDigest, flash, "Verify FLASH memory (MD5 method)"),
            Row("READ_FLASH", kRead, flash, "Read FLASH memory")});
  driver.answers = {.groups = {GroupOf(flash)}, .commandLines = false};
  driver.requirements.lines = {
      {"Device Flash (8-bit addr):              %08X-%08X", {"Flash_Start", "Flash_End"}}};
  return driver;
}

}  // namespace qz::driver
