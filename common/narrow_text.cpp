#include "common/narrow_text.h"

#include <algorithm>
#include <iterator>

#include "common/text.h"

namespace qz {
namespace {

// What the bytes 80 to 9F mean; the five without a character keep their own code.
constexpr char32_t kWindows1252[] = {
    0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008D, 0x017D, 0x008F, 0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

std::optional<std::string> ToWindows1252(std::u32string_view text) {
  std::string out;
  for (const char32_t character : text) {
    if (character < 0x80 || (character >= 0xA0 && character < 0x100)) {
      out.push_back(static_cast<char>(character));
      continue;
    }
    const auto* const found =
        std::find(std::begin(kWindows1252), std::end(kWindows1252), character);
    if (found == std::end(kWindows1252)) return std::nullopt;
    out.push_back(static_cast<char>(0x80 + (found - std::begin(kWindows1252))));
  }
  return out;
}

std::string LineFromNarrow(std::string_view bytes) {
  const std::u32string asUtf8 = ToUtf32(bytes);
  if (asUtf8.find(U'\xFFFD') == std::u32string::npos && !ToWindows1252(asUtf8))
    return std::string(bytes);
  std::string out;
  for (const char c : bytes) {
    const auto byte = static_cast<unsigned char>(c);
    AppendUtf8(out, byte >= 0x80 && byte < 0xA0 ? kWindows1252[byte - 0x80] : byte);
  }
  return out;
}

template <typename Convert>
std::string EachLine(std::string_view text, Convert convert) {
  std::string out;
  for (const std::string_view line : Split(text, '\n')) out += convert(line) + '\n';
  out.pop_back();
  return out;
}

}  // namespace

std::string ToNarrow(std::string_view utf8) {
  return EachLine(utf8, [](std::string_view line) {
    return ToWindows1252(ToUtf32(line)).value_or(std::string(line));
  });
}

std::string FromNarrow(std::string_view bytes) {
  return EachLine(bytes, LineFromNarrow);
}

std::optional<std::string> ToLatin1(std::string_view utf8) {
  std::string out;
  for (const char32_t character : ToUtf32(utf8)) {
    if (character > 0xFF) return std::nullopt;
    out.push_back(static_cast<char>(character));
  }
  return out;
}

std::string FromLatin1(std::string_view bytes) {
  std::string out;
  for (const char c : bytes) AppendUtf8(out, static_cast<unsigned char>(c));
  return out;
}

}  // namespace qz
