// PIC24 and dsPIC33 controllers with a user ID.
#include "drivers/microchip_atmel/pic.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      PicDriver({PicMemoryKeys({"userid", "eedata"})}, {.entryModes = {"standard_icsp"}},
                {"5000000", "4000000", "2500000", "1000000", "500000"}, {});
  driver.commands = Join(driver.commands, UsualRows("FLASH", kPicFlash, "FLASH memory"),
                         UserIdRows(HasWords("userid")), EepromRows());
  driver.answers.groups = {{.name = "flash"}};
  return driver;
}

}  // namespace qz::driver
