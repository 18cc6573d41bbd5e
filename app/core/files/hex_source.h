// Bytes that are shown page by page as a hex dump.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace qz {

class Comm;

constexpr std::uint32_t kHexRow = 16;
constexpr std::uint32_t kHexPage = 18 * kHexRow;

struct HexSource {
  std::string file;
  std::uint32_t length = 0;
  std::uint32_t base = 0;  // address of the first byte
  // At most a page from an offset on; empty when it can't be read.
  std::function<std::vector<std::uint8_t>(std::uint32_t offset)> readPage;
};

HexSource PcFileSource(const std::string& path, std::uint32_t length);
HexSource ProgrammerFileSource(Comm& comm, const std::string& path, std::uint32_t length);
// A range of device addresses in an image file.
HexSource ImageSource(const std::string& path, std::uint32_t start, std::uint32_t length);

// The programmer's answer to "#fs -o dump". Empty when a byte is missing.
std::vector<std::uint8_t> ParseFileDump(std::string_view answer);

std::string HexBytesText(std::span<const std::uint8_t> bytes);       // "00 7F FF"
std::string HexCharactersText(std::span<const std::uint8_t> bytes);  // "." for the unprintable

}  // namespace qz
