// CC253x and CC254x radio controllers on their two-wire debug interface.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"flash_size", "flash_page"}},
                 {'B', {"chipid"}}};

  driver.controls = Join(
      MakeStandardControls({.clockMin = 100000, .protocols = {"SDI"}}),
      {BitrateList({"12000000", "10000000", "8000000", "6000000", "2000000", "1000000"}, "8000000"),
       {kCommunication, "data_pullup", "MODE pull-up", OneOf({"enable", "disable"}), "disable"}});

  const CommandMemory flash{"flash", OneRange(0, "flash_size")},
      information{"xdata", OneRange(0, 0x7800, 0x800)};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash", "Unprotect and Erase FLASH memory", true, "// Unprotect and Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kPlainBlankCheck, flash, "Blank Check FLASH memory"),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (readout method)", true),
      Row("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
      Row("READ_XDATA", {{"// Reads back Information Page memory"}, "read"}, information, "Read Informaton Page memory"),
  };
  // clang-format on
  for (const auto& [name, file] :
       {std::pair{"READ_FLASH", "dump_flash.bin"}, {"READ_XDATA", "dump_xdata.bin"}}) {
    Lines& lines = Find(driver.commands, name).lines;
    lines = Join(ReadIntoFile(file), lines);
  }

  driver.settings = {{"cpu0", {Bytes(4, {"flash_size", "flash_page"}), Bytes(1, {"chipid"})}}};
  return driver;
}

}  // namespace qz::driver
