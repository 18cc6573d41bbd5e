// STM32H5 controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = FlashWithOptionsDriver();
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200});
  const std::string flash =
      "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
      "VERIFY_FLASH_READ* VERIFY_FLASH_CHKS READ_FLASH READ_FLASH_CRC ";
  const std::string otp = "BLANKCHECK_OTP PROGRAM_OTP VERIFY_OTP_READ READ_OTP READ_OTP_CRC ";
  const std::string options = "PROGRAM_OPT VERIFY_OPT_READ READ_OPT RUN";
  driver.commandTables = {{kHasOtp, flash + otp + options}, {{}, flash + options}};
  return driver;
}

}  // namespace qz::driver
