/*
 * Parses the numbers in the lines of text formats and stores numbers as little-endian bytes. The
 * public parsers strip what may stand before the digits and share one digit loop, which gives
 * nothing rather than part of a word unless its caller allows text behind the number. Nothing is
 * kept between calls.
 */
#include "image/formats/fields.h"

#include <algorithm>
#include <array>

#include "common/number_text.h"

namespace qz {
namespace {

// Digits stop counting once the value reaches 2^40. A step starts below that and ends below 2^44,
// so it can't overflow, and a number beyond 32 bits stays beyond them, as the range test in
// PrefixedHexNumber needs.
constexpr std::uint64_t kEnoughDigits = std::uint64_t{1} << 40;

// On blanks alone the search gives npos, with which substr would throw; the size gives an empty
// view instead.
std::string_view WithoutBlanks(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

bool HasPrefix(std::string_view text) {
  return text.starts_with("0x") || text.starts_with("0X");
}

// Behind a number: the end of its word, which a ";" may close, or a comment.
bool EndsNumber(std::string_view text) {
  if (text.starts_with(';')) text.remove_prefix(1);
  return text.empty() || text[0] == ' ' || text[0] == '\t' || text.starts_with("//");
}

enum class End { OfWord, Anywhere };

// At least one digit is required. "12;" is a number and "12;5" is not; "12:" is one for
// End::Anywhere alone.
std::optional<std::uint64_t> Number(std::string_view text, unsigned base, End end = End::OfWord) {
  if (text.empty() || HexDigit(text[0]) >= base) return std::nullopt;
  std::uint64_t value = 0;
  for (; !text.empty() && HexDigit(text[0]) < base; text.remove_prefix(1))
    if (value < kEnoughDigits) value = value * base + HexDigit(text[0]);
  if (end == End::OfWord && !EndsNumber(text)) return std::nullopt;
  return value;
}

// When no digit follows "0x", the plain parse reads the 0 and stops at the x: nothing for
// End::OfWord, but 0 for End::Anywhere.
std::optional<std::uint64_t> HexNumber(std::string_view text, End end) {
  text = WithoutBlanks(text);
  if (const auto number = HasPrefix(text) ? Number(text.substr(2), 16, end) : std::nullopt)
    return number;
  return Number(text, 16, end);
}

}  // namespace

std::optional<std::uint64_t> HexNumber(std::string_view text) {
  return HexNumber(text, End::OfWord);
}

std::optional<std::uint64_t> LeadingHexNumber(std::string_view text) {
  return HexNumber(text, End::Anywhere);
}

// The digits must follow the sign directly: "- 5" is no number.
std::optional<std::int64_t> DecimalNumber(std::string_view text) {
  text = WithoutBlanks(text);
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  const auto value = Number(text, 10);
  if (!value) return std::nullopt;
  return negative ? -static_cast<std::int64_t>(*value) : static_cast<std::int64_t>(*value);
}

std::optional<std::uint32_t> PrefixedHexNumber(std::string_view text) {
  const auto value = HasPrefix(text) ? Number(text.substr(2), 16) : std::nullopt;
  if (!value || *value > 0xFFFFFFFF) return std::nullopt;
  return static_cast<std::uint32_t>(*value);
}

// "0x1;note" is cut to "0x1", while "0x1;2" stays whole and then fails as a number. The letters A
// to F count as the start of a comment here.
std::string_view WithoutComment(std::string_view text) {
  const std::size_t sign = text.find_first_of(";,#");
  const bool isComment =
      sign < text.size() && (sign + 1 == text.size() || HexDigit(text[sign + 1]) >= 10);
  return isComment ? text.substr(0, sign) : text;
}

// `size` may be at most 8, the length of the array. 212 hex with size 2 is stored as 12 02.
bool AppendNumber(SourceFile& file, std::uint64_t address, std::uint64_t value, std::size_t size) {
  std::array<std::uint8_t, 8> bytes;
  for (std::uint8_t& byte : bytes) {
    byte = static_cast<std::uint8_t>(value);
    value >>= 8;
  }
  return file.ItemAppendData(address, Bytes(bytes).first(size));
}

}  // namespace qz
