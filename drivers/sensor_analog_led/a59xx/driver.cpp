// Brushless motor driver ICs with an EEPROM of 16- or 32-bit words on I2C.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

bool HasShortWords(const Device& device) {
  return device["WordLen"] == 0;
}
bool HasLongWords(const Device& device) {
  return device["WordLen"] == 1;
}

// The whole memory, in words.
CommandLines Area(const char* keyword) {
  return Ranges(keyword, "ee", OneRange(0, "MemorySize"));
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID", "MaxBitrate"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"MemorySize", "VddMin", "VddMax", "VddDef"}},
                 {'B', {"ControlCode", "WordLen"}}};
  driver.accept = [](Device& device) { return HasShortWords(device) || HasLongWords(device); };

  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = kSxL04Frequency,
                                               .clockMin = 100000,
                                               .clockDefault = "100000",
                                               .ppsDefault = "12000",
                                               .ppsUpTime = "10",
                                               .ppsDownTime = "10",
                                               .protocols = {"I2C"}}),
                         {BitrateList(I2cRates("MaxBitrate"), {}, "Bitrate (Hz)")});
  driver.controls = Join(driver.controls, I2cPullUps());

  const char* kReadChecksum = "Read EEPROM memory (checksum method)";
  const Lines readChecksum{"// Set volatile memory as destination of the programming data",
                           kVolatileOut, "// Reads back checksum memory", Area("read -v crc")};
  const Lines read{"// Reads back memory (binary format)", Area("read")};
  // clang-format off
  driver.commands = {
      {"PPS_ON", 1, "pps", "on", kEveryGroup, "ee", false, "Enable Power Supply output", PowerOnLines()},
      {"CONNECT", 1, "connect", "-", kEveryGroup, "ee", true, "Check Communication with device", ConnectLines()},
      {"PROGRAM_EE", 1, "program", "-", kProgramGroup, "ee", true, "Program EEPROM memory",
       {"// Programs memory", Area("program")}},
      {"VERIFY_EE_READ", 1, "verify", "read", kVerifyGroup, "ee", true, "Verify EEPROM memory (readout method)",
       {"// Verifies memory (readout method)", Area("verify -v read")}},
      {"READ_EE", 1, "read", "-", kReadGroup, "ee", false, "Read EEPROM memory (readout - binary format)", read, HasShortWords},
      {"READ_EE_TEXT", 0, "read", "-f text", kReadGroup, "ee", false, "Read EEPROM memory (readout - text format)",
       {"// Reads back memory (text format)", Area("read -f text")}, HasShortWords},
      {"READ_EE_CHKS", 1, "read", "crc", kReadGroup, "ee", false, kReadChecksum, readChecksum, HasShortWords},
      {"READ_EE", 1, "read", "-", kReadGroup, "ee", false, "Read EEPROM memory", read, HasLongWords},
      {"READ_EE_CHKS", 1, "read", "chks", kReadGroup, "ee", false, kReadChecksum, readChecksum, HasLongWords},
  };
  // clang-format on

  // The zero byte is reserved.
  driver.settings = {{"map", {Bytes(2, {"MemorySize"}), Bytes(1, {"WordLen", 0, "ControlCode"})}}};
  driver.answers = {
      .groups = {{.name = "ee",
                  .runs = OneRun(0, "MemorySize"),
                  .bitSize =
                      [](const Device& device) { return HasLongWords(device) ? "32" : "16"; }}},
      .runEnd = ";",
      .anyNameHasRuns = true};
  return driver;
}

}  // namespace qz::driver
