// NXP MCX controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = DriverWithFiveMemories(
      {.deviceId = kDeviceIdsWithAddress,
       .parameters = {"DevPAR_VddMin", "DevPAR_VddMax", "DevPAR_VddDef", "DevPAR_SWD_Freq_Entry",
                      "DevPAR_SWD_Freq_Max", "DevPAR_SWD_Freq_Min", "DevPAR_SWD_Freq_Def"},
       .eraseTimeout = true});
  const Condition isSmall = KeyIs("DrvOP_ID", {0x300});  // MCXC
  driver.groups.push_back({"Advanced", {}, Not(isSmall)});
  MoveAfter(driver.controls, "rstio_drive", "vddio");
  MoveAfter(driver.controls, "bitrate", "protocol");
  driver.controls.push_back(SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"})));

  const CommandMemory flash{"flash", 0};
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      EraseAllRow("flash", "Unprotect and Erase FLASH memory", false),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (readout method)", true),
      Row("VERIFY_FLASH_CHKS", kVerifyChecksum, flash, "Verify FLASH memory (checksum method)",
          false, Not(isSmall)),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("READ_FLASH_CRC", kReadCrc, flash, "Read FLASH memory (crc method)"),
      RunRow("flash"),
  };
  Find(driver.commands, "ERASE_ALL").when = isSmall;

  driver.answers.groups = {{.name = "flash", .runs = SlotRuns(0), .description = "FLASH memory"}};
  return driver;
}

}  // namespace qz::driver
