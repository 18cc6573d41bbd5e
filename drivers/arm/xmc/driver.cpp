// XMC1000 controllers on SWD. The boot mode index tells them what to start, and on which pins they
// can be reached.
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = StructuredKeys({"ID", "DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = KeyIs("DrvOP_ID", {0x100});

  StandardControls standard = StructuredControls();
  standard.entryModes = {};
  driver.controls = Join(MakeStandardControls(standard), {StructuredBitrate()});

  const CommandMemory flash{"flash", 0}, bootMode{"bmi", 1};
  const MemoryStep readChecksum{
      {"// Reads %s memory (Checksum method)", kVolatileOut}, "read -v chks", ZeroSource};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      ConnectTestRow("flash", kEveryGroup, "Test Communication with device"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (checksum method)"),
      Row("PROGRAM_BMI", kProgram, bootMode, "Program BMI"),
  };
  // clang-format on

  driver.settings = MakeStructuredSettings({.layout = 0x01020000, .kernel = kKernelAddresses});
  driver.answers = {
      .groups = {{"flash", SlotRuns(0), "FLASH memory"}, {"bmi", SlotRuns(1), "Boot Mode Index"}},
      .runEnd = ";",
      .anyNameHasRuns = true};
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
