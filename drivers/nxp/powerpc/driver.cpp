// MPC57xx, SPC57x and SPC58x controllers on JTAG.
#include "common/format.h"
#include "common/text.h"
#include "drivers/nxp/power_pc.h"

namespace qz::driver {
namespace {

// A device section describes seven flash memories, each made up of up to eight banks.
constexpr std::uint32_t kSlots = 7, kBanks = 8;
enum Slot { kCode, kDataOrEeprom, kHsmCode, kHsmData };

std::string SlotKey(std::uint32_t slot, const char* key) {
  return Format("S_MEM_%u_%s", slot, key);
}
std::string BankKey(std::uint32_t slot, std::uint32_t bank, const char* key) {
  return Format("S_MEM_%u_BANK_%u_%s", slot, bank, key);
}

// The host's names of the memory types; types without one are not offered.
constexpr const char* kTypeNames[] = {"",         "CODE", "DATA", nullptr, "HSM_CODE",
                                      "HSM_DATA", "",     "",     "EEPROM"};

bool Accept(const Device& device) {
  for (std::uint32_t slot = 0; slot < kSlots; ++slot) {
    const std::uint32_t type = device[SlotKey(slot, "TYPE_ID")];
    if (type >= std::size(kTypeNames) || kTypeNames[type] == nullptr) return false;
  }
  const std::uint32_t utestEnd = device["UTEST_START"] + device["UTEST_SIZE"];
  const bool dcfFits =
      device["DCF_SIZE"] == 0 || (device["DCF_START"] >= device["UTEST_START"] &&
                                  device["DCF_START"] + device["DCF_SIZE"] <= utestEnd);
  return dcfFits && device["MCUID"] <= 7;
}

std::vector<std::string> MemoryNames(const Device& device) {
  std::vector<std::string> names;
  for (std::uint32_t slot = 0; slot < kSlots; ++slot) {
    const std::string name = kTypeNames[device[SlotKey(slot, "TYPE_ID")]];
    if (!name.empty()) names.push_back(name);
  }
  names.push_back("UTEST");
  return names;
}

const Condition kHasPasswords = KeyIs("MCUID", {0, 1, 2, 6, 7}),
                kHasData = Not(KeyIs("MCUID", {0, 1})), kHasEeprom = KeyIs("MCUID", {1});
bool HasHsm(const Device& device) {
  if (device["MCUID"] != 2) return KeyIs("MCUID", {0, 6, 7})(device);
  return device[SlotKey(kHsmCode, "TYPE_ID")] == 4 && device[SlotKey(kHsmData, "TYPE_ID")] == 5;
}

std::vector<Keys> SectionKeys(const std::vector<std::string>& controller,
                              const std::vector<std::string>& kernel) {
  std::vector<Keys> keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                            {'W', {"VddMin", "VddMax", "VddDef"}},
                            {'L', controller},
                            {'L', {"RAM_START", "RAM_SIZE", "UTEST_START", "UTEST_SIZE"}},
                            {'L', {"UTEST_WRITE_SIZE", "DCF_START", "DCF_SIZE"}},
                            {'L', {"JTAG_ID", "JTAG_ID_MASK"}},
                            {'L', kernel},
                            {'S', {"JTAG_PKC_FILENAME"}}};
  for (std::uint32_t slot = 0; slot < kSlots; ++slot) {
    keys.push_back(
        {'L', {SlotKey(slot, "TYPE_ID"), SlotKey(slot, "N_BANKS"), SlotKey(slot, "WRITE_SIZE")}});
    std::vector<std::string> bank;
    for (const char* key : {"START", "SIZE", "BLOCK_SIZE", "SEL_ID", "SEL_VALUE"}) {
      bank.push_back(SlotKey(slot, "BANK_%d_") + key);
    }
    keys.push_back({.type = 'L', .names = bank, .count = SlotKey(slot, "N_BANKS"), .room = kBanks});
  }
  return keys;
}

// Banks that follow each other without a gap are one range.
RangeList Banks(std::uint32_t slot) {
  return Merged([slot](const Device& device) {
    std::vector<SectorRange> banks;
    for (std::uint32_t bank = 0; bank < device[SlotKey(slot, "N_BANKS")]; ++bank) {
      const RangeList one = OneRange(BankKey(slot, bank, "START"), BankKey(slot, bank, "SIZE"));
      for (const SectorRange& range : one(device)) banks.push_back(range);
    }
    return banks;
  });
}

// "password_mode", "password_src" and "password_value", or those of a group.
std::vector<Control> PasswordControls(const char* group, const std::string& name,
                                      const std::string& caption, Text notes = {}) {
  return {
      {group, name + "_mode", caption + " mode", OneOfOrFirst({"disable", "enable"}), {}, notes},
      {group, name + "_src", caption + " verification from", OneOfOrFirst({"file", "constant"})},
      {group, name + "_value", caption + " value",
       Bracketed("Wrong input: the right syntax is [W0 W1 ... W7]", 2, AllowInnerBrackets),
       "[hFFFFFFFF hFFFFFFFF hFFFFFFFF hFFFFFFFF hFFFFFFFF hFFFFFFFF hFFFFFFFF hFFFFFFFF]"}};
}

std::string DcfNotes(const Device& device) {
  std::string notes =
      "Device Configuration Format (DCF) records (8 bytes each) are used to initialize certain "
      "registers during the boot of the microcontroller.\t\n"
      "If enabled, this option performs the following operations: \n"
      "- Load records into the first available empty locations available within the DCF area. \n"
      "- To reduce the number of records to be programmed, any record that has already been "
      "programmed is ignored and not reprogrammed.";
  if (device["UTEST_WRITE_SIZE"] == 16) {
    notes +=
        "\n- Since the UTEST memory programming resolution is 128 bits, if an odd number of "
        "records is provided, the last one is programmed twice. \t\t";
  }
  return notes;
}

std::vector<Control> Controls() {
  std::vector<Control> controls = Join(
      MakeStandardControls({.clockDriveCaption = kSxL04Drive,
                            .clockFrequencyCaption = kSxL04Frequency,
                            .clockMin = 100000,
                            .protocols = {"jtag"},
                            .emptySelectsFirst = true}),
      {{kCommunication, "pll_mode", "PLL mode", OneOfOrReset({"enable", "disable"})},
       BitrateBy(OneOfOrReset([](const Device& device) {
                   return JtagClocks(device["JTAG_FREQ_MAX"], device["JTAG_FREQ_MAX"]);
                 }),
                 {}, "Bitrate (Hz)")},
      PasswordControls(
          "Security", "password", "Password",
          "This MCU function prevents the Flash memory from being read out by anyone other than "
          "the user.\nThe security code written to the UTest memory of the MCU must match the "
          "security code set in this dialog box.\nThe security code locations for this MCU are "
          "from h400120 to h40013F."));
  for (int i = 0; i < 4; ++i) {
    const std::string group = Format("Password Group %d", i);
    controls =
        Join(controls, PasswordControls(group.c_str(), Format("password_group%d", i), group));
  }
  const char* advanced = "Advanced";
  const Choices readMethods = [](const Device& device) {
    if (kHasEeprom(device)) return std::vector<std::string>{"chks32"};
    return std::vector<std::string>{"chks32", "sha256"};
  };
  return Join(
      controls,
      {SkipEraseIfBlank(advanced, OneOfOrFirst({"enable", "disable"})),
       {advanced, "verify_checksum_type", "Verify checksum method", OneOfOrFirst({"chks32"})},
       {advanced, "read_checksum_type", "Read checksum method", OneOfOrFirst(readMethods)},
       {advanced,
        "dcf_auto_prog_mode",
        "DCF auto programming mode",
        OneOfOrFirst({"enable", "disable"}),
        {},
        DcfNotes}});
}

struct FlashMemory {
  const char* word;  // in the project's lines; in capitals part of the command names
  std::string title;
  Slot slot;
  Condition when = {};
  bool erased = false, programmed = false;  // by the steps that are checked at first
};

const FlashMemory kMemories[] = {{"code", "Code memory", kCode, {}, true, true},
                                 {"data", "Data memory", kDataOrEeprom, kHasData, true},
                                 {"eeprom", "EEPROM memory", kDataOrEeprom, kHasEeprom, true},
                                 {"hsm_code", "HSM Code memory", kHsmCode, HasHsm},
                                 {"hsm_data", "HSM Data memory", kHsmData, HasHsm}};

std::vector<CommandRow> ProgrammingRows(const FlashMemory& flash) {
  const CommandMemory memory{flash.word, Banks(flash.slot)};
  const std::string name = ToUpper(flash.word), title = flash.title;
  const Condition& when = flash.when;
  // clang-format off
  return {
      Row("ERASE_" + name, {{"// Erases " + title}, "erase", NoSource}, memory, "Erase " + title, flash.erased, when),
      Row("BLANKCHECK_" + name, {{"// Blank Checks " + title}, "blankcheck", NoSource}, memory, "Blank Check " + title, flash.erased, when),
      Row("PROGRAM_" + name, {{"// Programs " + title}, "program"}, memory, "Program " + title, flash.programmed, when),
      Row("VERIFY_" + name + "_READ", {{"// Verifies " + title + " (readout method)"}, "verify -v read"}, memory, "Verify " + title + " (readout method)", flash.programmed, when),
      Row("VERIFY_" + name + "_CHKS", {{"// Verifies " + title + " (Checksum method)"}, "verify -v chks"}, memory, "Verify " + title + " (checksum method)", false, when),
  };
  // clang-format on
}

std::vector<CommandRow> ReadingRows(const FlashMemory& flash) {
  const CommandMemory memory{flash.word, Banks(flash.slot)};
  const std::string name = "READ_" + ToUpper(flash.word), caption = "Read " + flash.title;
  const std::string comment = "// Reads back " + flash.title;
  CommandRow checksum = Row(name + "_CHKS", {{}, "read -v chks"}, memory,
                            caption + " (checksum method)", false, flash.when);
  const auto isLong = [](const Device& device) {
    return device.Conf("read_checksum_type") == "sha256";
  };
  // The host would leave room for four bytes between the results.
  checksum.hostWrites = [=](const Device& device) { return isLong(device) ? 0 : 1; };
  checksum.lines = {(comment + " (checksum method)").c_str(), kVolatileOut,
                    ReadChecksums(flash.word, memory.ranges,
                                  [=](const Device& device) { return isLong(device) ? 32 : 4; })};
  return {Row(name + "_READ", {{comment + " (readout method)"}, "read"}, memory,
              caption + " (readout method)", false, flash.when),
          std::move(checksum)};
}

// The UTest area in up to three parts: the device configuration records in it are a memory of their
// own.
CommandRow UtestRow(std::string name, const MemoryStep& step, const char* caption) {
  const Value start = "UTEST_START", dcfStart = "DCF_START", dcfSize = "DCF_SIZE";
  const Value dcfEnd = [](const Device& device) {
    return device["DCF_START"] + device["DCF_SIZE"];
  };
  const Value before = [](const Device& device) {
    return device["DCF_SIZE"] == 0 ? device["UTEST_SIZE"]
                                   : device["DCF_START"] - device["UTEST_START"];
  };
  const Value behind = [=](const Device& device) {
    return device["UTEST_SIZE"] - before(device) - device["DCF_SIZE"];
  };
  CommandRow row = Row(std::move(name), step, {"utest", OneRange(start, before)}, caption);
  row.hostWrites = 0;
  row.lines.push_back(Ranges(step.keyword, "dcf", OneRange(dcfStart, dcfSize)));
  row.lines.push_back(Ranges(step.keyword, "utest", OneRange(dcfEnd, behind)));
  return row;
}

std::vector<CommandRow> Commands() {
  std::vector<CommandRow> rows = {PowerOnRow("code"), ConnectRow("code")};
  for (const FlashMemory& memory : kMemories) rows = Join(rows, ProgrammingRows(memory));
  rows.push_back(
      UtestRow("PROGRAM_UTEST", {{"// Programs UTest memory"}, "program"}, "Program UTest memory"));
  rows.push_back(UtestRow("VERIFY_UTEST_READ",
                          {{"// Verifies UTest memory (readout method)"}, "verify -v read"},
                          "Verify UTest memory (readout method)"));
  for (const FlashMemory& memory : kMemories) rows = Join(rows, ReadingRows(memory));
  rows.push_back(Row("READ_UTEST_READ", {{"// Reads back UTest memory (readout method)"}, "read"},
                     {"utest", OneRange("UTEST_START", "UTEST_SIZE")}, "Read UTest memory"));
  return rows;
}

SettingBlock SlotSetting(std::uint32_t slot) {
  return {Format("s_mem%u", slot), {[slot](const Device& device, SettingValues& out) {
            for (const char* key : {"TYPE_ID", "N_BANKS", "WRITE_SIZE"}) {
              out.Hex(device[SlotKey(slot, key)]);
            }
            for (std::uint32_t bank = 0; bank < device[SlotKey(slot, "N_BANKS")]; ++bank) {
              for (const char* key : {"START", "BLOCK_SIZE", "SEL_ID", "SEL_VALUE"}) {
                out.Hex(device[BankKey(slot, bank, key)]);
              }
            }
          }}};
}

}  // namespace

