// S32R294 radar processors on JTAG, with a serial flash memory of their own.
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kFuses };

std::vector<Control> Controls() {
  StandardControls standard = StructuredControls({"jtag"}, kClockTwo);
  standard.entryModes = {};
  const Value half = [](const Device& device) { return device["DevPAR_JTAG_Freq_Max"] / 2; };
  return Join(MakeStandardControls(standard),
              {BitrateRange("DevPAR_JTAG_Freq_Min", "DevPAR_JTAG_Freq_Max", Decimal(half)),
               SkipEraseIfBlank("Advanced")});
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys =
      Join(StructuredKeys({"ID", "DrvOP_ID"}, kDeviceIds,
                          {"DevPAR_JTAG_Freq_Entry", "DevPAR_JTAG_Freq_Max", "DevPAR_JTAG_Freq_Min",
                           "DevPAR_JTAG_Freq_Def", "DevPAR_JTAG_INSTR_ACCESS_AUX_TAP_ONCE",
                           "DevPAR_CPU_FREQ_MAX", "C_OSC_ID"}),
           {{'K', {"PKC_Filename"}},
            {'S', {"CORE_NAME", "CORE_ARCHITECTURE_TYPE", "CORE_NEXUS_VERSION"}}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = KeyIs("DrvOP_ID", {0x100});

  driver.groups = Join(kStandardGroups, {{"Advanced"}});
  driver.controls = Controls();

  const CommandMemory flash{"qspi", kFlash}, fuses{"efuse", kFuses};
  MemoryStep read = kRead;  // puts the data at the start of the image, wherever it comes from
  read.source = ZeroSource;
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),

      Row("ERASE_QSPI_FLASH", kErase, flash, "Erase QSPI FLASH memory", true),
      Row("BLANKCHECK_QSPI_FLASH", kBlankCheck, flash, "Blank Check QSPI FLASH memory", true),
      Row("PROGRAM_QSPI_FLASH", kProgram, flash, "Program QSPI FLASH memory", true),
      Row("VERIFY_QSPI_FLASH_READ", kVerify, flash, "Verify QSPI FLASH memory (Readout method)", true),
      Row("READ_QSPI_FLASH", read, flash, "Read QSPI FLASH memory"),

      Row("PROGRAM_EFUSE", kProgram, fuses, "Program EFUSE memory"),
      Row("VERIFY_EFUSE", kVerify, fuses, "Verify EFUSE memory (Readout method)"),
      Row("READ_EFUSE", read, fuses, "Read EFUSE memory"),
  };
  // clang-format on

  driver.settings = MakeStructuredSettings(
      {.operation = {"DrvOP_ID"},
       .parameters = {"DevPAR_VddMin", "DevPAR_VddMax", "DevPAR_VddDef", "DevPAR_JTAG_Freq_Entry",
                      "DevPAR_JTAG_Freq_Max", "DevPAR_JTAG_Freq_Min", "DevPAR_JTAG_Freq_Def",
                      "DevPAR_JTAG_INSTR_ACCESS_AUX_TAP_ONCE"},
       .ramRuns = true});
  InsertAfter(driver.settings, "devpar",
              {"core",
               {Chars("CORE_NAME", 12), Chars("CORE_ARCHITECTURE_TYPE", 8),
                Chars("CORE_NEXUS_VERSION", 4)}});
  driver.answers = {.groups = {{.name = "qspi", .runs = SlotRuns(kFlash)},
                               {.name = "efuse", .runs = SlotRuns(kFuses)}},
                    .anyNameHasRuns = true};
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  driver.signals = {.keyPrefix = "Protocol1_", .startsEmpty = true};
  return driver;
}

}  // namespace qz::driver
