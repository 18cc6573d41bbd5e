// eMMC memories on a four-site adapter. A project programs at most 1 GB of the user area; the user
// edits addresses and lengths in the project.
#include <algorithm>

#include "drivers/framework/driver_definition.h"
#include "drivers/memory_logic_bus/connector.h"

namespace qz::driver {
namespace {

// The other devices count bytes.
bool CountsSectors(const Device& device) {
  return device["MemOrg"] == 3;
}

std::uint32_t AreaLength(const Device& device) {
  return CountsSectors(device) ? std::min(device["MemorySize"], 0x200000u) : 0x40000000;
}

std::string Description(const Device& device) {
  if (!CountsSectors(device)) return "Maximum size: 1 GB = h40000000";
  return "Programming commands work with 512 B sectors, edit Start Address and End Address "
         "according this.\nMaximum size: 1 GB = h200000 (h200000 * 512 = h40000000)";
}

std::vector<std::string> BusWidths(const Device& device) {
  std::vector<std::string> widths = {"1", "4", "8"};
  widths.resize(std::min<std::size_t>(device["BUS_Width"], widths.size()));
  return widths;
}

const std::vector<Pin> kPins = {{"A:A01", "CLK", "Clock"},
                                {"A:A02", "DAT0", "Data0"},
                                {"A:A03", "DAT2", "Data2"},
                                {"A:A04", "CLKOUT", "Optional line"},
                                {"A:A05", "RESET", "Reset"},
                                {"A:A06", "DAT4", "Data4"},
                                {"A:A07", "DAT6", "Data6"},
                                {"A:B01", "CMD", "Command"},
                                {"A:B02", "DAT1", "Data1"},
                                {"A:B03", "DAT3", "Data3"},
                                {"A:B04", "VCC", "VCC Power supply"},
                                {"A:B06", "DAT5", "Data5"},
                                {"A:B07", "DAT7", "Data7"}};

Lines SectorNotes(const char* note) {
  return {
      When(CountsSectors, {note,
                           "// EXAMPLE: For a length of 1 GB set -l to h200000 (h200000 * 512 = "
                           "h40000000)."})};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {
      {'L', {"ID"}},
      {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
      {'W', {"VddMin", "VddMax", "VddDef"}},
      {'L', {"MemorySize", "MemOrg", "BUS_Width", "BUS_FreqMin", "BUS_FreqMax", "BUS_Mode"}}};
  driver.accept = [](const Device& device) {
    return KeyIs("MemOrg", {1, 2, 3})(device) && !BusWidths(device).empty();
  };

  const char *csd = "Extended CSD Settings", *partitions = "Configure Partitions";
  driver.groups = Join(kStandardGroups, {{csd}, {partitions}});
  driver.controls =
      Join(MakeStandardControls({.protocols = {"emmc"}, .emptySelectsFirst = true}),
           {BitrateRange("BUS_FreqMin", "BUS_FreqMax", Decimal("BUS_FreqMin")),
            {kCommunication, "bus_width", "Bus width", OneOfOrFirst(BusWidths)},
            {csd, "rst_n_function", "Reset signal function", OneOfOrFirst({"h00", "h01", "h02"})},
            {partitions, "enh_size_mult", "Enhaced memory size", Range(0, 0xFFFFFF), "0"},
            {partitions, "enh_start_addr", "Enhaced start address", Range(0, 0xFFFFFFFE), "0"},
            {partitions, "part_att_enh_usr", "Enhaced usr partition attribute",
             OneOfOrFirst({"h00", "h01"})}});

  const CommandMemory flash{"flash", OneRange(0, AreaLength)};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      {"PROGRAM_RESET", 0, "program", "-", kProgramGroup, "ext_csd", false, "Program Reset Line settings",
       {"// Program Reset Line", Command("conf_reset")}},
      {"PROGRAM_PARTITION", 0, "program", "-", kProgramGroup, "ext_csd", false, "Partition memory",
       {"// Partition Memory", Command("partition")}},
      {"READ_EXT_CSD", 0, "read", "-", kReadGroup, "ext_csd", false, "Read EXT_CSD memory",
       Join(ReadIntoFile("dump_ext_csd.bin"), On({{"// Reads back Extended CSD memory"}, "read"}, {"ext_csd", OneRange(0, 0x200)}))},
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", kPlainRead, {"flash", OneRange(0, 0x100000)}, "Read FLASH memory"),
  };
  const auto explain = [&driver](const char* command, const Lines& notes) {
    Lines& lines = Find(driver.commands, command).lines;
    lines.insert(lines.begin() + 1, notes.begin(), notes.end());
  };
  explain("PROGRAM_FLASH", SectorNotes("// NOTE: The program operation manages 512 B sectors, please modify the -t and -l values according this."));
  explain("VERIFY_FLASH_READ", SectorNotes("// NOTE: The verify operation manages 512 B sectors, please modify the -t and -l values according this."));
  explain("READ_FLASH",
          {When(CountsSectors, {"// NOTE: The read operation manages bytes, please modify the -t and -l values according this."}),
           "// NOTE: The read operation is set by default at 1 MB (h100000), please modify the -l value to change the size.",
           "// EXAMPLE: For a length of 1 GB set -l to h40000000."});
  // clang-format on

  driver.settings = {{"map", {Hex8({"MemorySize", "MemOrg"})}}};
  driver.answers.groups = {GroupOf(flash, Description, "8")};
  driver.requirements = {
      .ruleLength = 82,
      .lines = {{"Buffer (8-bit addr):              %08X-%08X", {0, 0x3FFFFFFF}},
                {""},
                {"The maximum programmable size for a Quazel! project is 1 GB."},
                {"If the firmware size exceeds 1 GB, more Quazel! projects have to be"},
                {"created selecting the appropriate target address for each project."},
                {""},
                {"For any questions or doubts please contact our technical support."}},
      .lastLineEnds = false};
  driver.signals.describe = [](const Device&, const std::string& line, std::string& name,
                               std::string& description) {
    const auto position = FindPosition(line);
    if (position) DescribePin(kPins, position->name, name, description);
    return position.has_value();
  };
  driver.layout = 1;
  driver.maxSites = 4;
  return driver;
}

}  // namespace qz::driver
