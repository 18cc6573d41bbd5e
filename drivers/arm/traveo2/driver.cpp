// Traveo II body controllers on SWD.
#include "drivers/arm/psoc.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kWorkFlash, kSupervisoryFlash, kFuses, kLast };  // kLast: extra flash or ID

const Condition kTwoBanks = KeyIs("FamilyID", {10});

// A memory's data as one run, or as one for each bank: the first half of the stored runs is the
// first bank.
RunList BankRuns(Slot slot) {
  return [slot](const Device& device) -> std::vector<SectorRun> {
    if (!kTwoBanks(device) || slot == kSupervisoryFlash) return SlotTotal(slot)(device);
    const std::vector<MemorySector>& stored = device.Slot(slot).Target().sectors;
    std::vector<SectorRun> banks;
    for (std::size_t i = 0; i < stored.size(); ++i) {
      if (i == 0 || i == stored.size() / 2) banks.push_back({1, stored[i].start, 0});
      banks.back().blockSize += stored[i].blocks * stored[i].dataSize;
    }
    return banks;
  };
}

std::vector<Control> AdvancedControls() {
  const char* group = "Advanced Options";
  return {{group, "bank_mode", "Bank mode", OneOf({"single", "dual"})},
          {group,
           "dual_bank_map",
           "Dual bank map",
           OneOf({"A", "B", "both"}),
           {},
           "\"Dual bank map\" is relevant only if \"Bank mode\" is set to \"dual\"."},
          {group, "skip_erase_if_blank", "Skip erase if blank", OneOf({"enable", "disable"}),
           "disable"},
          {group, "skip_blank_locations", "Skip blank locations", OneOf({"enable", "disable"}),
           "disable"}};
}

std::vector<CommandRow> Commands() {
  const MemoryStep erase{{"// Erase %s memory"}, "erase", NoSource};
  const MemoryStep blankCheck{{"// Blank Check %s memory"}, "blankcheck", NoSource};
  const MemoryStep program{{"// Program %s memory"}, "program"};
  const MemoryStep verify{{"// Verify %s memory (readout method)"}, "verify -v read"};
  const MemoryStep verifyChecksum{{"// Verify %s memory (checksum method)"}, "verify -v chks"};
  const MemoryStep read{{"// Read %s memory"}, "read"};
  const MemoryStep readChecksum{
      {kVolatileComment, kVolatileOut, "// Read checksum %s memory",
       "// The Checksum SROM API computes the checksum of the combined user and privileged rows"},
      "read -v chks"};
  const CommandMemory flash{"flash", kFlash}, wflash{"wflash", kWorkFlash},
      eflash{"ext_flash", kLast}, sflash{"sflash", kSupervisoryFlash}, efuse{"efuse", kFuses};
  // clang-format off
  return {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      VerifySiliconIdRow("Verify Silicon ID", false),

      Row("ERASE_FLASH", erase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", blankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", program, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_CHKS", verifyChecksum, flash, "Verify FLASH memory (Checksum method)"),
      Row("VERIFY_FLASH_READ", verify, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", read, flash, "Read FLASH memory"),

      Row("ERASE_WFLASH", erase, wflash, "Erase WFLASH memory"),
      Row("BLANKCHECK_WFLASH", blankCheck, wflash, "Blank Check WFLASH memory"),
      Row("PROGRAM_WFLASH", program, wflash, "Program WFLASH memory"),
      Row("VERIFY_WFLASH_READ", verify, wflash, "Verify WFLASH memory (Readout method)"),
      Row("READ_WFLASH", read, wflash, "Read WFLASH memory"),

      Row("ERASE_EFLASH", erase, eflash, "Erase Extended FLASH memory", false, kTwoBanks),
      Row("BLANKCHECK_EFLASH", blankCheck, eflash, "Blank Check Extended FLASH memory", false, kTwoBanks),
      Row("PROGRAM_EFLASH", program, eflash, "Program Extended FLASH memory", false, kTwoBanks),
      Row("VERIFY_EFLASH_READ", verify, eflash, "Verify Extended FLASH memory (Readout method)", false, kTwoBanks),
      Row("READ_EFLASH", read, eflash, "Read Extended FLASH memory", false, kTwoBanks),

      Row("PROGRAM_SFLASH", program, sflash, "Program SFLASH memory"),
      Row("VERIFY_SFLASH_READ", verify, sflash, "Verify SFLASH memory (Readout method)"),
      Row("READ_SFLASH", read, sflash, "Read SFLASH memory"),

      Row("PROGRAM_EFUSE", program, efuse, "Program eFuse memory"),
      Row("VERIFY_EFUSE", verify, efuse, "Verify eFuse memory (Readout method)"),
      Row("READ_EFUSE", read, efuse, "Read eFuse memory"),

      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
      {"START", 0, "start", "-", kEveryGroup, "flash", false, "Start the CPU (optional)", {"// Start the CPU", Command("start --delay 5000")}},
      RunRow("flash", {"// Run the user code", Command("run")}),
  };
  // clang-format on
}

}  // namespace

DriverDefinition DefineDriver() {
  StandardControls controls = StructuredControls();
  controls.entryNotes = kPsocEntryNotes;
  DriverDefinition driver = PsocDriver(
      controls,
      {.layout = 0x01000100, .deviceId = {"FamilyID", "IDcode"}, .technologies = 5, .targets = 5});
  driver.accept = {};  // whatever its operation
  driver.memories = {.slots = MemoryKeys::EverySlotBelow};
  Find(driver.settings, "devid").items = {Hex({"FamilyID"})};
  InsertAfter(driver.settings, "devid", {"idcode", {Hex({"IDcode"})}});

  driver.groups = Join(kStandardGroups, {{"Advanced Options"}});
  driver.controls = Join(driver.controls, AdvancedControls());
  driver.commands = Commands();
  Find(driver.commands, "VERIFY_DEVID").when = Not(kTwoBanks);

  driver.answers = {.groups = {{"flash", BankRuns(kFlash), "Main FLASH memory"},
                               {"wflash", BankRuns(kWorkFlash), "Work FLASH memory"},
                               {"sflash", BankRuns(kSupervisoryFlash), "Supervisory FLASH memory"},
                               {"ext_flash", BankRuns(kLast), "Extended Code FLASH memory"},
                               {"efuse", SlotRuns(kFuses), "eFUSE"},
                               {.name = "devid",
                                .runs = OneRun(kSiliconIdInFile, 4),
                                .description = "Silicon ID area",
                                .runEnd = ";"}},
                    .names = SlotNames(5),
                    .anyNameHasRuns = true};
  driver.requirements = {.ruleLength = 79,
                         .slots = 5,
                         .runs = {BankRuns(kFlash), BankRuns(kWorkFlash),
                                  BankRuns(kSupervisoryFlash), SlotRuns(kFuses), BankRuns(kLast)}};
  return driver;
}

}  // namespace qz::driver
