// TLE98xx motor controllers. The programmer reaches all of them on SWD and one family also on LIN,
// where its commands are other ones.
#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kHundredTimes, kBootSettings, kData, kBootLoader = kBootSettings };

const Condition kIs984 = KeyIs("DrvOP_ID", {0x100}), kIs987 = KeyIs("DrvOP_ID", {0x200}),
                kIs985 = KeyIs("DrvOP_ID", {0x300}), kIs989 = KeyIs("DrvOP_ID", {0x400});

bool UsesLin(const Device& device) {
  return kIs987(device) && EqualsIgnoreCase(device.Conf("protocol"), "FastLIN");
}

// What the user sets to protect a memory, and to lift its protection.
std::vector<Control> ProtectionControls(const char* group, const char* memory, bool canBeCleared) {
  const ValueRule mode = OneOf({"disable", "enable"}),
                  access = OneOf({"disable_protection", "enable_protection"}),
                  password = Range(0, 0x3FFFFFFF);
  const auto control = [=](const char* name, const char* caption, const ValueRule& rule) {
    return Control{group, Format(name, memory), caption, rule};
  };
  std::vector<Control> controls;
  if (canBeCleared) {
    controls = {
        control("protection_clear_%s_mode", "Clear Protection (wrong password erase the memory)",
                mode),
        control("protection_clear_%s_passw", "Clear Password Value (bit 29...0)", password)};
  }
  return Join(controls,
              {control("protection_set_%s_mode", "Set Protection", mode),
               control("protection_set_%s_read", "Set Read Protection", access),
               control("protection_set_%s_write", "Set Write Protection", access),
               control("protection_set_%s_passw", "Set Password Value (bit 29...0)", password)});
}

std::vector<Control> Controls() {
  StandardControls standard = StructuredControls([](const Device& device) {
    return kIs987(device) ? std::vector<std::string>{"SWD", "FastLIN"}
                          : std::vector<std::string>{"SWD"};
  });
  standard.entryModes = {"reset", "por"};
  standard.entryDefault = "por";
  std::vector<Control> controls =
      Join(MakeStandardControls(standard),
           {StructuredBitrate(Decimal(AtMost("DevPAR_SWD_Freq_Max", 10000000)))});
  Find(controls, "entry_mode").caption = "SWD Programming entry mode";
  Find(controls, "bitrate").caption = "SWD Communication frequency (Hz)";
  return Join(controls, ProtectionControls("Protection Code", "code", true),
              ProtectionControls("Protection Data", "data", true),
              ProtectionControls("Protection Customer Bootloader", "boot", false),
              {{"Password (via FastLIN)", "protection_set_bsl_passw", "Set BSL Password Value",
                Range(0, 255)}});
}

CommandRow ProtectionRow(const char* name, const char* keyword, const char* comment,
                         const char* caption) {
  return {name, 1, keyword, "-", kEveryGroup, "flash", false, caption, {comment, Command(keyword)}};
}

// A host writes the lines of these commands itself; only one that is too old asks for them.
CommandRow NotSupported(CommandRow row) {
  row.lines = {"// Commadn not supported: upgrade Kelvarin"};
  return row;
}

