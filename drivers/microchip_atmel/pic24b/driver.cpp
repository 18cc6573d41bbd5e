// PIC24 and dsPIC33 controllers, some of them with a boot flash, whose flash can be divided.
#include "drivers/microchip_atmel/pic.h"

namespace qz::driver {
namespace {

std::vector<std::string> EntryModes(const Device& device) {
  // Without this file a device has no enhanced mode.
  if (device.Text("PE_FILENAME").starts_with('-')) return {"standard_icsp"};
  return {"standard_icsp", "enhanced_icsp"};
}

std::string BestEntryMode(const Device& device) {
  return EntryModes(device).back();
}

}  // namespace

DriverDefinition DefineDriver() {
  const Condition hasBootFlash = HasWords("fboot");
  DriverDefinition driver = PicDriver({{'L', {"VppDef"}},
                                       {'S', {"PE_FILENAME"}},
                                       PicMemoryKeys({"fboot", "otp", "userid", "eedata"})},
                                      {.clockDriveCaption = kSxL04Drive,
                                       .clockFrequencyCaption = kSxL04Frequency,
                                       .entryModes = EntryModes,
                                       .entryDefault = BestEntryMode},
                                      {"5000000", "4000000", "2500000", "1000000", "500000"}, {});
  driver.controls = Join(
      driver.controls,
      {{kCommunication, "vpp", "vpp", Range(kUnknownNumber, kUnknownNumber), Decimal("VppDef")},
       {.group = kCommunication,
        .name = "partition",
        .caption = "partition",
        .rule = OneOf({"single", "dual"}),
        .when = hasBootFlash}});

  driver.commands = Join(driver.commands, UsualRows("FLASH", kPicFlash, "FLASH memory"),
                         {Row("PROGRAM_FBOOT", kProgram, PicMemory("fboot", "fboot"),
                              "Program boot FLASH memory", false, hasBootFlash)},
                         UsualRows("OTP", PicMemory("otp", "otp"), "OTP memory", HasWords("otp")),
                         UserIdRows(HasWords("userid")), EepromRows(HasWords("eedata")));
  driver.commands.push_back(RunRow("flash"));
  driver.answers.groups = {{.name = "flash"}, {.name = "fboot", .when = hasBootFlash}};
  return driver;
}

}  // namespace qz::driver
