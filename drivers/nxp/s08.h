// HCS08 and ColdFire V1 controllers: their flash memory, an EEPROM that some of them have, and the
// trimming of their internal oscillator.
#pragma once

#include <vector>

#include "common/format.h"
#include "common/text.h"
#include "drivers/nxp/bdm.h"

namespace qz::driver {

struct S08 {
  // Registers that the programmer gets with a device; 0 where it has none.
  std::vector<Value> registers;
  std::vector<Keys> registerKeys;
  Text entryWithResetPin;
  const char* eeprom;  // in the command rows
};

enum S08Slot { kS08Flash, kS08Eeprom, kS08Ram };

inline std::vector<Control> S08Controls(const S08& variant) {
  const auto hasResetPin = KeyIs("ResetPin", {1});
  const Choices entryModes = [=](const Device& device) {
    if (hasResetPin(device)) return std::vector<std::string>{"power_on", "reset_pin"};
    return std::vector<std::string>{"power_on"};
  };
  const Text entryMode = [=](const Device& device) {
    return hasResetPin(device) ? variant.entryWithResetPin(device) : "power_on";
  };
  const Choices layout = [](const Device& device) {
    const bool paged = EqualsIgnoreCase(device.Slot(kS08Flash).Target().name, "PAGED");
    return std::vector<std::string>{paged ? "paged" : "linear"};
  };
  const Text trimmedClock = [](const Device& device) {
    return device["TRM_InternalRef"] == 1 ? "Internal reference oscillator (Hz)"
                                          : "DCO output (Hz)";
  };
  const Text trimAddress = [](const Device& device) {
    return Format("h%04X", device["TRM_Flash_DefAddr"]);
  };
  const char *clock = "Clock Settings", *trimming = "Trimming";
  const Choices enable = {"enable", "disable"};
  return Join(MakeStandardControls({.clockDrive = {"hiz", "clock"},
                                    .protocols = {"BDM"},
                                    .entryModes = entryModes,
                                    .entryDefault = entryMode}),
              {{kCommunication, "bkgd_pullup", "BKGD pull-up", OneOf(enable)},
               {kCommunication, "com_delay", "Communication delay (us)", Range(0, 1000000), "1000"},
               {clock, "fll_mode", "FLL mode", OneOf(enable)},
               {clock, "fll_freq", "FLL frequency (Hz)", Range(8000000, "CpuFreqMax"),
                Decimal("CpuFreqMax")},
               {trimming, "trim_mode", "Enable trimming programming", OneOf(enable)},
               {trimming, "trim_value", trimmedClock,
                Range("TRM_Freq_MinValue", "TRM_Freq_MaxValue"), Decimal("TRM_Freq_DefValue")},
               {trimming, "trim_precision", "Precision of trimming value (%)", Range(1, 10), "2"},
               {trimming, "trim_addr", "Address", Range(0, 0xFFFF), trimAddress},
               {"Special Options", "data_source_layout", "Data Source Layout", OneOf(layout)}});
}

inline std::vector<CommandRow> S08Commands(const char* eepromWord) {
  const CommandMemory flash{"flash", kS08Flash}, eeprom{eepromWord, kS08Eeprom};
  const MemoryStep verify{{"// Verifies %s memory (readout method)"}, "verify -v read"};
  const std::vector<CommandRow> eepromRows = {
      Row("BLANKCHECK_EE", kBlankCheck, eeprom, "Blank Check EEPROM memory", true),
      Row("PROGRAM_EE", kProgram, eeprom, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", verify, eeprom, "Verify EEPROM memory (readout method)", true),
      Row("READ_EE", kRead, eeprom, "Read EEPROM memory")};
  return Join(
      {PowerOnRow("flash", true), ConnectRow("flash"), EraseEverythingRow(),
       Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory"),
       Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
       Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
       Row("VERIFY_FLASH_READ", verify, flash, "Verify FLASH memory (readout method)", true),
       Row("READ_FLASH", kRead, flash, "Read FLASH memory")},
      OnlyFor(KeyIs("Mem_N", {3}), eepromRows));
}

inline DriverDefinition S08Driver(const S08& variant) {
  DriverDefinition driver;
  driver.keys = Join({{'L', {"ID"}}, {'S', {"DeviceCode", "Manufacturer", "FamilyName"}}},
                     variant.registerKeys,
                     {{'B', {"TRM_Module_ID"}},
                      {'L', {"TRM_Flash_DefAddr"}},
                      {'L', {"TRM_Freq_MinValue", "TRM_Freq_MaxValue", "TRM_Freq_DefValue"}},
                      {'B', {"TRM_InternalRef"}},
                      {'L', {"TRM_BaseReg_Addr"}},
                      {'S', {"PKC_Filename"}},
                      {'L', KernelKeys("PKC")},
                      {'W', {"VddMin", "VddMax", "VddDef"}},
                      {'L', {"CpuFreqMax"}},
                      {'B', {"ResetPin"}}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN, .slotCapacity = 5};

  driver.groups = Join(kStandardGroups,
                       {{"Clock Settings", "Target Clock Settings", KeyIs("TRM_Module_ID", {1, 2})},
                        {"Trimming", {}, Not(KeyIs("TRM_Module_ID", {0}))},
                        {"Special Options"}});
  driver.controls = S08Controls(variant);
  driver.commands = S08Commands(variant.eeprom);
  driver.settings = Join({{"ver", {Hex({0x00010000})}},
                          {"reg0", {Hex(variant.registers)}},
                          {"mem0tch", {Technology(kS08Flash)}},
                          {"mem1tch", {Technology(kS08Eeprom)}},
                          {"mem0tgt", {TargetArea(kS08Flash)}},
                          {"mem1tgt", {TargetArea(kS08Eeprom)}},
                          {"mem2tgt", {TargetArea(kS08Ram)}},
                          {"trm",
                           {Bytes(1, {"TRM_Module_ID"}),
                            Bytes(4, {"TRM_Flash_DefAddr", "TRM_Freq_MinValue", "TRM_Freq_MaxValue",
                                      "TRM_Freq_DefValue"}),
                            Bytes(1, {"TRM_InternalRef"}), Bytes(4, {"TRM_BaseReg_Addr"})}}},
                         KernelSettings());
  driver.settingDigits = 8;
  return driver;
}

}  // namespace qz::driver
