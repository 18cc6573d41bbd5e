// ATtiny controllers on TPI.
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      IncompleteDriver({{'L', {"Flash_Start", "Flash_End"}}},
                       {.clockDriveCaption = kSxL04Drive,
                        .clockFrequencyCaption = kSxL04Frequency,
                        .clockMin = 100000,
                        .protocols = {"tpi"},
                        .entryModes = {"use_low_voltage", "12v_pulse"},
                        .entryNotes = "If RSTDISBL is programmed (b0) in Configuration byte 0, \n"
                                      "12V pulse on RESET pin is needed to enable TPI."});
  MoveAfter(driver.controls, "rstio_drive", "vddio");
  InsertAfter(driver.controls, "protocol",
              BitrateList({"2000000", "1500000", "1000000", "500000", "100000"}));

  constexpr std::uint32_t kConfigurationInImage = 0x820000, kLockInImage = 0x830000;
  const Value flashSize = Length("Flash_Start", "Flash_End");
  const CommandMemory flash{"flash", OneRange(0, "Flash_Start", flashSize)};
  driver.commands = Join(driver.commands, UsualRows("FLASH", flash, "FLASH memory"),
                         UsualRows("CFG", {"cfg", kUnknownRanges}, "Configuration bits"),
                         UsualRows("LB", {"lockbits", kUnknownRanges}, "Lock bits"));
  driver.answers.groups = {GroupInImage(flash),
                           {.name = "lockbits", .sourceAddress = HexText(kLockInImage)}};
  driver.answers.commandLines = false;

  driver.requirements.lines = {
      {"Buffer Flash:                   h%08X-h%08X", FirstAndLast(0, flashSize)},
      {"Buffer Configuration bits:      h%08X-h%08X", FirstAndLast(kConfigurationInImage, 1)},
      {"Buffer Lock bits:               h%08X-h%08X", FirstAndLast(kLockInImage, 1)}};
  return driver;
}

}  // namespace qz::driver
