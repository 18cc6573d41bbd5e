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

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID", "MaxBitrate"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"MemorySize", "VddMin", "VddMax", "VddDef"}},
                 {'B', {"ControlCode", "WordLen"}}};
  driver.accept = [](Device& device) { return HasShortWords(device) || HasLongWords(device); };

  driver.controls = MakeI2cControls({.clockDriveCaption = kSxL04Drive,
                                     .clockFrequencyCaption = kSxL04Frequency,
                                     .ppsDefault = "12000",
                                     .ppsUpTime = "10",
                                     .ppsDownTime = "10"},
                                    I2cRates("MaxBitrate"));

  const CommandMemory ee{"ee", OneRange(0, "MemorySize")};
  const char* checksumCaption = "Read EEPROM memory (checksum method)";
  const MemoryStep read{{"// Reads back memory (binary format)"}, "read"};
  MemoryStep readChecksum{{kVolatileComment, kVolatileOut, "// Reads back checksum memory"},
                          "read -v crc"};
  // clang-format off
  driver.commands = {
      PowerOnRow("ee"),
      ConnectRow("ee"),
      Row("PROGRAM_EE", kPlainProgram, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", kPlainVerify, ee, "Verify EEPROM memory (readout method)", true),
      Row("READ_EE", read, ee, "Read EEPROM memory (readout - binary format)", false, HasShortWords),
      {"READ_EE_TEXT", 0, "read", "-f text", kReadGroup, "ee", false, "Read EEPROM memory (readout - text format)",
       Join(ReadIntoFile("dump_ee.txt"), On({{"// Reads back memory (text format)"}, "read -f text"}, ee)), HasShortWords},
      Row("READ_EE_CHKS", readChecksum, ee, checksumCaption, false, HasShortWords),
      Row("READ_EE", read, ee, "Read EEPROM memory", false, HasLongWords),
  };
  readChecksum.option = "chks";
  driver.commands.push_back(Row("READ_EE_CHKS", readChecksum, ee, checksumCaption, false, HasLongWords));
  // clang-format on

  // The zero byte is reserved.
  driver.settings = {{"map", {Bytes(2, {"MemorySize"}), Bytes(1, {"WordLen", 0, "ControlCode"})}}};
  driver.answers = {.groups = {GroupOf(ee, {}, Either(HasLongWords, "32", "16"))},
                    .runEnd = ";",
                    .anyNameHasRuns = true};
  return driver;
}

}  // namespace qz::driver
