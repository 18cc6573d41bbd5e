// C8051 controllers on C2.
#include "common/text.h"
#include "drivers/other_controllers/one_value.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      IncompleteDriver({{'L', {"FamilyCode", "ScratchpadSize", "CodeSecurityMemorySize"}}},
                       {.clockDriveCaption = kSxL04Drive,
                        .clockFrequencyCaption = kSxL04Frequency,
                        .clockDefault = "12500000",
                        .protocols = {"C2"}});
  driver.controls = Join(driver.controls, {OneValue("c2d_pullup", "enable"),
                                           OneValue("c2ck_pullup", "enable"),
                                           {kCommunication, "c2ck_freq", "c2ck_freq",
                                            Range(kUnknownNumber, kUnknownNumber), "6000000"}});

  const Condition secured = KeyIs("FamilyCode", {2});
  const Condition hasSecurity = Not(KeyIs("CodeSecurityMemorySize", {0}));
  const Condition hasScratchpad = Not(KeyIs("ScratchpadSize", {0}));
  const Condition hasData = Both(secured, Not(hasSecurity));
  const std::vector<std::pair<std::string, Condition>> memories = {
      {"FLASH", {}},
      {"DATA", hasData},
      {"SCRATCHPAD", Both(Not(secured), hasScratchpad)},
      {"FLASHSEC", Both(secured, hasSecurity)}};
  for (const auto& [name, when] : memories) {
    const std::string word = ToLower(name);
    driver.commands = Join(driver.commands,
                           UsualRows(name, {word.c_str(), kUnknownRanges}, name + " memory", when));
    driver.answers.groups.push_back({.name = word, .when = when});
  }
  driver.commands.push_back(
      Row("READ_UUID", kRead, {"uuid", kUnknownRanges}, "Read UUID", false, hasData));
  return driver;
}

}  // namespace qz::driver
