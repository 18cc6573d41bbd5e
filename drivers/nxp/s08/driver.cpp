// HCS08 controllers.
#include "drivers/nxp/s08.h"

namespace qz::driver {
namespace {

// The blocks of a paged memory have gaps between them, so each is a run of its own.
RunList RunsWithoutGaps(SlotId slot) {
  return [slot](const Device& device) {
    std::vector<SectorRun> runs;
    for (const MemorySector& sector : device.Slot(slot).Target().sectors) {
      const bool gaps = sector.spareSize > 0;
      for (std::uint32_t block = 0; block < (gaps ? sector.blocks : 1); ++block) {
        runs.push_back({gaps ? 1 : sector.blocks,
                        sector.start + block * (sector.dataSize + sector.spareSize),
                        sector.dataSize});
      }
    }
    return runs;
  };
}

}  // namespace

DriverDefinition DefineDriver() {
  const std::vector<std::string> registers = {"Reg_SIMID_Value", "Reg_FCNFG_Value",
                                              "Reg_SOPT1_Value", "Reg_PPAGE_Addr"};
  DriverDefinition driver = S08Driver({.registers = {registers.begin(), registers.end()},
                                       .registerKeys = {{'L', registers}},
                                       .entryWithResetPin = "reset_pin",
                                       .eeprom = "eeprom"});

  const CommandMemory flash{"flash", kS08Flash}, eeprom{"eeprom", kS08Eeprom};
  const MemoryStep readChecksum{
      {kVolatileComment, kVolatileOut, "// Reads back %s memory (cheksum method)"},
      "read -v chks",
      ZeroSource};
  const Condition hasEeprom = KeyIs("Mem_N", {3});
  driver.commands = Join(
      driver.commands, {Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (checksum)"),
                        Row("READ_EE_CHKS", readChecksum, eeprom, "Read EEPROM memory (checksum)",
                            false, hasEeprom)});

  driver.answers = {.groups = {{"flash", RunsWithoutGaps(kS08Flash), "FLASH memory"},
                               {.name = "eeprom",
                                .runs = RunsWithoutGaps(kS08Eeprom),
                                .description = "EEPROM memory",
                                .when = hasEeprom}},
                    .anyNameHasRuns = true};
  driver.requirements = {.ruleLength = 79,
                         .slots = 2,
                         .runs = {RunsWithoutGaps(kS08Flash), RunsWithoutGaps(kS08Eeprom)},
                         .closingRule = true};
  return driver;
}

}  // namespace qz::driver
