// XC2000 controllers on UART and JTAG.
#include "common/format.h"
#include "drivers/infineon_ti/protocol.h"

namespace qz::driver {
namespace {

std::vector<SectorRange> FlashRanges(const Device& device) {
  std::vector<SectorRange> ranges;
  for (std::uint32_t i = 0; i < device["FLASH_RANGES_NUM"]; ++i) {
    const std::uint32_t start = device[Format("FLASH_RANGE_%u_START", i)];
    ranges.push_back({start, start, device[Format("FLASH_RANGE_%u_END", i)]});
  }
  return ranges;
}

std::string Requirements(const Device& device) {
  std::string text =
      Format("Quazel! Image File Requirements for %s Device\r\n\r\n", device.Text("DeviceCode"));
  const auto add = [&text](const char* memory, std::uint32_t start, std::uint32_t end) {
    text += Format("%10s:\t\th%08X-h%08X\r\n", memory, start, end);
  };
  for (const SectorRange& range : FlashRanges(device)) add("FLASH", range.start, range.end);
  if (device["ID"] == 1) {
    const std::uint32_t first = device["FLASH_SECURITY_PAGE_0"],
                        second = device["FLASH_SECURITY_PAGE_1"];
    add("SECURITY PAGE", first, first + 31);
    add("SECURITY PAGE", second, second + 3);
  }
  return text;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver(
      {{'L', {"ID", "FLASH_RANGES_NUM"}},
       {'L', {"FLASH_RANGE_%d_START", "FLASH_RANGE_%d_END"}, {}, "FLASH_RANGES_NUM"},
       {'L', {"FLASH_SECURITY_PAGE_0", "FLASH_SECURITY_PAGE_1"}, KeyIs("ID", {1})}},
      {.clockDefault = "1000000", .protocols = {"uart"}, .emptySelectsFirst = true});
  const Condition onUart = ProtocolIs("uart");
  driver.controls.push_back(BitrateBy(OneOfOrFirst(kUnknownChoices), {},
                                      Either(onUart, "Baudrate (bps)", "Bitrate (Hz)")));
  driver.answers.groups = {{"flash", RunsOf(FlashRanges)}};
  driver.requirements.build = Requirements;
  driver.signals.keyPrefix = Either(onUart, "UART_", "JTAG_");
  return driver;
}

}  // namespace qz::driver
