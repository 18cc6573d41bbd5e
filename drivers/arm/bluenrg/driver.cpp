// BlueNRG radio controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  enum Slot { kFlash, kOtp };
  DriverDefinition driver = CortexMDriver(
      {.layout = 0x01020000, .kernel = kKernelAddresses},
      {{"FLASH", "flash", kFlash, "FLASH memory"}, {"OTP", "otp", kOtp, "OTP memory"}}, {});
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200});

  Find(driver.controls, "skip_erase_if_blank") = SkipEraseIfBlank("Advanced");
  driver.controls.push_back(
      {"Advanced", "protection_level", "Protection level", OneOf({"readout", "swd"})});

  MemoryStep readChecksum = kReadChecksum;
  readChecksum.source = ZeroSource;
  CommandRow& test = Find(driver.commands, "CONNECT_TEST");
  test.option = "test";
  test.caption = "Test Communication with device";
  CommandRow& run = Find(driver.commands, "RUN");
  run.caption = "Run user code";
  run.lines = {"// Run the user code", Command("run")};
  // clang-format off
  driver.commands = Join(driver.commands, {
      Row("READ_FLASH_CHKS", readChecksum, {"flash", kFlash}, "Read FLASH memory (checksum method)"),
      Row("READ_OTP_CHKS", readChecksum, {"otp", kOtp}, "Read OTP memory (checksum method)"),
      {"PROTECT", 1, "protect", "-", kEveryGroup, "flash", false, "Enable device protection",
       {"// Enables the device protection.", Command("protect")}, KeyIs("DrvOP_ID", {0x100})},
  });
  // clang-format on
  const Condition hasOtp = SlotIs(kOtp, "OTP");
  for (CommandRow& row : driver.commands) {
    if (row.memory == "otp") row.hostWrites = hasOtp;
  }
  driver.commandTables = {
      {{},
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH BLANKCHECK_OTP PROGRAM_OTP VERIFY_OTP_READ READ_OTP "
       "READ_FLASH_CHKS READ_OTP_CHKS PROTECT RUN"}};

  driver.answers = {
      .groups = {{.name = "flash", .runs = SlotRuns(kFlash), .bitSize = "8"},
                 {.name = "otp", .runs = SlotRuns(kOtp), .bitSize = "8", .when = hasOtp}},
      .anyNameHasRuns = true};
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
