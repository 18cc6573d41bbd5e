// ST7 controllers.
#include <algorithm>

#include "drivers/framework/incomplete_driver.h"
#include "drivers/other_controllers/option_bytes.h"

namespace qz::driver {
namespace {

Condition FlashIs(std::string type) {
  return [type = std::move(type)](const Device& device) { return device.Text("F_TYPE") == type; };
}

std::vector<CommandRow> Commands() {
  const CommandMemory flash{"flash", kUnknownRanges}, eeprom{"ee", Between("EE_START", "EE_END")};
  const auto unknown = [](const char* name) {
    return CommandRow{.name = name,
                      .keyword = "-",
                      .option = "-",
                      .operations = kEveryGroup,
                      .memory = "flash",
                      .caption = name,
                      .lines = {Ranges("-", "flash", kUnknownRanges)}};
  };
  return Join(
      {PowerOnRow("flash"), ConnectRow("flash"), unknown("UNPROTECT"), unknown("RESTORE_RC"),
       Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory"),
       Row("VERIFY_FLASH_CHKS", kVerifyChecksum, flash, "Verify FLASH memory (checksum method)"),
       Row("ERASE_EE", kErase, eeprom, "Erase EEPROM memory")},
      UsualRows("FLASH", flash, "FLASH memory"), UsualRows("EE", eeprom, "EEPROM memory"),
      OptionByteRows({"opb", kUnknownRanges}));
}

}  // namespace

DriverDefinition DefineDriver() {
  const Condition isC = FlashIs("C_FLASH"), isHd = FlashIs("HD_FLASH");
  DriverDefinition driver;
  driver.settingsAreKnown = false;
  driver.keys = {{'S', {"F_TYPE"}},
                 {'L', {"VddMin", "VddMax", "EE_START", "EE_END", "TRM_BACKUP"}}};
  driver.accept = [=](const Device& device) {
    return FlashIs("XF_FLASH")(device) || isHd(device) || isC(device);
  };
  driver.controls = MakeStandardControls(
      {.vddDef = [](const Device& device) { return std::min(device["VddMax"], 5000u); },
       .resetUpTime = Either(isC, "10", "100"),
       .resetDownTime = Either(isC, "10000", "100"),
       .clockDrive = kClockTwo,
       .ppsDefault = Decimal("VddMax"),
       .protocols = kUnknownChoices});

  driver.firstLines = {"// PROGRAMMING NOTE: PLEASE READ CAREFULLY!"};
  driver.commands = Commands();
  const Condition noEeprom = [](const Device& device) {
    return device["EE_START"] == device["EE_END"];
  };
  const Condition noBackup = KeyIs("TRM_BACKUP", {0});
  const std::string start = "PPS_ON CONNECT* UNPROTECT ", end = " PROGRAM_OPB VERIFY_OPB READ_OPB",
                    flash = "ERASE_FLASH BLANKCHECK_FLASH PROGRAM_FLASH VERIFY_FLASH_READ ",
                    eeprom = "READ_FLASH ERASE_EE BLANKCHECK_EE PROGRAM_EE VERIFY_EE_READ ";
  driver.commandTables = {{isHd, start +
                                     "ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH "
                                     "VERIFY_FLASH_READ VERIFY_FLASH_CHKS READ_FLASH" +
                                     end},
                          {Both(noEeprom, noBackup), start + flash + "READ_FLASH" + end},
                          {noEeprom, start + flash + "RESTORE_RC READ_FLASH" + end},
                          {noBackup, start + flash + eeprom + "READ_EE" + end},
                          {{}, start + flash + eeprom + "RESTORE_RC READ_EE" + end}};

  // The other lines depend on how the device is entered.
  driver.signals.describe = [](const Device&, const std::string& line, std::string& name,
                               std::string& description) {
    return DescribePin({{"SxPPS", "VDD", ""}, {"SxL04", "CLKOUT", ""}, {"SxL06", "RESET", ""}},
                       line, name, description);
  };
  return driver;
}

}  // namespace qz::driver
