// CC253x and CC254x radio controllers on their two-wire debug interface.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

CommandLines Flash(const char* keyword, Source source = WithSource) {
  return Ranges(keyword, "flash", OneRange(0, "flash_size"), source);
}

}  // namespace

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

  // clang-format off
  driver.commands = {
      {"PPS_ON", 1, "", "", kEveryGroup, "flash", true, "Enable Power Supply output", PowerOnLines()},
      {"CONNECT", 1, "", "", kEveryGroup, "flash", true, "Check Communication with device", ConnectLines()},
      {"ERASE_ALL", 1, "", "", kEraseGroup, "flash", true, "Unprotect and Erase FLASH memory",
       EraseAllLines("// Unprotect and Erase FLASH memory")},
      {"BLANKCHECK_FLASH", 1, "", "", kBlankCheckGroup, "flash", false, "Blank Check FLASH memory",
       {"// Blank Check memory", Flash("blankcheck", NoSource)}},
      {"PROGRAM_FLASH", 1, "", "", kProgramGroup, "flash", true, "Program FLASH memory",
       {"// Programs memory", Flash("program")}},
      {"VERIFY_FLASH_READ", 1, "", "", kVerifyGroup, "flash", true, "Verify FLASH memory (readout method)",
       {"// Verifies memory (readout method)", Flash("verify -v read")}},
      {"READ_FLASH", 1, "", "", kReadGroup, "flash", false, "Read FLASH memory",
       {"// Reads back memory", Flash("read")}},
      {"READ_XDATA", 1, "", "", kReadGroup, "xdata", false, "Read Informaton Page memory",
       {"// Reads back Information Page memory", Ranges("read", "xdata", OneRange(0, 0x7800, 0x800))}},
  };
  // clang-format on

  driver.settings = {{"cpu0", {Bytes(4, {"flash_size", "flash_page"}), Bytes(1, {"chipid"})}}};
  return driver;
}

}  // namespace qz::driver
