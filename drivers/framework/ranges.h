// Address ranges of a device's memories.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "drivers/framework/device.h"

namespace qz::driver {

// One range for a programmer command: where the data lies in the image, first and last address.
struct SectorRange {
  std::uint32_t source = 0, start = 0, end = 0;
};

// A run of equal blocks as the host asks for it.
struct SectorRun {
  std::uint32_t blocks = 1, start = 0, blockSize = 0;
};

// Every block of a memory's target area. `area` says in which of the memory's areas the source
// addresses lie: the first one whose name occurs in it, the target area before the source areas.
// Nothing when no name occurs, or when the two areas have different numbers of blocks.
std::optional<std::vector<SectorRange>> BuildSectorMap(const Memory& memory, std::string_view area);
// With source = start.
std::vector<SectorRange> Blocks(const MemoryArea& area);

using RangeList = std::function<std::vector<SectorRange>(const Device&)>;
using RunList = std::function<std::vector<SectorRun>(const Device&)>;

// The blocks, or the runs, of a slot's target area.
RangeList SlotBlocks(SlotId slot);
RunList SlotRuns(SlotId slot);
// All runs of the area as a single one: the first start and the size of all data.
RunList SlotTotal(SlotId slot);
// Where the area begins.
Value SlotStart(SlotId slot);
// Where the programmer's volatile memory is free: the host puts a checksum of four bytes there for
// each run of the first memories, which these slots are.
Value BehindChecksums(std::vector<SlotId> slots);
// One range or run of fixed or database addresses. `length` 0 gives none.
RangeList OneRange(Value start, Value length);
RangeList OneRange(Value source, Value start, Value length);
RunList OneRun(Value start, Value length);
// One range from its first to its last address.
RangeList Between(Value first, Value last);

// Ranges that follow each other without a gap become one.
RangeList Merged(RangeList ranges);
// A run for each range.
RunList RunsOf(RangeList ranges);

}  // namespace qz::driver
