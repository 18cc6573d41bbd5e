// The PGA400-Q1 signal conditioner: its one-time programmable memory on SPI.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"VDD_min", "VDD_max", "VDD_def"}},
                 {'L',
                  {"OTP_StartAddress", "OTP_Size", "EEPROM_StartAddress", "EEPROM_Size",
                   "EEPROM_BankSize", "ESFR_StartAddress", "ESFR_Size"}},
                 {'L', {"Bitrate_max", "OTP_delay_us"}}};

  driver.controls =
      Join(MakeStandardControls({.vddMin = "VDD_min",
                                 .vddMax = "VDD_max",
                                 .vddDef = "VDD_def",
                                 .resetTimes = false,
                                 .resetDrive = false,
                                 .protocols = {"SPI"}}),
           {BitrateRange(100000, "Bitrate_max", Decimal("Bitrate_max"), "Bitrate (Hz)")});

  const CommandMemory otp{"otp", OneRange("OTP_StartAddress", "OTP_Size")},
      ee{"ee", OneRange("EEPROM_StartAddress", "EEPROM_Size")},
      esfr{"esfr", OneRange("ESFR_StartAddress", "ESFR_Size")};
  // clang-format off
  driver.commands = {
      PowerOnRow("otp"),
      ConnectRow("otp"),
      Row("BLANKCHECK_OTP", {{}, "blankcheck", NoSource, {}, 1}, otp, "Blank Check OTP memory"),
      Row("PROGRAM_OTP", {{}, "program", WithSource, {}, 1}, otp, "Program OTP memory", true),
      Row("VERIFY_OTP_READ", {{"// Verify OTP memory"}, "verify", WithSource, "read", 1}, otp, "Verify OTP memory (Readout method)", true),
      Row("READ_OTP", {{}, "read", WithSource, {}, 1}, otp, "Read OTP memory"),
  };
  // clang-format on

  driver.settings = {
      {"vdd", {Bytes(4, {"VDD_min", "VDD_max", "VDD_def"})}},
      {"map",
       {Bytes(4, {"OTP_StartAddress", "OTP_Size", "EEPROM_StartAddress", "EEPROM_Size",
                  "EEPROM_BankSize", "ESFR_StartAddress", "ESFR_Size"})}},
      {"par", {Bytes(4, {"Bitrate_max", "OTP_delay_us"})}}};
  driver.answers = {.groups = {GroupOf(otp, "OTP memory", "8"), GroupOf(ee, "EEPROM memory", "8"),
                               GroupOf(esfr, "External Special Function Registers", "8")},
                    .names = {"otp"},  // the only one that there are commands for
                    .runEnd = ";"};
  driver.answers.groups[1].sourceAddress = "h10000";
  driver.answers.groups[2].sourceAddress = "h11000";
  driver.requirements = {.title = "Quazel! Image File Requirements for %s Device:\r\n",
                         .ruleLength = 0,
                         .lines = {{"OTP memory (8-bit addr):             %08X-%08X",
                                    FirstAndLast("OTP_StartAddress", "OTP_Size")}},
                         .lastLineEnds = false};
  return driver;
}

}  // namespace qz::driver
