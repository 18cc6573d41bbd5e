#include "common/container_head.h"

#include <algorithm>

namespace qz {
namespace {

std::uint32_t ReadLe(Bytes data, std::size_t offset, std::size_t size) {
  std::uint32_t value = 0;
  for (std::size_t i = 0; i < size && offset + i < data.size(); ++i)
    value |= static_cast<std::uint32_t>(data[offset + i]) << (8 * i);
  return value;
}

void WriteLe(std::span<std::uint8_t> data, std::size_t offset, std::size_t size,
             std::uint32_t value) {
  for (std::size_t i = 0; i < size; ++i)
    data[offset + i] = static_cast<std::uint8_t>(value >> (8 * i));
}

}  // namespace

std::uint16_t ReadLe16(Bytes data, std::size_t offset) {
  return static_cast<std::uint16_t>(ReadLe(data, offset, 2));
}
std::uint32_t ReadLe32(Bytes data, std::size_t offset) {
  return ReadLe(data, offset, 4);
}
void WriteLe16(std::span<std::uint8_t> data, std::size_t offset, std::uint16_t value) {
  WriteLe(data, offset, 2, value);
}
void WriteLe32(std::span<std::uint8_t> data, std::size_t offset, std::uint32_t value) {
  WriteLe(data, offset, 4, value);
}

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

std::array<std::uint8_t, ContainerHead::kSize> ContainerHead::ToBytes() const {
  std::array<std::uint8_t, kSize> bytes{};
  std::copy_n(magic.begin(), std::min<std::size_t>(magic.size(), 4), bytes.begin());
  WriteLe32(bytes, 4, version);
  WriteLe32(bytes, 8, length);
  WriteLe32(bytes, 12, crc32);
  std::copy(md5.begin(), md5.end(), bytes.begin() + 16);
  return bytes;
}

std::string HexText(Bytes data) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  text.reserve(2 * data.size());
  for (const std::uint8_t byte : data) {
    text.push_back(kDigits[byte >> 4]);
    text.push_back(kDigits[byte & 15]);
  }
  return text;
}

}  // namespace qz
