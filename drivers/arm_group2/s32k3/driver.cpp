// S32K3 automotive controllers on SWD.
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {
namespace {

enum Slot { kCode, kData, kUtest, kDcf };

std::vector<Control> SecurityControls() {
  const char* group = "Security";
  return {
      {group,
       "password_mode",
       "Debug authorization",
       OneOfOrFirst({"disable", "password", "challenge_response"}),
       {},
       "This MCU function prevents the Flash memory from being read out by anyone other than the "
       "user.\nThe security code written to the UTest memory of the MCU must match the security "
       "code set in this dialog box."},
      {group,
       "password_type",
       "Debug Key type",
       OneOfOrFirst({"master", "derived"}),
       {},
       "Select how the password is interpreted.\n"
       "- master: the provided password is used directly without being derived.\n"
       "- derived: the provided password is treated as ADKPm for UID-based derivation."},
      {group, "password_src", "Password verification from", OneOfOrFirst({"file", "constant"}),
       "constant",
       "constant: the password is loaded from the text box below.\n"
       "file: the password is loaded from the image file at address range h1B000080-h1B00008F."},
      PasswordValue(group),
  };
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = StructuredKeys();
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = [](const Device& device) { return device["DrvOP_ID"] == 0x100; };

  driver.groups = Join(kStandardGroups, {{"Security"}, {"Advanced"}});
  driver.controls = MakeStructuredControls({"SWD"}, kClockSix);
  driver.controls.push_back(
      BitrateRange("DevPAR_SWD_Freq_Min", "DevPAR_SWD_Freq_Max", Decimal("DevPAR_SWD_Freq_Max")));
  driver.controls = Join(driver.controls, SecurityControls());
  driver.controls =
      Join(driver.controls,
           {SkipEraseIfBlank("Advanced"),
            {"Advanced", "verify_checksum_type", "Verify checksum method", OneOfOrFirst({"crc32"})},
            {"Advanced", "read_checksum_type", "Read checksum method", OneOfOrFirst({"crc32"})}});

  const MemoryStep verifyChecksum{{"// Verifies %s memory CHK (Checksum method)"},
                                  "verify -v chks"};
  const MemoryStep readChecksum{{"// Reads back %s memory (checksum method)", kVolatileOut},
                                "read -v chks"};
  // clang-format off
  driver.commands = {
      {"PPS_ON", 1, "pps", "on", kEveryGroup, "mem", false, "Enable Power Supply output", PowerOnLines()},
      {"CONNECT", 1, "connect", "-", kConnectGroup, "mem", true, "Check Communication with device", ConnectLines()},
      {"CONNECT_TEST", 1, "connect", "-level 1", kConnectGroup, "mem", false, "Test Communication with device (only for debug)", ConnectTestLines()},

      {"ERASE_FLASH", 1, "erase", "-", kEraseGroup, "code", true, "Erase Code Flash memory", On(kErase, kCode)},
      {"BLANKCHECK_FLASH", 1, "blankcheck", "-", kBlankCheckGroup, "code", true, "Blank Check Code Flash memory", On(kBlankCheck, kCode)},
      {"PROGRAM_FLASH", 1, "program", "-", kProgramGroup, "code", true, "Program Code Flash memory", On(kProgram, kCode)},
      {"VERIFY_FLASH_READ", 1, "verify", "read", kVerifyGroup, "code", true, "Verify Code Flash memory (readout method)", On(kVerify, kCode)},
      {"VERIFY_FLASH_CHKS", 1, "verify", "chks", kVerifyGroup, "code", false, "Verify Code Flash memory (checksum method)", On(verifyChecksum, kCode)},
      {"READ_FLASH", 1, "read", "-", kReadGroup, "code", false, "Read Code Flash memory", On(kRead, kCode)},
      {"READ_CHKS_FLASH", 1, "read", "chks", kReadGroup, "code", false, "Read Code Flash memory (checksum method)", On(readChecksum, kCode)},

      {"ERASE_DATA", 1, "erase", "-", kEraseGroup, "data", true, "Erase Data Flash memory", On(kErase, kData)},
      {"BLANKCHECK_DATA", 1, "blankcheck", "-", kBlankCheckGroup, "data", true, "Blank Check Data Flash memory", On(kBlankCheck, kData)},
      {"PROGRAM_DATA", 1, "program", "-", kProgramGroup, "data", true, "Program Data Flash memory", On(kProgram, kData)},
      {"VERIFY_DATA_READ", 1, "verify", "read", kVerifyGroup, "data", true, "Verify Data Flash memory (readout method)", On(kVerify, kData)},
      {"VERIFY_DATA_CHKS", 1, "verify", "chks", kVerifyGroup, "data", false, "Verify Data Flash memory (checksum method)", On(verifyChecksum, kData)},
      {"READ_DATA", 1, "read", "-", kReadGroup, "data", false, "Read Data Flash memory", On(kRead, kData)},
      {"READ_CHKS_DATA", 1, "read", "chks", kReadGroup, "data", false, "Read Data Flash memory (checksum method)", On(readChecksum, kData)},

      {"PROGRAM_UTEST", 1, "program", "-", kProgramGroup, "utest", false, "Program UTEST memory", On(kProgram, kUtest)},
      {"VERIFY_UTEST_READ", 1, "verify", "read", kVerifyGroup, "utest", false, "Verify UTEST memory (readout method)", On(kVerify, kUtest)},
      {"READ_UTEST", 1, "read", "-", kReadGroup, "utest", false, "Read UTEST memory", On(kRead, kUtest)},

      {"PROGRAM_DCF", 1, "program", "-", kProgramGroup, "dcf", false, "Program DCF records", On(kProgram, kDcf)},
      {"VERIFY_DCF_READ", 1, "verify", "read", kVerifyGroup, "dcf", false, "Verify DCF records (readout method)", On(kVerify, kDcf)},
      {"READ_DCF", 1, "read", "-", kReadGroup, "dcf", false, "Read DCF records", On(kRead, kDcf)},

      {"RUN", 1, "run", "-", kEveryGroup, "mem", false, "Run the user code",
       {"// Target connection and communication test", Command("run -d 3000")}},
      {"HSE_FW_INSTALLATION", 1, "hse_fw_installation", "-", kEveryGroup, "mem", false, "HSE FW installation",
       {"// HSE FW installation", Command("hse_fw_installation")}},
      {"CHECK_HSE_FW_STAT", 1, "compare -t h4038c104 -l 4 --data h01000000 --mask h01000000 --timeout 1000", "-", kEveryGroup, "mem", false, "Check HSE FW install status",
       {"// Check HSE FW installation status", Command("compare -t h4038c104 -l 4 --data h01000000 --mask h01000000 --timeout 1000")}},
      {"READ_HSE_FW_STAT", 0, "read -v read -m mem -s h0000 -t h4038c106 -l h0002", "-", kReadGroup, "mem", false, "Read HSE FW status",
       {"// Reads back HSE FW installation status", kVolatileOut, Ranges("read -v read", "mem", OneRange(0, 0x4038C106, 2))}},
  };
  // clang-format on

  driver.settings = MakeStructuredSettings({.technologies = 4, .targets = 4});
  driver.answers = {.groups = {{"code", SlotRuns(kCode), "CODE memory"},
                               {"data", SlotRuns(kData), "DATA memory"},
                               {"utest", SlotRuns(kUtest), "UTEST memory"},
                               {"dcf", SlotRuns(kDcf), "DCF memory"}},
                    .names = SlotNames(4),
                    .anyNameHasRuns = true};
  driver.requirements = {
      .ruleLength = 79, .slots = 4, .per = RequirementsText::Run, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