DriverDefinition DefineDriver() {
  const std::vector<std::string> controller = {"MCUID",
                                               "JTAG_IR_BITS",
                                               "JTAG_INSTR_ACCESS_AUX_TAP_ONCE",
                                               "JTAG_PWD_SIZE",
                                               "FCPU_MIN",
                                               "FCPU_MAX",
                                               "JTAG_FREQ_MAX",
                                               "C55_REG_BASE_ADDR",
                                               "PASS_REG_BASE_ADDR",
                                               "SWTx_REG_BASE_ADDR",
                                               "CORE_ID",
                                               "VLE",
                                               "CORE_NEXUS_VERSION",
                                               "PLL_TYPE",
                                               "PLL_PLL0_PREDIV",
                                               "PLL_PLL0_MFD",
                                               "PLL_PLL0_RFDPHI",
                                               "PLL_PLL0_RFDPHI1",
                                               "PLL_PLL1_MFD",
                                               "PLL_PLL1_RFDPHI",
                                               "PRAMC_WS",
                                               "PRAMC_BASE_ADDR"};
  std::vector<std::string> kernel;
  for (const char* entry : {"START", "STACK", "DATA", "BUFF", "INIT", "ERASE", "BLANK", "PROG",
                            "VERIFY", "CHKSUM", "CHKSTATUS", "WAITOPFINISH", "LINK"}) {
    kernel.push_back(std::string("JTAG_PKC_") + entry);
  }
  DriverDefinition driver;
  driver.keys = SectionKeys(controller, kernel);
  driver.accept = Accept;

  driver.groups = Join(kStandardGroups,
                       OnlyFor<ControlGroup>(kHasPasswords, {{"Security"},
                                                             {"Password Group 0"},
                                                             {"Password Group 1"},
                                                             {"Password Group 2"},
                                                             {"Password Group 3"}}),
                       {{"Advanced"}});
  driver.controls = Controls();
  driver.commands = Commands();

  driver.settings = {
      {"prjinf", {Hex({0x01030000})}},
      {"id", {Hex({"JTAG_ID", "JTAG_ID_MASK"})}},
      {"mcu", {Hex({controller.begin(), controller.end()})}},
      {"ds_ram", {Hex({"RAM_START", "RAM_SIZE"})}},
      {"ds_utest",
       {Hex({"UTEST_START", "UTEST_SIZE", "UTEST_WRITE_SIZE", "DCF_START", "DCF_SIZE"})}}};
  for (std::uint32_t slot = 0; slot < kSlots; ++slot) {
    driver.settings.push_back(SlotSetting(slot));
  }
  driver.settings.push_back({"pkca", {Hex({kernel.begin(), kernel.end()})}});
  driver.settings.push_back({"pkc", {Chars("JTAG_PKC_FILENAME", 13)}});

  driver.answers.names = MemoryNames;
  for (const FlashMemory& memory : kMemories) {
    driver.answers.groups.push_back(GroupOf({memory.word, Banks(memory.slot)}, memory.title));
  }
  driver.answers.groups.push_back({.name = "utest",
                                   .runs = OneRun("UTEST_START", "UTEST_SIZE"),
                                   .description = "UTest memory",
                                   .runEnd = ";"});
  return driver;
}

}  // namespace qz::driver
