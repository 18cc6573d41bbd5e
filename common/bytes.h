// Runs of bytes, and the numbers in them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace qz {

using Bytes = std::span<const std::uint8_t>;

inline Bytes AsBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// Little-endian numbers. Reading beyond the data gives 0 for the missing bytes.
std::uint16_t ReadLe16(Bytes data, std::size_t offset);
std::uint32_t ReadLe32(Bytes data, std::size_t offset);
void WriteLe16(std::span<std::uint8_t> data, std::size_t offset, std::uint16_t value);
void WriteLe32(std::span<std::uint8_t> data, std::size_t offset, std::uint32_t value);

// Two digits a byte, in upper case.
std::string HexText(Bytes data);

}  // namespace qz
