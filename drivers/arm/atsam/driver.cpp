// SAM and PIC32CM controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

// What a chip erase may clear, and who may debug the device.
std::vector<Control> SecurityControls() {
  // The controls carry no condition of their own; DefineDriver sets the same one on each of them
  // as it adds them.
  const char* group = "Advanced";
  return {{group,
           "ce_lev",
           "Chip Erase level",
           OneOf({"2", "1", "0"}),
           {},
           "The Chip Erase command affect the internal memories depending on its level.\n"
           "Memory\\ChipErase level\t\t0 \t1\t2\n"
           "--------------------------------------------------------------------------\n"
           "Boot Flash\t\t\tN\tN\tY\n"
           "Secure Flash\t\t\tN\tY\tY\n"
           "Non-Secure Flash\t\t\tY\tY\tY\n"
           "Secure Data Flash\t\t\tN\tY\tY\n"
           "Non - Secure Data Flash\t\tY\tY\tY\n"
           "NVM User Row\t\t\tN\tN\tY\n"
           "NVM Boot Config. Row\t\tN\tN\tY\n"},
          {group,
           "ce_key_src",
           "CE key verification from",
           OneOf({"constant", "file"}),
           {},
           "constant: Chip Erase key is loaded from the text box below.\n"
           "file: Chip Erase key is loaded from the image file at the following address ranges "
           "depending on the Chip Erase level.\n"
           "\n"
           "ChipErase level\t\t    Address range\t"
           "--------------------------------------------------------------------------\n"
           "0\t\t\t0x80C010 - 0x80C01F\n"
           "1\t\t\t0x80C020 - 0x80C02F\n"
           "2\t\t\t0x80C030 - 0x80C03F\n"},
          {group,
           "ce_key_value",
           "Chip Erase key",
           Bracketed("Wrong ID Code string: the right syntax is [W1 W2 W3 W4]"),
           {},
           "[<KEYWORD0> <KEYWORD1> <KEYWORD2> <KEYWORD3>]"},
          {group,
           "dal_lev",
           "DAL level",
           OneOf({"0", "1"}),
           {},
           "DAL level restrictions:\n"
           "2: debugger can access secured and non - secure areas\n"
           "1: debugger can access only non - secure areas\n"
           "0: debugger can only communicate with the Boot ROM"}};
}

}  // namespace

