// AURIX TC4x controllers, which have every memory once more as "CS".
#include "drivers/infineon_ti/aurix.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      AurixDriver({}, {.resetDrives = {"opendrain", "pushpull"}, .resetDriveDefault = "opendrain"});
  Find(driver.controls, "rstup_time").rule = Range(100, 60000);
  driver.controls.push_back(BitrateBy(OneOfOrFirst(kUnknownChoices), {}, "Bitrate (Hz)"));

  for (const auto& [suffix, memory, noun] : {std::tuple{"PROG", "prog", "PRRAM memory"},
                                             {"EE", "ee", "EEPROM memory"},
                                             {"UCB", "ucb", "UCB memory"},
                                             {"CS_PROG", "cs_prog", "CS PRRAM memory"},
                                             {"CS_EE", "cs_ee", "CS EEPROM memory"},
                                             {"CS_UCB", "cs_ucb", "CS UCB memory"}}) {
    driver.commands = Join(driver.commands, UsualRows(suffix, {memory, kUnknownRanges}, noun));
  }
  driver.answers.groups = {{.name = "prog"},
                           {.name = "cs_prog", .description = "CS PRRAM memory"},
                           {.name = "cs_ee"},
                           {.name = "cs_ucb"}};
  return driver;
}

}  // namespace qz::driver
