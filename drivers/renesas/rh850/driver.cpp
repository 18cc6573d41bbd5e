// RH850 controllers whose flash has named areas and eight ID codes.
#include "drivers/renesas/serial_programming.h"

namespace qz::driver {
namespace {

constexpr std::uint32_t kProtocols = 3;

struct NamedArea {
  const char* prefix;  // of the names of its block rows
  std::string_view word;
  const char* description;
};
constexpr NamedArea kAreas[] = {
    {"CF", "flash", "Code FLASH memory"},  {"UB", "uboot", "User Boot memory"},
    {"DF", "data", "Data FLASH memory"},   {"OM", "om", "Configuration Setting Area"},
    {"SA", "sa", "Security Setting Area"}, {"BP", "bp", "Block Protection Area"},
    {"EC", "ec", "Erase Counter Area"},    {"PI", "pi", "Product Information Area"}};

bool KnowsAreas(const Device& device) {
  for (std::uint32_t i = 0; i < device["BLK_TOT"]; ++i) {
    const std::string& name = device.Text(Format("BLK%u_NAME", i));
    if (std::ranges::none_of(
            kAreas, [&](const NamedArea& area) { return name.starts_with(area.prefix); })) {
      return false;
    }
  }
  return true;
}

// By address, whatever the order of the rows: the host goes from the first to the last one.
RangeList AreaRanges(std::string_view word) {
  const char* prefix = std::ranges::find(kAreas, word, &NamedArea::word)->prefix;
  return [prefix](const Device& device) {
    const std::vector<SectorRange> rows = BlockRows(device);
    std::vector<SectorRange> ranges;
    for (std::size_t i = 0; i < rows.size(); ++i) {
      if (device.Text(Format("BLK%u_NAME", i)).starts_with(prefix)) ranges.push_back(rows[i]);
    }
    std::ranges::sort(ranges, {}, &SectorRange::start);
    return ranges;
  };
}

DeviceAnswers MakeAnswers() {
  DeviceAnswers answers;
  answers.anyNameHasRuns = true;
  for (const NamedArea& area : kAreas) {
    const RangeList ranges = AreaRanges(area.word);
    const auto lowest = [ranges](const Device& device) {
      std::uint32_t start = 0xFFFFFFFF;
      for (const SectorRange& range : ranges(device)) start = std::min(start, range.start);
      return start;
    };
    answers.groups.push_back({.name = std::string(area.word),
                              .runs = RunsOf(Merged(ranges)),
                              .description = area.description,
                              .sourceAddress = HexText(lowest)});
  }
  return answers;
}

std::vector<std::string> BusFrequencies(const Device& device) {
  const std::uint32_t lowest = device["RANSET_FCPU_MIN"], highest = device["RANSET_FCPU_MAX"];
  if (lowest == highest) return {std::to_string(lowest)};
  return {std::to_string(lowest), std::to_string(highest)};
}

struct IdCodeArea {
  const char* key;  // "serial" of "idcode_serial_mode"
  const char* group;
  const char* caption;
  const char* offset;
};
constexpr IdCodeArea kIdCodes[] = {
    {"serial", "Serial ID Code", "ID Code Serial ID", "IDCODE_SERIAL_OFFS"},
    {"ocd", "OCD ID Code", "ID Code OCD IS", "IDCODE_OCD_OFFS"},
    {"data", "Data Flash ID Code", "ID Code Data FLASH ID", "IDCODE_DATA_OFFS"},
    {"c_test", "C-TEST ID Code", "ID Code C-TEST ID", "IDCODE_C_TEST_OFFS"},
    {"customer_a", "Customer-A ID Code", "ID Code Customer-A ID", "IDCODE_CUSTOMER_A_OFFS"},
    {"customer_b", "Customer-B ID Code", "ID Code Customer-B ID", "IDCODE_CUSTOMER_B_OFFS"},
    {"customer_c", "Customer-C ID Code", "ID Code Customer-C ID", "IDCODE_CUSTOMER_C_OFFS"},
    {"rhsif", "RHSIF ID Code", "ID Code RHSIF ID", "IDCODE_RHSIF_OFFS"}};

std::vector<Control> IdCodeControls(const IdCodeArea& area) {
  const std::string name = Format("idcode_%s_", area.key);
  const bool always = std::string_view(area.key) == "serial";
  const auto notes = [offset = area.offset](const Device& device) {
    return Format(
        "This MCU function prevents the memory area from being read out by anyone other than the "
        "user.\nIf the code the user inputs does not match the ID code written to the "
        "microcontroller, the memory area cannot be accessed.\nThe ID code for authentication is "
        "mapped in the image file at h%X.",
        device["IDCODE_SSAk_ADDR"] + device[offset]);
  };
  return {{area.group, name + "mode", "Authentication mode",
           always ? OneOf({"authenticate"}) : OneOf({"disable", "authenticate"})},
          {area.group, name + "src", "ID code for authentication from", OneOf({"file", "costant"}),
           "costant", notes},
          {area.group, name + "value", area.caption, IdCode("[ID1 ID2 ID3 ID4 .. ID31 ID32]"),
           "[hFF" + Repeat(" hFF", 31) + "]"}};
}

std::vector<Control> MakeControls() {
  const Choices protocols = [](const Device& device) {
    std::vector<std::string> names = ProtocolNames(device, kProtocols);
    std::erase_if(names, IsUart);  // not supported
    return names;
  };
  const Choices bitrates =
      Rates({10000000, 5000000, 2500000, 1250000, 750000, 250000}, 0, "RANSET_CSI_FREQ_MAX");
  std::vector<Control> controls = SerialControls(protocols, EntryPulses(kProtocols), bitrates);
  const auto fastestBus = [](const Device& device) { return BusFrequencies(device).back(); };
  const std::vector<Control> clocks = {
      {.group = kCommunication,
       .name = "osc_freq",
       .caption = "External oscillator frequency (Hz)",
       .rule = Range("RANSET_FOSC_MIN", "RANSET_FOSC_MAX"),
       .initial = Decimal("RANSET_FOSC_MIN"),
       .afterSet = [=](Device& device) { device.SetConf("bus_freq", fastestBus(device)); }},
      {kCommunication, "bus_freq", "CPU Bus frequency (Hz)", OneOfOrFirst(BusFrequencies),
       fastestBus}};
  controls.insert(controls.end() - 1, clocks.begin(), clocks.end());
  for (const IdCodeArea& area : kIdCodes) controls = Join(controls, IdCodeControls(area));
  return controls;
}

// The host works on the memories that the device has by itself; the driver's own lines can't.
CommandRow MemoryRow(const char* name, const char* keyword, const char* memory, const char* caption,
                     bool checked = false) {
  CommandMemory area{memory, AreaRanges(memory)};
  area.when = [ranges = area.ranges](const Device& device) { return !ranges(device).empty(); };
  CommandRow row = Row(name, {{}, keyword}, area, caption, checked);
  row.lines = {"// Unsupported Kelvarin version"};
  return row;
}

std::vector<CommandRow> MakeCommands() {
  const auto mapMode = [](const CommandContext& context) {
    const bool dual = context.device.Text("DeviceCode").find("_D") != std::string::npos;
    return context.emit(std::string("#prog -o cmd -c set_map_mode -v ") +
                        (dual ? "dual" : "single"));
  };
  // clang-format off
  return {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      {"SET_MAPMODE", 0, "set_map_mode", "-", kEveryGroup, "flash", true, "Set device Map mode (Dual/Single)",
       {"// Set Map Mode", CommandLines(mapMode)}},
      MemoryRow("ERASE_FLASH", "erase", "flash", "Erase Code FLASH memory", true),
      MemoryRow("BLANKCHECK_FLASH", "blankcheck", "flash", "Blank Check Code FLASH memory", true),
      MemoryRow("PROGRAM_FLASH", "program", "flash", "Program Code FLASH memory", true),
      MemoryRow("VERIFY_FLASH_READ", "verify -v read", "flash", "Verify Code FLASH memory (readout method)"),
      MemoryRow("VERIFY_FLASH_CHKS", "verify -v chks", "flash", "Verify Code FLASH memory (crc method)", true),
      MemoryRow("ERASE_UB", "erase", "uboot", "Erase User Boot memory", true),
      MemoryRow("BLANKCHECK_UB", "blankcheck", "uboot", "Blank Check User Boot memory", true),
      MemoryRow("PROGRAM_UB", "program", "uboot", "Program User Boot memory", true),
      MemoryRow("VERIFY_UB_READ", "verify -v read", "uboot", "Verify User Boot memory (readout method)", true),
      MemoryRow("ERASE_EE", "erase", "data", "Erase Data memory", true),
      MemoryRow("BLANKCHECK_EE", "blankcheck", "data", "Blank Check Data memory", true),
      MemoryRow("PROGRAM_EE", "program", "data", "Program Data memory", true),
      MemoryRow("VERIFY_EE_READ", "verify -v read", "data", "Verify Data memory (readout method)"),
      MemoryRow("VERIFY_EE_CHKS", "verify -v chks", "data", "Verify Data memory (crc method)", true),
      MemoryRow("PROGRAM_OM", "program", "om", "Program Config Setting", true),
      MemoryRow("VERIFY_OM_READ", "verify -v read", "om", "Verify Config Setting ", true),
      MemoryRow("PROGRAM_SA", "program", "sa", "Program Security Setting", true),
      MemoryRow("VERIFY_SA_READ", "verify -v read", "sa", "Verify Security Setting", true),
      MemoryRow("PROGRAM_BP", "program", "bp", "Program Block Protection", true),
      MemoryRow("VERIFY_BP_READ", "verify -v read", "bp", "Verify Block Protection", true),
      MemoryRow("READ_FLASH", "read", "flash", "Read Code FLASH memory (readout method)"),
      MemoryRow("READ_UB", "read", "uboot", "Read User Boot memory (readout method)"),
      MemoryRow("READ_EE", "read", "data", "Read Data memory"),
      MemoryRow("READ_OM", "read", "om", "Read Config Setting memory"),
      MemoryRow("READ_SA", "read", "sa", "Read Security Setting memory"),
      MemoryRow("READ_BP", "read", "bp", "Read Block Protection memory"),
      MemoryRow("READ_EC", "read", "ec", "Read Erase Counter area"),
      MemoryRow("READ_PI", "read", "pi", "Read Product Information area"),
      MemoryRow("READ_FLASH_CHKS", "read -v chks", "flash", "Read Program memory (crc method)"),
      MemoryRow("READ_UB_CHKS", "read -v chks", "uboot", "Read User Boot memory (crc method)"),
      MemoryRow("READ_EE_CHKS", "read -v chks", "data", "Read Data memory (crc method)"),
      MemoryRow("READ_OM_CHKS", "read -v chks", "om", "Read Config Setting (crc method)"),
      MemoryRow("READ_SA_CHKS", "read -v chks", "sa", "Read Security Setting (crc method)"),
      MemoryRow("READ_BP_CHKS", "read -v chks", "bp", "Read Block Protection memory (crc method)"),
  };
  // clang-format on
}

}  // namespace

DriverDefinition DefineDriver() {
  std::vector<std::string> offsets;
  for (const IdCodeArea& area : kIdCodes) offsets.push_back(area.offset);
  DriverDefinition driver;
  driver.keys = Join(BlockKeys(50), ProtocolKeys(kProtocols));
  driver.keys =
      Join(driver.keys, {{.type = 'S', .names = {"BLK%d_NAME"}, .count = "BLK_TOT", .room = 50},
                         {'S', {"DeviceCode", "Manufacturer", "FamilyName", "PRC0_10"}},
                         {'W', {"VddMin", "VddMax", "VddDef"}},
                         {'B', {"FamilyId"}},
                         {'L',
                          {"RANSET_CSI_FREQ_MAX", "RANSET_DEF_BAUDRATE", "RANSET_FCPU_MIN",
                           "RANSET_FCPU_MAX", "RANSET_MODE", "RANSET_FOSC_MIN", "RANSET_FOSC_MAX",
                           "RANSET_UART_MAX", "RANSET_UART_MIN", "IDCODE_SSAk_ADDR"}},
                         {'L', offsets}});

  driver.groups = kStandardGroups;
  for (const char* group :
       {"Serial ID Code", "Data Flash ID Code", "Customer-A ID Code", "Customer-B ID Code",
        "Customer-C ID Code", "OCD ID Code", "RHSIF ID Code", "C-TEST ID Code"}) {
    driver.groups.push_back({group, std::string("Authentication Codes for ") + group});
  }
  driver.controls = MakeControls();
  const Choices protocols = Find(driver.controls, "protocol").rule.choices,
                bitrates = Find(driver.controls, "bitrate").rule.choices;
  driver.accept = [=](Device& device) {
    return KnowsAreas(device) && !protocols(device).empty() && !bitrates(device).empty();
  };
  driver.commands = MakeCommands();
  driver.settings = {
      {"ver", {Hex({0x10000})}},
      {"dev", {Bytes(1, {"FamilyId", 0})}},
      ParameterSetting("PRC0_10"),
      {"idcode", {Hex({"IDCODE_SSAk_ADDR"}), Hex({offsets.begin(), offsets.end()})}}};
  driver.answers = MakeAnswers();
  driver.signals =
      SignalsByMode({{"UART", {}, {"FLMD", "TXD", "NC", "NC", "RXD", "RESET"}},
                     {"CSI",
                      {},
                      {"FLMD0", "JP0.1/SO;Serial Data Output", "JP0.2/SCK;Serial Clock", "NC",
                       "JP0.0/SI;Serial Data Input", "RESET"}},
                     {"SIO",
                      {},
                      {"FLMD", "SCK;Serial Clock", "SO;Serial Data Output", "NC",
                       "SI;Serial Data Input", "RESET"}}});
  return driver;
}

}  // namespace qz::driver
