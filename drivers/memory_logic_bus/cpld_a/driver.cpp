// ispMACH programmable logic on JTAG. The device section holds the instructions that the programmer
// needs.
#include "common/text.h"
#include "drivers/memory_logic_bus/cpld.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  const std::vector<std::string> instructions = {"IDCODE",
                                                 "USERCODE",
                                                 "PRELOAD",
                                                 "ISC_ENABLE",
                                                 "ISC_DISABLE",
                                                 "ISC_ERASE",
                                                 "ISC_DISCHARGE",
                                                 "ISC_ADDRESS_INIT",
                                                 "ISC_PROGRAM",
                                                 "ISC_PROGRAM_USERCODE",
                                                 "ISC_PROGRAM_SECURITY",
                                                 "ISC_PROGRAM_DONE",
                                                 "ISC_ADDRESS_SHIFT",
                                                 "ISC_READ"};
  std::vector<SettingBlock> instructionBlocks;
  for (const std::string& key : instructions) {
    instructionBlocks.push_back({ToLower(key), {Stored(key)}});
  }

  DriverDefinition driver;
  driver.keys = Join(kCpldKeys, {{'S', instructions}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN,
                     .sectorMode = true,
                     .slotCapacity = 5,
                     .sectorCapacity = 6};
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.controls = CpldControls({.clockDrive = kClockSix, .protocols = {"JTAG"}});

  const CommandMemory fuse{"fuse", 0}, usercode{"usercode", 1};
  // clang-format off
  driver.commands = {
      PowerOnRow("fuse"),
      ConnectRow("fuse"),
      EraseAllRow("fuse", "Unprotect and Erase all memories", true, "// Unprotect and Erase FUSE memory"),
      Row("BLANKCHECK_FUSE", kBlankCheck, fuse, "Blank Check FUSE memory", true),
      Row("PROGRAM_FUSE", kProgram, fuse, "Program FUSE memory", true),
      Row("VERIFY_FUSE_READ", kVerify, fuse, "Verify FUSE memory (Readout method)", true),
      Row("PROGRAM_USERCODE", kProgram, usercode, "Program USERCODE memory"),
      Row("VERIFY_USERCODE_READ", kVerify, usercode, "Verify USERCODE memory"),
      Row("READ_FUSE", kRead, fuse, "Read FUSE memory"),
      {"PROTECT", 1, "protect", "-", kEveryGroup, "fuse", false, "Program Security bit",
       {"// Program Security fuse", Command("protect")}},
  };
  // clang-format on

  driver.settings = CpldSettings(0x1000000, instructionBlocks);
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
