#include "image/core/output_map.h"

namespace qz {

void OUTPUTBLOCK::CutHead(std::uint32_t newStart) {
  const std::uint32_t count = newStart - start;
  start = newStart;
  if (blockType == BlockType::Variable) reference += count;
  if (blockType == BlockType::Data)
    reference = static_cast<std::uint32_t>((std::uint64_t{reference} + count) % source.size());
}

void OutputMap::AddBlock(const OUTPUTBLOCK& block) {
  auto old = blocks_.upper_bound(block.start);
  if (old != blocks_.begin() && std::prev(old)->second.end >= block.start) --old;
  while (old != blocks_.end() && old->second.start <= block.end) {
    OUTPUTBLOCK tail = old->second;
    if (tail.start < block.start) {
      old->second.end = block.start - 1;
      ++old;
    } else {
      old = blocks_.erase(old);
    }
    if (tail.end > block.end) {
      tail.CutHead(block.end + 1);
      blocks_.emplace_hint(old, tail.start, tail);
      break;
    }
  }
  blocks_.emplace_hint(old, block.start, block);
}

std::vector<OUTPUTBLOCK> OutputMap::WithGapsFilled() const {
  std::vector<OUTPUTBLOCK> filled;
  std::uint64_t next = 0;
  for (const auto& [start, block] : blocks_) {
    if (start > next)
      filled.push_back({BlockType::Fill, static_cast<std::uint32_t>(next), start - 1});
    filled.push_back(block);
    next = std::uint64_t{block.end} + 1;
  }
  return filled;
}

}  // namespace qz
