// XC16x controllers on UART and JTAG.
#include "drivers/infineon_ti/protocol.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver(
      {}, {.clockDefault = "1000000", .protocols = {"uart"}, .emptySelectsFirst = true});
  driver.controls.push_back(BitrateBy(OneOfOrFirst({"8000000"})));

  const CommandMemory flash{"flash", kUnknownRanges};
  driver.commands = Join(driver.commands,
                         {EraseAllRow("flash", "Unprotect and Erase FLASH memory", false),
                          Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory")},
                         UsualRows("FLASH", flash, "FLASH memory"));
  InsertAfter(
      driver.commands, "VERIFY_FLASH_READ",
      Row("VERIFY_FLASH_CHKS", kVerifyChecksum, flash, "Verify FLASH memory (checksum method)"));
  driver.signals.keyPrefix = Either(ProtocolIs("uart"), "UART_", "JTAG_");
  return driver;
}

}  // namespace qz::driver
