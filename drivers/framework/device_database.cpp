#include "drivers/framework/device_database.h"

#include <algorithm>
#include <limits>

#include "common/narrow_text.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz::driver {
namespace {

std::string_view TrimBlanks(std::string_view text) {
  const std::size_t first = text.find_first_not_of(' ');
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(' ') - first + 1);
}

}  // namespace

DeviceDatabase::DeviceDatabase(std::string_view text, Reader reader)
    : text_(text), lineLimit_(reader) {
  std::size_t position = 0;
  while (position < text_.size()) {
    const std::string_view line = NextLine(position);
    if (line.size() > 2 && line.front() == '[' && line.back() == ']') {
      sections_.emplace(ToLower(line.substr(1, line.size() - 2)), position);
    }
  }
}

// Moves `position` to the next line. A longer line than the reader takes goes on as a line of its
// own; a last line that isn't ended doesn't count.
std::string_view DeviceDatabase::NextLine(std::size_t& position) const {
  position = std::min(text_.find_first_not_of('\n', position), text_.size());
  const std::string_view rest = text_.substr(position, lineLimit_);
  const std::size_t end = rest.find('\r');
  if (end != std::string_view::npos) {
    position += end + 1;
    return rest.substr(0, end);
  }
  position += rest.size();
  return rest.size() == lineLimit_ ? rest : std::string_view();
}

std::string DeviceDatabase::Read(std::string_view section, std::string_view key, char) const {
  const auto found = sections_.find(ToLower(section));
  if (found == sections_.end()) return {};
  std::size_t position = found->second;
  while (position < text_.size()) {
    const std::string_view line = NextLine(position);
    if (line.starts_with('[')) break;
    const std::size_t equals = line.find('=');
    if (equals == std::string_view::npos) continue;
    if (!EqualsIgnoreCase(TrimBlanks(line.substr(0, equals)), key)) continue;
    std::string value = FromNarrow(TrimBlanks(line.substr(equals + 1)));
    if (value.starts_with('$')) value.front() = 'H';
    return value;
  }
  return {};
}

std::uint32_t DatabaseNumber(std::string_view text) {
  unsigned base = 10;
  if (!text.empty() && (ToLower(text.front()) == 'h' || text.front() == '$')) {
    base = 16;
    text.remove_prefix(1);
  }
  text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  constexpr std::uint64_t kMaximum = std::numeric_limits<std::uint32_t>::max();
  std::uint64_t value = 0;
  for (const char c : text) {
    const unsigned digit = HexDigit(c);
    if (digit >= base) break;
    value = value * base + digit;
    if (value > kMaximum) return static_cast<std::uint32_t>(kMaximum);
  }
  return static_cast<std::uint32_t>(negative ? 0 - value : value);
}

std::vector<std::uint8_t> DatabaseBytes(std::string_view text) {
  std::vector<std::uint8_t> bytes;
  for (const std::string_view item : Tokens(text, ",")) {
    bytes.push_back(static_cast<std::uint8_t>(DatabaseNumber(item)));
  }
  return bytes;
}

}  // namespace qz::driver
