// MAX10 and MAX5 programmable logic on JTAG. The device section holds the instructions that the
// programmer needs.
#include "common/format.h"
#include "common/text.h"
#include "drivers/memory_logic_bus/cpld.h"

namespace qz::driver {
namespace {

const std::vector<std::string> kInstructions = {
    "IDCODE",           "USERCODE",          "PRELOAD",
    "BYPASS",           "ISC_ENABLE",        "ISC_DISABLE",
    "ISC_ERASE",        "ISC_ADDRESS_SHIFT", "ISC_PROGRAM",
    "ISC_PROGRAM_DONE", "ISC_READ",          "ISC_DSM_ICB_PROGRAM",
    "ISC_DSM_CLEAR",    "ISC_DSM_VERIFY",    "ISC_DSM_PROGRAM_DONE"};

std::vector<SettingBlock> InstructionBlocks() {
  std::vector<SettingBlock> blocks;
  for (const std::string& key : kInstructions) {
    blocks.push_back(
        {ToLower(key),
         {[key](const Device& device, SettingValues& out) { out.Add(ToLower(device.Text(key))); }},
         [key](const Device& device) { return device.Text(key) != "-"; }});
  }
  return blocks;
}

MemoryGroup Group(const char* name, const char* description, SlotId slot) {
  const Text start = [slot](const Device& device) {
    const auto runs = SlotRuns(slot)(device);
    return runs.empty() ? std::string() : Format("h%X", runs.front().start);
  };
  return {name, SlotRuns(slot), description, start, "8"};
}

// A memory's blocks as an image file holds them.
RunList ImageBlocks(SlotId slot) {
  return RunsOf([slot](const Device& device) {
    const Memory& memory = device.Slot(slot);
    return Blocks(memory.sources.size() == 1 ? memory.sources.front() : memory.Target());
  });
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys =
      Join(kCpldKeys, {{'L', {"DevID_SILICON_Data", "DevID_SILICON_Mask"}}, {'S', kInstructions}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN, .slotCapacity = 5, .sectorCapacity = 6};
  driver.controls = CpldControls({.clockDrive = kClockSix, .protocols = {"jtag"}});

  const MemoryStep verify{{"// Verifies %s memory (read out method)"}, "verify -v read"};
  const CommandMemory icb{"icb", "ICB"}, ufm{"ufm", "UFM"}, cfm{"cfm", "CFM"};
  driver.commands = {
      PowerOnRow("all"),
      ConnectRow("all"),
      EraseAllRow("all", "Erase all memories", true, "// Unprotect and Erase all memories"),
      Row("BLANKCHECK_UFM", kBlankCheck, ufm, "Blank Check UFM memory"),
      Row("PROGRAM_UFM", kProgram, ufm, "Program UFM memory"),
      Row("VERIFY_UFM_READ", verify, ufm, "Verify UFM memory"),
      Row("READ_UFM", kRead, ufm, "Read UFM memory"),
      Row("BLANKCHECK_CFM", kBlankCheck, cfm, "Blank Check CFM memory"),
      Row("PROGRAM_CFM", kProgram, cfm, "Program CFM memory"),
      Row("VERIFY_CFM_READ", verify, cfm, "Verify CFM memory"),
      Row("READ_CFM", kRead, cfm, "Read CFM memory"),
      Row("PROGRAM_ICB", kProgram, icb, "Program ICB memory"),
  };
  const Condition isMax10 = KeyIs("DrvOP_ID", {0x100}), isMax5 = KeyIs("DrvOP_ID", {0x200});
  driver.commandTables = {
      {isMax10,
       "PPS_ON CONNECT* ERASE_ALL* BLANKCHECK_UFM* PROGRAM_UFM* VERIFY_UFM_READ* READ_UFM "
       "BLANKCHECK_CFM* PROGRAM_CFM* VERIFY_CFM_READ* READ_CFM PROGRAM_ICB*"},
      {isMax5,
       "PPS_ON CONNECT* ERASE_ALL* BLANKCHECK_CFM* PROGRAM_CFM* VERIFY_CFM_READ* READ_CFM "
       "BLANKCHECK_UFM* PROGRAM_UFM* VERIFY_UFM_READ* READ_UFM"}};

  driver.settings = CpldSettings(0x1010000, InstructionBlocks());
  InsertAfter(driver.settings, "devid",
              {"siliconid",
               {Hex({"DevID_SILICON_Data", "DevID_SILICON_Mask"})},
               Not(KeyIs("DevID_SILICON_Mask", {0}))});
  // Every name that the device doesn't have stands for its first memory.
  driver.answers = {
      .groups = {Group("icb", "ICB", 0), Group("ufm", "UFM", "UFM"), Group("cfm", "CFM", "CFM")},
      .names =
          [isMax10](const Device& device) {
            return isMax10(device) ? std::vector<std::string>{"ufm", "cfm", "icb"}
                                   : std::vector<std::string>{"cfm", "ufm"};
          },
      .anyNameHasRuns = true,
      .anyNameHasBitSize = true};
  driver.requirements = {.ruleLength = 79,
                         .slots = 4,
                         .runs = {ImageBlocks(0), ImageBlocks(1), ImageBlocks(2), ImageBlocks(3)},
                         .closingRule = true};
  return driver;
}

}  // namespace qz::driver
