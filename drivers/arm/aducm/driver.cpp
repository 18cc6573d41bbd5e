// ADuCM330 and ADuCM331 battery sensors on SWD.
#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

// Describes a device with two flash memories. The slot numbers tie the command rows and the answer
// groups to the same memory, so both have to use the enumerators below.
DriverDefinition DefineDriver() {
  enum Slot { kProgramFlash, kDataFlash };
  DriverDefinition driver;
  // DevPAR_CPU_ID is not among the structured keys listed here, so it gets a row of its own; it is
  // also added to the setting parameters further down, and the two additions belong together.
  driver.keys = Join(StructuredKeys({"ID", "DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"}),
                     {{'L', {"DevPAR_CPU_ID"}}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.controls = Join(SwdControlsWithBitrate(StructuredControls()), ClockControls());

  // Five rows share each of these, so the name and the slot of a memory are written only once.
  const CommandMemory program{"program_flash", kProgramFlash}, data{"data_flash", kDataFlash};
  // clang-format off
  driver.commands = {
      PowerOnRow("program_flash"),
      ConnectRow("program_flash"),
      EraseAllRow("program_flash", "Unprotect and Erase all memories"),

      Row("ERASE_PROGRAM_FLASH", kErase, program, "Erase Program FLASH memory"),
      Row("BLANKCHECK_PROGRAM_FLASH", kBlankCheck, program, "Blank Check Program FLASH memory", true),
      Row("PROGRAM_PROGRAM_FLASH", kProgram, program, "Program Program FLASH memory", true),
      Row("VERIFY_PROGRAM_FLASH_READ", kVerifyReadout, program, "Verify Program FLASH memory (Readout method)", true),
      Row("READ_PROGRAM_FLASH", kRead, program, "Read Program FLASH memory"),

      Row("ERASE_DATA_FLASH", kErase, data, "Erase Data FLASH memory"),
      Row("BLANKCHECK_DATA_FLASH", kBlankCheck, data, "Blank Check Data FLASH memory", true),
      Row("PROGRAM_DATA_FLASH", kProgram, data, "Program Data FLASH memory", true),
      Row("VERIFY_DATA_FLASH_READ", kVerifyReadout, data, "Verify Data FLASH memory (Readout method)", true),
      Row("READ_DATA_FLASH", kRead, data, "Read Data FLASH memory"),
  };
  // clang-format on

  StructuredSettings settings{.kernel = kKernelAddresses};
  // This has to come before MakeStructuredSettings, which builds the setting lines from the
  // parameters it is given.
  settings.parameters.push_back("DevPAR_CPU_ID");
  driver.settings = MakeStructuredSettings(settings);
  driver.answers = {.groups = {{"program_flash", SlotRuns(kProgramFlash), "Program FLASH memory"},
                               {"data_flash", SlotRuns(kDataFlash), "Data FLASH memory"}},
                    .names = SlotNames(4),
                    .anyNameHasRuns = true};
  // With this format a slot named FLASH gets five spaces in front, and a range from 0 to 0x1FFFF
  // reads h00000000-h0001FFFF.
  driver.requirements = {.ruleLength = 79,
                         .slots = 4,
                         .per = RequirementsText::Total,
                         .slotFormat = "%10s:\t\th%08X-h%08X",
                         .closingRule = true};
  return driver;
}

}  // namespace qz::driver
