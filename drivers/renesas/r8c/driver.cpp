// R8C controllers in boot mode, on their MODE pin or on a UART.
#include "drivers/renesas/boot_mode.h"

namespace qz::driver {
namespace {

bool IsUart(const Device& device) {
  return EqualsIgnoreCase(device.Text("Protocol1_Name"), "UART");
}

Choices Bitrates() {
  return [](const Device& device) {
    return IsUart(device) ? std::vector<std::string>{"115200", "57600", "38400", "19200", "9600"}
                          : std::vector<std::string>{"500000", "250000", "125000"};
  };
}

// A line for each area in the text about the image file.
std::vector<RequirementsLine> AreaLines(std::size_t areas) {
  const auto area = [](std::size_t index, bool isUser) {
    return [=](const Device& device) -> std::vector<SectorRange> {
      const std::vector<BootArea> all = BootAreas(device);
      if (index >= all.size() || (all[index].kind == "UA0") != isUser) return {};
      return {{all[index].start, all[index].start, all[index].end}};
    };
  };
  std::vector<RequirementsLine> lines;
  for (std::size_t i = 0; i < areas; ++i) {
    lines.push_back(RangeLine("User Flash Memory:             %08X-%08X", area(i, true)));
    lines.push_back(RangeLine("Data Flash Memory:             %08X-%08X", area(i, false)));
  }
  return lines;
}

}  // namespace

DriverDefinition DefineDriver() {
  const BootMode mode{.kinds = {"UA0", "DA0", "E2Data"}, .areas = 4, .eraseBlocks = 14};
  DriverDefinition driver;
  driver.keys = Join(BootKeys(mode), {{'L', {"ID"}}, {'S', {"Protocol1_Name"}}});
  driver.accept = AcceptBootAreas(mode);

  const auto byProtocol = [](const char* uart, const char* singleWire) {
    return [=](const Device& device) { return std::string(IsUart(device) ? uart : singleWire); };
  };
  const Text protocol = byProtocol("UART", "SINGLE_WIRE");
  driver.controls =
      MakeStandardControls({.clockDrive = kClockTwo, .protocols = [=](const Device& device) {
                              return std::vector{protocol(device)};
                            }});
  driver.controls = Join(
      driver.controls, {BitrateList(Bitrates(), byProtocol("57600", "500000"), "Bitrate (bps)"),
                        {kCommunication, "mode_pullup", "MODE pullup", OneOf({"enable", "disable"}),
                         byProtocol("disable", "enable")}});
  driver.controls = Join(
      driver.controls,
      SevenByteIdCode("The ID code flash locations for this MCU are hFFDF, hFFE3, hFFEB, hFFEF, "
                      "hFFF3, hFFF7, hFFFB."));

  const Condition hasData = HasBootArea("DA0");
  const RangeList user = BootRanges("UA0"), data = BootRanges("DA0");
  driver.commands = Join(
      BootRows({.suffix = "UA",
                .word = "uflash",
                .title = "User Flash",
                .areas = user,
                .readAreas = FromStartWhen({}, user),
                .checksumMethod =
                    [=](const Device& device) { return hasData(device) ? "checksum" : "CRC"; }}),
      BootRows({.suffix = "DA",
                .word = "dflash",
                .title = "Data Flash",
                .areas = data,
                .readAreas = FromStartWhen({}, data)}));
  for (CommandRow& row : driver.commands) {
    if (!row.name.ends_with("_CRC")) continue;
    // The host asks for these lines, so that the option given here doesn't matter.
    row.hostWrites = 0;
    row.option = "crc";
    if (row.name == "VERIFY_DA_CRC") row.name = "VERIFY_BDA_CRC";
  }
  CommandRow run = RunRow("uflash", {"// Run user code", Command("run")});
  run.caption = "Run user code";
  driver.commands =
      Join(driver.commands,
           {PowerOnRow("uflash"), ConnectRow("uflash"),
            BootEraseAllRow("uflash", "Erase all memories", "// Erase all memories"), run});
  // clang-format off
  driver.commandTables = {
      {Both(hasData, HasChecksumOrCrc),
       "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ VERIFY_BDA_CRC* READ_DA RUN"},
      {hasData,
       "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA "
       "BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ* READ_DA RUN"},
      {HasChecksumOrCrc,
       "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA RUN"},
      {{},
       "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA RUN"},
  };
  // clang-format on

  driver.settings = Join(BootSettings(mode),
                         {{"cmd", {BootAbilities()}}, {"dly", {Bytes(2, {532}), Bytes(4, {0})}}});
  driver.answers = {.groups = {{"uflash", RunsOf(user), "User FLASH memory (code)"},
                               {.name = "dflash",
                                .runs = RunsOf(data),
                                .description = "Data FLASH memory (data)",
                                .when = hasData}}};
  driver.requirements = {.lines = AreaLines(mode.areas)};
  return driver;
}

}  // namespace qz::driver