DriverDefinition DefineDriver() {
  // Five memories share three slots: GPNVM and NVM_AUX0 are both kBits, RWWEE and DATA are both
  // kData. Which of a pair a device has is decided further down, by DrvOP_ID for kBits and by the
  // name of the slot for kData.
  enum Slot { kFlash, kBits, kData };  // each name is that of the usual memory
  StructuredSettings settings{.layout = 0x01030000};
  // This has to be done before CortexMDriver gets the settings. The key of the same name is added
  // to the driver's keys right after that call.
  settings.parameters.push_back("DevPAR_EraseTime");
  DriverDefinition driver = CortexMDriver(
      settings,
      {{"FLASH", "flash", kFlash, "FLASH memory", "Flash program memory"},
       {"GPNVM", "gpnvm", kBits, "GPNVM Bits memory", "GPNVM Bits"},
       {"NVM_AUX0", "aux", kBits, "NVM-AUX0 memory",
        "The AUX0 - NVM User Row contains system configuration (WDT, BOD33, etc)\r\n"},
       {"RWWEE", "rwwee", kData, "RWWEE memory", "Read While Write EEPROM (RWWEE) emulation area"},
       {"DATA", "data", kData, "DATA memory", "Flash data memory"}},
      {});
  driver.keys.push_back({'L', {"DevPAR_EraseTime"}});

  // The assignment replaces the whole shared control, so it keeps its place in the list but moves
  // to the "Advanced" group.
  Find(driver.controls, "skip_erase_if_blank") = SkipEraseIfBlank("Advanced");
  // The loop keeps the returned vector alive until it ends, and its elements are not const, so
  // each control can be moved into the driver.
  for (Control& control : SecurityControls()) {
    // Only devices with a DrvOP_ID of 0x700 get the security controls, although 0x600 shares the
    // access level commands below.
    control.when = KeyIs("DrvOP_ID", {0x700});
    driver.controls.push_back(std::move(control));
  }

  // The three sets do not overlap and together hold each multiple of 0x100 from 0x100 to 0xB00. A
  // new ID has to go into one of them, or no command table below will match it.
  const Condition hasGpnvm = KeyIs("DrvOP_ID", {0x100, 0x300, 0x400, 0x900}),
                  hasAccessLevel = KeyIs("DrvOP_ID", {0x600, 0x700}),
                  others = KeyIs("DrvOP_ID", {0x200, 0x500, 0x800, 0xA00, 0xB00});
  // The reference points into driver.commands, so it must not be used after the assignment of the
  // joined list below.
  CommandRow& test = Find(driver.commands, "CONNECT_TEST");
  test.option = "level 1";
  test.caption = "Test Communication with device";
  // The caption depends on the device: those with GPNVM bits are erased through the Erase pin and
  // say so, the others show "Erase Chip".
  Find(driver.commands, "ERASE_ALL").caption =
      Either(hasGpnvm, "Unprotect and Chip Erase (via Erase pin)", "Erase Chip");
  Find(driver.commands, "VERIFY_GPNVM_READ").caption = "Verify GPNVM Bits memory";
  const MemoryStep readChecksum{{"// Reads back %s memory (crc method)", kVolatileOut},
                                "read -v chks"};
  // The new rows are built with the old list as their first part, so changes made to the shared
  // rows above are carried over.
  driver.commands = Join(
      driver.commands,
      {Row("READ_FLASH_CHKS", readChecksum, {"flash", kFlash}, "Read FLASH memory (crc method)"),
       Row("READ_RWWEE_CHKS", readChecksum, {"rwwee", kData}, "Read RWWEE memory (crc method)"),
       Row("READ_DATA_CHKS", readChecksum, {"data", kData}, "Read DATA memory (crc method)"),
       {"PROTECT",
        1,
        "protect",
        "-",
        kEveryGroup,
        "flash",
        false,
        Either(hasAccessLevel, "Set DAL bits", "Set Security bit"),
        {"// Set Security Bit", Command("protect")}}});

  // Two tables below use this list: the devices with access levels, and the others whose kData
  // slot is named DATA.
  const char* dataRows =
      "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
      "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS ERASE_DATA BLANKCHECK_DATA* PROGRAM_DATA* "
      "VERIFY_DATA_READ* READ_DATA READ_DATA_CHKS PROGRAM_NVM_AUX0 VERIFY_NVM_AUX0_READ "
      "READ_NVM_AUX0 PROTECT";
  // The conditions overlap, so the narrower ones stand first. 0x100 also meets hasGpnvm, but its
  // own table adds ERASE_GPNVM; a device of the last set with a DATA or RWWEE slot also meets the
  // plain condition at the end, whose table has no rows for that slot.
  driver.commandTables = {
      {KeyIs("DrvOP_ID", {0x100}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS ERASE_GPNVM PROGRAM_GPNVM VERIFY_GPNVM_READ "
       "READ_GPNVM RUN"},
      {hasGpnvm,
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS PROGRAM_GPNVM VERIFY_GPNVM_READ READ_GPNVM "
       "RUN"},
      {hasAccessLevel, dataRows},
      {Both(others, SlotIs(kData, "DATA")), dataRows},
      {Both(others, SlotIs(kData, "RWWEE")),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS ERASE_RWWEE BLANKCHECK_RWWEE PROGRAM_RWWEE "
       "VERIFY_RWWEE_READ READ_RWWEE READ_RWWEE_CHKS PROGRAM_NVM_AUX0 VERIFY_NVM_AUX0_READ "
       "READ_NVM_AUX0 PROTECT"},
      {others,
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CHKS PROGRAM_NVM_AUX0 VERIFY_NVM_AUX0_READ "
       "READ_NVM_AUX0 PROTECT"}};

  std::vector<MemoryGroup>& groups = driver.answers.groups;  // in the order of the memories above
  // The index is the position in the list given to CortexMDriver, so a memory inserted there
  // shifts these numbers. Groups 1 and 2 share the slot kBits and exclude each other through
  // opposite conditions; group 0, the flash, needs none.
  groups[1].when = hasGpnvm;
  groups[2].when = Not(hasGpnvm);
  // Groups 3 and 4 share the slot kData, and the name of that slot tells which of them applies;
  // with any other name neither does.
  groups[3].when = SlotIs(kData, "RWWEE");
  groups[4].when = SlotIs(kData, "DATA");
  driver.answers.names = {};
  driver.answers.anyNameHasRuns = true;
  driver.answers.commandLines = false;
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
