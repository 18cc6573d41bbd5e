/*
 * Builds and splits little-endian numbers byte by byte, so neither the machine's byte order nor
 * the alignment of the offset matters, and writes bytes as hexadecimal text.
 */
#include "common/bytes.h"

namespace qz {
namespace {

std::uint32_t ReadLe(Bytes data, std::size_t offset, std::size_t size) {
  std::uint32_t value = 0;
  // Stops where the data end: the two bytes 34 12, read as four, give 0x1234.
  for (std::size_t i = 0; i < size && offset + i < data.size(); ++i)
    value |= static_cast<std::uint32_t>(data[offset + i]) << (8 * i);
  return value;
}

// Here the caller must see to it that offset + size bytes exist, as no bounds are checked.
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

std::string HexText(Bytes data) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  text.reserve(2 * data.size());
  for (const std::uint8_t byte : data) {
    // The high half comes first: 0x3F gives "3F".
    text.push_back(kDigits[byte >> 4]);
    text.push_back(kDigits[byte & 15]);
  }
  return text;
}

}  // namespace qz
