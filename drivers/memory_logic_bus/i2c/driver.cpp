// Any I2C device: the commands are examples of what the programmer can do on the bus, for the user
// to complete in the project.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}}};

  driver.controls =
      MakeI2cControls({.clockDriveCaption = kSxL04Drive, .clockFrequencyCaption = kSxL04Frequency},
                      {"5000000", "1000000", "400000", "100000", "50000"}, "400000");

  // clang-format off
  driver.commands = {
      PowerOnRow("mem", true),
      {"WRITE", 1, "i2_write", "-", kEveryGroup, "mem", false, "I2c write command",
       {"// i2c_write command",
        "// Command syntax: #prog -o cmd -c i2c_write --slave <7-bit slave address> --do [<data0 .. datan>] ",
        "#prog -o cmd -c i2c_write --slave h50 --do [h00 h00 h11 h22 h33 h44]"}},
      {"COMPARE", 1, "i2_compare", "-", kEveryGroup, "mem", false, "I2c compare command",
       {"// i2c_compare command",
        "// Command syntax: #prog -o cmd -c i2c_comapre --slave <7-bit slave address> --do [<register address>] --di [<data in to compare>] --mask [optional data mask]",
        "#prog -o cmd -c i2c_compare --slave h50 --do [h00 h00] --di [h11 h22 h33 h44] --mask [hFF hFF hFF hFF]"}},
      {"READ", 1, "i2_read", "-", kEveryGroup, "mem", false, "I2c read command",
       {"// i2c_read command",
        "// Command syntax: #prog -o cmd -c i2c_read -s <destination address> --slave <7-bit slave address> --do [<register address>] -l <number of byte to read>",
        kVolatileOut,
        "#prog -o cmd -c i2c_read -s h00 --slave h50 --do [h00 h00] -l 64"}},
  };
  // clang-format on

  // Without a listed memory the host takes the commands' lines from here.
  driver.answers = {.groups = {{.name = "mem", .description = "Memory"}},
                    .names = [](const Device&) { return std::vector<std::string>(); }};
  return driver;
}

}  // namespace qz::driver
