// 8-bit texts at narrow interfaces and in files.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace qz {

// Windows-1252, or UTF-8 when the text holds a character that Windows-1252 lacks: old passwords and
// names keep their bytes, and no text is lost. Each line by itself, for a list may hold names of
// both kinds. FromNarrow undoes ToNarrow.
std::string ToNarrow(std::string_view utf8);
std::string FromNarrow(std::string_view bytes);

// Latin-1: one byte a character, codes 0 to 255. Nothing when a character has a higher code.
std::optional<std::string> ToLatin1(std::string_view utf8);
std::string FromLatin1(std::string_view bytes);

}  // namespace qz
