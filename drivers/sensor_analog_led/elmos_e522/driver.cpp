// E522 LED drivers on I2C. The E522.88 can neither be reset nor play an animation.
#include "drivers/sensor_analog_led/elmos_e522.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  const Condition isE52288 = KeyIs("iFamily", {1}), isE52248 = Not(isE52288);

  DriverDefinition driver;
  driver.keys = Join(kE522Keys, {{'L', {"iFamily"}}});

  driver.groups = Join(kStandardGroups, {{"Animation", {}, isE52248}});
  driver.controls =
      Join(MakeStandardControls({.clockDriveCaption = kSxL04Drive,
                                 .clockFrequencyCaption = kSxL04Frequency,
                                 .clockMin = 100000,
                                 .ppsMin = 5000,
                                 .ppsDefault = "12000",
                                 .protocols = {"I2C"}}),
           {BitrateList({"400000", "100000"})}, I2cPullUps(),
           OnlyFor<Control>(
               isE52248,
               {AnimationFrame(
                    "frame", "hFF", 20, "Wrong frame: the correct syntax is [B1 B2 B3 ... B20]",
                    "Insert the 20 data bytes (16 data words) to send\r\nfor the animation."),
                {"Animation", "wait_time", "Wait time (ms)", Range(1, 2000), "200"}}));
  for (const char* name : {"rstup_time", "rstdw_time", "rstio_drive"}) {
    Find(driver.controls, name).when = isE52248;
  }

  const CommandMemory otp = E522Memory();
  // clang-format off
  driver.commands = {
      PowerOnRow("otp", true),
      ConnectRow("otp"),
      Row("BLANKCHECK_OTP", {{}, "blankcheck", NoSource}, otp, "Blank Check OTP memory", true),
      Row("PROGRAM_OTP", {{"// Programs OTP memory"}, "program"}, otp, "Program OTP memory", true),
      Row("VERIFY_OTP_READ", {{"// Verifies OTP memory (readout method)"}, "verify -v read"}, otp, "Verify OTP memory (readout method)", true),
      Row("READ_OTP", {{"// Reads back OTP memory"}, "read"}, otp, "Read OTP memory"),
      {"ANIMATION", 0, "animation", "-", kEveryGroup, "otp", false, "Run animation", {"// Run animation", Command("animation")}, isE52248},
  };
  // clang-format on

  driver.settings = {{"map",
                      {Bytes(4, {"OTP_StartAddr", "OTP_PageSize", "OTP_NumPage", "CFG_StartAddr",
                                 "CFG_EndAddr", "iFamily"})}}};
  driver.answers = {.groups = {GroupOf(otp)}, .runEnd = ";", .anyNameHasRuns = true};
  driver.requirements.lines =
      Join(OnlyFor<RequirementsLine>(isE52288, {{"OTP Memory:     h%08X-h%08X",
                                                 FirstAndLast("OTP_StartAddr", E522MemorySize)}}),
           OnlyFor(isE52248, E522PageLines("Device Memory", 4)));
  driver.signals.startsEmpty = true;
  return driver;
}

}  // namespace qz::driver
