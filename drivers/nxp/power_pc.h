// What the drivers for PowerPC controllers share.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// JTAG clocks in steps of 5 MHz from the device's highest one down, as far as they are within the
// limit, and two slow ones.
inline std::vector<std::string> JtagClocks(std::uint32_t highest, std::uint32_t limit) {
  constexpr std::uint32_t kStep = 5000000;
  std::vector<std::string> clocks;
  for (std::uint32_t clock = highest; clock > kStep; clock -= kStep) {
    if (clock <= limit) clocks.push_back(std::to_string(clock));
  }
  clocks.insert(clocks.end(), {"5000000", "1000000"});
  return clocks;
}

inline bool EmitRange(const char* keyword, const std::string& memory, const SectorRange& range,
                      const CommandContext& context) {
  const RangeList one = [range](const Device&) { return std::vector{range}; };
  return Ranges(keyword, memory, one).emit(context);
}

// Reads the checksum of each range; the results lie behind each other in volatile memory.
inline CommandLines ReadChecksums(const std::string& memory, RangeList ranges,
                                  Value resultSize = 4) {
  return CommandLines([=](const CommandContext& context) {
    return std::ranges::all_of(ranges(context.device), [&](SectorRange range) {
      range.source = context.state.resultOffset;
      if (!EmitRange("read -v chks", memory, range, context)) return false;
      context.state.resultOffset += resultSize(context.device);
      return true;
    });
  });
}

}  // namespace qz::driver
