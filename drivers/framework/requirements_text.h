// The text that tells the user at which addresses an image file must hold the device's memories.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drivers/framework/device.h"
#include "drivers/framework/ranges.h"

namespace qz::driver {

// A line with numbers in place of "%08X".
struct RequirementsLine {
  std::string format;
  std::vector<Value> values = {};
  Condition when = {};
};

// The first and the last address of a memory, as the values of a line.
std::vector<Value> FirstAndLast(Value start, Value size);

struct RequirementsText {
  // Without it the text is empty, and the host writes its own.
  bool IsGiven() const { return slots > 0 || !lines.empty() || build; }

  const char* title = "Quazel! Image File Requirements for %s Device";
  std::size_t ruleLength = 96;  // of the line below the title; 0: no line
  const char* ruleCharacter = "\u00AF";

  // For structured memories: lines for the slots firstSlot to firstSlot + slots - 1.
  // Total: one line whose last address counts all data from the first address on.
  enum Per { Block, Run, WholeArea, Total };
  std::size_t slots = 0, firstSlot = 0;
  Per per = Block;
  std::vector<RunList> runs = {};  // given: what a slot is listed with, in place of `per`
  const char* slotFormat = "%10s:    h%08X-h%08X";  // upper-case name, first and last address

  std::vector<RequirementsLine> lines = {};
  bool closingRule = false;
  bool lastLineEnds = true;  // with CR LF, like the others

  std::function<std::string(const Device&)> build = {};  // in place of all this: another text
};

std::string BuildMemoryInfoText(const RequirementsText& text, const Device& device);

}  // namespace qz::driver
