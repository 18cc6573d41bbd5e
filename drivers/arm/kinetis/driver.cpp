// Kinetis controllers on SWD, a few of them on EzPort too.
#include "common/text.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

const std::vector<std::string> kProtocolKeys = {"Protocol1_Name", "Protocol2_Name",
                                                "Protocol3_Name"};

std::vector<std::string> Protocols(const Device& device) {
  std::vector<std::string> protocols = UsedNames(kProtocolKeys)(device);
  for (std::string& protocol : protocols) protocol = ToLower(protocol);
  return protocols;
}

bool UsesEzPort(const Device& device) {
  return EqualsIgnoreCase(device.Conf("protocol"), "ezport");
}

Condition HasMemories(std::size_t count) {
  return [count](const Device& device) { return SlotNames(5)(device).size() == count; };
}

}  // namespace

DriverDefinition DefineDriver() {
  enum Slot { kFlash, kFlexNvm, kEeprom };
  StructuredSettings settings{.layout = 0x01040000,
                              .operation = {"DrvOP_ID", "FamilyID", "DrvOP_UNSECURE"},
                              .eraseTimeout = true};
  const std::vector<std::string> flashModule = {"DevPAR_FTFX_ID", "DevPAR_FTFX_REG_BASE",
                                                "DevPAR_DFLASH_IFR_READ_RESOURCE_ADDR",
                                                "DevPAR_CPU_ID"};
  settings.parameters.insert(settings.parameters.end(), flashModule.begin(), flashModule.end());

  StandardControls controls = SwdControls(kClockSix);
  controls.protocols = Protocols;
  controls.entryModes = Either(UsesEzPort, {"reset"}, {"reset", "por", "hotplug"});
  controls.emptySelectsFirst = true;
  DriverDefinition driver = CortexMDriver(settings,
                                          {{"FLASH", "flash", kFlash, "FLASH memory"},
                                           {"FNVM", "flexnvm", kFlexNvm, "FlexNVM memory"},
                                           {"DATA", "eeprom", kEeprom, "EEPROM memory"}},
                                          {}, controls);
  driver.keys = Join(StructuredKeys({"FamilyID", "DrvOP_ID", "DrvOP_UNSECURE"}),
                     {{'L', flashModule}, {'S', kProtocolKeys}});
  driver.accept = [](const Device& device) {
    return KeyIs("DrvOP_ID", {0x100, 0x200, 0x300, 0x400, 0x500})(device) &&
           !Protocols(device).empty();
  };

  const Condition isModule = KeyIs("FamilyID", {8});  // with a radio that only takes new firmware
  Find(driver.groups, "Advanced").when = Not(isModule);
  Find(driver.controls, "protocol").afterSet = [](Device& device) {
    device.SetConf("entry_mode", "reset");
  };
  driver.controls.pop_back();  // "skip_erase_if_blank"
  driver.controls =
      Join(driver.controls,
           {{"Advanced", "margin_verify", "Margin verify",
             OneOfOrFirst(Either(KeyIs("DrvOP_ID", {0x500}), {"disable"}, {"disable", "enable"}))},
            {"Advanced", "read_checksum_type", "Read checksum method",
             OneOfOrFirst({"chks32", "crc32"}), "crc32"},
            {"Clock Settings", "pll_mode", "PLL mode", OneOfOrFirst(Choices())}});

  Find(driver.commands, "CONNECT_TEST").caption = "Test Communication with device (debug only)";
  Find(driver.commands, "PROGRAM_FLASH").caption =
      Either(isModule, "Firmware Upgrade", "Program FLASH memory");
  Find(driver.commands, "BLANKCHECK_DATA").caption = "Blank EEPROM memory";
  driver.commands =
      Join(driver.commands, {Row("READ_FLASH_CHKS", kReadChecksum, {"flash", kFlash},
                                 "Read FLASH memory (checksum method)"),
                             Row("READ_FNVM_CHKS", kReadChecksum, {"flexnvm", kFlexNvm},
                                 "Read FlexNVM memory (checksum method)")});
  driver.commandTables = {
      {isModule, "PPS_ON CONNECT* PROGRAM_FLASH*"},
      {HasMemories(2),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS RUN"},
      {Both(HasMemories(3), SlotIs(kEeprom, "EEPROM")),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH BLANKCHECK_DATA PROGRAM_DATA VERIFY_DATA_READ READ_DATA "
       "READ_FLASH_CHKS RUN"},
      {Both(HasMemories(3), SlotIs(kFlexNvm, "FlexNVM")),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH ERASE_FNVM BLANKCHECK_FNVM PROGRAM_FNVM VERIFY_FNVM_READ "
       "READ_FNVM READ_FLASH_CHKS READ_FNVM_CHKS RUN"}};

  driver.answers.anyNameHasRuns = true;
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  driver.signals.keyPrefix = PinsOfProtocol(kProtocolKeys);
  return driver;
}

}  // namespace qz::driver