std::vector<CommandRow> Commands() {
  const CommandMemory flash{"flash", kFlash}, otp{"100tp", kHundredTimes},
      bootInfo{"nvmcs", kBootSettings}, ubsl{"ubsl", kBootLoader}, data{"data", kData};
  const MemoryStep readChecksum{
      {kVolatileComment, kVolatileOut, "// Reads back %s memory (cheksum method)"},
      "read -v chks",
      ZeroSource};
  MemoryStep verifyChecksum = kVerify;  // the driver's own lines read the memory here too
  verifyChecksum.option = "chks";
  const auto unprotect = [](const char* caption) {
    return ProtectionRow("UNPROTECT", "unprotect", "// Clear the device protections", caption);
  };
  const auto protect = [](const char* caption) {
    return ProtectionRow("PROTECT", "protect", "// Set the device protections", caption);
  };

  // clang-format off
  const std::vector<CommandRow> tle984 = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      ConnectTestRow("flash", kEveryGroup, "Test Communication with device (debug only)"),
      unprotect("Clear protections"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("PROGRAM_NACNAD", kProgram, bootInfo, "Program NVMCS values (NAC,NAD,BSL_IF)"),
      Row("VERIFY_NACNAD_READ", kVerify, bootInfo, "Verify NVMCS values (NAC,NAD,BSL_IF)"),
      Row("READ_NACNAD", kRead, bootInfo, "Read NVMCS values (NAC,NAD,BSL_IF)"),
      Row("PROGRAM_100TP", kProgram, otp, "Program 100TP memory"),
      Row("VERIFY_100TP_READ", kVerify, otp, "Verify 100TP memory"),
      Row("READ_100TP", kRead, otp, "Read 100TP memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
      protect("Set protections"),
  };
  const std::vector<CommandRow> tle987 = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      ConnectTestRow("flash", kEveryGroup, "Test Communication with device (debug only)"),
      unprotect("Clear protections (FastLIN protocol only)"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory (Hard Read Level Erased)", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (Hard Read Level Erased+Programmed)", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("ERASE_DATA", kErase, data, "Erase Data memory (Hard Read Level Erased)"),
      Row("BLANKCHECK_DATA", kBlankCheck, data, "Blank Check Data memory"),
      Row("PROGRAM_DATA", kProgram, data, "Program Data memory"),
      Row("VERIFY_DATA_READ", kVerify, data, "Verify Data memory (Hard Read Level Erased+Programmed)"),
      Row("READ_DATA", kRead, data, "Read Data memory"),
      Row("PROGRAM_100TP", kProgram, otp, "Program 100TP memory"),
      Row("VERIFY_100TP_READ", kVerify, otp, "Verify 100TP memory"),
      Row("READ_100TP", kRead, otp, "Read 100TP memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
      protect("Set protections (FastLIN protocol only)"),
  };
  const std::vector<CommandRow> tle987OnLin = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      unprotect("Clear protections"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH/Data memory ", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (readout method)"),
      Row("VERIFY_FLASH_CHKS", verifyChecksum, flash, "Verify FLASH memory (checksum method)", true),
      Row("BLANKCHECK_DATA", kBlankCheck, data, "Blank Check Data memory"),
      Row("VERIFY_DATA_READ", kVerify, data, "Verify Data memory (readout method)"),
      Row("VERIFY_DATA_CHKS", verifyChecksum, data, "Verify Data memory (checksum method)"),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("READ_DATA", kRead, data, "Read Data memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read Full memory (checksum method)"),
      protect("Set protections"),
  };
  const std::vector<CommandRow> tle985 = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory (Hard Read Level Erased)", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("ERASE_DATA", kErase, data, "Erase Data memory (Hard Read Level Erased)"),
      Row("BLANKCHECK_DATA", kBlankCheck, data, "Blank Check Data memory"),
      Row("PROGRAM_DATA", kProgram, data, "Program Data memory"),
      Row("VERIFY_DATA_READ", kVerify, data, "Verify Data memory"),
      Row("READ_DATA", kRead, data, "Read Data memory"),
      Row("PROGRAM_NACNAD", kProgram, bootInfo, "Program NVMCS values (NAC,NAD)"),
      Row("VERIFY_NACNAD_READ", kVerify, bootInfo, "Verify NVMCS values (NAC,NAD)"),
      Row("READ_NACNAD", kRead, bootInfo, "Read NVMCS values (NAC,NAD)"),
      Row("ERASE_100TP", kErase, otp, "Erase 100TP memory (preserving the write counter)"),
      Row("PROGRAM_100TP", kProgram, otp, "Program 100TP memory"),
      Row("VERIFY_100TP_READ", kVerify, otp, "Verify 100TP memory"),
      Row("READ_100TP", kRead, otp, "Read 100TP memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
  };
  const std::vector<CommandRow> tle989 = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_FLASH", kErase, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory", true),
      Row("ERASE_DATA", kErase, data, "Erase Data memory"),
      Row("BLANKCHECK_DATA", kBlankCheck, data, "Blank Check Data memory"),
      Row("PROGRAM_DATA", kProgram, data, "Program Data memory"),
      Row("VERIFY_DATA_READ", kVerify, data, "Verify Data memory"),
      NotSupported(Row("ERASE_UBSL", kErase, ubsl, "Erase UBSL memory")),
      NotSupported(Row("BLANKCHECK_UBSL", kBlankCheck, ubsl, "Blank Check UBSL memory")),
      NotSupported(Row("PROGRAM_UBSL", kProgram, ubsl, "Program UBSL memory")),
      NotSupported(Row("VERIFY_UBSL_READ", kVerify, ubsl, "Verify UBSL memory")),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("READ_DATA", kRead, data, "Read Data memory"),
      NotSupported(Row("READ_UBSL", kRead, ubsl, "Read UBSL memory")),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
      NotSupported(Row("READ_DATA_CHKS", readChecksum, data, "Read Data memory (Checksum method)")),
      NotSupported(Row("READ_UBSL_CHKS", readChecksum, ubsl, "Read UBSL memory (Checksum method)")),
  };
  // clang-format on
  return Join(OnlyFor(kIs984, tle984), OnlyFor(Both(kIs987, Not(UsesLin)), tle987),
              OnlyFor(UsesLin, tle987OnLin), OnlyFor(kIs985, tle985), OnlyFor(kIs989, tle989));
}

