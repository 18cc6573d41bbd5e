// PIC32 controllers on JTAG and ICSP.
#include <algorithm>

#include "common/text.h"
#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  const Value supply = [](const Device& device) {
    return std::min<std::uint32_t>(device["VddMax"], 5000);
  };
  DriverDefinition driver = IncompleteDriver({}, {.vddDef = supply,
                                                  .clockDrive = kClockSix,
                                                  .ppsDefault = Decimal("VddMax"),
                                                  .protocols = {"JTAG", "ICSP"}});
  driver.keys = {{'L',
                  {"VddMin", "VddMax", "PKC_StartAddr", "PROGRAM_FLASH_START", "PROGRAM_FLASH_END",
                   "BOOT_FLASH_START", "BOOT_FLASH_END", "CONF_START", "CONF_END"}}};
  driver.accept = [](const Device& device) { return device["PKC_StartAddr"] <= 6; };
  driver.controls.push_back(BitrateRange(100000, 8000000, "1000000", "Bitrate (Hz)"));

  const CommandMemory flash{"flash", Between("PROGRAM_FLASH_START", "PROGRAM_FLASH_END")},
      boot{"boot", Between("BOOT_FLASH_START", "BOOT_FLASH_END")},
      configuration{"cfg", Between("CONF_START", "CONF_END")};
  driver.commands.push_back(Row("BLANKCHECK_CFG", kBlankCheck, configuration,
                                "Blank Check Configuration memory", false,
                                KeyIs("PKC_StartAddr", {0, 1, 2, 3, 4})));
  driver.answers.groups = {GroupOf(flash), GroupOf(boot)};

  driver.requirements = {
      .ruleLength = 87,
      .ruleCharacter = "-",
      .lines = {{"Program Memory (8-bit addr):            %08X-%08X",
                 {"PROGRAM_FLASH_START", "PROGRAM_FLASH_END"}},
                {"Boot Memory (8-bit addr):               %08X-%08X",
                 {"BOOT_FLASH_START", "BOOT_FLASH_END"}},
                {"Configuration Words (8-bit addr):       %08X-%08X", {"CONF_START", "CONF_END"}}}};
  driver.signals.keyPrefix = [](const Device& device) {
    return EqualsIgnoreCase(device.Conf("protocol"), "JTAG") ? "Protocol1_" : "Protocol2_";
  };
  return driver;
}

}  // namespace qz::driver
