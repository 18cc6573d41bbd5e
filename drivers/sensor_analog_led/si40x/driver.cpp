// The Si4010 transmitter on its C2 interface.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"VddMin", "VddMax", "VddDef", "MinBitrate", "MaxBitrate"}},
                 {'B', {"CmdType", "FamilyCode", "C2_DEVICEID"}},
                 {'L', {"CodeMemorySize", "CodeStartAddr", "CodeSectorSize"}}};

  driver.controls = Join(MakeStandardControls({.clockDefault = "12500000", .protocols = {"C2"}}),
                         {{kCommunication, "c2ck_freq", "C2CK frequency (Hz)",
                           Range("MinBitrate", "MaxBitrate"), "2000000"},
                          {kCommunication, "c2d_pullup", "C2D pull-up", OneOf({"enable"})},
                          {kCommunication, "c2ck_pullup", "C2CK pull-up", OneOf({"enable"})},
                          {kCommunication, "programming_mode", "Programming mode",
                           OneOf({"polling_status", "wait_fixed_time"})}});

  // One byte less than the memory has. Whether the programmer wants it so was never checked on one.
  const auto program = [](const char* memory, const Value& source) {
    return Ranges("program", memory, OneRange(source, 0, {"CodeMemorySize", -1u}));
  };
  Lines nvm = {"// Program NVM (OTP) memory"};
  for (std::uint32_t file = 0; file < 4; ++file) {
    nvm.push_back(("// File " + std::to_string(file + 1)).c_str());
    nvm.push_back(program("nvm", [file](const Device& device) {
      return device["CodeStartAddr"] + file * device["CodeMemorySize"];
    }));
  }
  // clang-format off
  driver.commands = {
      PowerOnRow("nvm", true),
      ConnectRow("nvm"),
      {"PROGRAM_NVM", 1, "program", "-", kEveryGroup, "nvm", true, "Program NVM (OTP) memory", nvm},
      {"PROGRAM_MTP", 1, "program", "-", kEveryGroup, "nvm", false, "Program MTP (EEPROM) memory", {"// Program MTP (EEPROM) memory", program("mtp", 0)}},
  };
  // clang-format on

  driver.settings = {{"dev0", {Bytes(1, {"CmdType", "FamilyCode", "C2_DEVICEID"})}},
                     {"map", {Hex8({"CodeMemorySize", "CodeStartAddr", "CodeSectorSize"})}}};
  driver.requirements.build = [](const Device&) {
    return "\n** Input file **\r\n"
           "For NVM programming, an nbf file is needed, that is composed from the\r\n"
           "Intel hex file of the user code to be burnt\r\n"
           "and from other information needed to burn the data into NVM.\r\n"
           "For details about how to generate the nbf file, see “AN674: Si4010 Burning Tools and "
           "Flows”.\r\n"
           "The burn section of the nbf file starts with “Files=N”, which specifies\r\n"
           "the number of the embedded burn files to be sequentially downloaded and \r\n"
           "executed during the burn process.\r\n"
           "What follows are embedded Intel HEX burn files as section [File <file number>]\r\n"
           "starting with <file number> equal to 1.\r\n"
           "\r\n";
  };
  return driver;
}

}  // namespace qz::driver
