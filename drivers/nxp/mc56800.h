// Digital signal controllers of the MC56F8xxx family on JTAG. Their two drivers differ in a few
// names and in how they read by checksum.
#pragma once

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

struct Mc56800 {
  std::string flashControllerKey;
  Choices resetDrives;
  Text resetDriveDefault, bitrateDefault;
  std::string description;
  CommandRow checksumRow;
};

inline CommandMemory Mc56800Flash() {
  return {"flash", Between("PROGRAM_FLASH_START", "PROGRAM_FLASH_END")};
}

inline DriverDefinition Mc56800Driver(const Mc56800& variant) {
  const std::vector<std::string> areas = {
      "PROGRAM_FLASH_START", "PROGRAM_FLASH_END", "PROGRAM_FLASH_SECT_SIZE",
      "FLEXNVM_START",       "FLEXNVM_END",       "FLEXNVM_SECT_SIZE"};
  const std::vector<std::string> registers = {"IdFamily", "SIM_BASE_ADDR", "OCCS_BASE_ADDR",
                                              variant.flashControllerKey, "DEVID"};
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', areas},
                 {'L', registers},
                 {'L', {"MaxBitrate"}}};
  driver.accept = Ascending({{"PROGRAM_FLASH_START", "PROGRAM_FLASH_END"}});

  driver.controls =
      Join(MakeStandardControls({.resetDrives = variant.resetDrives,
                                 .resetDriveDefault = variant.resetDriveDefault,
                                 .clockDrive = {"tristate", "output", "low", "high"},
                                 .clockDriveCaption = kSxL04Drive,
                                 .clockFrequencyCaption = kSxL04Frequency,
                                 .protocols = {"JTAG"}}),
           {BitrateRange(100000, "MaxBitrate", variant.bitrateDefault, "Bitrate (Hz)")});

  const CommandMemory flash = Mc56800Flash();
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash", "Unprotect and Chip Erase", true, "// Chip Erase"),
      Row("ERASE_FLASH", {{"// Erases Program memory"}, "erase", NoSource}, flash, "Erase Program memory"),
      Row("BLANKCHECK_FLASH", {{"// Blank Check Program memory"}, "blankcheck", NoSource}, flash, "Blank Check Program memory", true),
      Row("PROGRAM_FLASH", {{"// Programs Program memory"}, "program"}, flash, "Program Program memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify Program memory (readout method)", true),
      Row("READ_FLASH", {{"// Reads back Program memory"}, "read", ZeroSource}, flash, "Read Program memory"),
      variant.checksumRow,
  };
  // clang-format on

  driver.settings = {{"map", {Bytes(4, {areas.begin(), areas.end()})}},
                     {"reg", {Bytes(4, {registers.begin(), registers.end()})}}};
  MemoryGroup group = GroupOf(flash, variant.description);
  group.sourceAddress = HexText("PROGRAM_FLASH_START");
  driver.answers = {.groups = {std::move(group)}, .runEnd = ";"};
  return driver;
}

}  // namespace qz::driver
