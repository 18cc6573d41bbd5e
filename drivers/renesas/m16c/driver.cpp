// M16C, M32C and R32C controllers in their clock-synchronous boot mode.
#include "drivers/renesas/boot_mode.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  const BootMode mode{.kinds = {"UA0", "DA0", "E2Data", "UA1"}, .eraseBlocks = 22};
  DriverDefinition driver;
  driver.keys = Join(BootKeys(mode), {{'L', {"IDCODE_ADD"}}});
  driver.accept = AcceptBootAreas(mode);

  driver.controls = Join(
      MakeStandardControls({.protocols = {"ClockSync"}}),
      {BitrateList({"10000000", "5000000", "2500000", "1000000", "500000"}, {}, "Baudrate (bps)")});
  driver.controls = Join(driver.controls, SevenByteIdCode([](const Device& device) {
                           return Format("The base ID code flash location for this MCU is h%X.",
                                         device["IDCODE_ADD"]);
                         }));

  const Condition hasData = HasBootArea("DA0"), hasE2Data = HasBootArea("E2Data");
  driver.commands = Join(
      BootRows({.suffix = "UA",
                .word = "uflash",
                .title = "User Flash",
                .areas = [first = BootRanges("UA1"), second = BootRanges("UA0")](
                             const Device& device) { return Join(first(device), second(device)); },
                .checksumMethod =
                    [=](const Device& device) { return hasData(device) ? "checksum" : "CRC"; }}),
      BootRows(
          {.suffix = "DA", .word = "dflash", .title = "Data Flash", .areas = BootRanges("DA0")}));
  driver.commands = Join(driver.commands, BootRows({.suffix = "E2DATA",
                                                    .word = "e2data",
                                                    .title = "E2Data Flash",
                                                    .areas = BootRanges("E2Data")}));
  driver.commands =
      Join(driver.commands,
           {PowerOnRow("uflash"), ConnectRow("uflash"),
            BootEraseAllRow("uflash", "Erase User Flash memory", "// Erase all memories")});

  const std::string user =
      "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA ";
  const std::string userChecksum =
      "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* "
      "READ_UA ";
  const std::string data = "ERASE_DA* BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ* READ_DA ";
  const std::string dataChecksum =
      "ERASE_DA* BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ VERIFY_DA_CRC* READ_DA ";
  const std::string e2Data =
      "ERASE_E2DATA* BLANKCHECK_E2DATA* PROGRAM_E2DATA* VERIFY_E2DATA_READ* READ_E2DATA";
  const Condition both = Both(hasData, hasE2Data);
  driver.commandTables = {{Both(both, HasChecksumOrCrc), userChecksum + dataChecksum + e2Data},
                          {both, user + data + e2Data},
                          {Both(hasData, HasChecksumOrCrc), userChecksum + dataChecksum},
                          {hasData, user + data},
                          {HasChecksumOrCrc, userChecksum},
                          {{}, user}};

  driver.settings = Join(BootSettings(mode),
                         {{"cmd", {BootAbilities(), Bytes(1, {0, 0}), Bytes(4, {"IDCODE_ADD"})}},
                          {"dly", {Bytes(2, {532}), Bytes(4, {0})}}});
  return driver;
}

}  // namespace qz::driver
