// I2C devices that are programmed from a text file with their configuration.
#pragma once

#include <string>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// `file` tells the user about the text file.
inline DriverDefinition TextImageDriver(Choices addresses, const std::string& file) {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"MemorySize"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}}};

  driver.controls =
      Join(MakeStandardControls(
               {.clockMin = 100000, .ppsUpTime = "10", .ppsDownTime = "10", .protocols = {"I2C"}}),
           {BitrateList(I2cRates("MaxBitrate"), {}, "Bitrate (Hz)")}, I2cPullUps(),
           {{kCommunication, "chip_address", "ADDSEL-Chip Address", OneOf(std::move(addresses))}});

  const CommandMemory ee{"ee", OneRange(0, "MemorySize")};
  driver.commands = {PowerOnRow("flash"), ConnectRow("flash"),
                     Row("PROGRAM_EE", kPlainProgram, ee, "Program memory", true),
                     Row("VERIFY_EE_READ", kPlainVerify, ee, "Verify memory", true),
                     Row("READ_EE", kPlainRead, ee, "Read memory")};

  driver.requirements.build = [file](const Device&) {
    return "\n** Input file **\r\n" + file + "\r\n";
  };
  return driver;
}

}  // namespace qz::driver
