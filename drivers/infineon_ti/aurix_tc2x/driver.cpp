// AURIX TC2x and TC3x controllers.
#include "drivers/infineon_ti/aurix.h"

namespace qz::driver {
namespace {

// The user configuration blocks that may be written.
std::vector<SectorRange> ConfigurationBlocks(const Device& device) {
  const std::string family = device.Text("FamilyName").substr(0, 3);
  const auto block = [](std::uint32_t start, std::uint32_t size) {
    return SectorRange{start, start, start + size - 1};
  };
  if (family == "TC2") return {block(0xAF100000, 0x1000), block(0xAF101400, 0x800)};
  if (family == "TC3") {
    return {block(0xAF400000, 0x800), block(0xAF401000, 0x800), block(0xAF402000, 0x4000)};
  }
  throw std::runtime_error(device.Text("FamilyName") + ": Configuration blocks not known");
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = AurixDriver({{'S', {"FamilyName"}}}, {});
  driver.groups.push_back({"Advanced"});
  driver.controls =
      Join(driver.controls, {BitrateRange(1000000, kUnknownNumber, {}, "Bitrate (Hz)"),
                             SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"}))});

  const CommandMemory blocks{"ucb", ConfigurationBlocks};
  driver.commands =
      Join(driver.commands, UsualRows("FLASH", {"flash", kUnknownRanges}, "FLASH memory"),
           UsualRows("EE", {"ee", kUnknownRanges}, "EEPROM memory"),
           UsualRows("UCB", blocks, "UCB memory"));
  driver.answers.groups = {{.name = "flash", .checksum = "1 2 h00"},
                           {.name = "ee", .checksum = "1 2 h00"},
                           GroupOf(blocks)};
  driver.answers.otherChecksum = "0 0 h00";
  return driver;
}

}  // namespace qz::driver
