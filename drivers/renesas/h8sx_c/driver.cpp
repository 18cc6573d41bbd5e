// H8SX and SH controllers, and the RX controllers that speak the same boot protocol (C).
#include "drivers/renesas/h8.h"

namespace qz::driver {
namespace {

std::vector<std::string> Bitrates(std::uint32_t clock) {
  std::vector<std::string> rates;
  if (clock / 32 < 1000000) rates = {"2000000", "1000000"};
  for (std::uint32_t divider = 1; divider <= 255; ++divider) {
    const std::uint32_t rate = clock / (32 * divider);
    rates.push_back(std::to_string(rate));
    if (rate < 9600) break;
  }
  return rates;
}

bool HasDataSecond(const Device& device) {
  return device["IdFamily"] != 0 && device.Text("ma1_Block Name") == "E2Data";
}
bool IsType78(const Device& device) {
  return device.Text("DeviceCode4").starts_with("78");
}

}  // namespace

DriverDefinition DefineDriver() {
  const BootMode mode{.kinds = {"UA0", "UB0", "E2Data"}};
  const Choices protocols = UsedNames(kBootProtocols);
  DriverDefinition driver;
  driver.keys = Join(H8Keys(mode), {{'S', kBootProtocols}});
  driver.accept = [accept = AcceptH8(mode, Bitrates), protocols](Device& device) {
    return accept(device) && !protocols(device).empty();
  };

  driver.controls =
      Join(MakeStandardControls(
               {.clockDrive = kClockTwo,
                .clockMin = 10,
                .protocols = protocols,
                .protocolDefault = [=](const Device& device) { return protocols(device).back(); },
                .emptySelectsFirst = true}),
           H8ClockControls(Bitrates, 2));
  driver.controls.push_back(AuxPins());

  const Condition readsFromStart = KeyIs("IdFamily", {1, 2}), hasBoot = HasBootArea("UB0"),
                  hasData = HasBootArea("E2Data"), isRx111 = KeyIs("IdFamily", {2});
  const RangeList data = BootRanges("E2Data");
  driver.commands =
      Join(H8FlashRows(readsFromStart), BootRows({.suffix = "E2D",
                                                  .word = "e2data",
                                                  .title = "E2Data Flash",
                                                  .areas = data,
                                                  .readAreas = FromStartWhen(readsFromStart, data),
                                                  .captionTitle = "E2 Data Flash"}));
  driver.commands =
      Join(driver.commands, {PowerOnRow("flash"), ReadInfoRow("flash"), ConnectRow("flash"),
                             BootEraseAllRow("flash", "Unprotect and Erase all memories",
                                             "//Unprotect and Erase all memories")});
  // clang-format off
  driver.commandTables = {
      {HasDataSecond,
       "PPS_ON* READ_INFO CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "BLANKCHECK_E2D PROGRAM_E2D VERIFY_E2D_READ READ_E2D"},
      {isRx111,
       "PPS_ON* READ_INFO CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA"},
      {IsType78,
       "PPS_ON* READ_INFO CONNECT* ERASE_ALL* ERASE_UA BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "BLANKCHECK_UB PROGRAM_UB VERIFY_UB_READ VERIFY_UB_CRC READ_UB"},
      {Both(hasBoot, hasData),
       "PPS_ON* READ_INFO CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "BLANKCHECK_UB PROGRAM_UB VERIFY_UB_READ VERIFY_UB_CRC READ_UB "
       "BLANKCHECK_E2D PROGRAM_E2D VERIFY_E2D_READ READ_E2D"},
      {hasBoot,
       "PPS_ON* READ_INFO CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "BLANKCHECK_UB PROGRAM_UB VERIFY_UB_READ VERIFY_UB_CRC READ_UB"},
      {HasChecksumOrCrc,
       "PPS_ON* READ_INFO CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA"},
      {{},
       "PPS_ON* READ_INFO CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA"},
  };
  // clang-format on

  driver.settings = H8Settings(mode);

  const RangeList user = BootRanges("UA0"), boot = BootRanges("UB0", "Offset_UserBoot_Map");
  const auto listsBoot = [=](const Device& device) {
    return !HasDataSecond(device) && !isRx111(device) && (IsType78(device) || hasBoot(device));
  };
  const auto listsData = [=](const Device& device) {
    return HasDataSecond(device) || (!isRx111(device) && !IsType78(device) && hasData(device));
  };
  driver.answers = {.groups = {{"flash", RunsOf(user), "User Flash Memory", SourceAddress(user)},
                               {.name = "boot_flash",
                                .runs = RunsOf(boot),
                                .description = "User Boot Flash Memory",
                                .sourceAddress = SourceAddress(boot),
                                .when = listsBoot},
                               {.name = "e2data",
                                .runs = RunsOf(data),
                                .description = "E2 Data Memory",
                                .sourceAddress = SourceAddress(data),
                                .when = listsData}},
                    .anyNameHasRuns = true};

  driver.signals = SignalsByUart();
  return driver;
}

}  // namespace qz::driver
