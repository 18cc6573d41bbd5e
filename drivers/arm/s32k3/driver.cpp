// S32K3 automotive controllers on SWD.
#include "drivers/arm/debug_controls.h"
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {
namespace {

enum Slot { kCode, kData, kUtest, kDcf };

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = StructuredKeys();
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = KeyIs("DrvOP_ID", {0x100});

  driver.groups = Join(kStandardGroups, {{"Security"}, {"Advanced"}});
  driver.controls = MakeStandardControls(StructuredControls());
  driver.controls.push_back(StructuredBitrate());
  driver.controls =
      Join(driver.controls, DebugAuthorization({"disable", "password", "challenge_response"}));
  InsertAfter(driver.controls, "password_mode",
              {"Security",
               "password_type",
               "Debug Key type",
               OneOfOrFirst({"master", "derived"}),
               {},
               "Select how the password is interpreted.\n"
               "- master: the provided password is used directly without being derived.\n"
               "- derived: the provided password is treated as ADKPm for UID-based derivation."});
  driver.controls.push_back(SkipEraseIfBlank("Advanced"));
  driver.controls = Join(driver.controls, ChecksumMethods());

  const MemoryStep readChecksum{{"// Reads back %s memory (checksum method)", kVolatileOut},
                                "read -v chks"};
  const CommandMemory code{"code", kCode}, data{"data", kData}, utest{"utest", kUtest},
      dcf{"dcf", kDcf};
  // clang-format off
  driver.commands = {
      PowerOnRow("mem"),
      ConnectRow("mem", kConnectGroup),
      ConnectTestRow("mem", kConnectGroup),

      Row("ERASE_FLASH", kErase, code, "Erase Code Flash memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, code, "Blank Check Code Flash memory", true),
      Row("PROGRAM_FLASH", kProgram, code, "Program Code Flash memory", true),
      Row("VERIFY_FLASH_READ", kVerify, code, "Verify Code Flash memory (readout method)", true),
      Row("VERIFY_FLASH_CHKS", kVerifyChecksum, code, "Verify Code Flash memory (checksum method)"),
      Row("READ_FLASH", kRead, code, "Read Code Flash memory"),
      Row("READ_CHKS_FLASH", readChecksum, code, "Read Code Flash memory (checksum method)"),

      Row("ERASE_DATA", kErase, data, "Erase Data Flash memory", true),
      Row("BLANKCHECK_DATA", kBlankCheck, data, "Blank Check Data Flash memory", true),
      Row("PROGRAM_DATA", kProgram, data, "Program Data Flash memory", true),
      Row("VERIFY_DATA_READ", kVerify, data, "Verify Data Flash memory (readout method)", true),
      Row("VERIFY_DATA_CHKS", kVerifyChecksum, data, "Verify Data Flash memory (checksum method)"),
      Row("READ_DATA", kRead, data, "Read Data Flash memory"),
      Row("READ_CHKS_DATA", readChecksum, data, "Read Data Flash memory (checksum method)"),

      Row("PROGRAM_UTEST", kProgram, utest, "Program UTEST memory"),
      Row("VERIFY_UTEST_READ", kVerify, utest, "Verify UTEST memory (readout method)"),
      Row("READ_UTEST", kRead, utest, "Read UTEST memory"),

      Row("PROGRAM_DCF", kProgram, dcf, "Program DCF records"),
      Row("VERIFY_DCF_READ", kVerify, dcf, "Verify DCF records (readout method)"),
      Row("READ_DCF", kRead, dcf, "Read DCF records"),

      RunRow("mem", {"// Target connection and communication test", Command("run -d 3000")}),
      {"HSE_FW_INSTALLATION", 1, "hse_fw_installation", "-", kEveryGroup, "mem", false, "HSE FW installation",
       {"// HSE FW installation", Command("hse_fw_installation")}},
      {"CHECK_HSE_FW_STAT", 1, "compare -t h4038c104 -l 4 --data h01000000 --mask h01000000 --timeout 1000", "-", kEveryGroup, "mem", false, "Check HSE FW install status",
       {"// Check HSE FW installation status", Command("compare -t h4038c104 -l 4 --data h01000000 --mask h01000000 --timeout 1000")}},
      {"READ_HSE_FW_STAT", 0, "read -v read -m mem -s h0000 -t h4038c106 -l h0002", "-", kReadGroup, "mem", false, "Read HSE FW status",
       {"// Reads back HSE FW installation status", kVolatileOut, Ranges("read -v read", "mem", OneRange(BehindChecksums({kCode, kData}), 0x4038C106, 2))}},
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
