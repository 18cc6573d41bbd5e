// CY8C controllers.
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver({}, {.clockDriveCaption = kSxL04Drive,
                                                  .clockFrequencyCaption = kSxL04Frequency,
                                                  .clockMin = 100000,
                                                  .ppsUpTime = "2",
                                                  .ppsDownTime = "10",
                                                  .protocols = kUnknownChoices,
                                                  .entryModes = kUnknownChoices,
                                                  .emptySelectsFirst = true});
  Find(driver.controls, "pps_uptime").rule = Range(1, 100);
  InsertAfter(driver.controls, "protocol", BitrateBy(OneOfOrFirst(kUnknownChoices)));

  const CommandMemory flash{"flash", kUnknownRanges}, security{"sec", kUnknownRanges};
  driver.commands = Join({ConnectRow("flash")}, UsualRows("FLASH", flash, "FLASH memory"),
                         {Row("PROGRAM_SEC", kProgram, security, "Program SEC memory")});
  driver.answers = {.groups = {{.name = "flash", .checksum = "1 1 hFF"}, {.name = "chks"}},
                    .otherChecksum = "0 0 hFF"};
  return driver;
}

}  // namespace qz::driver
