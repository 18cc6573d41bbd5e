// Numbers as people, recipes, device databases and project files write them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace qz {

inline constexpr unsigned kNoDigit = 16;
// The value of a hexadecimal digit of either letter case; kNoDigit for any other character.
constexpr unsigned HexDigit(char c) {
  if (c >= '0' && c <= '9') return static_cast<unsigned>(c - '0');
  if (c >= 'a' && c <= 'f') return static_cast<unsigned>(c - 'a' + 10);
  if (c >= 'A' && c <= 'F') return static_cast<unsigned>(c - 'A' + 10);
  return kNoDigit;
}

// Hexadecimal after a leading "H", "h" or "$", else decimal; digits only, no sign, blank or "0x".
// A number beyond 32 bits gives FFFFFFFF; the empty text and a lone prefix give 0.
std::optional<std::uint32_t> ParseNumberText(std::string_view text);
// The texts that give 0 without a digit, for fields that must hold a number.
constexpr bool IsLeftOut(std::string_view number) {
  return number.find_first_not_of("hH$") == std::string_view::npos;
}

// The digits that the text begins with, whatever follows them; 0 without any.
std::uint32_t ReadDigits(std::string_view text, int base);

enum class PatternError { None, NoData, InvalidNumber, OutOfRange };

struct BytePattern {
  std::vector<std::uint8_t> bytes;
  PatternError error = PatternError::None;
};

// A data pattern: characters between double quotes, or numbers 0 to 255 separated by commas and
// blanks. At most `maximum` bytes are taken; in the number form the item after the last one is
// still checked. Without an error there is at least one byte. The callers have their own message
// for each error.
BytePattern ParseBytePattern(std::string_view text, std::size_t maximum);

}  // namespace qz
