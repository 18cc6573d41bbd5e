// Words and numbers in the lines of text formats, and the numbers that readers store.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "image/core/source_file.h"

namespace qz {

inline constexpr std::uint8_t kNoDigit = 0xFF;

inline constexpr std::array<std::uint8_t, 256> kHexDigit = [] {
  std::array<std::uint8_t, 256> values{};
  values.fill(kNoDigit);
  for (int i = 0; i < 10; ++i) values['0' + i] = static_cast<std::uint8_t>(i);
  for (int i = 0; i < 6; ++i) values['A' + i] = values['a' + i] = static_cast<std::uint8_t>(10 + i);
  return values;
}();

inline std::uint8_t HexDigit(char c) {
  return kHexDigit[static_cast<std::uint8_t>(c)];
}

// Removes the next word from `text`, with the separators before it and one after it. Empty when
// only separators are left.
std::string_view TakeWord(std::string_view& text, std::string_view separators = " \t");

// The number at the start of `text`, after blanks and up to the first character that is no digit;
// nothing when there is no digit. A number far beyond 32 bits stays one, with the wrong value.
std::optional<std::uint64_t> HexNumber(std::string_view text);     // also after "0x"
std::optional<std::int64_t> DecimalNumber(std::string_view text);  // may have a sign
// "0x" and a number of at most 32 bits.
std::optional<std::uint32_t> PrefixedHexNumber(std::string_view text);

// The low `size` bytes of `value`, least significant first.
bool AppendNumber(SourceFile& file, std::uint64_t address, std::uint64_t value, std::size_t size);

}  // namespace qz
