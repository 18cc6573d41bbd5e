/*
 * Reads and writes a site's volatile memory in pieces, as one "#volatile" command carries a
 * limited number of bytes. Addresses and lengths go out as decimal numbers, data as "hXX" bytes in
 * brackets. The first piece that fails ends the transfer; a write may then have changed the memory
 * in part.
 */
#include "app/core/programmer/volatile_memory.h"

#include <algorithm>
#include <charconv>

#include "app/core/programmer/comm.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr std::uint32_t kReadChunk = 128;
constexpr std::uint32_t kWriteChunk = 32;

// "data [h00 h01 ...]"
bool AppendBytes(std::string_view answer, std::size_t count, std::vector<std::uint8_t>& bytes) {
  const auto begin = answer.find('[');
  if (begin == 0 || begin == answer.npos) return false;
  std::string_view data = answer.substr(begin + 1);
  data = data.substr(0, data.find(']'));
  const auto numbers = Tokens(data, "hH \t\r\n");
  // Too few bytes are an error; surplus ones are ignored.
  if (numbers.size() < count) return false;
  for (const std::string_view number : std::span(numbers).first(count)) {
    const char* const end = number.data() + number.size();
    std::uint8_t byte = 0;
    const auto result = std::from_chars(number.data(), end, byte, 16);
    // Refuses a number above hFF, such as "100", and one with other characters behind its digits.
    if (result.ec != std::errc() || result.ptr != end) return false;
    bytes.push_back(byte);
  }
  return true;
}

}  // namespace

std::optional<std::vector<std::uint8_t>> VolatileRead(Comm& comm, int site, std::uint32_t address,
                                                      std::uint32_t length) {
  std::vector<std::uint8_t> bytes;
  while (bytes.size() < length) {
    const auto done = static_cast<std::uint32_t>(bytes.size());
    // 300 bytes are read as 128, 128 and 44. AppendBytes adds exactly `count` bytes on success, so
    // the loop comes to its end.
    const std::uint32_t count = std::min(kReadChunk, length - done);
    std::string answer;
    if (!comm.Execute(Format("#volatile -o read -s %ld -a %ld -l %ld", site, address + done, count),
                      &answer) ||
        !AppendBytes(answer, count, bytes)) {
      return std::nullopt;
    }
  }
  return bytes;
}

bool VolatileWrite(Comm& comm, int site, std::uint32_t address,
                   std::span<const std::uint8_t> data) {
  // Empty data sends no command and counts as success.
  while (!data.empty()) {
    const auto chunk = data.first(std::min<std::size_t>(kWriteChunk, data.size()));
    if (!comm.Execute(Format("#volatile -o write -s %ld -a %ld -l %ld -d [%s]", site, address,
                             chunk.size(), DataPatternText(chunk)))) {
      return false;
    }
    address += static_cast<std::uint32_t>(chunk.size());
    data = data.subspan(chunk.size());
  }
  return true;
}

std::string DataPatternText(std::span<const std::uint8_t> bytes) {
  std::string text;
  // The blank goes before each byte but the first, so none is left at the end.
  for (const std::uint8_t byte : bytes) text += Format(text.empty() ? "h%02X" : " h%02X", byte);
  return text;
}

}  // namespace qz
