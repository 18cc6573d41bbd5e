// Text inside the system is UTF-8 in std::string. At library boundaries it is UTF-16 in buffers
// that the caller owns; only the functions here cross between the two.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace qz {

// Malformed input gives U+FFFD, never an error.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);
std::string ToUtf8(const char16_t* text);  // zero-terminated; a null pointer is the empty text

std::u32string ToUtf32(std::string_view utf8);
void AppendUtf8(std::string& out, char32_t character);

// Writes `text` into a caller's buffer of `capacity` characters, terminating zero included.
// Answers false when it had to be cut (never inside a surrogate pair) or there is no room at all.
bool CopyToBuffer(std::string_view text, char16_t* buffer, std::size_t capacity);

// Letter case: A to Z only, whatever the locale.
char ToLower(char c);
char ToUpper(char c);
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
bool StartsWithIgnoreCase(std::string_view text, std::string_view start);
// Position of `part` in `text` from `from` on, or std::string_view::npos.
std::size_t FindIgnoreCase(std::string_view text, std::string_view part, std::size_t from = 0);

// Removes blanks, tabs and line ends on both sides.
std::string_view Trim(std::string_view text);

// Parts between separators, empty ones included: "a,,b" gives "a", "", "b".
std::vector<std::string_view> Split(std::string_view text, char separator);
// Parts between runs of any of the separators, empty ones left out: ", a ,b" gives "a", "b".
std::vector<std::string_view> Tokens(std::string_view text, std::string_view separators);

// Lines ended by LF or CR LF, without their ends. As with Split, "a\n" gives "a" and "".
std::vector<std::string_view> SplitLines(std::string_view text);
// Removes the next word from `text`, with the separators before it and one after it. Empty when
// only separators are left.
std::string_view TakeWord(std::string_view& text, std::string_view separators = " \t");

std::string Repeat(std::string_view text, std::size_t count);

// Whether `text` holds a control character (a line end among them). Such a text must not get into
// a programmer command: it could end the line and start another command.
bool HasControlCharacter(std::string_view text);

}  // namespace qz
