// Older H8 controllers, whose boot protocol (B) needs programming kernels.
#include "drivers/renesas/h8.h"

namespace qz::driver {
namespace {

// The device works out the divider for its serial interface from the clock in units of 10 kHz and
// the rate in units of 100 bit/s. Only rates for which it finds the right one can be used.
std::vector<std::string> Bitrates(std::uint32_t clock) {
  const std::uint32_t roundedClock = (clock + 5000) / 10000 & 0xFFFF;
  std::vector<std::string> rates;
  for (std::uint32_t divider = 0; divider <= 254; ++divider) {
    const std::uint32_t rate = clock / (32 * (divider + 1));
    const std::uint32_t roundedRate = (rate + 50) / 100 & 0xFFFF;
    if (roundedRate == 0) break;
    const std::uint32_t found = roundedClock * 100 / (roundedRate * 32) - 1;
    if ((found & 0xFF) == divider) rates.push_back(std::to_string(rate));
    if (rate < 9600) break;
  }
  return rates;
}

// The first area that is no user flash decides which commands there are.
Condition FirstOtherAreaIs(const char* kind) {
  return [=](const Device& device) {
    for (const BootArea& area : BootAreas(device)) {
      if (area.kind != "UA0") return area.kind == kind;
    }
    return false;
  };
}

}  // namespace

DriverDefinition DefineDriver() {
  const BootMode mode{.kinds = {"UA0", "UB0", "EX0"}, .areas = 4};
  const std::vector<std::string> kernels = {"PKC_UGEN", "PKC_GENE", "PKC_GENM", "PKC_GENU",
                                            "PKC_GENW"};
  DriverDefinition driver;
  driver.keys = Join(H8Keys(mode), {{'S', kernels}});
  driver.accept = AcceptH8(mode, Bitrates);

  driver.controls =
      Join(MakeStandardControls(
               {.clockDrive = kClockTwo, .protocols = {"uart"}, .emptySelectsFirst = true}),
           H8ClockControls(Bitrates, 0));
  driver.controls =
      Join(driver.controls,
           {{kCommunication, "start_bitrate", "Startup Baudrate", Range(4800, 28800), "19200"},
            AuxPins()});

  const Condition external = FirstOtherAreaIs("EX0"), boot = FirstOtherAreaIs("UB0");
  const RangeList ext = BootRanges("EX0");
  driver.commands =
      Join(H8FlashRows(KeyIs("IdFamily", {1})), BootRows({.suffix = "EXT",
                                                          .word = "ext",
                                                          .title = "External",
                                                          .areas = ext,
                                                          .readAreas = FromStartWhen({}, ext)}));
  for (const char* memory : {"ext", "flash"}) {
    for (CommandRow row : {PowerOnRow(memory), ConnectRow(memory)}) {
      if (row.memory == "ext") row.when = external;
      driver.commands.push_back(row);
    }
  }
  // clang-format off
  driver.commandTables = {
      {external,
       "PPS_ON* CONNECT* PROGRAM_EXT* VERIFY_EXT_READ* READ_EXT"},
      {Both(boot, HasChecksumOrCrc),
       "PPS_ON* CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA "
       "BLANKCHECK_UB PROGRAM_UB VERIFY_UB_READ VERIFY_UB_CRC READ_UB"},
      {boot,
       "PPS_ON* CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA "
       "BLANKCHECK_UB PROGRAM_UB VERIFY_UB_READ READ_UB"},
      {HasChecksumOrCrc,
       "PPS_ON* CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ VERIFY_UA_CRC* READ_UA"},
      {{},
       "PPS_ON* CONNECT* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA"},
  };
  // clang-format on

  driver.settings = H8Settings(mode);
  for (const std::string& kernel : kernels) {
    driver.settings.push_back({ToLower(kernel), {Chars(kernel.c_str(), 16)}});
  }
  driver.signals = {.startsEmpty = true};
  return driver;
}

}  // namespace qz::driver
