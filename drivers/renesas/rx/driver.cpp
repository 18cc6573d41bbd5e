// RX controllers in boot mode, on a UART or on the FINE interface.
#include "drivers/renesas/boot_mode.h"

namespace qz::driver {
namespace {

// The rates run from the fastest down. The hook of "protocol" and the bitrate control below both
// use this list together with the number 1, so a change in its order or length affects both.
std::vector<std::string> Bitrates(const Device& device) {
  std::vector<std::string> rates{"2500000", "2000000", "1500000", "1000000", "750000",
                                 "500000",  "250000",  "115200",  "38400",   "9600"};
  // FINE loses the first entry, 2500000, so its list starts at 2000000. The step goes by position
  // and not by value: a faster rate put in front would be the one removed.
  if (EqualsIgnoreCase(device.Conf("protocol"), "FINE")) rates.erase(rates.begin());
  return rates;
}

// Its result can't be read back by the driver's own lines.
CommandRow ReadChecksumRow(const char* name, const char* memory, Text caption,
                           const char* comment) {
  // The comment passed in is the row's single line; no command stands beside it.
  return {name, 1, "read", "chks", kReadGroup, memory, false, std::move(caption), {comment}};
}

}  // namespace

DriverDefinition DefineDriver() {
  // One mode object feeds the keys, the acceptance test and the settings, so that all three speak
  // of the same areas. The kinds are also the names that HasBootArea and BootRanges get below, so
  // a new area has to be added there as well.
  const BootMode mode{.kinds = {"UA0", "UB0", "DA0", "CF0"}, .blockRuns = true};
  // This is a function to be called with a device, not a finished list. The acceptance test and
  // the protocol control share it, so they can't disagree about the names.
  const Choices protocols = UsedNames(kBootProtocols);
  DriverDefinition driver;
  driver.keys =
      Join(BootKeys(mode),
           {{'S', {"DeviceCode4", "AuxPins"}},
            {'S', kBootProtocols},
            {'L', {"ExtClockMin", "ExtClockMax", "BusClockMax", "PAGE_SIZE", "Checksum_range"}},
            {'B', {"IdFamily", "PAGE_DATA_SIZE", "PAGE_CFG_SIZE"}}});
  // The areas are checked first, and the protocols are asked for only if they pass. A device
  // without any protocol name is refused, since the protocol control would have nothing to offer.
  // Both functions are captured by value because the lambda outlives this call.
  driver.accept = [accept = AcceptBootAreas(mode), protocols](Device& device) {
    return accept(device) && !protocols(device).empty();
  };

  // The group's name must stay equal to the one given to SkipEraseIfBlank below.
  driver.groups = Join(kStandardGroups, {{"Advanced"}});
  driver.controls = MakeStandardControls({.clockDriveCaption = kSxL04Drive,
                                          .clockFrequencyCaption = "SxL04 frequency (Hz)",
                                          .clockMin = 10,
                                          .protocols = protocols,
                                          .emptySelectsFirst = true});
  // A change of protocol changes the list of rates. With 2500000 set, a switch to FINE leaves a
  // rate that the new list lacks, so the bitrate has to be looked at again here.
  Find(driver.controls, "protocol").afterSet = [](Device& device) {
    KeepOrSelect(device, "bitrate", Bitrates(device), 1);
  };
  driver.controls = Join(
      driver.controls,
      {{kCommunication, "endian", "Endian", OneOfOrFirst({"little", "big"})},
       BitrateBy(OneOfElse(Bitrates, 1), {}, "Baudrate (bps)"),
       AuxPins(),
       {kCommunication, "idcode_value", "ID code value",
        Bracketed("Wrong ID Code string: the right syntax is [ID0 ID2 ID3 ID4 ID5 ID6 ID7 .. ID15]",
                  33, AllowInnerBrackets),
        "[hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF]"},
       SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"}))});

  // The area conditions decide on the command tables and on the answers alike, so both agree on
  // which memories a device has. The tables go from two areas at once, through a single one, to
  // the empty condition; a narrower case belongs ahead of the broader one that includes it.
  const Condition erasable = KeyIs("Block Erase Supported", {1}), hasBoot = HasBootArea("UB0"),
                  hasData = HasBootArea("DA0"), hasConfiguration = HasBootArea("CF0");
  // It is called only inside this function, so its reference to erasable stays valid. The suffix
  // becomes part of the row names: "DA" gives VERIFY_DA_READ, the name that Find and the command
  // tables use.
  const auto rows = [&](const char* suffix, const char* word, const char* title, const char* kind) {
    const RangeList areas = BootRanges(kind);
    return BootRows({.suffix = suffix,
                     .word = word,
                     .title = title,
                     .areas = areas,
                     .readAreas = FromStartWhen({}, areas),
                     .erasable = erasable});
  };
  driver.commands = Join(rows("UA", "flash", "User Flash", "UA0"),
                         rows("UB", "boot_flash", "User Boot Flash", "UB0"));
  driver.commands = Join(driver.commands, rows("DA", "dflash", "Data Flash", "DA0"));
  driver.commands = Join(driver.commands, rows("CFG", "cfg", "Option-setting", "CF0"));
  // This row gets a first line of its own in place of the one from BootRows. The step must follow
  // the joining of the "DA" rows, or Find would have no such row to return.
  Find(driver.commands, "VERIFY_DA_READ").lines.front() =
      "// Verifies DATA Flash memory (readout method)";
  // The condition is captured by value because the caption is worked out for a device after this
  // function has returned.
  const auto userCaption = [=](const Device& device) {
    return hasData(device) ? "Read User Flash checksum memory" : "Read User Flash checksum method";
  };
  driver.commands =
      Join(driver.commands,
           {PowerOnRow("flash"), ConnectRow("flash"),
            BootEraseAllRow("flash", "Unprotect and Erase all memories",
                            "//Unprotect and Erase all memories"),
            ReadChecksumRow("READ_UA_CHKS", "flash", userCaption,
                            "// Reads back User Flash checksum memory: not supported"),
            ReadChecksumRow("READ_UB_CHKS", "boot_flash", "Read User Boot Flash checksum memory",
                            "// Reads back Boot Flash checksum memory: not supported"),
            ReadChecksumRow("READ_DA_CHKS", "dflash", "Read Data Flash checksum memory",
                            "// Reads back Data Flash checksum memory: not supported"),
            ReadInfoRow("info")});
  // clang-format off
  driver.commandTables = {
      {Both(hasBoot, hasData),
       "PPS_ON* CONNECT* ERASE_ALL* ERASE_UA BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* "
       "ERASE_UB BLANKCHECK_UB* PROGRAM_UB* VERIFY_UB_READ VERIFY_UB_CRC* "
       "ERASE_DA BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ* PROGRAM_CFG* "
       "READ_UA READ_UB READ_DA READ_UA_CHKS READ_UB_CHKS READ_DA_CHKS"},
      {Both(hasData, hasConfiguration),
       "PPS_ON* CONNECT* ERASE_ALL* ERASE_UA BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* "
       "ERASE_DA BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ* PROGRAM_CFG* VERIFY_CFG_READ* "
       "READ_UA READ_DA READ_CFG READ_INFO READ_UA_CHKS READ_DA_CHKS"},
      {hasData,
       "PPS_ON* CONNECT* ERASE_ALL* ERASE_UA* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "ERASE_DA* BLANKCHECK_DA* PROGRAM_DA* VERIFY_DA_READ* READ_DA"},
      {hasConfiguration,
       "PPS_ON* CONNECT* ERASE_UA BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* "
       "PROGRAM_CFG* VERIFY_CFG_READ* READ_UA READ_CFG READ_UA_CHKS"},
      {{},
       "PPS_ON* CONNECT* ERASE_UA* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA"},
  };
  // clang-format on

  driver.settings =
      Join(BootSettings(mode), {{"cmd", {Chars("DeviceCode4", 4), BootAbilities()}},
                                {"par0",
                                 {Bytes(1, {"IdFamily", 0, "PAGE_DATA_SIZE", "PAGE_CFG_SIZE"}),
                                  Bytes(4, {"PAGE_SIZE", "Checksum_range", 0, 0})}}});
  // The main flash has no condition; each of the other groups depends on its area. The names
  // repeat the words of the command rows, such as "dflash", and the runs come from the same kinds,
  // so commands and answers describe the same memory.
  driver.answers = {.groups = {{"flash", RunsOf(BootRanges("UA0")), "User Flash memory"},
                               {.name = "boot_flash",
                                .runs = RunsOf(BootRanges("UB0")),
                                .description = "User Boot Flash memory",
                                .when = hasBoot},
                               {.name = "dflash",
                                .runs = RunsOf(BootRanges("DA0")),
                                .description = "Data Flash memory",
                                .when = hasData},
                               {.name = "cfg",
                                .runs = RunsOf(BootRanges("CF0")),
                                .description = "Option-setting memory",
                                .when = hasConfiguration}},
                    .runEnd = ";"};
  driver.signals = SignalsByUart();
  return driver;
}

}  // namespace qz::driver
