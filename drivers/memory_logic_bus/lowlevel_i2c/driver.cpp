// Real-time clocks on I2C.
#include "drivers/memory_logic_bus/address_pins.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate", "MemorySize"}},
                 {'B', {"SlaveAddr_WR", "CmdType", "FamilyCode"}}};

  driver.controls =
      Join(MakeStandardControls({.resetTimes = false, .resetDrive = false, .protocols = {"I2C"}}),
           {BitrateList(I2cRates("MaxBitrate"), {}, "Bitrate (Hz)")}, I2cPullUps(),
           AddressPins("Chip address(A2,A1,A0) drive", "Chip address(A2,A1,A0) value"));
  Find(driver.controls, "chip_address").rule.choices = {};  // typed by the user

  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      {"RTC_SETDATE", 1, "i2c_write", "-", kEveryGroup, "flash", false, "Set Date/Time registers",
       {"// Set RTC date/time register via i2c commands",
        "// time: 12.00.00",
        "// date: 31.12.11",
        "#prog -o cmd -c i2c_write -t h0 -l 9 --data [h0 h0 h0 h0 h12 h31 h6 h12 h11]"}},
      {"RTC_GETDATE", 1, "i2c_read", "-", kEveryGroup, "flash", false, "Get Date/Time registers",
       {"// Read RTC date/time register via i2c commands",
        "#prog -o cmd -c i2c_read -t h02 -l 7"}},
  };
  // clang-format on
  driver.commandTables = {{KeyIs("FamilyCode", {1}), "PPS_ON* CONNECT* RTC_SETDATE RTC_GETDATE*"},
                          {{}, "PPS_ON CONNECT"}};

  driver.settings = {
      {"dev0",
       {Bytes(4, {"MemorySize"}), Bytes(1, {"SlaveAddr_WR", "CmdType", "FamilyCode"}),
        Bytes(1, {0, 0, 0, 0, 0})}}};  // reserved
  return driver;
}

}  // namespace qz::driver
