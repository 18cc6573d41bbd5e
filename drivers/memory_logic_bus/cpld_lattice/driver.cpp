// MACHXO2 programmable logic on JTAG. The smallest device has no user flash memory.
#include "drivers/memory_logic_bus/cpld.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join(kCpldKeys, {{'L', {"BSCAN_LENGTH", "PWP", "PWE", "PWV"}}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN,
                     .sectorMode = true,
                     .slotCapacity = 5,
                     .sectorCapacity = 6};
  driver.accept = KeyIs("DrvOP_ID", {0x100});

  driver.controls = CpldControls({.clockDriveCaption = kSxL04Drive,
                                  .clockFrequencyCaption = kSxL04Frequency,
                                  .protocols = {"JTAG"}});

  const MemoryStep program{{"// Program %s memory"}, "program"},
      verify{{"// Verify %s memory read out method)"}, "verify -v read"},
      read{{"// Read %s memory"}, "read"};
  const Condition hasUfm = HasMemory("UFM");
  const CommandMemory flash{"flash", "FLASH"}, ufm{"ufm", "UFM"}, usercode{"usercode", "USERCODE"},
      featureRow{"feature_row", "FEATURE_ROW"}, featureBits{"feature_bits", "FEATURE_BITS"};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash", "Erase all memories", true, "// Unprotect and Erase FUSE memory"),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank check Configuration Flash memory"),
      Row("BLANKCHECK_UFM", kBlankCheck, ufm, "Blank check UFM memory", false, hasUfm),
      Row("PROGRAM_FLASH", program, flash, "Program Configuration Flash memory", true),
      Row("VERIFY_FLASH_READ", verify, flash, "Verify Configuration Flash memory (readout method)", true),
      Row("READ_FLASH", read, flash, "Read Configuration Flash memory"),
      Row("PROGRAM_UFM", program, ufm, "Program UFM memory", true, hasUfm),
      Row("VERIFY_UFM_READ", verify, ufm, "Verify UFM memory (readout method)", true, hasUfm),
      Row("READ_UFM", read, ufm, "Read UFM memory", false, hasUfm),
      Row("PROGRAM_USERCODE", program, usercode, "Program Usercode memory", true),
      Row("VERIFY_USERCODE_READ", verify, usercode, "Verify Usercode memory (readout method)", true),
      Row("READ_USERCODE", read, usercode, "Read Usercode memory"),
      Row("PROGRAM_FEATURE_ROW", program, featureRow, "Program Feature Row memory", true),
      Row("VERIFY_FEATURE_ROW_READ", verify, featureRow, "Verify Feature Row memory (readout method)", true),
      Row("READ_FEATURE_ROW", read, featureRow, "Read Feature Row memory"),
      Row("PROGRAM_FEATURE_BITS", program, featureBits, "Program Feature Bits memory", true),
      Row("VERIFY_FEATURE_BITS_READ", verify, featureBits, "Verify Feature Bits memory (readout method)", true),
      Row("READ_FEATURE_BITS", read, featureBits, "Read Feature Bits memory"),
      {"PROGRAM_DONE", 0, "program", "-", kProgramGroup, "flash", true, "Program DONE bit",
       {"// Program DONE bit", Command("program -m done_bit")}},
  };
  // clang-format on

  driver.settings = CpldSettings(0x1000000, {{"bscan_length", {Hex({"BSCAN_LENGTH"})}},
                                             {"pwp", {Hex({"PWP"})}},
                                             {"pwe", {Hex({"PWE"})}},
                                             {"pwv", {Hex({"PWV"})}}});
  // Every name that the device doesn't have stands for its flash memory.
  const RunList ufmRuns = [](const Device& device) {
    return SlotRuns(HasMemory("UFM")(device) ? "UFM" : "FLASH")(device);
  };
  driver.answers = {
      .groups = {{"flash", SlotRuns("FLASH"), "Configuration Flash memory", {}, "8"},
                 {"ufm", ufmRuns, "User Flash memory", {}, "8"},
                 {"usercode", SlotRuns("USERCODE"), "User Electronic Signature Data", "h100000",
                  "8"},
                 {"feature_row", SlotRuns("FEATURE_ROW"), "Feature Row", "h110000", "8"},
                 {"feature_bits", SlotRuns("FEATURE_BITS"), "Feature Bits", "h110008", "8"}},
      .names = SlotNames(5),
      .anyNameHasRuns = true};
  driver.requirements = {.ruleLength = 79,
                         .slots = 5,
                         .per = RequirementsText::Total,
                         .slotFormat = "%10s:\t\th%08X-h%08X"};
  return driver;
}

}  // namespace qz::driver
