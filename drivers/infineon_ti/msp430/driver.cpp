// MSP430 controllers on JTAG and Spy-Bi-Wire.
#include "common/text.h"
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver({}, {.clockDriveCaption = "SxL04  drive mode",
                                                  .clockFrequencyCaption = kSxL04Frequency,
                                                  .clockMin = 100000,
                                                  .protocols = {"jtag", "SpyBiWire"}});
  // Some devices only take the last three. Which ones is not known, so all begin with their first.
  driver.controls.push_back(
      BitrateList({"10000000", "8000000", "5000000", "2000000", "1000000", "500000"}, "2000000"));

  // The test needs the supply switched off and on.
  driver.commands.push_back(
      {.name = "IS_BLOW_FUSE",
       .keyword = "is_blow_fuse",
       .option = "-",
       .operations = kEveryGroup,
       .memory = "flash",
       .caption = "Verify Blow fuse operation",
       .lines = {"// Verify Blow fuse operation", "// Power Supply off", Command("pps -v off"),
                 "// Power Supply on", PowerOn(), Command("is_blow_fuse")}});
  driver.answers.groups = {{.name = "flash", .description = "Main memory"}, {.name = "info"}};
  driver.signals.keyPrefix = [](const Device& device) {
    return EqualsIgnoreCase(device.Conf("protocol"), "jtag") ? "JTAG_" : "SBW_";
  };
  return driver;
}

}  // namespace qz::driver
