// S6J3 automotive controllers on JTAG.
#include "common/text.h"
#include "drivers/arm/jtag.h"

namespace qz::driver {
namespace {

enum Slot { kCodeFlash, kWorkFlash };

// "h" and eight digits; only the length is looked at.
bool CheckPasswordWord(const Device&, const std::string& value, std::string& error) {
  if (ToUtf16(value).size() == 9) return true;
  error = "Wrong ID Code string: the right syntax is hv1v2v3v4v5v6v7v8";
  return false;
}

std::vector<Control> OwnControls() {
  const char *operation = "Operation Options", *security = "Security Options";
  const ValueRule word = Checked(CheckPasswordWord);
  return {{operation, "blankcheck_before_erase", "Blank check before erase",
           OneOf({"enable", "disable"})},
          {security,
           "password_src",
           "Password verification",
           OneOf({"disable", "file", "constant"}),
           {},
           "This MCU function prevents the Flash memory from being read out by anyone other than "
           "the user.\nThe security code written to the Flash Marker of the MCU must match the "
           "security code set in this dialog box.\nThe security code locations for this MCU are "
           "from h19F0090 to h19F00AB."},
          {security, "password_word0", "Password value (word 0)", word},
          {security, "password_word1", "Password value (word 1)", word},
          {security, "password_word2", "Password value (word 2)", word},
          {security, "password_word3", "Password value (word 3)", word}};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = JtagDriver();
  driver.keys.push_back({'K', {"PKC_Filename"}});
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.groups = Join(kStandardGroups, {{"Operation Options"}, {"Security Options"}});
  StandardControls standard = StructuredControls({"JTAG"}, kClockTwo);
  standard.entryModes = {"reset", "por"};
  driver.controls = Join(MakeStandardControls(standard), {StructuredBitrate()}, OwnControls());

  const CommandMemory code{"tcflash", kCodeFlash}, work{"wflash", kWorkFlash};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),

      Row("ERASE_TCFLASH", kErase, code, "Erase TCFLASH memory", true),
      Row("BLANKCHECK_TCFLASH", kBlankCheck, code, "Blank Check TCFLASH memory", true),
      Row("PROGRAM_TCFLASH", kProgram, code, "Program TCFLASH memory", true),
      Row("VERIFY_TCFLASH_READ", kVerify, code, "Verify TCFLASH memory (Readout method)", true),
      Row("READ_TCFLASH", kRead, code, "Read TCFLASH memory"),

      Row("ERASE_WFLASH", kErase, work, "Erase WorkFLASH memory"),
      Row("BLANKCHECK_WFLASH", kBlankCheck, work, "Blank Check WorkFLASH memory"),
      Row("PROGRAM_WFLASH", kProgram, work, "Program WorkFLASH memory"),
      Row("VERIFY_WFLASH_READ", kVerify, work, "Verify WorkFLASH memory (Readout method)"),
      Row("READ_WFLASH", kRead, work, "Read WorkFLASH memory"),
  };
  // clang-format on
  driver.answers = {.groups = {{.name = "tcflash", .runs = SlotRuns(kCodeFlash)},
                               {.name = "wflash", .runs = SlotRuns(kWorkFlash)}},
                    .anyNameHasRuns = true};
  return driver;
}

}  // namespace qz::driver
