// For the driver's own lines that read: where the results go in their file or in the volatile
// memory.
#pragma once

#include "drivers/framework/commands.h"

namespace qz::driver {

enum class Result { Data, Checksum };

// The memory with the result of each area behind that of the one before, from the start.
inline CommandMemory ReadBack(CommandMemory memory, Result result = Result::Data) {
  memory.ranges = [areas = memory.ranges, result](const Device& device) {
    std::vector<SectorRange> ranges = areas(device);
    std::uint32_t place = 0;
    for (SectorRange& range : ranges) {
      range.source = place;
      place += result == Result::Checksum ? 4 : range.end - range.start + 1;
    }
    return ranges;
  };
  return memory;
}

}  // namespace qz::driver
