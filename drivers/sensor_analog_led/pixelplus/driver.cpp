// The PCB030K, whose program lies in an external serial memory that the programmer reaches through
// the device.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

std::vector<std::string> Bitrates(const Device& device) {
  std::vector<std::string> rates{"100000", "50000"};
  if (device["MaxBitrate"] >= 400000) rates.insert(rates.begin(), "400000");
  return rates;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}},
                 {'W', {"DevId"}},
                 {'B', {"SlaveAddr", "iFamily"}}};

  driver.groups = Join(kStandardGroups, {{"External Memory"}});
  driver.controls = Join(
      MakeI2cControls({.clockDriveCaption = kSxL04Drive, .clockFrequencyCaption = kSxL04Frequency},
                      Bitrates),
      {{"External Memory", "rom_type", "ROM type", OneOfOrFirst({"25LQ025B"})}});

  const CommandMemory memory{"ext_mem", OneRange(0, 0x40000)};  // the size of the 25LQ025B
  driver.commands = {
      PowerOnRow("ext_mem", true), ConnectRow("ext_mem"),
      Row("PROGRAM_EXT_MEM", {{}, "program"}, memory, "Program External memory", true)};

  driver.settings = {{"map", {Bytes(2, {"DevId"}), Bytes(1, {"SlaveAddr", "iFamily"})}}};
  driver.answers = {.groups = {GroupInImage(memory, "External memory", "8")},
                    .runEnd = ";",
                    .anyNameHasRuns = true};
  driver.tristateComment = "// Set ISP lines in tristate";
  return driver;
}

}  // namespace qz::driver
