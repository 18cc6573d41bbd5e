// What the drivers for controllers on JTAG share: Cortex-R ones and the CC26 radio controllers.
#pragma once

#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {

inline DriverDefinition JtagDriver(std::vector<std::string> operation = {"ID", "DrvOP_ID"},
                                   std::uint32_t layout = 0x01020000) {
  DriverDefinition driver;
  driver.keys = StructuredKeys(std::move(operation));
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.settings = MakeStructuredSettings(
      {.layout = layout, .operation = {"DrvOP_ID"}, .ramRuns = true, .kernel = kKernelAddresses});
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

// A quarter of the device's highest bitrate at first.
inline std::vector<Control> JtagControls(
    const StandardControls& standard = StructuredControls({"JTAG"}, kClockTwo)) {
  const Value quarter = [](const Device& device) { return device["DevPAR_SWD_Freq_Max"] / 4; };
  return Join(MakeStandardControls(standard), {StructuredBitrate(Decimal(quarter))});
}

// The steps for the flash memory. Each driver picks its own with a command table.
inline std::vector<CommandRow> JtagFlashRows() {
  const CommandMemory flash{"flash", 0};
  // clang-format off
  return {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      {"CONNECT_TEST", 1, "connect", "test", kEveryGroup, "flash", false, "Test Communication with device", ConnectTestLines()},
      EraseAllRow("flash"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory"),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory"),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (Readout method)"),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      RunRow("flash"),
  };
  // clang-format on
}

}  // namespace qz::driver
