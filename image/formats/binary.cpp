#include <vector>

#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::uint8_t ReverseBits(std::uint8_t byte) {
  unsigned reversed = 0;
  for (int bit = 0; bit < 8; ++bit) reversed |= (byte >> bit & 1u) << (7 - bit);
  return static_cast<std::uint8_t>(reversed);
}

}  // namespace

bool ReadBinaryFile(SourceFile& file, bool bitSwap) {
  std::vector<std::uint8_t> block(1 << 20);
  std::uint64_t address = 0;
  while (const std::size_t count = file.Read(block)) {
    const std::span<std::uint8_t> data(block.data(), count);
    if (bitSwap)
      for (std::uint8_t& byte : data) byte = ReverseBits(byte);
    if (!file.ItemAppendData(address, data)) return false;
    address += count;
  }
  return true;
}

}  // namespace qz
