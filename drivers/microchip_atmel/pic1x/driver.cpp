// PIC10, PIC12, PIC16 and PIC18 controllers.
#include "drivers/microchip_atmel/pic.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      PicDriver({{'S', {"FamilyName"}}, PicMemoryKeys({"eedata"})},
                {.clockDriveCaption = kSxL04Drive,
                 .clockFrequencyCaption = kSxL04Frequency,
                 .ppsUpTime = "10",
                 .ppsDownTime = "10",
                 .entryModes = {"vdd-first", "vpp-first"}},
                {"10000000", "5000000", "2500000", "1000000", "500000", "100000"}, "5000000");

  const Condition isErasable = [](const Device& device) {
    return device.Text("FamilyName") != "PIC16C";
  };
  driver.commands = Join({ConnectRow("flash"), EraseChipRow(isErasable)},
                         UsualRows("FLASH", kPicFlash, "FLASH memory"),
                         EepromRows(Both(isErasable, HasRange("eedata"))));
  driver.answers.groups = {{.name = "flash"}};
  return driver;
}

}  // namespace qz::driver