std::string BootSettingsDescription(const Device& device) {
  if (kIs984(device)) {
    return "0x1000 = NAC address\r\n0x1001 = NAD address\r\n0x1002 = BSL_IF address";
  }
  if (kIs985(device)) return "0x10FFFFFE = NAC address\r\n0x10FFFFFF = NAD address";
  return "?";
}

// LIN comes from an adapter, whatever the device section says.
bool DescribeLinPin(const Device& device, const std::string& line, std::string& name,
                    std::string& description) {
  if (!UsesLin(device)) return false;
  DescribePin({{"SxL03", "NC", " ** Use external Quazel! LIN adapter QZ-ADP-LN01 **"},
               {"SxL05", "NC", "RST; MCU Reset"},
               {"SxL06", "NC", "LIN; LIN line from adapter"}},
              line, name, description);
  return true;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = StructuredKeys({"ID", "DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200, 0x300, 0x400});

  driver.groups = Join(kStandardGroups, {{"Protection Code", {}, kIs984},
                                         {"Protection Data", {}, kIs984},
                                         {"Protection Customer Bootloader", {}, kIs984},
                                         {"Password (via FastLIN)", {}, kIs987}});
  driver.controls = Controls();
  driver.commands = Commands();
  driver.settings = MakeStructuredSettings({.layout = 0x01020000, .kernel = kKernelAddresses});

  driver.answers = {
      .groups = {{.name = "flash",
                  .runs = SlotRuns(kFlash),
                  .description = "FLASH memory",
                  .checksum = "1 1 FF"},
                 {.name = "data",
                  .runs = SlotRuns(kData),
                  .description = "EEPROM (emulated in FLASH)",
                  .checksum = "1 1 00",
                  .when = Not(kIs984)},
                 {.name = "nvmcs",
                  .runs = SlotRuns(kBootSettings),
                  .description = BootSettingsDescription,
                  .checksum = "1 1 FF",
                  .when = KeyIs("DrvOP_ID", {0x100, 0x300})},
                 {.name = "100tp",
                  .runs = SlotRuns(kHundredTimes),
                  .description =
                      "100 Time Programmable Memory\r\nThe counter byte(last byte in the "
                      "page) can be read but not overwritten by the user.",
                  .checksum = "1 1 FF",
                  .when = Not(kIs989)},
                 {.name = "ubsl",
                  .runs = SlotRuns(kBootLoader),
                  .description = "FLASH0 User Bootstrap Loader (UBSL)",
                  .checksum = "1 1 FF",
                  .when = kIs989}},
      .runEnd = ";",
      .anyNameHasRuns = true,
      .otherChecksum = "0 0 FF",
      .commandLines = false};
  driver.requirements = {
      .ruleLength = 79, .slots = 4, .per = RequirementsText::WholeArea, .closingRule = true};
  driver.signals = {.describe = DescribeLinPin};
  return driver;
}

}  // namespace qz::driver
