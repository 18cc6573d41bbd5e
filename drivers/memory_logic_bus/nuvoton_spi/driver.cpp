// ChipCorder voice devices on SPI.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"MemorySize", "WriteSize", "EraseSize", "DeviceID"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}}};
  driver.accept = [](const Device& device) { return device["EraseSize"] != 0; };

  driver.controls =
      Join(MakeStandardControls({.resetTimes = false, .resetDrive = false, .protocols = {"SPI"}}),
           {BitrateList({"16000000", "12000000", "10000000", "8000000", "4000000", "1000000"},
                        "10000000", "Bitrate (Hz)")});

  const CommandMemory flash{"flash", OneRange(0, "MemorySize")};
  // The host knows the checksum's option by another name.
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash", "Unprotect and Chip Erase", true, "// Erase chip"),
      Row("ERASE_FLASH", {{"// Erases memory"}, "erase", NoSource}, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kPlainBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (readout method)", true),
      Row("VERIFY_FLASH_CHKS", {{"// Verifies  memory (checksum method)"}, "verify -v crc", WithSource, "chks"}, flash, "Verify FLASH memory (Fletcher32 method)"),
      Row("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
      Row("READ_FLASH_CHKS", {{kVolatileComment, kVolatileOut, "// Reads back checksum memory"}, "read -v crc", WithSource, "chks"}, flash, "Read FLASH memory (Fletcher32 method)"),
  };
  // clang-format on

  driver.settings = {{"dev", {Bytes(4, {"MemorySize", "WriteSize", "EraseSize", "DeviceID"})}}};
  const RunList sectors = [](const Device& device) {
    const std::uint32_t size = device["EraseSize"];
    return std::vector<SectorRun>{{device["MemorySize"] / size, 0, size}};
  };
  driver.answers = {
      .groups = {{"flash", sectors}}, .runEnd = ";", .anyNameHasRuns = true, .commandLines = false};
  driver.requirements.lines = {
      {"Device Memory (8-bit addr):             %08X-%08X", FirstAndLast(0, "MemorySize")}};
  return driver;
}

}  // namespace qz::driver
