// The eFuses of Marvell 88Q505x network switches on JTAG.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  const std::vector<std::string> kernel = {
      "PKC0_UK_SP_ADDR",           "PKC0_UK_START_ADDR",
      "PKC0_IAP_RESULT_ADDR_ADDR", "PKC0_IAP_COMMAND_ADDR_ADDR",
      "PKC0_UK_COMMAND_ADDR",      "PKC0_UK_ANSWER_ADDR",
      "PKC0_UK_CMD_0_ADDR_CMD",    "PKC0_UK_CMD_0_ADDR_RES",
      "PKC0_UK_CMD_0_ADDR_DATA",   "PKC0_UK_CMD_0_MAX_DATA_SIZE"};
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName", "PKC0_Filename"}},
                 {'L', kernel},
                 {'W', {"VddMin", "VddMax", "VddDef", "FamilyID"}},
                 {'L', {"JTAGMaxFreq", "JTAG_ID", "JTAG_ID_MASK"}},
                 {'S', {"Protocol1_Name", "Protocol2_Name", "Protocol3_Name"}}};
  driver.memories = {.slots = MemoryKeys::EverySlot, .slotCapacity = 2, .sectorCapacity = 10};

  Find(driver.groups, kCommunication).notes = "Communication Settings";
  driver.controls = Join(MakeStandardControls({.resetDriveDefault = "opendrain",
                                               .clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = kSxL04Frequency,
                                               .clockDefault = "1000000",
                                               .protocols = {"jtag"},
                                               .entryModes = {"reset", "hotplug", "por"},
                                               .emptySelectsFirst = true}),
                         {BitrateRange(500000, 10000000, "10000000", "Bitrate (Hz)")});

  const CommandMemory efuse{"efuse", 0};
  // clang-format off
  driver.commands = {
      PowerOnRow("efuse"),
      ConnectRow("efuse"),
      Row("BLANKCHECK_EFUSE", kBlankCheck, efuse, "Blank Check eFUSE memory", true),
      Row("PROGRAM_EFUSE", {{"// Program %s memory"}, "program"}, efuse, "Program eFUSE memory", true),
      Row("VERIFY_EFUSE_READ", {{"// Verify %s memory (readout method)"}, "verify -v read"}, efuse, "Verify eFUSE memory (readout method)", true),
      Row("READ_EFUSE", {{"// Read %s memory"}, "read -v read", WithSource, "-"}, efuse, "Read eFUSE memory"),
      {"DISABLE_JTAG", 0, "disable_jtag", "-", kEveryGroup, "efuse", false, "Disable JTAG",
       On({{"// Disable JTAG"}, "disable_jtag"}, efuse)},
  };
  // clang-format on

  const Condition hasSecond = Not(SlotIs(1, "-"));
  driver.settings = {{"ver", {Hex8({0x01000000})}},
                     {"mem0tch", {Technology(0)}},
                     {"mem0log", {LogicalArea(0, 6)}},
                     {"mem0tgt", {TargetArea(0)}},
                     {"mem1tch", {Technology(1)}, hasSecond},
                     {"mem1log", {LogicalArea(1, 6)}, hasSecond},
                     {"mem1tgt", {TargetArea(1)}, hasSecond},
                     {"mcu", {Bytes(2, {"FamilyID"}), Bytes(4, {"JTAG_ID", "JTAG_ID_MASK"})}},
                     {"pkc0", {Chars("PKC0_Filename", 20)}},
                     {"pkc0a", {Bytes(4, {kernel.begin(), kernel.end()})}}};
  driver.answers.groups = {
      {.name = "efuse", .runs = SlotRuns(0), .description = "eFUSE memory", .bitSize = "8"}};
  driver.requirements = {
      .ruleLength = 79, .slots = 1, .per = RequirementsText::Run, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
