// Numbers in the lines of text formats, and the numbers that readers store.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "common/text.h"
#include "image/core/source_file.h"

namespace qz {

// The number at the start of `text`, after blanks and up to the first character that is no digit;
// nothing when there is no digit. A number far beyond 32 bits stays one, with the wrong value.
std::optional<std::uint64_t> HexNumber(std::string_view text);     // also after "0x"
std::optional<std::int64_t> DecimalNumber(std::string_view text);  // may have a sign
// "0x" and a number of at most 32 bits.
std::optional<std::uint32_t> PrefixedHexNumber(std::string_view text);

// The low `size` bytes of `value`, least significant first.
bool AppendNumber(SourceFile& file, std::uint64_t address, std::uint64_t value, std::size_t size);

}  // namespace qz
