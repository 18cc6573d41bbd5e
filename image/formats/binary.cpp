/*
 * Reads raw input in blocks and appends it to the item through SourceFile. Two readers take a
 * whole file from address 0, one mirroring the bits of its bytes on request, the other reversing
 * groups of four bytes. Two helpers copy or skip a given length from where the input stands, and
 * leave what follows it unread.
 */
#include <algorithm>
#include <array>
#include <vector>

#include "image/formats/binary_input.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

// A multiple of 4, so a full block never splits a group that ReadByteSwappedFile reverses.
constexpr std::size_t kBlockSize = 1 << 18;

// Bit 0 becomes bit 7 and so on.
std::uint8_t Mirrored(std::uint8_t byte) {
  // Halves, pairs and neighbours swap in turn: 1B becomes B1, then E4, then D8.
  unsigned bits = byte;
  bits = (bits & 0x0F) << 4 | (bits & 0xF0) >> 4;
  bits = (bits & 0x33) << 2 | (bits & 0xCC) >> 2;
  bits = (bits & 0x55) << 1 | (bits & 0xAA) >> 1;
  return static_cast<std::uint8_t>(bits);
}

}  // namespace

bool CopyInputToItem(SourceFile& file, std::uint64_t address, std::uint64_t length) {
  std::vector<std::uint8_t> block(std::min<std::uint64_t>(length, kBlockSize));
  while (length > 0) {
    const std::size_t count =
        file.Read(std::span(block).first(std::min<std::uint64_t>(length, kBlockSize)));
    // No bytes while some are still due means the input has ended; without this exit the loop
    // would never finish.
    if (count == 0) return file.Fail(kTruncated);
    if (!file.ItemAppendData(address, std::span(block).first(count))) return false;
    address += count;
    length -= count;
  }
  return true;
}

bool SkipInput(SourceFile& file, std::uint64_t length) {
  std::array<std::uint8_t, 4096> block;
  while (length > 0) {
    const std::size_t count =
        file.Read(std::span(block).first(std::min<std::uint64_t>(length, block.size())));
    if (count == 0) return file.Fail(kTruncated);
    length -= count;
  }
  return true;
}

bool ReadBinaryFile(SourceFile& file, bool bitSwap) {
  std::vector<std::uint8_t> block(kBlockSize);
  std::uint64_t address = 0;
  while (const std::size_t count = file.Read(block)) {
    const std::span data(block.data(), count);
    if (bitSwap) std::ranges::transform(data, data.begin(), Mirrored);
    if (!file.ItemAppendData(address, data)) return false;
    address += count;
  }
  return true;
}

bool ReadByteSwappedFile(SourceFile& file) {
  std::vector<std::uint8_t> block(kBlockSize);
  std::uint64_t address = 0;
  while (const std::size_t count = file.Read(block)) {
    // With another count the reversal would reach behind the bytes just read. A file of 6 bytes
    // fails here.
    if (count % 4 != 0) return file.Fail("Invalid binary address/size.");
    for (std::size_t i = 0; i < count; i += 4)
      std::reverse(block.begin() + static_cast<std::ptrdiff_t>(i),
                   block.begin() + static_cast<std::ptrdiff_t>(i + 4));
    if (!file.ItemAppendData(address, std::span(block).first(count))) return false;
    address += count;
  }
  return true;
}

}  // namespace qz
