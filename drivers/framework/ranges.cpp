#include "drivers/framework/ranges.h"

#include <algorithm>

#include "common/text.h"

namespace qz::driver {

std::vector<SectorRange> Blocks(const MemoryArea& area) {
  std::vector<SectorRange> blocks;
  for (const MemorySector& sector : area.sectors) {
    for (std::uint32_t i = 0; i < sector.blocks; ++i) {
      const std::uint32_t start = sector.start + i * (sector.dataSize + sector.spareSize);
      blocks.push_back({start, start, start + sector.dataSize - 1});
    }
  }
  return blocks;
}

std::optional<std::vector<SectorRange>> BuildSectorMap(const Memory& memory,
                                                       std::string_view area) {
  std::vector<SectorRange> blocks = Blocks(memory.Target());
  const auto named = [area](const MemoryArea& candidate) {
    return FindIgnoreCase(area, candidate.name) != std::string_view::npos;
  };
  if (named(memory.Target())) return blocks;
  const auto source = std::find_if(memory.sources.begin(), memory.sources.end(), named);
  if (source == memory.sources.end()) return std::nullopt;
  const std::vector<SectorRange> sourceBlocks = Blocks(*source);
  if (sourceBlocks.size() != blocks.size()) return std::nullopt;
  for (std::size_t i = 0; i < blocks.size(); ++i) blocks[i].source = sourceBlocks[i].start;
  return blocks;
}

RangeList SlotBlocks(SlotId slot) {
  return [slot](const Device& device) { return Blocks(device.Slot(slot).Target()); };
}

RunList SlotTotal(SlotId slot) {
  return [slot](const Device& device) -> std::vector<SectorRun> {
    const std::vector<MemorySector>& sectors = device.Slot(slot).Target().sectors;
    if (sectors.empty()) return {};
    std::uint32_t size = 0;
    for (const MemorySector& sector : sectors) size += sector.blocks * sector.dataSize;
    return {{1, sectors.front().start, size}};
  };
}

RunList SlotRuns(SlotId slot) {
  return [slot](const Device& device) {
    std::vector<SectorRun> runs;
    for (const MemorySector& sector : device.Slot(slot).Target().sectors) {
      runs.push_back({sector.blocks, sector.start, sector.dataSize});
    }
    return runs;
  };
}

Value SlotStart(SlotId slot) {
  return [slot](const Device& device) -> std::uint32_t {
    const std::vector<MemorySector>& sectors = device.Slot(slot).Target().sectors;
    return sectors.empty() ? 0 : sectors.front().start;
  };
}

Value BehindChecksums(std::vector<SlotId> slots) {
  return [slots = std::move(slots)](const Device& device) {
    std::size_t runs = 0;
    for (const SlotId& slot : slots) runs += SlotRuns(slot)(device).size();
    return static_cast<std::uint32_t>(4 * runs);
  };
}

RangeList OneRange(Value start, Value length) {
  return OneRange(start, start, std::move(length));
}

RangeList OneRange(Value source, Value start, Value length) {
  return [=](const Device& device) -> std::vector<SectorRange> {
    const std::uint32_t size = length(device);
    if (size == 0) return {};
    const std::uint32_t first = start(device);
    return {{source(device), first, first + size - 1}};
  };
}

RangeList Between(Value first, Value last) {
  return OneRange(first, Length(first, std::move(last)));
}

RunList OneRun(Value start, Value length) {
  return [=](const Device& device) -> std::vector<SectorRun> {
    return {{1, start(device), length(device)}};
  };
}

RangeList Merged(RangeList ranges) {
  return [ranges = std::move(ranges)](const Device& device) {
    std::vector<SectorRange> merged;
    for (const SectorRange& range : ranges(device)) {
      if (!merged.empty() && merged.back().end + 1 == range.start) {
        merged.back().end = range.end;
      } else {
        merged.push_back(range);
      }
    }
    return merged;
  };
}

RunList RunsOf(RangeList ranges) {
  return [ranges = std::move(ranges)](const Device& device) {
    std::vector<SectorRun> runs;
    for (const SectorRange& range : ranges(device)) {
      runs.push_back({1, range.start, range.end - range.start + 1});
    }
    return runs;
  };
}

}  // namespace qz::driver
