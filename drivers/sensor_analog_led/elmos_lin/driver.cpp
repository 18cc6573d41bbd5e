// The E521.39 on its LIN bus. The supply comes from elsewhere: there is no command for it.
#include "drivers/framework/driver_definition.h"
#include "drivers/sensor_analog_led/elmos_e521_39.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'B', {"iFamily"}},
                 {'L', {"Mem0Start", "Mem0End", "Mem1Start", "Mem1End", "FuseStart"}},
                 {'L', {"RamStart", "RamEnd", "Frequency"}}};
  driver.accept =
      Both(KeyIs("iFamily", {1}), Ascending({{"Mem0Start", "Mem0End"}, {"Mem1Start", "Mem1End"}}));

  driver.controls = Join(MakeStandardControls({.vddio = false,
                                               .resetTimes = false,
                                               .resetDrive = false,
                                               .clockMin = 100000,
                                               .ppsDefault = "12000",
                                               .ppsUpTime = "10",
                                               .protocols = {"lin"}}),
                         {BitrateList({"100000", "50000", "19200"}, {}, "Baudrate (bps)")});

  const E52139Memories memories;
  // clang-format off
  driver.commands =
      Join({ConnectRow("flash")},
           E52139FlashRows(memories.flash, "// Read FLASH memory"),
           E52139Rows(memories.nvm, "Read"),
           E52139Rows(memories.ldt0, "Read"), E52139Rows(memories.ldt1, "Read"),
           {Row("READ_FLASH_CRC", {{kVolatileComment, kVolatileOut, "// Read FLASH memory (CRC method)"}, "read -v crc"}, memories.flash, "Read FLASH memory (CRC method)"),
            Row("READ_NVM_CRC", {{kVolatileComment, kVolatileOut, "// Read NVM memory (CRC method)"}, "read -v crc"}, memories.nvm, "Read NVM memory (CRC method)")});
  // clang-format on

  driver.settings = {{"map",
                      {Bytes(4, {"Mem0Start", "Mem0End", "Mem1Start", "Mem1End", "FuseStart",
                                 "RamStart", "RamEnd"})}},
                     {"cpu0", {Bytes(1, {"iFamily"})}}};
  driver.answers = {.groups = E52139Groups(memories), .runEnd = ";"};
  driver.requirements.lines = kE52139Requirements;
  return driver;
}

}  // namespace qz::driver
