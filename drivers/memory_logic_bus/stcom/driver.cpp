// STCOM controllers on SWD.
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join({{'L', {"ID"}}}, StructuredKeys());
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN, .slotCapacity = 5, .sectorCapacity = 6};
  // Flash and RAM, or a shadow flash between them.
  const Condition hasShadow = KeyIs("Mem_N", {3});
  driver.accept = [hasShadow](Device& device) {
    return hasShadow(device) ? device.Slot(1).name == "SHADOW"
                             : device["Mem_N"] == 2 && device.Slot(0).name == "FLASH";
  };

  driver.groups = Join(kStandardGroups, {{"Advanced Options"}});
  StandardControls options = StructuredControls();
  options.entryDefault = "por";
  driver.controls = Join(
      MakeStandardControls(options),
      {StructuredBitrate(Decimal("DevPAR_SWD_Freq_Def")), SkipEraseIfBlank("Advanced Options")});
  Find(driver.controls, "skip_erase_if_blank").caption = "Blank check before erase";

  const CommandMemory flash{"flash", 0}, shadow{"shadow", 1};
  // clang-format off
  driver.commands = Join({
      PowerOnRow("flash"),
      EraseAllRow("flash", "Unprotect and Chip Erase (Unlock boot mode)", false),
      ConnectRow("flash"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
  }, OnlyFor<CommandRow>(hasShadow, {
      Row("BLANKCHECK_SHADOW", kBlankCheck, shadow, "Blank Check SHADOW memory"),
      Row("PROGRAM_SHADOW", kProgram, shadow, "Program SHADOW memory"),
      Row("VERIFY_SHADOW_READ", kVerify, shadow, "Verify SHADOW memory (Readout method)"),
      Row("READ_SHADOW", kRead, shadow, "Read SHADOW memory"),
  }));
  // clang-format on
  Find(driver.commands, "ERASE_ALL").when = hasShadow;

  StructuredSettings settings{.layout = 0x01020000};
  settings.kernel.pop_back();  // without the size of the data buffer
  driver.settings = MakeStructuredSettings(settings);
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
