// Numbers in the lines of text formats, and the numbers that readers store.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "common/text.h"
#include "image/core/source_file.h"

namespace qz {

// The first word of `text` as a number, which a ";" or a comment may follow; nothing when it is
// none, or only in part: the value would be a wrong one. A number far beyond 32 bits stays one,
// with the wrong value.
std::optional<std::uint64_t> HexNumber(std::string_view text);     // also after "0x"
std::optional<std::int64_t> DecimalNumber(std::string_view text);  // may have a sign
// "0x" and a number of at most 32 bits.
std::optional<std::uint32_t> PrefixedHexNumber(std::string_view text);

// For dumps: up to the first character that is no digit, such as the colon after an address.
std::optional<std::uint64_t> LeadingHexNumber(std::string_view text);

// For the last value of a line, at whose end a comment may begin. A digit after the sign may rather
// be a further value: then the text stays whole, and is no number.
std::string_view WithoutComment(std::string_view text);

// The low `size` bytes of `value`, least significant first.
bool AppendNumber(SourceFile& file, std::uint64_t address, std::uint64_t value, std::size_t size);

}  // namespace qz
