// GD32 controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = FlashWithOptionsDriver();
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200, 0x300, 0x400, 0x500});
  driver.commandTables = {
      {kHasOtp,
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* VERIFY_FLASH_CHKS* READ_FLASH READ_FLASH_CRC "
       "BLANKCHECK_OTP PROGRAM_OTP VERIFY_OTP_READ READ_OTP READ_OTP_CRC "
       "PROGRAM_OPT VERIFY_OPT_READ READ_OPT RUN"},
      {{},
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* VERIFY_FLASH_CHKS* READ_FLASH READ_FLASH_CRC "
       "PROGRAM_OPT VERIFY_OPT_READ READ_OPT RUN"}};
  Find(driver.answers.groups, "data").runs = SlotRuns(2);
  return driver;
}

}  // namespace qz::driver
