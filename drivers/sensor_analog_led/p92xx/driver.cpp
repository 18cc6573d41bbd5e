// P926x wireless power receivers on I2C. Their program lies in an external flash memory.
#include <algorithm>

#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

constexpr struct {
  const char* name;
  std::uint32_t size;
} kFlashSizes[] = {{"1MB", 0x100000},
                   {"512KB", 0x80000},
                   {"256KB", 0x40000},
                   {"128KB", 0x20000},
                   {"64KB", 0x10000}};

std::vector<std::string> FlashSizes(const Device&) {
  std::vector<std::string> names;
  for (const auto& size : kFlashSizes) names.push_back(size.name);
  return names;
}

// Up to the end of the chosen memory.
std::uint32_t FlashLength(const Device& device) {
  const auto chosen = std::ranges::find_if(kFlashSizes, [&](const auto& size) {
    return EqualsIgnoreCase(device.Conf("flash_size"), size.name);
  });
  return chosen->size - device["Flash_Start"];
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate", "Flash_Start", "Flash_End"}},
                 {'B', {"ControlCode"}}};
  driver.accept = Ascending({{"Flash_Start", "Flash_End"}});

  driver.groups = Join(kStandardGroups, {{"Advanced"}});
  driver.controls =
      Join(MakeI2cControls({.ppsDefault = "12000"}, I2cRates("MaxBitrate")),
           {{"Advanced", "chip_erase_time", "Chip erase time (ms)", Range(0, 30000), "2000"},
            {"Advanced", "page_program_time", "Page program time (ms)", Range(0, 100), "3"},
            {"Advanced", "flash_size", "External Flash size", OneOf(FlashSizes)}});

  const CommandMemory flash{"flash", OneRange("Flash_Start", FlashLength)};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      {"ERASE_FLASH", 1, "erase", "all", kEraseGroup, "flash", true, "Erase Flash memory", EraseAllLines("// Erases memory")},
      Row("BLANKCHECK_FLASH", kPlainBlankCheck, flash, "Blank Check Flash memory"),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program Flash memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify Flash memory (readout method)", true),
      DumpRow("READ_FLASH", {{"// Reads back memory (readout method)"}, "read"}, flash, "Read Flash memory (readout method)"),
      Row("READ_FLASH_CHKS", {{kVolatileComment, kVolatileOut, "// Reads back memory (checksum method)"}, "read -v chks", ZeroSource}, flash, "Read Flash memory (checksum method)"),
  };
  // clang-format on

  driver.settings = {{"map", {Bytes(4, {"Flash_Start", "Flash_End"}), Bytes(1, {"ControlCode"})}}};
  return driver;
}

}  // namespace qz::driver
