// Parallel NOR flash memories of the 29 family, on an adapter for one site.
#include "drivers/framework/driver_definition.h"
#include "drivers/memory_logic_bus/connector.h"

namespace qz::driver {
namespace {

enum BusWidth { kByteOnly, kWordOnly, kWordAndByte };

std::vector<std::string> BusWidths(const Device& device) {
  switch (device["MemOrg"]) {
    case kByteOnly:
      return {"byte"};
    case kWordOnly:
      return {"word"};
    case kWordAndByte:
      return {"word", "byte"};
  }
  return {};
}

// clang-format off
// Rows A and B of the connectors A and B. "DQ3" and "A4" are data and address lines.
constexpr const char* kLines[2][2][16] = {
    {{"DQ3", "DQ4", "DQ5", "CLOCKOUT;CLOCKOUT (optional)", "DQ9", "DQ10", "DQ11", "",
      "DQ15", "CE#;Chip Enable", "OE#;Output Enable", "", "WP#/ACC;Hardware Write Protect", "WE#;Write Enable", "BYTE#;Sel 8-bit/16-bit mode", ""},
     {"DQ0", "DQ1", "DQ2", "VDD;target VDD", "DQ6", "DQ7", "DQ8", "",
      "DQ12", "DQ13", "DQ14", "", "RY/BY#;Ready/Busy (ext.pullup required)", "A0", "RESET#;Hardware Reset", ""}},
    {{"A4", "A5", "A6", "", "A10", "A11", "A12", "", "A16", "A17", "A18", "", "A22", "A23", "A24", ""},
     {"A1", "A2", "A3", "", "A7", "A8", "A9", "", "A13", "A14", "A15", "", "A19", "A20", "A21", ""}}};
// clang-format on

bool DescribeLine(const Device& device, const std::string& line, std::string& name,
                  std::string& description) {
  const auto position = FindPosition(line);
  if (!position) return true;
  const bool second = position->connector == 'B';
  if (position->row == 'C') {
    const bool relay = position->number % 4 == 0;
    name = relay ? "RLY" + std::to_string(position->number / 4 + (second ? 4 : 0)) : "GND";
    description = relay ? "Relay output (optional)" : "GND";
    return true;
  }
  const std::string text = kLines[second][position->row - 'A'][position->number - 1];
  if (text.starts_with("BYTE#") && device["MemOrg"] != kWordAndByte) return true;
  SplitSignal(text, name, description);
  if (!description.empty() || text.empty()) return true;
  const int number = std::stoi(text.substr(text.find_first_of("0123456789")));
  description = (text.front() == 'D' ? "Data" : "Address") + std::to_string(number);
  if (text.front() == 'D' && number >= 8 && number <= 14) description += " (only word mode)";
  return true;
}

Control Cycles(const char* name, const char* caption, std::uint32_t minimum, const char* initial) {
  return {"Special Options", name, std::string(caption) + " cycles (cycle unit = 14ns)",
          Range(minimum, 30), initial};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  const std::vector<std::string> commandCodes = {
      "CMD_ChipErase", "CMD_SectorErase", "CMD_BlankCheck", "CMD_Program",
      "CMD_Verify",    "CMD_ReadId",      "CMD_POLL"};
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MemoryType", "MemorySize", "WriteSize", "EraseSize", "MemOrg"}},
                 {'B', commandCodes},
                 {'L', {"TOUT_Program", "TOUT_ChipErase", "TOUT_SectorErase"}},
                 {'L', {"DEVID_Mask", "DEVID_Id"}}};
  driver.accept = [](const Device& device) { return !BusWidths(device).empty(); };

  driver.groups = Join(kStandardGroups, {{"Special Options"}});
  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .protocols = {"parallel"},
                                               .emptySelectsFirst = true}),
                         {{kCommunication, "mem_org", "Bus width", OneOfOrFirst(BusWidths)},
                          Cycles("cyc_tACR", "tACR: Address to CE#", 0, "1"),
                          Cycles("cyc_tCSR", "tCSR: CE# setup", 1, "2"),
                          Cycles("cyc_tOE", "tOE: OE# low pulse", 1, "12"),
                          Cycles("cyc_tCHR", "tCHR: CE# hold", 1, "1"),
                          Cycles("cyc_tACW", "TACW: Address to CE#", 0, "0"),
                          Cycles("cyc_tCSW", "tCSW: CE# setup", 0, "0"),
                          Cycles("cyc_tDS", "tDS: Data BUS setup", 1, "4"),
                          Cycles("cyc_tDH", "tDH: Data BUS hold", 0, "0"),
                          Cycles("cyc_tCH", "tCH: CE# hold", 1, "1")});

  const CommandMemory flash{"flash", OneRange(0, "MemorySize")};
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      EraseAllRow("flash", "Erase FLASH memory", true, "// Unprotect and Erase all memories"),
      Row("BLANKCHECK_FLASH", kPlainBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
  };

  // The last five bytes are reserved.
  driver.settings = {
      {"map", {Hex8({"MemoryType", "MemorySize", "WriteSize", "EraseSize", "MemOrg"})}},
      {"tout", {Hex8({"TOUT_Program", "TOUT_ChipErase", "TOUT_SectorErase"})}},
      {"devid", {Hex8({"DEVID_Id", "DEVID_Mask"})}},
      {"cmd", {Bytes(1, {commandCodes.begin(), commandCodes.end()}), Bytes(1, {0, 0, 0, 0, 0})}}};
  driver.answers = {.groups = {GroupOf(flash)}, .runEnd = ";"};
  driver.requirements = {.lines = {{"Device Memory (8-bit addr):             %08X-%08X",
                                    FirstAndLast(0, "MemorySize")}}};
  driver.signals = {.describe = DescribeLine};
  driver.layout = driver.maxSites = 1;
  return driver;
}

}  // namespace qz::driver
