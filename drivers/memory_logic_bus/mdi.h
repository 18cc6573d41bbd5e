// Transponder and immobiliser controllers on their monitor and download interface (MDI).
#pragma once

#include <string>
#include <vector>

#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

inline std::vector<Control> MdiControls(Choices rates, Text rate, const char* ppsUpTime,
                                        const std::vector<Control>& entryMode) {
  return Join(
      MakeStandardControls({.resetTimes = false,
                            .resetDrive = false,
                            .clockDriveCaption = kSxL04Drive,
                            .clockFrequencyCaption = kSxL04Frequency,
                            .clockMin = 100000,
                            .ppsUpTime = ppsUpTime,
                            .protocols = {"mdi"}}),
      {BitrateList(std::move(rates), std::move(rate), "Bitrate (Hz)")}, entryMode,
      {{kCommunication, "msda_pullup", "MSDA pull-up", OneOf({"enable", "disable"}), "enable"}});
}

inline const CommandMemory kErom{"erom", Between("EROM_Start", "EROM_End")};

// Blank check, program, verify and read.
inline std::vector<CommandRow> MdiRows(const CommandMemory& memory) {
  const std::string name = ToUpper(memory.word), shown = name + " memory";
  return {
      Row("BLANKCHECK_" + name, {{}, "blankcheck", NoSource}, memory, "Blank Check " + shown, true),
      Row("PROGRAM_" + name, {{}, "program"}, memory, "Program " + shown, true),
      Row("VERIFY_" + name + "_READ", {{}, "verify -v read"}, memory,
          "Verify " + shown + " (readout method)", true),
      Row("READ_" + name, {{}, "read"}, memory, "Read " + shown)};
}

// Every line of the text begins with a blank.
inline RequirementsText MdiRequirements(std::vector<RequirementsLine> lines) {
  lines.insert(lines.begin(), {" " + Repeat("\u00AF", 96)});
  return {.title = " Quazel! Image File Requirements for %s Device",
          .ruleLength = 0,
          .lines = std::move(lines)};
}

}  // namespace qz::driver
