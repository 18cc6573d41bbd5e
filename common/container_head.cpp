/*
 * Converts between the 32 bytes and their fields: magic at 0, version at 4, length at 8, CRC-32 at
 * 12, MD5 at 16. The sums are only carried along, not compared with data.
 */
#include "common/container_head.h"

#include <algorithm>

#include "common/text.h"

namespace qz {

std::optional<ContainerHead> ContainerHead::Parse(Bytes data) {
  if (data.size() < kSize) return std::nullopt;
  ContainerHead head;
  head.magic.assign(data.begin(), data.begin() + 4);
  head.version = ReadLe32(data, 4);
  head.length = ReadLe32(data, 8);
  head.crc32 = ReadLe32(data, 12);
  std::copy_n(data.begin() + 16, head.md5.size(), head.md5.begin());
  return head;
}

std::optional<ContainerHead> ContainerHead::Find(Bytes file) {
  auto head = Parse(file);
  // The fourth character is left open, as it differs between kinds of file.
  if (head && !StartsWithIgnoreCase(head->magic, ".QZ")) head.reset();
  return head;
}

std::array<std::uint8_t, ContainerHead::kSize> ContainerHead::ToBytes() const {
  std::array<std::uint8_t, kSize> bytes{};
  // A shorter magic is followed by zeros, a longer one cut before the version.
  std::copy_n(magic.begin(), std::min<std::size_t>(magic.size(), 4), bytes.begin());
  WriteLe32(bytes, 4, version);
  WriteLe32(bytes, 8, length);
  WriteLe32(bytes, 12, crc32);
  std::copy(md5.begin(), md5.end(), bytes.begin() + 16);
  return bytes;
}

}  // namespace qz
