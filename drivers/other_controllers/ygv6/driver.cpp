// YGV6 devices with two pattern memories on SPI.
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  const char* advanced = "Advanced";
  DriverDefinition driver;
  driver.settingsAreKnown = false;
  driver.keys = {{'L',
                  {"VddMin", "VddMax", "VDD_def", "Bitrate_max", "PatternMemory0_StartAddress",
                   "PatternMemory0_Size", "PatternMemory1_StartAddress", "PatternMemory1_Size"}}};
  driver.groups.push_back({advanced});
  driver.controls =
      Join(MakeStandardControls({.vddDef = "VDD_def",
                                 .resetDrives = {"opendrain", "pushpull"},
                                 .resetDriveDefault = "opendrain",
                                 .clockDriveCaption = kSxL04Drive,
                                 .clockFrequencyCaption = kSxL04Frequency,
                                 .protocols = {"SPI"}}),
           {BitrateRange(100000, "Bitrate_max", Decimal("Bitrate_max"), "Bitrate (Hz)"),
            SkipEraseIfBlank(advanced)});
  MoveAfter(driver.controls, "rstio_drive", "vddio");

  const CommandMemory first{"pattern0",
                            OneRange("PatternMemory0_StartAddress", "PatternMemory0_Size")},
      second{"pattern1", OneRange("PatternMemory1_StartAddress", "PatternMemory1_Size")};
  driver.commands = Join({PowerOnRow("pattern0"), ConnectRow("pattern0")},
                         UsualRows("PATTERN0", first, "pattern memory 0"),
                         UsualRows("PATTERN1", second, "pattern memory 1"));
  driver.answers.groups = {GroupOf(first), GroupOf(second)};
  driver.requirements = {
      .title = "Quazel! Image File Requirements for %s Device:\r\n",
      .ruleLength = 0,
      .lines = {{"Pattern memory 0 (8-bit addr):           %08X-%08X",
                 FirstAndLast("PatternMemory0_StartAddress", "PatternMemory0_Size")},
                {"Pattern memory 1 (8-bit addr):           %08X-%08X",
                 FirstAndLast("PatternMemory1_StartAddress", "PatternMemory1_Size")}},
      .lastLineEnds = false};
  return driver;
}

}  // namespace qz::driver
