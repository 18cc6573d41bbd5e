// PIC18 controllers.
#include "drivers/microchip_atmel/pic.h"

namespace qz::driver {
namespace {

// Devices with a range of its own tell where this memory is.
std::vector<SectorRange> ConfigurationRanges(const Device& device) {
  const bool isTold = HasRange("cfgwormmem")(device);
  return (isTold ? PicMemory("cfg", "cfgwormmem").ranges : kUnknownRanges)(device);
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      IncompleteDriver({PicMemoryKeys({"cfgwormmem", "eedata"})},
                       {.resetDrive = false, .clockMin = 100000, .protocols = kUnknownChoices});
  const CommandMemory configuration{"cfg", ConfigurationRanges}, userId{"id", kUnknownRanges};
  driver.commands =
      Join(driver.commands, {EraseChipRow()}, UsualRows("FLASH", kPicFlash, "FLASH memory"),
           UsualRows("ID", userId, "User ID"), EepromRows({}),
           UsualRows("CFG", configuration, "Configuration memory"));
  const std::string flash = "BLANKCHECK_FLASH PROGRAM_FLASH VERIFY_FLASH_READ READ_FLASH ",
                    id = "BLANKCHECK_ID PROGRAM_ID VERIFY_ID_READ READ_ID ",
                    ee = "BLANKCHECK_EE PROGRAM_EE VERIFY_EE_READ READ_EE ",
                    cfg = "BLANKCHECK_CFG PROGRAM_CFG VERIFY_CFG_READ READ_CFG",
                    start = "PPS_ON CONNECT* ERASE_ALL ";
  driver.commandTables = {
      {HasRange("cfgwormmem"), start + "BLANKCHECK_FLASH BLANKCHECK_CFG PROGRAM_FLASH "
                                       "VERIFY_FLASH_READ VERIFY_CFG_READ READ_FLASH"},
      {HasRange("eedata"), start + flash + id + ee + cfg},
      {{}, start + flash + id + cfg}};
  return driver;
}

}  // namespace qz::driver
