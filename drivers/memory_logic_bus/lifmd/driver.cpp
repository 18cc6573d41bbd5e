// The LIFMD FPGA: its non-volatile configuration memory (NVCM) on SPI.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

MemoryStep Step(std::vector<std::string> comments, const char* keyword,
                Source source = WithSource) {
  return {std::move(comments), keyword, source, {}, 1};
}

// The same steps whatever the advanced options say: these reach the programmer by themselves, as
// configuration values.
Lines ProgrammingSequence(const CommandMemory& nvcm) {
  const CommandMemory usercode{"usercode", OneRange("Usercode_StartAddress", 0, "Usercode_Size")},
      featureBits{"feature_bits", OneRange("FEABITS_StartAddress", 0, "FEABITS_Size")},
      featureRow{"feature_row", OneRange("FEAROW_StartAddress", 0, "FEAROW_Size")},
      doneBit{"done_bit", OneRange(0, 1)}, secureDevice{"secure_device", OneRange(0, 1)};
  const struct {
    const char *comment, *keyword;
    const CommandMemory& memory;
  } steps[] = {{"// Program NVCM memory", "program", nvcm},
               {"// Program Usercode", "program", usercode},
               {"// Verify NVCM memory", "verify -v read", nvcm},
               {"// Verify Usercode", "verify -v read", usercode},
               {"// Program Feature Bits", "program", featureBits},
               {"// Verify Feature Bits", "verify -v read", featureBits},
               {"// Program Feature Row", "program", featureRow},
               {"// Verify Feature Row", "verify -v read", featureRow},
               {"// Program Done bit", "program", doneBit},
               {"// Secure device", "program", secureDevice}};
  Lines lines;
  for (const auto& step : steps) {
    lines = Join(lines, On(Step({step.comment}, step.keyword), step.memory));
  }
  return lines;
}

Control Option(const char* name, const char* caption, Text initial = {}) {
  return {"Advanced Options", name, caption, OneOf({"enable", "disable"}), initial};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"VDD_min", "VDD_max", "VDD_def"}},
                 {'L',
                  {"NVCM_StartAddress", "NVCM_Size", "Usercode_StartAddress", "Usercode_Size",
                   "FEABITS_StartAddress", "FEABITS_Size", "FEAROW_StartAddress", "FEAROW_Size"}},
                 {'L', {"Bitrate_max", "iFamily"}},
                 {'S', {"IDCODE"}}};

  driver.groups = Join(kStandardGroups, {{"Advanced Options"}});
  driver.controls = Join(MakeStandardControls({.vddMin = "VDD_min",
                                               .vddMax = "VDD_max",
                                               .vddDef = "VDD_def",
                                               .resetTimes = false,
                                               .resetDrive = false,
                                               .clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = kSxL04Frequency,
                                               .protocols = {"SPI"}}),
                         {BitrateRange(4000000, "Bitrate_max", "10000000", "Bitrate (Hz)"),
                          Option("program_usercode", "Program Usercode"),
                          Option("program_feature_bits", "Program Feature Bits"),
                          Option("program_feature_row", "Program Feature Row"),
                          Option("secure_device", "Secure Device", "disable")});

  const CommandMemory nvcm{"nvcm", OneRange("NVCM_StartAddress", "NVCM_Size")},
      usercode{"usercode", OneRange(0x100000, "Usercode_StartAddress", "Usercode_Size")},
      featureBits{"feature_bits", OneRange(0x110008, "FEABITS_StartAddress", "FEABITS_Size")},
      featureRow{"feature_row", OneRange(0x110000, "FEAROW_StartAddress", "FEAROW_Size")};
  // clang-format off
  driver.commands = {
      PowerOnRow("nvcm"),
      ConnectRow("nvcm"),
      Row("BLANKCHECK_NVCM", Step({"// Blank Check NVCM memory"}, "blankcheck", NoSource), nvcm, "Blank Check NVCM memory (optional)"),
      {"PROGRAM_NVCM", 0, "program", "-", kProgramGroup, "nvcm", true, "Program and Verify NVCM memory", ProgrammingSequence(nvcm)},
      Row("VERIFY_NVCM_READ", Step({"// Verify NVCM memory"}, "verify -v read"), nvcm, "Verify NVCM memory (optional)"),
      Row("READ_NVCM", Step({"// Read NVCM memory"}, "read"), nvcm, "Read NVCM memory"),
      Row("READ_USERCODE", Step({"// Read Usercode"}, "read"), usercode, "Read Usercode"),
      Row("READ_FB", Step({"// Read Feature Bits"}, "read"), featureBits, "Read Feature Bits"),
      Row("READ_FR", Step({"// Read Feature Row"}, "read"), featureRow, "Read Feature Row"),
      Row("READ_NVCM_CHKS", Step({"// Read NVCM memory (Checksum method)", kVolatileComment, kVolatileOut}, "read -v chks"), nvcm, "Read NVCM memory (Checksum method)"),
  };
  // clang-format on

  driver.settings = {{"map",
                      {Bytes(4, {"NVCM_StartAddress", "NVCM_Size", "FEABITS_StartAddress",
                                 "FEABITS_Size", "FEAROW_StartAddress", "FEAROW_Size"})}},
                     {"par", {Bytes(4, {"Bitrate_max", "iFamily"}), Stored("IDCODE")}}};
  driver.answers = {.groups = {GroupOf(nvcm, "Non-Volatile Configuration Memory", "8"),
                               GroupInImage(usercode, "Usercode", "8"),
                               GroupInImage(featureBits, "Feature Bits", "8"),
                               GroupInImage(featureRow, "Feature Row", "8")},
                    .runEnd = ";"};
  driver.requirements = {.title = "Quazel! Image File Requirements for %s Device:\r\n",
                         .ruleLength = 0,
                         .lines = {{"NVCM memory:                %08X-%08X",
                                    FirstAndLast("NVCM_StartAddress", "NVCM_Size")},
                                   {"Usercode:                   %08X-%08X",
                                    FirstAndLast("Usercode_StartAddress", "Usercode_Size")},
                                   {"Feature Row:                %08X-%08X",
                                    FirstAndLast("FEAROW_StartAddress", "FEAROW_Size")},
                                   {"Feature Bits:               %08X-%08X",
                                    FirstAndLast("FEABITS_StartAddress", "FEABITS_Size")}}};
  return driver;
}

}  // namespace qz::driver
