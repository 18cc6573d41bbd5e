// The merged output: blocks in the order of their addresses, from address 0 without a hole.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "common/bytes.h"
#include "image/core/item.h"

namespace qz {

enum class BlockType : std::uint8_t { Data = 0, Variable = 1, Skip = 2, Fill = 3 };

struct OUTPUTBLOCK {
  BlockType blockType = BlockType::Skip;
  std::uint32_t start = 0;
  std::uint32_t end = 0;  // inclusive
  // Data: where the first byte lies in `source`. Variable: its offset in the volatile memory.
  std::uint32_t reference = 0;
  Bytes source{};  // data: bytes of an item, repeated when the block is longer

  std::uint64_t Length() const { return std::uint64_t{end} - start + 1; }
  void CutHead(std::uint32_t newStart);
};

class OutputMap {
 public:
  // Trims, splits or removes the older blocks that the new one overlaps.
  void AddBlock(const OUTPUTBLOCK& block);
  bool IsEmpty() const { return blocks_.empty(); }

  // All blocks, with a fill block in every gap and before the first block.
  std::vector<OUTPUTBLOCK> WithGapsFilled() const;

 private:
  std::map<std::uint32_t, OUTPUTBLOCK> blocks_;  // by start
};

// What the writers get.
struct Output {
  std::span<const OUTPUTBLOCK> blocks;  // without gaps
  std::uint8_t fillByte = 0xFF;
  bool fillMode = false;
  ShowPercent progress{};  // called for each piece of the data

  // The bytes of a block: a data block's own, the fill byte for any other.
  template <typename Sink>
  bool PassBytes(const OUTPUTBLOCK& block, Sink sink) const;
};

// Passes `length` bytes in pieces, repeating `pattern` from its byte `position` on, until `sink`
// answers false.
template <typename Sink>
bool PassRepeated(Bytes pattern, std::size_t position, std::uint64_t length, Sink sink) {
  constexpr std::size_t kPiece = 128 * 1024;  // stays in the processor's cache for every use
  if (length <= pattern.size() - position) {
    for (Bytes rest = pattern.subspan(position, length); !rest.empty();) {
      const Bytes piece = rest.first(rest.size() < kPiece ? rest.size() : kPiece);
      if (!sink(piece)) return false;
      rest = rest.subspan(piece.size());
    }
    return true;
  }
  std::vector<std::uint8_t> repeated;
  repeated.reserve(kPiece + pattern.size());
  while (repeated.size() < length && repeated.size() < kPiece) {
    const Bytes head = pattern.subspan(position), tail = pattern.first(position);
    repeated.insert(repeated.end(), head.begin(), head.end());
    repeated.insert(repeated.end(), tail.begin(), tail.end());
  }
  while (length > 0) {
    const Bytes piece = Bytes(repeated).first(length < repeated.size() ? length : repeated.size());
    if (!sink(piece)) return false;
    length -= piece.size();
  }
  return true;
}

template <typename Sink>
bool Output::PassBytes(const OUTPUTBLOCK& block, Sink sink) const {
  std::uint64_t address = block.start;
  const auto pass = [&](Bytes data) {
    address += data.size();
    if (progress)
      progress(static_cast<int>(address * 100 / (std::uint64_t{blocks.back().end} + 1)));
    return sink(data);
  };
  return block.blockType == BlockType::Data
             ? PassRepeated(block.source, block.reference, block.Length(), pass)
             : PassRepeated(Bytes(&fillByte, 1), 0, block.Length(), pass);
}

}  // namespace qz
