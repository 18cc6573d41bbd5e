#include "common/number_text.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "common/text.h"

namespace qz {
namespace {

BytePattern Failure(PatternError error) {
  return {{}, error};
}

BytePattern ParseCharacters(std::string_view text, std::size_t maximum) {
  const std::size_t first = text.find_first_not_of('"');
  if (first == std::string_view::npos) return Failure(PatternError::NoData);
  text = text.substr(first, text.find_last_not_of('"') - first + 1);
  BytePattern pattern;
  for (const char32_t character : ToUtf32(text)) {
    if (pattern.bytes.size() == maximum) break;
    // Half a character would be a wrong byte on the target.
    if (character > 0xFF) return Failure(PatternError::OutOfRange);
    pattern.bytes.push_back(static_cast<std::uint8_t>(character));
  }
  return pattern;
}

}  // namespace

std::optional<std::uint32_t> ParseNumberText(std::string_view text) {
  unsigned base = 10;
  if (!text.empty() && (ToLower(text.front()) == 'h' || text.front() == '$')) {
    base = 16;
    text.remove_prefix(1);
  }
  constexpr std::uint64_t kMaximum = std::numeric_limits<std::uint32_t>::max();
  std::uint64_t value = 0;
  for (const char c : text) {
    const unsigned digit = HexDigit(c);
    if (digit >= base) return std::nullopt;
    value = std::min(value * base + digit, kMaximum);
  }
  return static_cast<std::uint32_t>(value);
}

std::uint32_t ReadDigits(std::string_view text, int base) {
  std::uint32_t value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value, base);
  return value;
}

BytePattern ParseBytePattern(std::string_view text, std::size_t maximum) {
  if (text.empty() || maximum == 0) return Failure(PatternError::NoData);
  if (text.front() == '"' && text.back() == '"') return ParseCharacters(text, maximum);
  BytePattern pattern;
  for (const std::string_view token : Tokens(text, ", ")) {
    const auto value = ParseNumberText(token);
    if (!value) return Failure(PatternError::InvalidNumber);
    if (*value > 0xFF) return Failure(PatternError::OutOfRange);
    if (pattern.bytes.size() == maximum) break;
    pattern.bytes.push_back(static_cast<std::uint8_t>(*value));
  }
  return pattern.bytes.empty() ? Failure(PatternError::NoData) : pattern;
}

}  // namespace qz
