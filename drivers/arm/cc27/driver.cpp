// CC23xx and CC27xx radio controllers on SWD. The larger ones have a hardware security module.
#include "drivers/arm/cortex_m.h"
#include "drivers/arm/debug_controls.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  enum Slot { kFlash, kCcfg, kScfg, kHsm };
  DriverDefinition driver = CortexMDriver({.technologies = 4, .targets = 4},
                                          {{"FLASH", "flash", kFlash, "FLASH memory"},
                                           {"CCFG", "ccfg", kCcfg, "CCFG memory"},
                                           {"SCFG", "scfg", kScfg, "SCFG memory"},
                                           {"HSM", "hsm", kHsm, "HSM memory"}},
                                          DebugAuthorization({"disable"}), StructuredControls());
  driver.accept = KeyIs("DrvOP_ID", {0x100});

  Find(driver.controls, "skip_erase_if_blank").rule = OneOf({"disable"});
  const ValueRule offOrOn = OneOf({"disable", "enable"});
  driver.controls = Join(
      driver.controls,
      {{"Advanced", "skip_prog_ccfg_user_record", "Skip programming of CCFG User record", offOrOn},
       {"Advanced", "overwrite_ccfg_crc", "Overwrite CRC fields in CCFG", offOrOn},
       {"Advanced", "retain_main_sectors", "Retain MAIN sectors specified in existing CCFG",
        offOrOn}});
  driver.controls = Join(driver.controls, ChecksumMethods());

  for (const char* row : {"PPS_ON", "CONNECT", "ERASE_ALL", "RUN"}) {
    Find(driver.commands, row).memory = "mem";
  }
  Find(driver.commands, "CONNECT").operations = kConnectGroup;
  Find(driver.commands, "RUN").lines = {"// Target connection and communication test",
                                        Command("run -d 3000")};
  driver.commands.push_back({"READ_HSMSYSINFO",
                             0,
                             "read",
                             "-",
                             kReadGroup,
                             "hsmsysinfo",
                             false,
                             "Read HSM System Information",
                             {"// Reads back HSM System Information", kVolatileOut,
                              Command("read -m hsmsysinfo -s h0 -t h0 -l h24")}});
  driver.commandTables = {
      {Both(SlotIs(kScfg, "SCFG"), SlotIs(kHsm, "HSM")),
       "PPS_ON CONNECT* ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_CHKS* "
       "BLANKCHECK_CCFG* PROGRAM_CCFG* VERIFY_CCFG_CHKS* PROGRAM_SCFG* VERIFY_SCFG_CHKS* "
       "PROGRAM_HSM READ_FLASH READ_CCFG READ_SCFG READ_HSMSYSINFO RUN"},
      {{},
       "PPS_ON CONNECT* ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_CHKS* "
       "BLANKCHECK_CCFG* PROGRAM_CCFG* VERIFY_CCFG_CHKS* READ_FLASH READ_CCFG RUN"}};

  driver.answers.anyNameHasRuns = true;
  driver.requirements = {
      .ruleLength = 79, .slots = 4, .per = RequirementsText::Run, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
