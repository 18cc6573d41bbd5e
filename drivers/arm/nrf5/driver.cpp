// Nordic nRF5 radio controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  enum Slot { kFlash, kUicr, kFicr, kFourth };
  StandardControls controls = SwdControls(kClockSix);
  controls.entryModes = {"hotplug", "por", "reset"};
  controls.entryNotes = "hotplug: not use and not drive the RESET line";
  DriverDefinition driver =
      CortexMDriver({.layout = 0x01020000, .technologies = 4, .targets = 4, .eraseTimeout = true},
                    {{"FLASH", "flash", kFlash, "FLASH memory"},
                     {"UICR", "uicr", kUicr, "UICR memory"},
                     {"FICR", "ficr", kFicr, "FICR memory"}},
                    {}, controls);
  const Condition hasFourth = Not(SlotIs(kFourth, "-"));
  Find(driver.settings, "mem3tch").when = Find(driver.settings, "mem3tgt").when = hasFourth;

  const CommandMemory flash{"flash", kFlash};
  MemoryStep verifyCrc = kVerifyChecksum;
  verifyCrc.option = "crc";
  const MemoryStep readCrc{{"// Reads back %s memory (crc method)", kVolatileComment, kVolatileOut},
                           "read",
                           WithSource,
                           "crc"};
  Find(driver.commands, "ERASE_ALL").caption = "Erase Chip";
  Find(driver.commands, "VERIFY_FLASH_CHKS") =
      Row("VERIFY_FLASH_CHKS", verifyCrc, flash, "Verify FLASH memory (crc method)");
  Find(driver.commands, "READ_FICR").hostWrites = HasMemory("FICR");
  driver.commands = Join(driver.commands,
                         {Row("READ_FLASH_CHKS", readCrc, flash, "Read FLASH memory (crc method)"),
                          {"IS_PROTECTED",
                           1,
                           "is_protected",
                           "-",
                           kEveryGroup,
                           "flash",
                           false,
                           "Verify Access Port Protection",
                           {"// Check if the device is protected", Command("is_protected")}}});
  driver.commandTables = {
      {KeyIs("DrvOP_ID", {0x100}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH ERASE_UICR BLANKCHECK_UICR PROGRAM_UICR VERIFY_UICR_READ "
       "READ_UICR READ_FICR RUN"},
      {KeyIs("DrvOP_ID", {0x200}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH ERASE_UICR BLANKCHECK_UICR PROGRAM_UICR VERIFY_UICR_READ "
       "READ_UICR READ_FICR RUN IS_PROTECTED"},
      {KeyIs("DrvOP_ID", {0x300, 0x400}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH BLANKCHECK_UICR PROGRAM_UICR VERIFY_UICR_READ READ_UICR "
       "READ_FICR RUN"},
      {KeyIs("DrvOP_ID", {0x500}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* VERIFY_FLASH_CHKS READ_FLASH READ_FLASH_CHKS PROGRAM_UICR "
       "VERIFY_UICR_READ READ_UICR READ_FICR RUN"}};

  driver.answers.anyNameHasRuns = true;
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
