// PSoC 6 controllers on SWD.
#include "drivers/arm/psoc.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kAuxiliaryFlash, kSupervisoryFlash, kFuses };

// Without telling the blocks of a run.
RunList WholeRuns(SlotId slot) {
  return [slot](const Device& device) {
    std::vector<SectorRun> runs = SlotRuns(slot)(device);
    for (SectorRun& run : runs) run = {1, run.start, run.blocks * run.blockSize};
    return runs;
  };
}

std::vector<std::string> MemoryNames(const Device& device) {
  return Join(SlotNames(4)(device), {"devid"});
}

}  // namespace

DriverDefinition DefineDriver() {
  StandardControls controls = StructuredControls();
  controls.clockDriveCaption = kSxL04Drive;
  controls.clockFrequencyCaption = kSxL04Frequency;
  controls.entryNotes = kPsocEntryNotes;
  DriverDefinition driver =
      PsocDriver(controls, {.deviceId = {"FamilyID", "IDcodeRangeStart", "IDcodeRangeEnd"},
                            .technologies = 5,
                            .targets = 5,
                            .kernel = kKernelAddresses});
  driver.keys.push_back({'K', {"PKC_Filename"}});

  const Condition hasAuxiliaryFlash = Not(SlotIs(kAuxiliaryFlash, "-"));
  const CommandMemory flash{"flash", kFlash}, auxiliary{"auxflash", kAuxiliaryFlash},
      supervisory{"sflash", kSupervisoryFlash}, fuses{"efuse", kFuses};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      VerifySiliconIdRow("Verify Silicon ID", false),

      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory (Checksum method, optional)"),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (Readout method)", true),
      Row("VERIFY_FLASH_CHKS", kVerifyChecksum, flash, "Verify FLASH memory (Checksum method, optional)"),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),

      Row("PROGRAM_AFLASH", kProgram, auxiliary, "Program AUXFLASH memory", true, hasAuxiliaryFlash),
      Row("VERIFY_AFLASH_READ", kVerify, auxiliary, "Verify AUXFLASH memory (Readout method)", true, hasAuxiliaryFlash),
      Row("READ_AFLASH", kRead, auxiliary, "Read AUXFLASH memory", false, hasAuxiliaryFlash),

      Row("PROGRAM_SFLASH", kProgram, supervisory, "Program SFLASH memory"),
      Row("VERIFY_SFLASH_READ", kVerify, supervisory, "Verify SFLASH memory (Readout method)"),
      Row("READ_SFLASH", kRead, supervisory, "Read SFLASH memory"),

      Row("PROGRAM_EFUSE", kProgram, fuses, "Program eFuse memory"),
      Row("VERIFY_EFUSE", kVerify, fuses, "Verify eFuse memory (Readout method)"),
      Row("READ_EFUSE", kRead, fuses, "Read eFuse memory"),

      Row("READ_FLASH_CHKS", kReadChecksum, flash, "Read FLASH memory (Checksum method)"),
  };

  driver.answers = {
      .groups = {{"flash", SlotTotal(kFlash), "FLASH memory"},
                 {"auxflash", WholeRuns(kAuxiliaryFlash), "AUXFLASH memory"},
                 {"sflash", WholeRuns(kSupervisoryFlash), "Supervisory FLASH memory"},
                 {"efuse", WholeRuns(kFuses), "eFUSE"},
                 {.name = "devid", .runs = OneRun(kSiliconIdInFile, 4), .description = "Silicon ID area", .runEnd = ";"},
                 {.name = "chks", .runs = OneRun(0x90300000, 2), .description = "Device Checksum", .runEnd = ";"}},
      .names = MemoryNames,
      .anyNameHasRuns = true};
  // clang-format on
  driver.requirements = {.ruleLength = 79,
                         .slots = 5,
                         .per = RequirementsText::Run,
                         .runs = {SlotTotal(kFlash)},
                         .closingRule = true};
  return driver;
}

}  // namespace qz::driver
