// Elmos E523 and E533 controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

// The checksum of the second memory is put behind that of the first one, whose size is 4 bytes.
constexpr Source kSecondChecksum{Source::Fixed, 4};

std::vector<CommandRow> StepsFor(const std::string& name, const CommandMemory& memory,
                                 Source checksum = ZeroSource) {
  const MemoryStep read{{"// Reads back %s memory (Readout method)"}, "read"};
  const MemoryStep readChecksum{
      {kVolatileComment, kVolatileOut, "// Reads back %s memory (Checksum method)"},
      "read -v chks",
      checksum};
  const std::string noun = name + " memory";
  return {
      Row("ERASE_" + name, kEraseThis, memory, "Erase " + noun),
      Row("BLANKCHECK_" + name, kBlankCheck, memory, "Blank Check " + noun),
      Row("PROGRAM_" + name, kProgram, memory, "Program " + noun),
      Row("VERIFY_" + name + "_READ", kVerifyReadout, memory,
          "Verify " + noun + " (readout method)"),
      Row("READ_" + name, read, memory, "Read " + noun),
      Row("READ_" + name + "_CHKS", readChecksum, memory, "Read " + noun + " (checksum method)")};
}

std::vector<Control> SecurityControls() {
  const char* group = "Security";
  return {{group,
           "password_mode",
           "Password mode",
           OneOfOrFirst({"disable", "enable"}),
           {},
           "This MCU function prevents the Flash memory from being read out by anyone other than "
           "the user.\nThe provided security code must match the security code written to the "
           "flash memory of the MCU."},
          {group,
           "password_src",
           "Password verification from",
           OneOfOrFirst({"constant", "file"}),
           {},
           "constant: the password is loaded from the text box below.\nfile: the password is "
           "loaded from the image file within the address range h10002F8-h10002FF."},
          {group, "password_value", "Password value",
           Bracketed("Wrong password string: the right syntax is [h PDW1 ... PDW7]")}};
}

}  // namespace

DriverDefinition DefineDriver() {
  enum Slot { kFirst, kEeprom, kLdt0, kLdt1 };  // the first one is OTP or FLASH
  const Condition hasOtp = KeyIs("DrvOP_ID", {0x100}), hasLdt1 = KeyIs("DrvOP_ID", {0x200}),
                  hasReset = KeyIs("DrvOP_ID", {0x300});
  DriverDefinition driver;
  driver.keys = Join(StructuredKeys(), {{'L', {"DevPAR_CPU_ID"}}});
  driver.memories = {.slots = MemoryKeys::EverySlotBelow, .slotCapacity = 5};

  StandardControls controls = SwdControls(kClockSix);
  controls.ppsDefault = "12000";
  controls.entryModes = Either(hasReset, {"reset", "por", "hotplug"}, {"hotplug"});
  controls.entryNotes = {};
  controls.emptySelectsFirst = true;
  driver.groups.push_back({"Security", {}, Not(hasOtp)});
  driver.controls = Join(SwdControlsWithBitrate(controls), SecurityControls());
  Find(driver.controls, "clkio_drive").initial = "hiz";
  for (const char* name : {"rstup_time", "rstdw_time", "rstio_drive"}) {
    Find(driver.controls, name).when = hasReset;
  }

  const CommandMemory otp{"otp", kFirst}, flash{"flash", kFirst}, eeprom{"eeprom", kEeprom},
      ldt0{"ldt0", kLdt0}, ldt1{"ldt1", kLdt1};
  driver.commands = {PowerOnRow("otp"), ConnectRow("otp"), ConnectTestRow("otp")};
  for (CommandRow& row : driver.commands) row.when = hasOtp;
  Find(driver.commands, "PPS_ON").option = "ON";
  Find(driver.commands, "CONNECT_TEST").option = "test";
  for (const std::vector<CommandRow>& rows :
       {std::vector{PowerOnRow("flash"), ConnectRow("flash")}, StepsFor("OTP", otp),
        StepsFor("FLASH", flash), StepsFor("EEPROM", eeprom, kSecondChecksum),
        StepsFor("LDT0", ldt0), StepsFor("LDT1", ldt1)}) {
    driver.commands = Join(driver.commands, rows);
  }
  driver.commandTables = {
      {hasOtp,
       "PPS_ON CONNECT* CONNECT_TEST BLANKCHECK_OTP* PROGRAM_OTP* VERIFY_OTP_READ* READ_OTP "
       "ERASE_EEPROM* PROGRAM_EEPROM* VERIFY_EEPROM_READ* READ_EEPROM READ_OTP_CHKS "
       "READ_EEPROM_CHKS"},
      {hasLdt1,
       "PPS_ON CONNECT* ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* "
       "READ_FLASH ERASE_EEPROM* BLANKCHECK_EEPROM* PROGRAM_EEPROM* VERIFY_EEPROM_READ* "
       "READ_EEPROM ERASE_LDT0 BLANKCHECK_LDT0 PROGRAM_LDT0 VERIFY_LDT0_READ READ_LDT0 "
       "ERASE_LDT1 BLANKCHECK_LDT1 PROGRAM_LDT1 VERIFY_LDT1_READ READ_LDT1 READ_FLASH_CHKS"},
      {hasReset,
       "PPS_ON CONNECT* ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* "
       "READ_FLASH ERASE_EEPROM* BLANKCHECK_EEPROM* PROGRAM_EEPROM* VERIFY_EEPROM_READ* "
       "READ_EEPROM ERASE_LDT0 BLANKCHECK_LDT0 PROGRAM_LDT0 VERIFY_LDT0_READ READ_LDT0 "
       "READ_LDT1 READ_FLASH_CHKS"}};

  StructuredSettings settings{.technologies = 4, .targets = 4};
  settings.parameters.push_back("DevPAR_CPU_ID");
  driver.settings = MakeStructuredSettings(settings);
  Find(driver.settings, "mem3tch").when = Find(driver.settings, "mem3tgt").when = hasLdt1;

  driver.answers = {.groups = {{.name = "otp", .runs = SlotRuns(kFirst), .when = hasOtp},
                               {.name = "flash", .runs = SlotRuns(kFirst), .when = Not(hasOtp)},
                               {.name = "eeprom", .runs = SlotRuns(kEeprom)},
                               {.name = "ldt0", .runs = SlotRuns(kLdt0), .when = Not(hasOtp)},
                               {.name = "ldt1", .runs = SlotRuns(kLdt1), .when = Not(hasOtp)}},
                    .runEnd = ";",
                    .anyNameHasRuns = true,
                    .commandLines = false};
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
