// What the drivers for serial memories on SPI, quad and octal SPI have in common.
#pragma once

#include <string>
#include <vector>

#include "common/text.h"
#include "drivers/framework/driver_definition.h"
#include "drivers/memory_logic_bus/connector.h"

namespace qz::driver {

inline Condition IsSet(Value value) {
  return [value](const Device& device) { return value(device) != 0; };
}

// At most 35 MHz, however fast the memory is.
inline Control SpiBitrate(std::uint32_t initial) {
  return BitrateRange(100000, AtMost("MaxBitrate", 35000000),
                      Decimal(AtMost("MaxBitrate", initial)), "Bitrate (Hz)");
}
inline Control VppProgrammingMode() {
  return {kCommunication, "vpp_programming_mode", "Fast programming mode (VPP pin)",
          OneOf([](const Device& device) {
            std::vector<std::string> modes = {"disable"};
            if (device["W_VPP"] != 0) modes.push_back("enable");
            return modes;
          })};
}

// The identification that the programmer expects: `lengthItem` of a list tells how many bytes of it
// follow. The programmer has room for ten.
constexpr std::size_t kIdSize = 10;
inline SettingItem ExpectedId(const char* key, std::size_t lengthItem) {
  return [=](const Device& device, SettingValues& out) {
    const std::uint32_t length = ListByte(key, lengthItem)(device);
    out.Bytes(length, 1);
    for (std::size_t i = 1; i <= kIdSize; ++i) {
      out.Bytes(i <= length ? ListByte(key, lengthItem + i)(device) : 0, 1);
    }
  };
}
inline bool IdHasRoom(const Device& device, const char* key, std::size_t lengthItem) {
  return ListByte(key, lengthItem)(device) <= kIdSize;
}

// NOR, EEPROM and FRAM: the instructions of a device are in its section.
inline const std::vector<Keys> kSpiMemoryKeys = {
    {'L', {"ID", "MaxBitrate", "MemorySize"}},
    {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
    {'W', {"VddMin", "VddMax", "VddDef", "W_VPP"}},
    {'B', {"AddressWidth", "WriteEnableInstruction", "WriteDisableInstruction"}},
    {'A',
     {"EraseAllInstructionCmd", "EraseInstructionCmd", "ReadInstructionCmd", "WriteInstructionCmd",
      "ReadDeviceIdCmd", "StatusRegisterCmd", "QSPICmd"}},
    {'L', {"EraseAllTimeout", "EraseTimeout", "EraseSize", "WriteTimeout", "WriteSize"}},
    {'S', {"Protocol2_Name"}}};

inline std::vector<SettingBlock> SpiMemorySettings(std::vector<SettingItem> map,
                                                   std::vector<SettingItem> statusRegisters,
                                                   std::vector<SettingItem> instructions) {
  return {
      {"map", std::move(map)},
      {"eraam", {ListBytes("EraseAllInstructionCmd", 1, 3), Bytes(4, {"EraseAllTimeout"})}},
      {"erabm", {ListBytes("EraseInstructionCmd", 1, 3), Bytes(4, {"EraseTimeout", "EraseSize"})}},
      {"ream",
       {ListBytes("ReadInstructionCmd", 1, 3), Bytes(4, {1000}),
        ListBytes("ReadInstructionCmd", 4, 1)}},
      {"wrtm",
       {ListBytes("WriteInstructionCmd", 1, 3), Bytes(4, {"WriteTimeout", "WriteSize"}),
        ListBytes("WriteInstructionCmd", 4, 1)}},
      {"reaid",
       {ListBytes("ReadDeviceIdCmd", 1, 3), Bytes(4, {5000}), ExpectedId("ReadDeviceIdCmd", 4)}},
      {"srm", std::move(statusRegisters)},
      {"opc0", std::move(instructions)},
      {"qspi", {ListBytes("QSPICmd", 1, 4)}, IsSet(ListByte("QSPICmd", 1))}};
}

inline CommandRow UnprotectRow(const char* memory) {
  return {
      "UNPROTECT",
      1,
      "unprotect",
      "-",
      kEveryGroup,
      memory,
      true,
      "Disable the device protection",
      {"// Disables the software protection bits for erase/program memory", Command("unprotect")}};
}

struct FlashSteps {
  MemoryStep erase, blankCheck, program, verify, read;
};
inline FlashSteps OctalFlashSteps() {
  return {{{"// Erase %s memory"}, "erase", NoSource},
          kBlankCheck,
          {{"// Program %s memory"}, "program"},
          {{"// Verify %s memory (readout method)"}, "verify -v read"},
          {{"// Read %s memory"}, "read"}};
}

// Power supply, connection and the flash memory.
inline std::vector<CommandRow> FlashRows(const FlashSteps& steps, const CommandMemory& flash) {
  return {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      Row("ERASE_FLASH", steps.erase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", steps.blankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", steps.program, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", steps.verify, flash, "Verify FLASH memory (readout method)", true),
      Row("READ_FLASH", steps.read, flash, "Read FLASH memory")};
}

// For octal SPI there are no keys.
inline std::string SpiSignalPrefix(const Device& device) {
  const std::string& protocol = device.Conf("protocol");
  if (EqualsIgnoreCase(protocol, "SPI")) return "SPI_";
  return EqualsIgnoreCase(protocol, "QUAD-SPI") ? "QSPI_" : "none_";
}

// Hosts know this memory by name, but no device lists it.
inline MemoryGroup SecureRegion() {
  return {.name = "ssr", .description = "Silicon Secure Region", .when = [](const Device&) {
            return false;
          }};
}

// Octal SPI has an adapter of its own, with two connectors for four sites.
inline bool IsOctal(const Device& device) {
  return EqualsIgnoreCase(device.Conf("protocol"), "OCTAL-SPI");
}

inline std::vector<Control> OctalControls(Choices protocols) {
  std::vector<Control> controls =
      Join(MakeStandardControls({.clockDriveCaption = kSxL04Drive,
                                 .clockFrequencyCaption = kSxL04Frequency,
                                 .protocols = std::move(protocols)}),
           {SpiBitrate(15000000)});
  MoveAfter(controls, "rstio_drive", "vddio");
  return controls;
}

// `rowB`: the lines 1 to 8 of the connectors' row B, "DQ0;Data0", which differ between the
// adapters.
inline void AddOctalAdapter(DriverDefinition& driver, std::vector<std::string> rowB) {
  const std::vector<std::string> rowA = {
      "DQ2;Data2", "CK;Serial Clock", "DQ1;Data1", "CLKOUT;Optional line", "DQ6;Data6",
      "",          "DQ5;Data5",       ""};
  driver.layout = [](const Device& device) { return IsOctal(device) ? 1u : 0u; };
  driver.maxSites = [](const Device& device) { return IsOctal(device) ? 4u : 8u; };
  driver.signals.keyPrefix = SpiSignalPrefix;
  driver.signals.describe = [=](const Device& device, const std::string& line, std::string& name,
                                std::string& description) {
    if (!IsOctal(device)) return false;
    const auto position = FindPosition(line);
    if (!position) return false;
    if (position->row == 'C') {
      const bool relay = position->number % 4 == 0;
      name = relay ? "RLY" : "GND";
      description = relay ? "Relay output" : "GND";
      return true;
    }
    const std::size_t index = static_cast<std::size_t>(position->number) - 1;
    const std::string& text = (position->row == 'A' ? rowA : rowB)[index % 8];
    if (text.empty()) return true;
    const int site = (position->connector == 'A' ? 1 : 5) + (index < 8 ? 0 : 2);
    SplitSignal(text, name, description);
    name += "_site" + std::to_string(site);
    return true;
  };
}

}  // namespace qz::driver
