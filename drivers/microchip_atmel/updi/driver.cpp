// AVR controllers on UPDI.
#include "common/text.h"
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {
namespace {

// Where the image holds a memory, by the remapping that the user chose. Families without a choice
// have it where "mplab" has it.
struct RemappedMemory {
  std::string title;
  Value none, mplab, cpuDataSpace, length;
};
const Condition kCanRemap = KeyIs("iFamily", {0, 1, 7});
const Condition kIsFixed = KeyIs("iFamily", {2, 3, 4, 5});

const std::vector<RemappedMemory> kMemories = {
    {"Flash:", 0, 0, "Flash_Start", Length("Flash_Start", "Flash_End")},
    {"EEPROM:", 0x100000, 0x810000, "EE_Start", Length("EE_Start", "EE_End")},
    {"User Row:", 0x120000, 0x850000, "USERROW_Start", "USERROW_Size"},
    {"Fuse Bytes:", 0x110000, 0x820000, "FUSES_Start", 9},
    {"Lock Byte:", 0x11000A, 0x830000, "LOCK_Start", [](const Device& device) {
       return KeyIs("iFamily", {2, 4, 5})(device) ? 4 : 1;
     }}};

std::vector<RequirementsLine> RequirementsLines() {
  std::vector<RequirementsLine> lines = {
      {"Remapping:         none\t\t\tmplab\t\t\tcpu_data_space", {}, kCanRemap}};
  for (const auto& [title, none, mplab, cpuDataSpace, length] : kMemories) {
    const std::string padded = title + std::string(12 - title.size(), ' ');
    lines.push_back({"Buffer " + padded + "%08X-%08X\t%08X-%08X\t%08X-%08X",
                     Join(FirstAndLast(none, length), FirstAndLast(mplab, length),
                          FirstAndLast(cpuDataSpace, length)),
                     kCanRemap});
    lines.push_back(
        {"Buffer " + padded + "        %08X-%08X", FirstAndLast(mplab, length), kIsFixed});
  }
  return lines;
}

// The device itself has its memories in the processor's data space.
CommandMemory MemoryOf(const char* word, const RemappedMemory& memory) {
  const Value inImage = [&memory](const Device& device) {
    const std::string remapping = kCanRemap(device) ? device.Conf("remapping") : "mplab";
    if (EqualsIgnoreCase(remapping, "none")) return memory.none(device);
    return (EqualsIgnoreCase(remapping, "mplab") ? memory.mplab : memory.cpuDataSpace)(device);
  };
  return {word, OneRange(inImage, memory.cpuDataSpace, memory.length)};
}

std::vector<std::string> Bitrates(const Device& device) {
  std::vector<std::string> rates = {"800000", "400000", "200000", "115200"};
  if (device["Updiclksel"] == 0) rates.insert(rates.begin(), "1500000");
  return rates;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      IncompleteDriver({{'L',
                         {"Updiclksel", "iFamily", "Flash_Start", "Flash_End", "EE_Start", "EE_End",
                          "USERROW_Start", "USERROW_Size", "FUSES_Start", "LOCK_Start"}}},
                       {.resetTimes = false,
                        .resetDrive = false,
                        .clockDriveCaption = kSxL04Drive,
                        .clockFrequencyCaption = kSxL04Frequency,
                        .clockMin = 100000,
                        .protocols = {"updi"}});
  driver.accept = [](const Device& device) {
    return device["Updiclksel"] <= 1 && (kCanRemap(device) || kIsFixed(device));
  };
  driver.groups.push_back({.name = "Advanced Options", .when = kCanRemap});
  driver.controls =
      Join(driver.controls,
           {BitrateList(Bitrates),
            {kCommunication, "data_pullup", "data_pullup", OneOf({"enable"})},
            {kCommunication, "entry_mode", "Programming entry mode", OneOf({"use_low_voltage"})},
            {.group = "Advanced Options",
             .name = "remapping",
             .caption = "remapping",
             .rule = OneOf({"none", "mplab", "cpu_data_space"}),
             .initial = "mplab",
             .when = kCanRemap}});

  const CommandMemory flash = MemoryOf("flash", kMemories[0]);
  driver.commands.push_back(Row("READ_FLASH", kRead, flash, "Read FLASH memory", false, kCanRemap));
  driver.answers.groups = {GroupInImage(flash), GroupInImage(MemoryOf("fusebits", kMemories[3])),
                           GroupInImage(MemoryOf("lockbits", kMemories[4]))};
  driver.answers.commandLines = false;
  driver.requirements.lines = RequirementsLines();
  return driver;
}

}  // namespace qz::driver
